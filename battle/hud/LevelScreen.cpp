#include "battle/hud/LevelScreen.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Exceptions.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/GameEvents.h"
#include "battle/client/LightingService.h"
#include "battle/client/TickManager.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/hud/AutoPlayUI.h"
#include "battle/hud/CameraToggle.h"
#include "battle/hud/HeroSidebar.h"
#include "battle/hud/IncomingEnemyTooltip.h"
#include "battle/hud/LevelScreenHeaderGroup.h"
#include "battle/hud/NextWaveButtonGroup.h"
#include "battle/hud/RunningBattle.h"
#include "battle/hud/SummonRotationUI.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/GamespaceUI.h"
#include "battle/visuals/VfxService.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Canvas.h"
#include "shell/ProfilerService.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/AudioEvents.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/VersionText.h"

namespace battle
{
using namespace GameEvents;
using namespace TutorialEvents;

REFLECT(LevelScreen, ScreenController, Field(_headerGroup), Field(_nextWaveButtonGroup), Field(_heroSidebar),
        Field(_summonRotationUI), Field(_summoningAnim), Field(_gamespaceUI), Field(_incomingEnemyTooltip),
        Field(_autoPlayUI), Field(_cameraToggle), Field(_gameSpeedChangeButton), Field(_quitButton),
        Field(_debugButton), Field(_pauseButton), Field(_gameSpeedChangeText), Field(_pauseButtonAnimator),
        Field(_startWaveAnimator), Field(_stringVisualEventAnimator), Field(_stringVisualEventTexts),
        Field(_canvasGroup), Field(_screenEdgeAlert), Field(_screenEdgeAlertCurve), Field(_loadingSpinner),
        Field(_arcadeTextParent), Method(ShowQuit), Method(ShowDebug), Method(OnPausePressed), Method(OnSpeedPressed))

static void PlayMusic()
{
    PlaylistAudioEvents::ChangeMusicTrack::Fire("music-ingame", 2, false);
}

LevelScreen::HeroCounts LevelScreen::CountDeployableHeroes() const
{
    return _heroSidebar->CountDeployableHeroes();
}

HeroGameplayView* LevelScreen::GetFocusedHero() const
{
    return _heroSidebar->GetFocusedHero();
}

// --- setup

Task<> LevelScreen::OnBeginScreen(Any userData)
{
    _data = userData.GetOr(InitData());
    CheckVisibilityRequests();
    SetShown(_autoPlayUI, _data.isAuto);
    _summonRotationUI->Disable();
    SetShown(_summoningAnim, false);
    SetShown(_loadingSpinner, false);
    SetUpForLevel();
    SetUpButtons(Battle::Game().IsPvp());
    SetupAnimators();
    OnLevelScreenBegin::Fire();
    Listen();
    PlayMusic();
    return DoneTask();
}

// Sets up the parts that are removed whenever another screen covers this one.
void LevelScreen::SetUpForLevel()
{
    _gamespaceUI->Init();
    const GameplayLevelData* level = Battle::Level();
    if (!level) return;
    _headerGroup->Initialize(*level, _data);
    _nextWaveButtonGroup->Initialize(level->IsPvp());
}

void LevelScreen::SetUpButtons(bool isPvp)
{
    SetShown(_gameSpeedChangeButton, !isPvp);
    SetShown(_pauseButton, !isPvp);
    if (isPvp) TagSetVisibility::Fire({Tag::Level_Speed}, false);
    SetShown(_debugButton, VersionText::HasOpenedMenu());
    ShowPauseScreen(false);

    const GameplayLevelData* level = Battle::Level();
    _cameraToggle->Init(1);
    _cameraToggle->SetEnabled(isPvp && level && GameplayCameraService::EnableCameraToggleForLevel(*level));
    ShowSpeed(The<TickManager>().GetGameSpeed());
}

void LevelScreen::Listen()
{
    ClientLevelRestartEvent::RegisterListener<&LevelScreen::OnLevelRestarted>(this);
    GameStateChanged::RegisterListener<&LevelScreen::OnStateChanged>(this);
    GameEvents::OnGameTickScaleChanged::RegisterListener<&LevelScreen::OnTickScaleChanged>(this);
    CancelDeployment::RegisterListener<&LevelScreen::OnCancelHeroDeployment>(this);
    ClientEnemySpawnEvent::RegisterListener<&LevelScreen::OnEnemySpawned>(this);
    ClientPlayerDamageEvent::RegisterListener<&LevelScreen::OnPlayerDamaged>(this);
    GameplaySpeedChangedEvent::RegisterListener<&LevelScreen::ShowSpeed>(this);
    SimTimeDeltaEvent::RegisterListener<&LevelScreen::OnTimeElapsed>(this);
    RestrictFacingRequest::RegisterListener<&LevelScreen::OnRestrictFacing>(this);
    StringVisualEvent::RegisterListener<&LevelScreen::OnStringVisualEvent>(this);
    ArcadeTextInstantiatedEvent::RegisterListener<&LevelScreen::OnArcadeText>(this);
    ArcadeTextWillBeDestroyedEvent::RegisterListener<&LevelScreen::OnArcadeTextGoes>(this);
    ScreenDirectorEvents::ScreenWillPresentDialog::RegisterListener<&LevelScreen::OnWillPresentDialog>(this);
}

void LevelScreen::ScreenDidAppear(bool isFirstAppearance)
{
    if (!isFirstAppearance)
    {
        SetUpForLevel();
        _startWaveAnimator->Play("battle_start_countdown", _countdownShown); // goes on where it was
    }
    The<LightingService>().PopHeroViewerLighting();
    if (!_hasSentPerformance) The<ProfilerService>().StartFPSCounter("gameplay");
    ShowBanner(false);
    The<VfxService>().SetActiveLevelVfx(true);
}

void LevelScreen::ScreenWillDisappear()
{
    SendPerformance();
    _countdownShown = _startWaveAnimator->NormalizedTime();
    _headerGroup->Deinitialize();
    _nextWaveButtonGroup->Deinitialize();
    _gamespaceUI->Deinitialize();
    ShowBanner(false);
    The<VfxService>().SetActiveLevelVfx(false);
}

void LevelScreen::SendPerformance()
{
    if (std::exchange(_hasSentPerformance, true)) return;
    auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>();
    const data::LevelDataT* level = Battle::Game().GetLevelData();
    if (!telemetry || !level) return;
    ZorvikTelemetryService::MapPerformance report{
        .map_id = level->Id, .min_intro_fps = -1, .max_intro_fps = -1, .avg_intro_fps = -1};
    The<GameplayLoadingService>().CalcLastLoadTimeStats(report.load_time_ms, report.download_time_ms);
    const FrameRates rates = The<ProfilerService>().EndFPSCounter("gameplay").value_or(FrameRates());
    report.min_gameplay_fps = rates.min;
    report.max_gameplay_fps = rates.max;
    report.avg_gameplay_fps = rates.average;
    telemetry->Send_mapperformance(report);
}

// --- buttons

static bool IsWaitingForEnd()
{
    const GameState state = Battle::State();
    return state == GameState::WaitingForBattleEnd || state == GameState::WaitingForBattleEndTutorial;
}

Task<bool> LevelScreen::OnBackButtonClicked()
{
    ShowQuit();
    return DoneTask(true);
}

void LevelScreen::ShowQuit()
{
    Battle::Game().ShowQuit();
}

void LevelScreen::ShowDebug()
{
    Battle::Game().ShowDebug();
}

void LevelScreen::OnPausePressed()
{
    if (IsWaitingForEnd()) return;
    if (Battle::IsPaused())
        Battle::Game().Unpause();
    else
        Battle::Game().TryPause(false);
}

void LevelScreen::OnSpeedPressed()
{
    if (!IsWaitingForEnd()) The<TickManager>().ToggleGameSpeed();
}

void LevelScreen::ShowSpeed(float speed)
{
    _gameSpeedChangeText->SetText(Translate("label_game_speed", speed));
}

void LevelScreen::ShowPauseScreen(bool isVisible)
{
    _quitButton->SetInteractable(!isVisible);
}

// --- events of the battle

void LevelScreen::OnStateChanged(GameState old, GameState now)
{
    SetShown(_loadingSpinner, now == GameState::WaitingForBattleEnd && !Battle::Game().IsPvp());
    switch (now)
    {
    case GameState::Paused:
        if (!std::exchange(_isAnimatingPause, true)) _pauseButtonAnimator->SetTrigger("SwitchToPause");
        return;
    case GameState::SettingsShown:
        if (old == GameState::Paused) _wasSettingsSelectedWhenPaused = true;
        return ShowPauseScreen(true);
    case GameState::HeroRotationSelection:
        ShowPauseScreen(false);
        if (HeroGameplayView* hero = Battle::Game().SelectedPlayerEntity())
            _summonRotationUI->BeginRotationSelection(
                *hero, SummonRotationUI::Result::To<&LevelScreen::OnHeroRotationSelected>(this));
        return;
    case GameState::HeroSummoning: ShowPauseScreen(false); return Battle::Game().OnHeroSummoned(true).Forget();
    case GameState::GameOver:
        ShowBanner(false);
        SetShown(_startWaveAnimator, false);
        break;
    default: break;
    }
    OnGoesOn();
}

void LevelScreen::OnGoesOn()
{
    ShowPauseScreen(false);
    _summonRotationUI->Disable();
    if (std::exchange(_wasSettingsSelectedWhenPaused, false))
        Battle::Game().TryPause(false); // paused, as before the settings were opened
    else if (std::exchange(_isAnimatingPause, false))
        _pauseButtonAnimator->SetTrigger("SwitchToIdle");
}

bool LevelScreen::OnHeroRotationSelected(data::Facing facing, bool stillSummoning)
{
    const bool isOther = _restrictedFacing.facing != data::Facing::NONE && _restrictedFacing.facing != facing;
    if (stillSummoning && (isOther || _restrictedFacing.restrictAll)) return false;
    // Hides the choice of a facing first, because the next state may show it again for another hero.
    _summonRotationUI->Disable();
    Battle::Game().OnHeroRotationSelected(facing, stillSummoning);
    return true;
}

void LevelScreen::OnCancelHeroDeployment()
{
    Battle::Game().CancelHeroPlacement();
    OnHeroRotationSelected(data::Facing::NONE, false);
}

void LevelScreen::OnLevelRestarted(const frames::LevelRestartEventDataT&)
{
    SetupAnimators();
    _lastHit = 0;
    if (Battle::IsPaused()) Battle::Game().Unpause();
    ShowSpeed(The<TickManager>().GetGameSpeed());
    PlayMusic();
}

void LevelScreen::OnEnemySpawned(const frames::EnemySpawnInitDataT& enemy)
{
    if (!enemy.ShowTooltip) return;
    if (auto* view = dynamic_cast<EnemyGameplayView*>(Battle::Entity(enemy.EntityHandle)))
        _incomingEnemyTooltip->TryShowEnemyInfo(*view, true);
}

void LevelScreen::OnPlayerDamaged(const frames::PlayerDamageEventDataT& damage)
{
    if (Battle::IsLocalPlayer(damage.PlayerHandle)) _lastHit = Clock::Seconds();
}

void LevelScreen::OnWillPresentDialog(const std::string&, const std::string& dialog)
{
    if (dialog != "ui-screen-victory" && dialog != "ui-screen-defeat") return;
    SetShown(_loadingSpinner, false);
    if (!_loadingSpinner)
        Logger::Warning("OnScreenDidPresentDialog: Trying to use invalid loadingSpinner", Owner::Default,
                        {{"dialog", dialog}, {"stackTrace", CallStack()}});
}

// --- overlays

void LevelScreen::SetupAnimators()
{
    const GameplayLevelData* level = Battle::Level();
    const bool countsDown = level && !level->WaveStartsImmediately();
    SetShown(_startWaveAnimator, countsDown);
    if (countsDown)
    {
        _startWaveAnimator->SetManual(true); // it runs in the battle's time
        _startWaveAnimator->Play("battle_start_countdown");
        _startWaveAnimator->Step(0);
    }
    ShowBanner(false);
}

void LevelScreen::OnTimeElapsed(float seconds)
{
    _startWaveAnimator->Step(seconds);
}

void LevelScreen::OnTickScaleChanged(float scale)
{
    _stringVisualEventAnimator->SetSpeed(scale);
}

void LevelScreen::OnStringVisualEvent(const std::string& eventId)
{
    if (eventId != "almost_there" || _stringVisualEventTexts.size() != 2) return;
    const char* texts[] = {"LAST", "Stand!"};
    for (std::size_t i = 0; i < 2; i++)
        if (_stringVisualEventTexts[i]) _stringVisualEventTexts[i]->SetText(Translate(texts[i]));
    ShowBanner(true);
    OnTickScaleChanged(The<TickManager>().GetTimeScale());
}

void LevelScreen::ShowBanner(bool isShown)
{
    SetShown(_stringVisualEventAnimator, isShown);
}

void LevelScreen::OnArcadeText(engine::SceneObject& text)
{
    text.SetParent(_arcadeTextParent.Get(), engine::Keep::LocalPlace);
}

void LevelScreen::OnArcadeTextGoes(engine::SceneObject& text)
{
    text.SetParent(nullptr);
}

void LevelScreen::OnFrame()
{
    CheckVisibilityRequests();
    ShowEdgeAlert();
}

void LevelScreen::CheckVisibilityRequests()
{
    auto* loading = ServicesManager::Get<GameplayLoadingService>(); // the screen may outlive it
    if (!loading) return;
    const auto request = loading->GetGameplayUiVisibilityRequest();
    if (request == GameplayUiVisibilityRequest::None) return;
    loading->SetGameplayUiVisibilityRequest(GameplayUiVisibilityRequest::None);
    _canvasGroup->SetHidden(request != GameplayUiVisibilityRequest::SetVisible);
}

void LevelScreen::ShowEdgeAlert()
{
    const auto since = static_cast<float>(Clock::Seconds() - _lastHit);
    const bool isShown = _lastHit > 0 && since <= _screenEdgeAlertCurve.EndTime();
    SetShown(_screenEdgeAlert, isShown);
    if (isShown) _screenEdgeAlert->SetOpacity(std::clamp(_screenEdgeAlertCurve.At(since), 0.0f, 1.0f));
}
} // namespace battle
