#pragma once
// Shows the player's deployment points, and the progress to the next one. Points dropped by enemies fly here.
#include "battle/client/ClientSimEvents.h"
#include "engine/draw/Color.h"
#include "engine/scene/SceneObject.h"

class ZorvikText;

namespace engine
{
class Image;
}

namespace battle
{
class PlayerView;

class CurrencyUI : public engine::Component
{
    REFLECTED(CurrencyUI)
  public:
    void OnCreated() override;

  private:
    void Init();
    void UpdateDisplay();
    void OnLevelRestarted(const frames::LevelRestartEventDataT&) { Init(); }
    void OnDeploymentPointsChanged(PlayerView& player);
    void OnPointsSourced(const frames::DeploymentPointsSourcedEventDataT& points);
    void OnSimTimeStream(float);
    void OnAnimateCurrency();
    Task<> ShowGain();

    Ref<ZorvikText> _display;
    Ref<engine::SceneObject> _gainCurrencyVfx;
    Ref<engine::Image> _progressFill;
    std::string _currencySymbol = "<sprite name=cp>";
    int _lastDisplayedValue = -1;
    Turns _gains;
};

// Shows the number of heroes on the map, and its limit.
class HeroLimitUI : public engine::Component
{
    REFLECTED(HeroLimitUI)
  public:
    void OnCreated() override;

  private:
    void UpdateDisplay();
    void OnLevelRestarted(const frames::LevelRestartEventDataT&) { UpdateDisplay(); }
    void OnPlayerChanged(PlayerView&) { UpdateDisplay(); }

    Ref<ZorvikText> _display;
    Color _underLimitColor, _overLimitColor;
};
} // namespace battle
