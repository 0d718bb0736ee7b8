#include "battle/game/GameplayLoadingService.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/ailogic_generated.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/presentation_generated.h"
#include "KeltoNetworking/game/matchrecords_generated.h"
#include "KeltoNetworking/game/players_generated.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Loggly.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "battle/above/IBattleScreens.h"
#include "battle/above/IMatchScreens.h"
#include "battle/client/GameEvents.h"
#include "battle/client/LightingService.h"
#include "battle/client/SimInputService.h"
#include "battle/client/TickManager.h"
#include "battle/game/GameController.h"
#include "battle/game/LocalSimService.h"
#include "battle/game/RemoteSimService.h"
#include "battle/visuals/EntityLoading.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/GameplayEntityViewFactory.h"
#include "battle/visuals/SimViewService.h"
#include "battle/visuals/VfxService.h"
#include "engine/world/Scenes.h"
#include "services/GameDefs.h"
#include "services/account/AccountService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/players/PlayerService.h"
#include "services/quests/QuestService.h"
#include "shell/EntryPoint.h"
#include "shell/NetworkLogService.h"
#include "shell/NqtTelemetryService.h"
#include "shell/OverlayManager.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/screens/ScreenDirector.h"

namespace battle
{
static const std::string levelScreen = "ui-screen-level";

// --- what to load

LevelLoadData LevelLoadData::LocalLoad(std::string levelId, std::string teamId, std::string battleId, bool runAuto,
                                       sim::GameMode mode)
{
    LevelLoadData data = LocalLoad(std::move(levelId), std::vector<HeroUniqueId>(), std::move(battleId), runAuto, mode);
    data.LocalTeamId = std::move(teamId);
    return data;
}

LevelLoadData LevelLoadData::LocalLoad(std::string levelId, std::vector<HeroUniqueId> heroes, std::string battleId,
                                       bool runAuto, sim::GameMode mode)
{
    return {.LvlId = std::move(levelId),
            .RunAuto = runAuto,
            .BattleId = std::move(battleId),
            .Mode = mode,
            .LocalHeroes = std::move(heroes)};
}

LevelLoadData LevelLoadData::RemoteLoad(std::string levelId, std::shared_ptr<const gamemsg::MatchInfoT> match)
{
    return {.LvlId = std::move(levelId),
            .BattleId = match->SessionId,
            .Mode = sim::GameMode::PlayerVsPlayer,
            .RemoteMatchInfo = match};
}

std::vector<HeroUniqueId> LevelLoadData::LocalGetTeam() const
{
    if (!LocalHeroes.empty() || LocalTeamId.empty()) return LocalHeroes;
    const TeamRecord team = The<HeroService>().GetTeam(LocalTeamId);
    return team ? team->HeroUniqueIds : LocalHeroes;
}

std::string LoadLevelResult::DisplayCode() const
{
    return Format("E{0}S{1}", static_cast<int>(errorCode), step);
}

// --- the service

static bool IsSimRunning()
{
    const auto* view = ServicesManager::Get<SimViewService>();
    return view && view->GetGameSimView().GetSimState() == sim::SimControllerState::Running;
}

// One listener updates all services of the battle, so that their order is always the same.
void GameplayLoadingService::OnUpdate()
{
    if (auto* input = ServicesManager::Get<SimInputService>(); input && IsSimRunning()) input->Update();
    if (auto* sim = ServicesManager::Get<LocalSimService>()) sim->Update();
    if (auto* remote = ServicesManager::Get<RemoteSimService>()) remote->Update();
    if (auto* view = ServicesManager::Get<SimViewService>()) view->ProcessTime();
    if (auto* ticks = ServicesManager::Get<TickManager>()) ticks->Update();
}

GameplayLoadingService* GameplayLoadingService::CreateGameplayLoadingService()
{
    ServicesManager::Delete<GameplayLoadingService>();
    return ServicesManager::Set<GameplayLoadingService>(Make<GameplayLoadingService>());
}

Task<> GameplayLoadingService::LoadAndPlayLevel(LevelLoadData data, Loaded onLoaded, bool showOverlay)
{
    return CreateGameplayLoadingService()->LoadAndPlayLevelInternal(std::move(data), std::move(onLoaded), showOverlay);
}

Task<LoadLevelResult> GameplayLoadingService::LoadLevel(LevelLoadData data)
{
    return CreateGameplayLoadingService()->LoadLevelInternal(std::move(data));
}

Task<> GameplayLoadingService::LoadAndPlayLevelInternal(LevelLoadData data, Loaded onLoaded, bool showOverlay)
{
    if (showOverlay) co_await The<OverlayManager>().ShowLoadingOverlay(true);
    OnLoadStepEnded({});
    if (The<OverlayManager>().IsShowingOverlay()) co_await The<ScreenDirector>().PopAllScreens();
    The<QuestService>().ResetBattleQuestTracking();
    const LoadLevelResult result = co_await LoadLevelInternal(std::move(data));
    if (!result.success)
        co_return co_await ShowRestartError("battle_load_error_title", "battle_load_error_desc",
                                            "Failed to load battle", result.failReason, result.DisplayCode());
    co_await PlayLoadedLevel(std::move(onLoaded));
    if (showOverlay) The<OverlayManager>().RequestHideLoadingOverlay();
}

Task<> GameplayLoadingService::ShowRestartError(std::string titleKey, std::string bodyKey, std::string errorLogString,
                                                std::string errorLogReason, std::string displayCode)
{
    if (auto* remote = ServicesManager::Get<RemoteSimService>()) // missing if the loading failed early
        remote->CompleteMatch(RemoteSimService::TelemetryTriggerType::OtherError);
    Logger::Error(errorLogString, Owner::Tag10, {{"reason", errorLogReason}});
    std::string body = Translate(bodyKey);
    if (!displayCode.empty()) body += " [" + displayCode + "]";
    co_await The<OverlayManager>().ShowErrorDialogAsync(std::move(titleKey), std::move(body),
                                                        &EntryPoint::RestartGameCallback, {}, "btn_restart");
}

// --- playing

Task<> GameplayLoadingService::PlayLoadedLevel(Loaded onLoaded)
{
    const double start = Clock::Seconds();
    try
    {
        LevelScreenData screen = co_await DescribePlayers();
        co_await The<ScreenDirector>().PushScreenWithAddress(levelScreen, std::move(screen));
        The<LightingService>().PopHeroViewerLighting();
        co_await The<GameplayCameraService>().AssignCameras();
        Logger::Info("PlayLoadedLevel", Owner::Tag10, {{"duration", std::to_string(Clock::Seconds() - start)}},
                     ReportingMethod::LocalOnly);
        if (engine::SceneObject* root = _sceneRoot.Get()) root->SetActive(true);
        if (_curLoadData.IsRemote()) co_return co_await StartMatch(std::move(onLoaded));
        onLoaded();
        The<GameController>().BattleStart();
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Exception in PlayLoadedLevel", Owner::Tag10);
    }
}

static std::string AvatarOf(const std::string& heroId)
{
    return "atlas-hero_icons[" + (heroId.empty() ? SO_GameDefs::Current().DefaultAvatarHeroID : heroId) + "]";
}

Task<LevelScreenData> GameplayLoadingService::DescribePlayers()
{
    LevelScreenData screen;
    screen.isAuto = _curLoadData.RunAuto;
    if (_curLoadData.Mode != sim::GameMode::PlayerVsPlayer) co_return screen;

    // A human opponent is shown with the name and picture of their account, an AI with those of its AI logic.
    const auto* ai = _aiLogic ? _aiLogic->AiInfo.get() : nullptr;
    screen.opponentPlayerName = ai && !ai->Name.Str().empty() ? ai->Name.Str() : "?";
    screen.opponentPlayerAvatar = ai && !ai->Avatar.Str().empty() ? ai->Avatar.Str() : AvatarOf("");
    if (_curLoadData.IsRemote())
    {
        if (auto* screens = ServicesManager::Get<IMatchScreens>()) co_await screens->PreloadVersus();
        const auto match = The<RemoteSimService>().GetMatch();
        if (match && match->LocalPlayer.LookupInfo)
        {
            screen.localPlayerName = match->LocalPlayer.LookupInfo->ScreenName;
            screen.localPlayerAvatar = AvatarOf(match->LocalPlayer.LookupInfo->AccountAvatar);
        }
        if (match && match->OpponentPlayer.LookupInfo)
        {
            screen.opponentPlayerName = match->OpponentPlayer.LookupInfo->ScreenName;
            screen.opponentPlayerAvatar = AvatarOf(match->OpponentPlayer.LookupInfo->AccountAvatar);
        }
        co_return screen;
    }
    const auto& account = The<AccountService>();
    std::string avatar;
    bool isFallback = false;
    if (account.TryGetAccountAvatar(avatar, isFallback)) screen.localPlayerAvatar = AvatarOf(avatar);
    const auto infos = co_await The<PlayerService>().FetchPlayerInfos({account.GetId()});
    if (!infos.empty()) screen.localPlayerName = infos.begin()->second->ScreenName;
    co_return screen;
}

// Waits for all players, and introduces them to each other before the battle begins.
Task<> GameplayLoadingService::StartMatch(Loaded onLoaded)
{
    const auto match = The<RemoteSimService>().GetMatch();
    if (!match) co_return;
    The<RemoteSimService>().SendLoadedMessage();
    const Task<> longestWait = Delay(15);
    while (!match->AllPlayersLoaded() && !match->IsMatchCancelled() && longestWait.IsRunning())
        co_await WhenAny(match->Changed(), longestWait);
    if (!match->AllPlayersLoaded())
    {
        if (auto* connections = ServicesManager::Get<IMatchConnections>()) connections->LeaveLobby();
        co_return co_await ShowRestartError(
            "battle_load_error_title", "battle_timed_out_desc", "Failed to load battle",
            match->IsMatchCancelled() ? "match was cancelled" : "timed out waiting for all players to be ready");
    }
    onLoaded();
    co_await Delay(0.8);
    if (auto* screens = ServicesManager::Get<IMatchScreens>())
        co_await screens->ShowVersus(std::const_pointer_cast<const ActiveMatchInfo>(match));
    co_await Delay(3.5);
    The<RemoteSimService>().SendInLevelMessage();
    The<GameController>().BattleStart();
}

// --- cleanup

void GameplayLoadingService::PauseSenders(bool pause) const
{
    if (const auto log = Loggly::Instance()) log->Pause(pause);
    if (auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>()) telemetry->PauseSending(pause);
    if (auto* telemetry = ServicesManager::Get<NqtTelemetryService>()) telemetry->PauseSending(pause);
}

void GameplayLoadingService::Cleanup(bool destroyService)
{
    if (!std::exchange(_isCleanedUp, true))
    {
        ServicesManager::Delete<GameController>(); // first: its views use the others while they are destroyed
        ServicesManager::Delete<RemoteSimService>();
        ServicesManager::Delete<LocalSimService>();
        ServicesManager::Delete<NetworkLogService>();
        ServicesManager::Delete<GameplayEntityViewFactory>();
        ServicesManager::Delete<SimInputService>();
        if (auto* vfx = ServicesManager::Get<VfxService>()) vfx->Clear(); // null at the program's end
        UnloadGameplayScene();
        if (auto* cache = ServicesManager::Get<ResourceCache>())
        {
            cache->RemoveGroup("main_combat");
            cache->UnloadUnused();
        }
        GameEvents::OnLevelExit::Fire();
    }
    PauseSenders(false);
    if (destroyService) ServicesManager::Delete<GameplayLoadingService>();
}

void GameplayLoadingService::UnloadGameplayScene()
{
    if (!_environment) return;
    if (auto* lighting = ServicesManager::Get<LightingService>()) lighting->OnGameplaySceneUnloaded(_environment.Get());
    engine::UnloadScene(std::exchange(_environment, nullptr)).Forget();
}

// --- for others

Task<bool> GameplayLoadingService::DownloadAndLoadHeroes(std::vector<std::shared_ptr<const HeroInstance>> heroes,
                                                         std::string cacheGroup)
{
    return battle::DownloadAndLoadHeroes(Hero::ConvertHeroInstancesToSnapshots(heroes), std::move(cacheGroup));
}

static std::string EnvironmentAddress(const GameplayLevelData& level)
{
    return "Assets/Scenes/Levels/" + level.ViewAsset(0);
}

std::vector<std::string> GameplayLoadingService::BuildAddressesRequiredForLevel(
    const GameplayLevelData& level, const std::vector<std::string>& heroIds, const std::vector<std::string>& enemyIds)
{
    std::vector<std::string> addresses{EnvironmentAddress(level), "atlas-hero_icons"};
    for (const std::string& id : heroIds)
        if (const auto* hero = Row<SO_HeroData>(id))
            addresses.push_back(ModelAddress(hero->AssetName));
        else
            Logger::Error("Missing hero data", Owner::Tag10, {{"hero_id", id}});
    for (const std::string& id : enemyIds)
        if (const auto* enemy = Row<SO_EnemyData>(id)) addresses.push_back(ModelAddress(enemy->AssetName));
    if (ToLower(level.Id()) != ToLower(SO_GameDefs::Current().firstLevelId)) return addresses;
    if (const auto* further = The<GameDataService>().GetResource<SO_AdditionalFirstLevelDownloadAddresses>(false))
        for (const auto& row : *further)
            if (std::ranges::find(addresses, row.Address.Str()) == addresses.end()) addresses.push_back(row.Address);
    return addresses;
}

void GameplayLoadingService::CalcLastLoadTimeStats(int& loadTimeMs, int& downloadTimeMs) const
{
    loadTimeMs = static_cast<int>(std::lround(_loadSeconds * 1000));
    downloadTimeMs = static_cast<int>(std::lround(_downloadSeconds * 1000));
}
} // namespace battle
