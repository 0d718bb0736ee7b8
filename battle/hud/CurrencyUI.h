#pragma once
// The player's deployment points: how many, and how soon there is another one. Points that enemies leave behind fly
// here.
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

// How many heroes stand on the map, and how many may.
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
