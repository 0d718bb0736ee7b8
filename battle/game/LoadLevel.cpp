// Loads a battle step by step. The numbers of the steps are in the error codes that players report.
#include "KeltoGameDataTypes/AiLogic.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/runtime/WaveSpawnAnalysis.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/matchrecords_generated.h"
#include "KeltoNetworking/match/messages_generated.h"
#include "KeltoRules/HeroMessages.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/battle/AiUtility.h"
#include "ZorvikCore/Clock.h"
#include "battle/client/LightingService.h"
#include "battle/client/SimInputService.h"
#include "battle/game/AutoPlayService.h"
#include "battle/game/GameController.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/game/LocalSimService.h"
#include "battle/game/RemoteSimService.h"
#include "battle/visuals/CommonVfxLibrary.h"
#include "battle/visuals/EntityLoading.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/GameplayEntityViewFactory.h"
#include "battle/visuals/Scenery.h"
#include "engine/assets/Template.h"
#include "engine/draw/Sprite.h"
#include "engine/world/Scenes.h"
#include "services/account/AccountService.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "shell/ContentDownloadService.h"
#include "shell/NetworkLogService.h"
#include "shell/QualitySettingsService.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/DevicePerformanceCapabilities.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/screens/ScreenDirector.h"

namespace battle
{
using ErrorCode = LoadLevelResult::ErrorCode;

static const std::string battleGroup = "main_combat";
static const std::string commonGroup = "main_combat_common"; // kept from one battle to the next
static const LoadLevelResult good{.success = true};

enum class GameplayLoadingService::LoadingPercent : int
{
    Start = 0,
    LoadCommonGamedata = 10,
    CreateGame = 20,
    DownloadSceneDependencies = 40,
    LoadScene = 50,
    LoadHeroIcons = 55,
    LoadMap = 60,
    LoadEnemies = 65,
    LoadHeroes = 75,
    LoadLevelRunInfo = 76,
    LoadCamera = 77,
    LoadCommonVfx = 80,
    WaitForLoads = 85,
    LoadTutorial = 87,
    LoadLevelScreen = 96,
    Finish = 100
};

struct GameplayLoadingService::Load
{
    int step = 0;
    std::string playerId;
    const data::LevelDataT* level = nullptr;
    std::optional<GameplayLevelData> gameplay;
    std::optional<Task<ConnectToMatchResult>> connection; // connection to a match, made while the battle loads

    std::vector<sim::HeroSnapshot> heroes, localHeroes; // those of all players, and of this one
    std::vector<HeroUniqueId> lenderHeroes;
    std::vector<std::string> heroIds, enemyIds;
    std::string aiLogicId;

