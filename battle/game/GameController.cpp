#include "battle/game/GameController.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoSimulation/GameSim.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/above/Contingencies.h"
#include "battle/above/IBattleScreens.h"
#include "battle/above/IMatchScreens.h"
#include "battle/client/GameEvents.h"
#include "battle/client/TickManager.h"
#include "battle/game/BattleDeeds.h"
#include "battle/game/BattleEnd.h"
#include "battle/game/BattleReturn.h"
#include "battle/game/GridPlacementHandler.h"
#include "battle/game/LocalSimService.h"
#include "battle/game/RemoteSimService.h"
#include "battle/visuals/BattleVisuals.h"
#include "battle/visuals/EnemyPathVisuals.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "engine/scene/Engine.h"
#include "services/GameDefs.h"
#include "services/above/IBattle.h"
#include "services/account/AccountService.h"
#include "services/account/FeatureUnlocks.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/screens/ScreenController.h"
#include "widgets/QuitGameDialog.h"

namespace battle
{
REFLECT_ENUM(GameState, Normal, Paused, SettingsShown, GameOver, PlacingHero, HeroRotationSelection, HeroSummoning,
             DialogOpen, ExaminingEntity, Restarting, Inactive, WaitingForBattleEnd, WaitingForBattleEndTutorial)
using enum GameState;
using engine::SceneObject;

GameController::GameController()
{
    ServicesManager::Share<IGame>(this);
}

GameController::~GameController() = default;

// --- setup and cleanup

static SceneObject* AddChild(SceneObject& parent, const char* name)
{
    return parent.AddChild(Make<SceneObject>(name));
}

bool GameController::Init(BattleRun run, SceneObject* viewRoot, const sim::SimInitResultPlayerData& localPlayer,
                          const sim::SimInitResultPlayerData* otherPlayer, bool considerAsFirstClear)
{
    _run = std::move(run);
    const std::string& levelId = _run.level->Id;
    _gameplayLevelData = LevelUtility::GetGameplayLevelData(levelId, The<AbGameDataService>(), true);
    if (!_gameplayLevelData) return false;
    _state.SetStateInternal(Normal);

    SceneObject* level = engine::Engine::Current()->ActiveScene()->AddRoot(Make<SceneObject>("Level"));
    _levelRoot = level;
    viewRoot->SetName("Level View");
    viewRoot->SetParent(level, engine::Keep::LocalPlace);
    AddChild(*level, "Enemies");
    SceneObject* placements = AddChild(*level, "Placements");
    auto* grid = ServicesManager::Share(placements->Add<GridPlacementHandler>());

    ConnectEvents();
    auto* ticks = ServicesManager::Set<TickManager>(Make<TickManager>(IsPvp()));
    ticks->Heed(TickManager::Preference::To<&GameController::GetPreferredTickMode>(this));
    // Made before the visuals, so that its units get events first.
    auto* view = ServicesManager::Set<SimViewService>(Make<SimViewService>());
    BattleVisuals::Make(*level, IsPvp());
    if (!view->ConnectToSim({levelId, _run.isRemotePlay, considerAsFirstClear, &localPlayer, otherPlayer}))
        return false;

    LevelMapView& map = *view->GetMapView();
    _placement = std::make_unique<GamePlacementHelper>(map, _state);
    grid->Init(map, *_placement);
    grid->Disable(); // until a hero is placed
    BuildMapPathVisuals(*AddChild(*placements, "Map Visuals"), map, _gameplayLevelData->ShowEndpointBoxes());
    viewRoot->SetPosition(map.GetMapCenter());
    GameEvents::OnBattleSetUp::Fire(*level);
    return true;
}

void GameController::ConnectEvents()
{
    using Self = GameController;
    _end = Make<BattleEnd>(*this, _state);
    _deeds = Make<BattleDeeds>();
    GameEvents::CombatQuitRequested::RegisterListener<&Self::OnCombatQuitRequested>(this);
    GameEvents::CombatDebugWinRequested::RegisterListener<&Self::OnCombatDebugWinRequested>(this);
    ScreenDirectorEvents::ScreenWillPresentDialog::RegisterListener<&Self::OnScreenWillPresentDialog>(this);
    ScreenDirectorEvents::ScreenDidHideDialogs::RegisterListener<&Self::OnScreenDidHideDialogs>(this);
    TutorialEvents::Contingency::ClientHeroDeployEvent::RegisterListener<&Self::OnHeroDeployed>(this);
    TutorialEvents::Contingency::ClientHeroDeathEvent::RegisterListener<&Self::OnHeroDeath>(this);
}

void GameController::BattleStart()
{
    The<TickManager>().StartTicking();
}

// Destroys the scene with its views last, because the services still use them while they end.
void GameController::OnDestroy()
{
    if (!IsActive()) return;
    GameEvents::OnBattleCleanup::Fire();
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::Combat);
    _end.reset();
    _deeds.reset();
    ServicesManager::Delete<TickManager>();
    ServicesManager::Delete<GridPlacementHandler>();
    ServicesManager::Delete<SimViewService>();
    BattleVisuals::Delete();
    _placement.reset();
    _state.SetStateInternal(Inactive);
    IBattle::hasEnded.Tell();
    if (SceneObject* level = _levelRoot.Get()) engine::DestroyNow(level);
}

