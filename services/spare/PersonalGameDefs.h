#pragma once
// One developer's own settings and test accounts. Only the editor's tools read them.
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Logger.h"
#include "services/GameDefs.h"

enum class TutorialPlayTypes : std::int32_t
{
    STANDARD,
    NEVER,
    ALWAYS
};

struct SO_PersonalGameDefs : engine::Asset
{
    RECORD(SO_PersonalGameDefs)

    bool OverrideGameServerAddress = false;
    std::string GameServerAddress = "http://127.0.0.1:8080/";
    std::string ProxyIP;
    int ProxyPort = 8080;
    bool LogNetworkingMessages = false;
    bool AutoRunServerOnGameStart = false;
    bool LocalUnlockAllStoreOffers = false;
    bool VerboseAssetLogging = false;
    std::string InstallIdOverride;
    TutorialPlayTypes TutorialPlayType = TutorialPlayTypes::STANDARD;
    BattleFloatyEnableFlags OverrideBattleFloatyEnableFlags{15}; // all but healing
    bool LogSimUpdateSizeReport = false;
    bool EnableVerboseLogging = false;
    bool EnableVerboseLoggingFilter = false;
    Owner VerboseLoggingFilter = Owner::Tag2;
    bool EnableLogTagsFilter = false;
    std::vector<std::string> LogTagsFilter;
    bool AlwaysBuildGameDataOnRun = true;
    std::string PlatformUpdateGameDataVersion;
    bool UsePvpOverrideLvlId = false;
    std::string OverridePvpLevelId;
    bool PlayPvPBotMatchesLocally = false;
    bool BePlayer2InLocalBotMatches = false;
    bool ResetMmrBeforeMatchmaking = false;
    std::string DravoniPlayClientSalt;
    std::string CommandLineArgs;
    std::string DebugItemGrants;
};

struct CloneInfo
{
    std::string installId, alias, owner, description, campaignProgress;
    DateTime created;
};

class SO_AccountCloneHelper : public engine::Asset
{
  public:
    static inline CloneInfo CurrentEditingInfo;

    explicit SO_AccountCloneHelper(SO_PersonalGameDefs* personalGameDefs = nullptr)
        : _personalGameDefs(personalGameDefs)
    {
    }

    bool HasLinkedPersonalGameDefs() const { return _personalGameDefs != nullptr; }

    // Returns the id that the developer has set, or that of the device.
    std::string InstallId() const;
    void SetInstallId(std::string id);

    // Sets alias and description in CurrentEditingInfo, and the current player's progress.
    static void SetInfo(std::string alias, std::string description);

  private:
    std::string _username = "default";
    std::vector<CloneInfo> _directory;
    SO_PersonalGameDefs* _personalGameDefs;
};
