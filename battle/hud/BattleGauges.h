#pragma once
// How much is left: of a kelto, and of the enemies.
#include "KeltoRules/BattleEnums.h"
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
enum class AffectedPlayer : std::int32_t;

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

class EnemyProgressUI : public engine::Component
{
    REFLECTED(EnemyProgressUI)
  public:
    void OnStarted() override;

  private:
    void Init();
    void OnEnemyDestroyed(AffectedPlayer, sim::DestroyType, int gone, int total);
    void OnLevelRestart(const frames::LevelRestartEventDataT&) { Init(); }

    Ref<ZorvikText> _display;
    Ref<engine::Slider> _slider;
};
} // namespace battle
