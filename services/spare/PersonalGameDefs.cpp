#include "services/spare/PersonalGameDefs.h"
#include "ZorvikCore/Format.h"
#include "services/account/AccountService.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"

REFLECT_ENUM(TutorialPlayTypes, STANDARD, NEVER, ALWAYS)

REFLECT(SO_PersonalGameDefs, void, Field(OverrideGameServerAddress), Field(GameServerAddress), Field(ProxyIP),
        Field(ProxyPort), Field(LogNetworkingMessages), Field(AutoRunServerOnGameStart),
        Field(LocalUnlockAllStoreOffers), Field(VerboseAssetLogging), Field(InstallIdOverride), Field(TutorialPlayType),
        Field(OverrideBattleFloatyEnableFlags), Field(LogSimUpdateSizeReport), Field(EnableVerboseLogging),
        Field(EnableVerboseLoggingFilter), Field(VerboseLoggingFilter), Field(EnableLogTagsFilter),
        Field(LogTagsFilter), Field(AlwaysBuildGameDataOnRun), Field(PlatformUpdateGameDataVersion),
        Field(UsePvpOverrideLvlId), Field(OverridePvpLevelId), Field(PlayPvPBotMatchesLocally),
        Field(BePlayer2InLocalBotMatches), Field(ResetMmrBeforeMatchmaking), Field(DravoniPlayClientSalt),
        Field(CommandLineArgs), Field(DebugItemGrants))

static const bool registered = engine::Assets::RegisterRecord<SO_PersonalGameDefs>();

std::string SO_AccountCloneHelper::InstallId() const
{
    if (_personalGameDefs && !_personalGameDefs->InstallIdOverride.empty()) return _personalGameDefs->InstallIdOverride;
    return AccountService::GetInstallId();
}

void SO_AccountCloneHelper::SetInstallId(std::string id)
{
    if (_personalGameDefs) _personalGameDefs->InstallIdOverride = std::move(id);
}

void SO_AccountCloneHelper::SetInfo(std::string alias, std::string description)
{
    CurrentEditingInfo.alias = std::move(alias);
    CurrentEditingInfo.description = std::move(description);
    if (!ServicesManager::Has<WorldService>()) return;
    const Level::Place place = Level::GetHighestUnlockedCampaignLevel();
    CurrentEditingInfo.campaignProgress = Format("{0}_{1}", place.campaignId, place.index + 1);
}