// --- the current state

bool GameController::GameIsRunning() const
{
    return !InGameEndedState() && State() != Restarting && IsActive();
}

bool GameController::InGameEndedState() const
{
    return State() == GameOver || State() == WaitingForBattleEnd || State() == WaitingForBattleEndTutorial;
}

bool GameController::AllowActionCams() const
{
    return The<AccountService>().UseActionCams() && !IsPvp() &&
           SO_GameDefs::Current().Camera.ACTION_CAM_STYLE != ActionCamStyles::None;
}

bool GameController::BoostsAvailableForGameMode() const
{
    return _run.mode == sim::GameMode::PlayerVsPlayer || FeatureUnlocks::IsFeatureUnlocked(data::SystemId::HeroBoost);
}

bool GameController::GameStartedAsAuto() const
{
    return The<BattleReturn>().IsAutoPlay;
}

void GameController::SetAuto(bool isAuto)
{
    The<BattleReturn>().IsAutoPlay = isAuto;
}

LevelMapView* GameController::GetLevelMapView() const
{
    return The<SimViewService>().GetMapView();
}

bool GameController::DoesNextLevelExist() const
{
    return _run.level && BattleReturn::DoesNextLevelExist(_run.level->Id);
}

void GameController::SetLevelVisible(bool isVisible)
{
    if (SceneObject* level = _levelRoot.Get()) level->SetActive(isVisible);
}

void GameController::SendActivity(const HeroGameplayView& hero, const std::string& activity) const
{
    auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>();
    const TileView* tile = hero.GetTile();
    if (!telemetry || !tile || !The<SimViewService>().IsLocalPlayer(hero.State().OwningPlayerHandle)) return;
    const data::HeroDataT* row = hero.State().HeroData;
    telemetry->Send_herobattleactivity(_run.battleId, row ? row->Name.Str() : std::string(), activity,
                                       Format("{0},{1}", tile->GetCoord().x, tile->GetCoord().y));
}

// --- pausing

bool GameController::TryPause(bool isSettingsScreen)
{
    if (GetEndLog() && State() != GameOver) return false;
    CancelHeroPlacement();
    if (!IsPvp()) _state.SetState(isSettingsScreen ? SettingsShown : Paused);
    return true;
}

void GameController::Unpause()
{
    if (State() == Paused || State() == SettingsShown) _state.SetState(Normal);
}

void GameController::ShowQuit(std::string context)
{
    if (!GetEndLog()) AskWhetherToQuit(std::move(context)).Forget();
}

