#pragma once
// The pages of the hero's screen that only need him: who he is, his level, his skills, his numbers.
#include "toolkit/ui/ObservableList.h"
#include "ui/heroes/HeroScreen.h"

namespace engine
{
class Command;
class Slider;
} // namespace engine

class ZorvikText;

namespace heroes
{
// A price as a chip: what he has of it, and what it takes.
struct HeroCost
{
    std::string Icon, Text;
    bool IsShort = false;
};

class HeroCostViewModel : public ViewModel
{
    REFLECTED(HeroCostViewModel)
  public:
    void SetModel(const Any& cost) override; // a std::shared_ptr<const HeroCost>

    PROPERTY(std::string, Icon)
    PROPERTY(std::string, Text)
};

// A line with a picture: a skill with what it does, or a stat with its number.
struct HeroLine
{
    std::string Icon, Title, Text;
    bool IsLocked = false;
};

class HeroLineViewModel : public ViewModel
{
    REFLECTED(HeroLineViewModel)
  public:
    void SetModel(const Any& line) override; // a std::shared_ptr<const HeroLine>

    PROPERTY(std::string, Icon)
    PROPERTY(std::string, Title)
    PROPERTY(std::string, Text)
    PROPERTY(bool, IsLocked)
};

class HeroInfoPage : public HeroPage
{
    REFLECTED(HeroInfoPage)
  public:
    void ShowHero(const HeroRecord& hero) override;

    PROPERTY(std::string, Description)
    PROPERTY(std::string, Role)
    PROPERTY(std::string, SubRole)
    PROPERTY(std::string, Element)
    PROPERTY(std::string, Cost)
    PROPERTY(std::string, RoleIcon)
    PROPERTY(std::string, ElementIcon)
    PROPERTY(std::string, Availability) // how many of him the player has
    LIST_PROPERTY(std::shared_ptr<const HeroLine>, Abilities)
};

class HeroStatsPage : public HeroPage
{
    REFLECTED(HeroStatsPage)
  public:
    void ShowHero(const HeroRecord& hero) override;

    LIST_PROPERTY(std::shared_ptr<const HeroLine>, Stats)
};

// Improves him by as many levels as the player can pay.
class HeroLevelUpPage : public HeroPage
{
    REFLECTED(HeroLevelUpPage)
  public:
    void ShowHero(const HeroRecord& hero) override;
    bool HasDot(const HeroInstance& hero) const override;
    void OnCreated() override;

    PROPERTY(std::string, Level)
    PROPERTY(std::string, Health)
    PROPERTY(std::string, Armor)
    PROPERTY(std::string, Power)
    PROPERTY(std::string, NextHealth) // empty where it doesn't grow
    PROPERTY(std::string, NextArmor)
    PROPERTY(std::string, NextPower)
    PROPERTY(std::string, ButtonText)
    PROPERTY(std::string, Guidance) // at his highest level
    PROPERTY(bool, IsMaxLevel)
    LIST_PROPERTY(std::shared_ptr<const HeroCost>, Costs)

  private:
    void SetTimes(int times);
    void OnSlider(float value) { SetTimes(static_cast<int>(value)); }
    void OnMinus() { SetTimes(_times - 1); }
    void OnPlus() { SetTimes(_times + 1); }
    Task<> OnLevelUp();

    Ref<engine::Slider> _slider;
    Ref<ZorvikButton> _minus, _plus, _levelUp;
    Ref<engine::SceneObject> _levelText;

    HeroRecord _hero;
    int _times = 1, _affordable = 0; // levels
};

// The ability and the talents, and the next rank of one of them.
class HeroSkillsPage : public HeroPage
{
    REFLECTED(HeroSkillsPage)
  public:
    void ShowHero(const HeroRecord& hero) override;
    bool HasDot(const HeroInstance& hero) const override;
    void OnCreated() override;

    PROPERTY(std::string, Rank)
    PROPERTY(std::string, NextRank) // what it improves
    PROPERTY(std::string, Guidance) // why there is none now
    PROPERTY(bool, HasNextRank)
    LIST_PROPERTY(std::shared_ptr<const HeroLine>, Skills)
    LIST_PROPERTY(std::shared_ptr<const HeroCost>, Costs)

  private:
    Task<> OnRankUp();

    Ref<ZorvikButton> _rankUp;
    HeroRecord _hero;
};

// Another hero of his family is consumed for a step: the first one that may be.
class HeroAscensionPage : public HeroPage
{
    REFLECTED(HeroAscensionPage)
  public:
    void ShowHero(const HeroRecord& hero) override;
    bool HasDot(const HeroInstance& hero) const override;
    void OnCreated() override;

    PROPERTY(std::string, Title)
    PROPERTY(std::string, Bonus)    // of the next step
    PROPERTY(std::string, Consumed) // who, or that somebody is missing
    PROPERTY(std::string, Guidance) // why there is no step now
    PROPERTY(bool, HasStep)
    LIST_PROPERTY(std::shared_ptr<const HeroCost>, Costs)

  private:
    void OnAscend() { AskAndAscend().Forget(); }
    Task<> AskAndAscend();

    Ref<ZorvikButton> _ascend;
    HeroRecord _hero, _fodder;
};

// At his highest level he evolves: others who are as evolved are consumed, and he begins at level 1 with a higher cap.
class HeroEvolutionPage : public HeroPage
{
    REFLECTED(HeroEvolutionPage)
  public:
    void ShowHero(const HeroRecord& hero) override;
    bool HasDot(const HeroInstance& hero) const override;
    void OnCreated() override;

    PROPERTY(std::string, Title)
    PROPERTY(std::string, LevelCap) // now and then
    PROPERTY(std::string, Consumed) // how many others it takes
    PROPERTY(std::string, Guidance) // why he can't evolve now
    PROPERTY(bool, HasStep)
    LIST_PROPERTY(std::shared_ptr<const HeroCost>, Costs)

  private:
    void OnEvolve();
    void OnChosen(const HeroRecords& fodder) { Evolve(fodder).Forget(); }
    Task<> Evolve(HeroRecords fodder);

    Ref<ZorvikButton> _evolve;
    HeroRecord _hero;
};
} // namespace heroes
