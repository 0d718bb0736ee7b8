#pragma once
// The top of the battle's screen. Against the computer, it shows the kelto's health, the remaining enemies, and the
// time if that is limited. In a match, it shows both players, the round and its time, and who calls more enemies.
#include "battle/client/ClientSimEvents.h"
#include "battle/hud/LevelScreen.h"

class GameplayLevelData;

namespace engine
{
class Image;
class Slider;
} // namespace engine

namespace battle
{
class PlayerView;

class LevelScreenHeaderGroup : public engine::Component
{
    REFLECTED(LevelScreenHeaderGroup)
  public:
    void Initialize(const GameplayLevelData& level, const LevelScreen::InitData& data);
    void Deinitialize();
    bool IsPvp() const { return _isPvp; }

  private:
    void InitializePvE();
    void InitializePvP(const LevelScreen::InitData& data);
    void UpdateClock(float);

    void ShowRound(const char* text);
    void OnPvpRoundChanged(const frames::RoundStartEventDataT& round);
    void OnCombatControllerStarted(const frames::CombatControllerStartedEventDataT&);
    void OnSimTimeAdvanced(float seconds);
    void ShowSendMore(bool isShown);
    void OnPreClientSendMoreRequested();
    void OnSendMoreCountChanged(PlayerView& player);
    void ShowStair(data::PathEnum path) const;
    void OnPlayerHealthChanged(PlayerView& player, int before);
    void OnLevelWillRestart();

    Ref<engine::SceneObject> _pveContainer, _pvpContainer;
    Ref<ZorvikText> _leftPlayerName, _rightPlayerName; // the local player is on the left
    Ref<engine::Image> _leftPlayerAvatar, _rightPlayerAvatar;
    Ref<engine::Animator> _leftSendMoreAnimator, _rightSendMoreAnimator, _sendMoreAnimator;
    Ref<ZorvikText> _matchTimeRemaining, _roundLabel;
    Ref<engine::SceneObject> _matchTimeInfinite;
    Ref<engine::Slider> _waveTimeSlider;
    Ref<engine::Animator> _waveTimeSliderAnimator;
    Ref<engine::SceneObject> _leftPlayerLowHealth, _rightPlayerLowHealth;

    bool _isPvp = false;
    bool _sendMoreShown = false;
    float _roundDuration = 0, _roundElapsed = 0; // seconds; 0: there is no round
    int _roundNumber = 1;                        // number of the next round
};
} // namespace battle
