#pragma once
// Gauges for the health of a kelto, which stands where the enemies' paths end, and for the number of remaining enemies.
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

// Shows the health of a player's kelto, and an effect when it is hit.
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
    bool _isLocalPlayer = true;              // false: the opponent
    int _startingHealth = 0;
};

// Shows how many enemies are alive or still to come. Each one that is killed or gets through takes one off.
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
