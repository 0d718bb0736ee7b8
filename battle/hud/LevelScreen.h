#pragma once
// The battle's screen, "ui-screen-level". It exists from the battle's first moment until the player has left it,
// restarts included. It doesn't know the rules of a battle: its buttons call the GameController, and events change what
// it shows.
//
//     co_await director->ReplaceCurrentScreenWithAddress("ui-screen-level", LevelScreen::InitData{.isAuto = true});
#include "battle/above/IBattleScreens.h"
#include "battle/client/ClientSimEvents.h"
#include "engine/motion/Curve.h"
#include "toolkit/screens/ScreenController.h"

class ZorvikText;

namespace engine
{
class Animator;
class GroupFader;
} // namespace engine

namespace battle
{
class AutoPlayUI;
class CameraToggle;
class GamespaceUI;
class HeroGameplayView;
class HeroSidebar;
class IncomingEnemyTooltip;
class LevelScreenHeaderGroup;
class NextWaveButtonGroup;
class SummonRotationUI;
enum class GameState : std::int32_t;

class LevelScreen : public ScreenController, public engine::IFrameStep
{
    REFLECTED(LevelScreen)
  public:
    using InitData = LevelScreenData;

    struct HeroCounts
    {
        int all = 0, deployable = 0;
    };

    HeroCounts CountDeployableHeroes() const; // counts the heroes in the row below the map
    HeroGameplayView* GetFocusedHero() const;

    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    void ScreenWillDisappear() override;
    Task<bool> OnBackButtonClicked() override;
    void OnFrame() override;

  private:
    // --- setup
    void SetUpForLevel();
    void SetUpButtons(bool isPvp);
    void Listen();

    // --- buttons
    void ShowQuit();
    void ShowDebug();
    void OnPausePressed();
    void OnSpeedPressed();
    void ShowSpeed(float speed);
    void ShowPauseScreen(bool isVisible);

    // --- events of the battle
    void OnStateChanged(GameState old, GameState now);
    void OnGoesOn(); // hides what belongs to a pause or to the choice of a facing
    bool OnHeroRotationSelected(data::Facing facing, bool stillSummoning);
    void OnCancelHeroDeployment();
    void OnRestrictFacing(const TutorialEvents::RestrictFacing& restriction) { _restrictedFacing = restriction; }
    void OnLevelRestarted(const frames::LevelRestartEventDataT&);
    void OnEnemySpawned(const frames::EnemySpawnInitDataT& enemy);
    void OnPlayerDamaged(const frames::PlayerDamageEventDataT& damage);
    void OnWillPresentDialog(const std::string& screen, const std::string& dialog);

    // --- overlays
    void SetupAnimators();
    void OnTimeElapsed(float seconds);
    void OnTickScaleChanged(float scale);
    void OnStringVisualEvent(const std::string& eventId);
    void ShowBanner(bool isShown);
    void OnArcadeText(engine::SceneObject& text);
    void OnArcadeTextGoes(engine::SceneObject& text);
    void CheckVisibilityRequests();
    void ShowEdgeAlert();
    void SendPerformance();

    Ref<LevelScreenHeaderGroup> _headerGroup;
    Ref<NextWaveButtonGroup> _nextWaveButtonGroup;
    Ref<HeroSidebar> _heroSidebar;
    Ref<SummonRotationUI> _summonRotationUI;
    Ref<engine::SceneObject> _summoningAnim;
    Ref<GamespaceUI> _gamespaceUI;
    Ref<IncomingEnemyTooltip> _incomingEnemyTooltip;
    Ref<AutoPlayUI> _autoPlayUI;
    Ref<CameraToggle> _cameraToggle;

    Ref<ZorvikButton> _gameSpeedChangeButton, _quitButton, _debugButton, _pauseButton;
    Ref<ZorvikText> _gameSpeedChangeText;
    Ref<engine::Animator> _pauseButtonAnimator; // plays "SwitchToPause" and "SwitchToIdle"
    Ref<engine::Animator> _startWaveAnimator;   // plays "battle_start_countdown"
    Ref<engine::Animator> _stringVisualEventAnimator;
    std::vector<Ref<ZorvikText>> _stringVisualEventTexts; // the banner's upper and lower line
    Ref<engine::GroupFader> _canvasGroup;                 // hides the whole interface
    Ref<engine::GroupFader> _screenEdgeAlert;             // appears when the kelto is hit
    engine::Curve _screenEdgeAlertCurve;                  // its opacity, by seconds since the hit
    Ref<engine::SceneObject> _loadingSpinner, _arcadeTextParent;

    InitData _data;
    TutorialEvents::RestrictFacing _restrictedFacing;
    double _lastHit = 0;       // when the kelto was last hit, in real time; 0: never
    float _countdownShown = 0; // the countdown's progress when another screen covered this one
    bool _wasSettingsSelectedWhenPaused = false;
    bool _isAnimatingPause = false;
    bool _hasSentPerformance = false;
};
} // namespace battle