    std::vector<ViewAssetConfig> views;
    std::optional<sim::SimInitResultPlayerData> localPlayer, otherPlayer;
    bool isFirstClear = false;
};

GameplayLoadingService::GameplayLoadingService()
{
    ServicesManager::Set<GameController>(Make<GameController>());
    AppLoopEvents::OnUpdate::RegisterListener<&GameplayLoadingService::OnUpdate>(this);
    DownloadStatusChanged::RegisterListener<&GameplayLoadingService::OnDownloadStatusChanged>(this);
}

GameplayLoadingService::~GameplayLoadingService() = default;

LoadLevelResult GameplayLoadingService::Failure(std::string reason, ErrorCode code, bool logs) const
{
    std::string line = reason;
    if (code != ErrorCode::FailedToGetAiLogic)
        line.front() = static_cast<char>(std::toupper(static_cast<unsigned char>(line.front())));
    if (logs) Logger::Error(line, Owner::Tag10, {{"levelId", _curLoadData.LvlId}});
    return {false, std::move(reason), code, _load->step};
}

Task<LoadLevelResult> GameplayLoadingService::LoadLevelInternal(LevelLoadData data)
{
    using Self = GameplayLoadingService;
    const double start = Clock::Seconds();
    _curLoadData = std::move(data);
    _load = std::make_unique<Load>();
    LoadLevelResult result;
    try
    {
        for (const auto step : {&Self::MakeServices, &Self::ChooseHeroes, &Self::Download, &Self::LoadEnvironment,
                                &Self::LoadUnits, &Self::MeetPlayers, &Self::SetUpBattle, &Self::SetUpScreen})
            if (result = co_await (this->*step)(); !result.success) break;
    }
    catch (const std::exception&)
    {
        Logger::Exception(
            std::current_exception(), "Exception in level load", Owner::Tag10,
            {{"progressStep", std::to_string(_load->step)}, {"loadProgress", std::to_string(_loadProgress)}});
        result = Failure("exception loading level", ErrorCode::Exception, false);
    }
    _loadSeconds = Clock::Seconds() - start;
    _load.reset();
    co_return result;
}

void GameplayLoadingService::OnLoadStepEnded(LoadingPercent percent)
{
    _loadProgress = static_cast<float>(percent) * 0.01f;
    LoadingPercentChanged::Fire(_loadProgress);
}

// Moves the loading bar during the download, from this step's position to that of the next one.
void GameplayLoadingService::OnDownloadStatusChanged(const DownloadStatus& status)
{
    if (!_load || status.isPreload || status.totalBytes <= 0) return;
    const float done = static_cast<float>(status.bytesDownloaded) / static_cast<float>(status.totalBytes);
    LoadingPercentChanged::Fire(0.2f + 0.2f * done);
}

// --- before anything is loaded

Task<LoadLevelResult> GameplayLoadingService::MakeServices()
{
    Load& load = *_load;
    if (_curLoadData.IsRemote()) PauseSenders(true);
    load.step = 1;
    OnLoadStepEnded(LoadingPercent::Start);
    load.step = 2;
    The<ResourceCache>().UnloadUnused();
    load.step = 3;
    if (DevicePerformanceCapabilities::IsVeryLowMemoryDevice()) The<ScreenDirector>().ClearCache();
    load.playerId = The<AccountService>().GetId();
    load.step = 4;
    ServicesManager::Set<SimInputService>(Make<SimInputService>());
    ServicesManager::Set<NetworkLogService>(Make<NetworkLogService>());
    auto* remote = ServicesManager::Set<RemoteSimService>(Make<RemoteSimService>());
    load.step = 5;
    if (_curLoadData.IsRemote()) load.connection = remote->ConnectToNewMatch(_curLoadData.RemoteMatchInfo);
    const auto& abGameData = The<AbGameDataService>();
    load.level = abGameData.GetItem<SO_LevelData>(_curLoadData.LvlId);
    load.gameplay = LevelUtility::GetGameplayLevelData(_curLoadData.LvlId, abGameData, true);
    if (!load.level || !load.gameplay)
        return DoneTask(Failure("could not load gameplay level data", ErrorCode::CouldNotLoadGameplayLevelData));
    load.step = 33;
    OnLoadStepEnded(LoadingPercent::LoadCommonGamedata);
    return DoneTask(good);
}

LoadLevelResult GameplayLoadingService::ChooseOpponent(const std::string& logicId)
{
    const auto* all = AllRows<SO_AiLogic>();
    _aiLogic = all ? all->GetAiLogic(logicId) : nullptr;
    _load->aiLogicId = logicId;
    return _aiLogic ? good : Failure("failed to get ai logic", ErrorCode::FailedToGetAiLogic);
}

static std::vector<sim::HeroSnapshot> GetOwnHeroes(const LevelLoadData& data)
{
    if (data.Recording) return data.Recording->heroSnapshots;
    const auto& autoPlay = The<AutoPlayService>();
    std::vector<sim::HeroSnapshot> team;
    for (const HeroUniqueId& id : data.LocalGetTeam())
        if (data.RunAuto)
        {
            // Uses the hero as it was in the recorded battle; otherwise, this battle would diverge from it.
            const auto* recorded = autoPlay.GetHeroSnapshot(data.LvlId, id);
            if (recorded)
                team.push_back(*recorded);
            else
                Logger::Error("Hero Snapshot was null!", Owner::Tag10, {{"HeroUniqueID", id.ToText()}});
        }
        else if (const HeroRecord hero = The<HeroService>().GetHero(id); hero && Hero::GetHeroData(hero->HeroId))
            team.push_back(Hero::ConvertHeroInstanceToSnapshot(*hero)); // heroes unknown to this game data are left out
    return team;
}

static std::vector<sim::HeroSnapshot> GetLenderHeroes(const GameplayLevelData& level)
{
    std::vector<sim::HeroSnapshot> heroes;
    for (const Text& id : level.LenderHeroIds())
        if (const auto* row = Row<SO_LenderHeroData>(id))
            heroes.push_back(Hero::ConvertHeroInstanceToSnapshot(
                HeroInstance::CreateFakeWithUniqueId(row->HeroId, row->Level, row->Asc, row->Evo, row->Skill, 0)));
    return heroes;
}

Task<LoadLevelResult> GameplayLoadingService::ChooseHeroes()
{
    Load& load = *_load;
    load.step = 34;
    const auto& gameData = The<GameDataService>();
    const auto add = [](auto& list, const auto& more) { list.insert(list.end(), more.begin(), more.end()); };
    const bool bringsTeam = !load.gameplay->LenderHeroesOnly();
    if (_curLoadData.IsRemote())
        for (const auto& player : _curLoadData.RemoteMatchInfo->Players)
        {
            const auto heroes = sim::BuildHeroSnapshotListFromNetMessage(player->HeroesBroughtIn);
            if (bringsTeam) add(load.heroes, heroes);
            if (bringsTeam && player->PlayerId == load.playerId) add(load.localHeroes, heroes);
            if (player->IsAi)
                if (const LoadLevelResult result = ChooseOpponent(player->AiLogicId); !result.success)
                    return DoneTask(result);
        }
    else if (bringsTeam)
        load.heroes = load.localHeroes = GetOwnHeroes(_curLoadData);

    if (!_curLoadData.IsRemote() && _curLoadData.Mode == sim::GameMode::PlayerVsPlayer)
    {
        const auto logicId = sim::AiUtility::TryGenAiLogicIdFromSeed(load.gameplay->Id(), 0, gameData);
        if (!logicId || logicId->empty())
            return DoneTask(Failure("failed to randomize ai logic id", ErrorCode::FailedToGetAiLogic));
        if (const LoadLevelResult result = ChooseOpponent(*logicId); !result.success) return DoneTask(result);
        add(load.heroes, sim::AiUtility::ExtractTeamFromLogicId(*logicId, gameData));
    }
    const auto recording =
        _curLoadData.RunAuto ? The<AutoPlayService>().GetAutoLog(_curLoadData.LvlId) : _curLoadData.Recording;
    for (sim::HeroSnapshot hero : GetLenderHeroes(*load.gameplay))
    {
        // When a recording is repeated, the lent hero is as it was then. Otherwise, if the player owns the same hero,
        // the stronger of the two fights.
        const auto own = std::ranges::find(load.localHeroes, hero.Id, &sim::HeroSnapshot::Id);
        if (recording)
            if (const auto then = std::ranges::find(recording->heroSnapshots, hero.Id, &sim::HeroSnapshot::Id);
                then != recording->heroSnapshots.end())
                hero = *then;
        if (own != load.localHeroes.end())
        {
            if (recording || Hero::ComputeHeroScore(*own) >= Hero::ComputeHeroScore(hero)) continue;
            std::erase_if(load.heroes, [id = own->HeroUniqueId](const auto& one) { return one.HeroUniqueId == id; });
            load.localHeroes.erase(own);
        }
        load.heroes.push_back(hero);
        load.localHeroes.push_back(hero);
        load.lenderHeroes.push_back(hero.HeroUniqueId);
    }
    load.step = 35;
    for (const sim::HeroSnapshot& hero : load.heroes) load.heroIds.push_back(hero.Id);
    load.enemyIds =
        WaveSpawnAnalysis::GetEnemiesToLoad(gameData, The<AbGameDataService>(), load.gameplay->Id(), load.heroIds);
    return DoneTask(good);
}

// --- loading

Task<LoadLevelResult> GameplayLoadingService::Download()
{
    Load& load = *_load;
    load.step = 36;
    OnLoadStepEnded(LoadingPercent::CreateGame);
    const double start = Clock::Seconds();
    const auto addresses = BuildAddressesRequiredForLevel(*load.gameplay, load.heroIds, load.enemyIds);
    const bool isThere = co_await The<ContentDownloadService>().DownloadDependencies(addresses);
    load.step = 37;
    _downloadSeconds = Clock::Seconds() - start;
    if (!isThere) co_return Failure("failed to download dependencies for gameplay level");
    load.step = 38;
    OnLoadStepEnded(LoadingPercent::DownloadSceneDependencies);
    co_return good;
}

Task<LoadLevelResult> GameplayLoadingService::LoadEnvironment()
{
    Load& load = *_load;
    load.step = 39;
    const std::string address = "Assets/Scenes/Levels/" + load.gameplay->ViewAsset(0);
    Logger::Info("Loading environment scene", Owner::Tag10, {{"scene", address}}, ReportingMethod::LocalOnly);
    const engine::LoadedScene scene = co_await engine::LoadScene(address, engine::SceneMode::Additive);
    if (!scene)
    {
        Logger::Error("Could not load environment scene", Owner::Tag10,
                      {{"map", load.gameplay->Id()}, {"scene", address}, {"error", scene.error}});
        co_return Failure("failed to load environment scene", {}, false);
    }
    _environment = scene.scene;
    const auto& roots = scene.scene->Roots();
    if (roots.size() != 1) co_return Failure("environment scene does not have exactly one root object");
    load.step = 40;
    The<LightingService>().OnGameplaySceneLoaded(*scene.scene.Get());
    _sceneRoot = roots.front().get();
    _sceneRoot->SetActive(false);
    _sceneRoot->Add<GameWorldVfxRoot>();
    co_return good;
}

Task<LoadLevelResult> GameplayLoadingService::LoadUnits()
{
    Load& load = *_load;
    load.step = 41;
    OnLoadStepEnded(LoadingPercent::LoadScene);
    for (const std::string& id : load.heroIds)
        if (const data::HeroDataT* hero = Hero::GetHeroData(id); hero && !hero->TriangleIcon.Str().empty())
            The<ResourceCache>().LoadAssetToGroup<engine::Sprite>(hero->TriangleIcon, battleGroup).Forget();
    load.step = 42;
    OnLoadStepEnded(LoadingPercent::LoadHeroIcons);
    const MapLoadingTaskResult map = co_await LoadMap(*load.gameplay);
    if (!map.Success) co_return Failure("could not load gameplay level data", ErrorCode::CouldNotLoadGameplayLevelData);
    load.step = 43;
    OnLoadStepEnded(LoadingPercent::LoadMap);
    const EnemyLoadingTaskResult enemies = co_await LoadEnemies(load.enemyIds);
    if (!enemies.Success) co_return Failure("could not load heroes or enemies", ErrorCode::CouldNotLoadEnemies);
    load.step = 44;
    OnLoadStepEnded(LoadingPercent::LoadEnemies);
    for (const std::string& address : map.GadgetViewAddresses) load.views.push_back({address, 1});
    for (const std::string& address : enemies.EnemyViewAddresses) load.views.push_back({address, 5});
    load.step = 45;
    // A hero's look depends on the progression with which it fights, which the level may normalise.
    const auto fighters = sim::HeroUtility::NormalizeHeroProgression(load.heroes, *load.level, The<GameDataService>());
    const AllHeroesLoadedTaskResult heroes = co_await LoadHeroes(fighters, battleGroup, Models::Load);
    if (!heroes.WasSuccessful()) co_return Failure("could not load heroes", ErrorCode::CouldNotLoadHeroes);
    for (const HeroLoadingTaskResult& hero : heroes.HeroLoadResults) load.views.push_back({hero.ViewAsset, 1});
    co_return good;
}

// --- players

Task<LoadLevelResult> GameplayLoadingService::MeetPlayers()
{
    if (_curLoadData.IsRemote()) co_return co_await MeetMatchPlayers();
    Load& load = *_load;
    load.step = 20;
    auto* sim = ServicesManager::Set<LocalSimService>(Make<LocalSimService>());
    load.step = 23;
    int stars = 0;
    if (const auto runs = co_await The<WorldService>().GetLevelRunInfo({_curLoadData.LvlId}); !runs.empty())
        stars = runs.front().GetStars();
    load.step = 24;
    sim::SimInitData init{.levelId = _curLoadData.LvlId, .stars = stars, .mode = _curLoadData.Mode};
    init.players.push_back({.playerId = load.playerId, .heroes = load.localHeroes});
    if (_curLoadData.Mode == sim::GameMode::PlayerVsPlayer)
        init.players.push_back(LocalSimService::CreateForAi(load.aiLogicId));
    else
        load.isFirstClear = stars < 1;
    const sim::SimInitResultData result = sim->Init(init);
    load.step = 25;
    if (!result.success) co_return Failure("failed to init local sim", ErrorCode::LocalSimInitFail);
    for (const auto& player : result.playerInitData)
        (player.playerId == load.playerId ? load.localPlayer : load.otherPlayer) = player;
    load.step = 30;
    if (!load.localPlayer) co_return Failure("local player data not set", ErrorCode::LocalPlayerDataNotSet);
    co_return good;
}

Task<LoadLevelResult> GameplayLoadingService::MeetMatchPlayers()
{
    Load& load = *_load;
    const ConnectToMatchResult result = co_await *load.connection;
    load.step = 10;
    const std::string failed = "failed to connect to remote sim: ";
    if (!result.Connected) co_return Failure(failed + "not connected", ErrorCode::FailedRemoteConnection);
    if (!result.LoginResponse) co_return Failure(failed + "no login response", ErrorCode::NoRemoteLoginResponse);
    if (!result.LoginResponse->Success)
        co_return Failure(failed + "bad login response", ErrorCode::BadRemoteLoginResponse);
    load.step = 11;
    int index = 0;
    for (const auto& player : result.LoginResponse->Players)
        (player->PlayerId == load.playerId ? load.localPlayer : load.otherPlayer) =
            sim::SimInitResultPlayerData{.playerId = player->PlayerId,
                                         .playerIndex = index++,
                                         .playerHandle = sim::PlayerHandle(player->PlayerSimHandle),
                                         .heroInfos = sim::BuildHeroSnapshotListFromNetMessage(player->Heroes)};
    load.step = 12;
    if (!load.localPlayer) co_return Failure("Failed to find local player", ErrorCode::FailedFindLocalPlayer);
    load.step = 30;
    co_return good;
}

// --- setup

Task<LoadLevelResult> GameplayLoadingService::SetUpBattle()
{
    Load& load = *_load;
    load.step = 46;
    engine::SceneObject* root = _sceneRoot.Get();
    engine::SceneObject* entityViews = root->AddChild(Make<engine::SceneObject>("Entity Views"));
    entityViews->SetSiblingIndex(0);
    entityViews->SetLocalScale(Vec3{1, 1, 1} * 1.3f); // larger than their tiles, to be recognisable on a phone
    auto* factory = ServicesManager::Set<GameplayEntityViewFactory>(Make<GameplayEntityViewFactory>());
    factory->Init(*entityViews, load.views);
    load.step = 47;
    OnLoadStepEnded(LoadingPercent::LoadHeroes);
    auto& game = The<GameController>();
    using enum AutoPlayService::LogStatus;
    game.SetAuto(_curLoadData.RunAuto);
    const bool isSetUp = game.Init(
        {.level = load.level,
         .battleId = _curLoadData.BattleId,
         .playerId = load.playerId,
         .mode = _curLoadData.Mode,
         .isRemotePlay = _curLoadData.IsRemote(),
         .match = The<RemoteSimService>().GetMatch(),
         .heroes = load.localPlayer->heroInfos,
         .lenderHeroes = load.lenderHeroes,
         .isRecorded = _curLoadData.RunAuto,
         .autoLogExistedAtStart = The<AutoPlayService>().GetLevelAutoStatus(_curLoadData.LvlId) == PresentAndValid},
        root, *load.localPlayer, load.otherPlayer ? &*load.otherPlayer : nullptr, load.isFirstClear);
    if (!isSetUp) co_return Failure("could not load gameplay level data", ErrorCode::CouldNotLoadGameplayLevelData);

    load.step = 48;
    OnLoadStepEnded(LoadingPercent::LoadLevelRunInfo);
    auto& cache = The<ResourceCache>();
    const auto camera = co_await cache.LoadAssetToGroup<engine::Template>("main_camera", commonGroup);
    if (!camera) co_return Failure("could not load the camera");
    engine::SceneObject* mainCamera = engine::Copy(*camera->Root(), _sceneRoot.Get());
    mainCamera->SetName("MainCamera");
    The<GameplayCameraService>().Init(*mainCamera, *load.gameplay);

    load.step = 49;
    OnLoadStepEnded(LoadingPercent::LoadCamera);
    for (const std::string& address : CommonVfx().GetCommonAssets())
        if (!co_await cache.LoadAssetToGroup<engine::Template>(address, commonGroup))
            co_return Failure("could not load common vfx", ErrorCode::CommonVfxFailLoad, false);
    load.step = 50;
    OnLoadStepEnded(LoadingPercent::LoadCommonVfx);
    co_await cache.AwaitGroup(commonGroup);
    co_await cache.AwaitGroup(battleGroup);
    co_return good;
}

// Starts the simulation before the battle's screen is shown.
Task<LoadLevelResult> GameplayLoadingService::SetUpScreen()
{
    Load& load = *_load;
    load.step = 51;
    OnLoadStepEnded(LoadingPercent::WaitForLoads);
    if (!_curLoadData.RunAuto) co_await The<GameController>().CheckLoadTutorial();
    load.step = 52;
    OnLoadStepEnded(LoadingPercent::LoadTutorial);
    load.step = 53;
    co_await The<ScreenDirector>().CacheScreen("ui-screen-level");
    OnLoadStepEnded(LoadingPercent::LoadLevelScreen);
    if (auto* sim = ServicesManager::Get<LocalSimService>())
    {
        const auto log =
            _curLoadData.RunAuto ? The<AutoPlayService>().GetAutoLog(_curLoadData.LvlId) : _curLoadData.Recording;
        sim->StartCurrentSim(load.localPlayer->playerHandle, _curLoadData.BattleId, log.get());
    }
    The<QualitySettingsService>().OnGameplayLevelLoaded();
    OnLoadStepEnded(LoadingPercent::Finish);
    co_return good;
}
} // namespace battle
