#pragma once
// The page that levels a hero up, by as many levels as the player can afford.
#include "toolkit/ui/ObservableList.h"
#include "ui/heroes/HeroStats.h"

class ZorvikButton;

namespace engine
{
class Slider;
}

namespace heroes
{
class HeroLevelUpViewModel : public HeroPage
{
    REFLECTED(HeroLevelUpViewModel)
  public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void ShowHero(const HeroModel& hero) override;
    bool HasDot(const HeroInstance& hero) const override;

    PROPERTY(std::string, LevelText) // the current level and the chosen one
    PROPERTY(std::string, MinLevelValue)
    PROPERTY(std::string, MaxLevelValue)
    PROPERTY(std::string, ButtonText)
    PROPERTY(std::string, MaxLevelGuidance)
    PROPERTY(bool, IsMaxLevel)
    LIST_PROPERTY(StatRecord, Stats)
    LIST_PROPERTY(CostRecord, LevelUpCost)

  private:
    void SetTimesToLevelUp(int times);
    void StopEffects();
    void OnSlider(float value) { SetTimesToLevelUp(static_cast<int>(std::lround(value))); }
    void OnMinus() { SetTimesToLevelUp(_timesToLevelUp - 1); }
    void OnPlus() { SetTimesToLevelUp(_timesToLevelUp + 1); }
    Task<> OnLevelUp();

    Ref<engine::Slider> _levelSlider;
    Ref<ZorvikButton> _decreaseLevelButton, _increaseLevelButton, _levelUp;
    Ref<engine::SceneObject> _levelEffect, _stats;

    HeroModelRecord _hero;
    int _timesToLevelUp = 1, _affordable = 0; // levels
    Task<> _flashing = DoneTask();
};
} // namespace heroes