Task<> GameController::AskWhetherToQuit(std::string context)
{
    TryPause(true);
    const auto answer = co_await QuitGameDialog::Ask(IsPvp() ? "body_quit_pvp" : "body_quit_level");
    if (answer == QuitGameDialog::RequestState::Quit)
        GameEvents::CombatQuitRequested::Fire(context);
    else
        Unpause();
}

void GameController::ShowDebug()
{
    TryPause(true);
    The<IBattleScreens>().ShowDebugMenu().Forget();
}

void GameController::OnScreenWillPresentDialog(const std::string& screen, const std::string& dialog)
{
    // Ignores a chat that opens while the battle loads, because no event would report that it has closed.
    if (screen != "ui-screen-level" || dialog != "ui-screen-chat" || GameStartedAsAuto() || State() == Paused) return;
    _pausedByChat = TryPause(false) && State() == Paused;
}

void GameController::OnScreenDidHideDialogs(const std::string&)
{
    if (_pausedByChat && State() == Paused) Unpause();
    _pausedByChat = false;
}

// --- looking at units, and placing heroes

void GameController::ExamineEntity()
{
    if (State() == Normal) _state.SetState(ExaminingEntity);
}

void GameController::StopEntitySelection()
{
    if (State() == ExaminingEntity) _state.SetState(Normal);
}

HeroGameplayView* GameController::SelectedPlayerEntity() const
{
    return _placement ? _placement->SelectedPlayerEntity() : nullptr;
}

void GameController::EnterPlacementMode(HeroGameplayView& hero, int touchId)
{
    if (_placement && !GetEndLog()) _placement->SetToPlacementMode(hero, touchId);
}

void GameController::OnHeroRotationSelected(data::Facing facing, bool stillSummoning)
{
    if (_placement) _placement->OnHeroRotationSelected(facing, stillSummoning);
}

void GameController::CancelHeroPlacement()
{
    if (_placement) _placement->CancelPlacement();
}

Task<> GameController::OnHeroSummoned(bool success)
{
    if (State() != HeroSummoning)
    {
        Logger::Error("Trying to summon while not in edit mode.", Owner::Tag10,
                      {{"Mode", ToText(State())}, {"Delay", "Pre"}});
        co_return;
    }
    TutorialEvents::HeroWillBeSummoned::Fire();
    co_await GameDelay(0.05);
    if (State() != HeroSummoning) co_return; // the battle was paused, and the hero went back
    HeroGameplayView* hero = SelectedPlayerEntity();
    if (success && hero) The<SimViewService>().GetLocalPlayerView()->ClientSidePurchase(*hero);
    _placement->OnHeroSummoned();
    _state.SetState(Normal);
}

// --- the end

void GameController::OnCombatQuitRequested(const std::string&)
{
    if (State() == Normal || State() == Paused || State() == SettingsShown || State() == ExaminingEntity)
        EndGame(false, sim::BattleEndReason::Quit);
}

void GameController::OnCombatDebugWinRequested(const std::string&)
{
    if (GameIsRunning()) EndGame(true, sim::BattleEndReason::Finished);
}

const sim::BattleLog* GameController::GetEndLog() const
{
    return _end ? _end->GetLog() : nullptr;
}

void GameController::EndGame(bool win, sim::BattleEndReason reason)
{
    if (GetEndLog()) return;
    auto* sim = ServicesManager::Get<LocalSimService>();
    if (!sim)
    {
        if (auto* match = ServicesManager::Get<RemoteSimService>()) match->LeaveForGood();
        if (auto* screens = ServicesManager::Get<IMatchScreens>(); screens && _run.match) screens->Leave(*_run.match);
        return The<BattleReturn>().GoToHome().Forget();
    }
    const auto& view = The<SimViewService>();
    std::vector<sim::PlayerHandle> winners;
    if (win)
        winners.push_back(view.GetLocalPlayerHandle());
    else if (const PlayerView* opponent = view.GetOpponentPlayerView())
        winners.push_back(opponent->Handle());
    sim->EndCurrentSim(reason, winners);
}
} // namespace battle
