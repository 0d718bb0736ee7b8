#pragma once
// How much is left: of a kelto, and of the enemies.
#include "battle/client/ClientSimEvents.h"
#include "engine/scene/SceneObject.h"

class ZorvikText;

namespace engine
{
class Slider;
}

namespace battle
{
class PlayerView;

// A player's kelto, shaken when it is hit.
class BaseHealthUI : public engine::Component
{
    REFLECTED(BaseHealthUI)
  public:
    void OnStarted() override;

  private:
    void Init();
    void UpdateDisplay(int health);
    void ShowHit(bool isShown);
    void OnRestart(const frames::LevelRestartEventDataT&) { Init(); }
    void OnPlayerViewInit(PlayerView& player);
    void OnPlayerHealthChanged(PlayerView& player, int before);

    Ref<ZorvikText> _display;
    std::string _healthSymbol = "HP";
    Ref<engine::Slider> _slider;
    Ref<engine::SceneObject> _particlesRoot; // the effect of a hit
    bool _isLocalPlayer = true;              // or the opponent
    int _startingHealth = 0;
};

// The enemies that are still to come or alive, whoever or whatever defeats them.
class EnemyProgressUI : public engine::Component
{
    REFLECTED(EnemyProgressUI)
  public:
    void OnStarted() override;

  private:
    void Init();
    void UpdateDisplay();
    void OnKilledEnemyCountChanged(const frames::UnitDestroyedEventDataT& destroyed);
    void OnLevelRestart(const frames::LevelRestartEventDataT&) { Init(); }

    Ref<ZorvikText> _display;
    Ref<engine::Slider> _slider;
    int _remainingEnemies = 0;
};
} // namespace battle
