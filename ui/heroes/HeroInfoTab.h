#pragma once
// The page with a hero's profile, and the codex page that says where to find the hero.
#include "battle/hud/RangeGrid.h"
#include "toolkit/ui/ObservableList.h"
#include "ui/heroes/HeroScreen.h"

namespace heroes
{
class HeroTraitViewModel : public ViewModel
{
    REFLECTED(HeroTraitViewModel)
  public:
    void SetModel(const Any& trait) override; // takes a std::shared_ptr<const HeroTraitModel>

    PROPERTY(std::string, Name)
    PROPERTY(std::string, Description) // also says what a locked trait still needs
    PROPERTY(std::string, Icon)
    PROPERTY(bool, IsTraitSet)
    PROPERTY(bool, IsUnlocked)

  private:
    void OnTapped();
};

// Shows a hero's personality. Hidden for a hero that has none.
class HeroPersonalityViewModel : public ViewModel
{
    REFLECTED(HeroPersonalityViewModel)
  public:
    void SetModel(const Any& personality) override; // takes a std::shared_ptr<const HeroPersonalityModel>

    PROPERTY(std::string, Name)
    PROPERTY(std::string, BackgroundAddress)

  private:
    void OnTapped();

    std::string _type, _tooltip;
};

class HeroInfoTabViewModel : public HeroPage
{
    REFLECTED(HeroInfoTabViewModel)
  public:
    void ShowHero(const HeroModel& hero) override;

    PROPERTY(battle::RangeMarks, AttackRange)
    PROPERTY(std::string, RoleIcon)
    PROPERTY(std::string, RoleName)
    PROPERTY(std::string, SubroleName)
    PROPERTY(std::string, ElementIcon)
    PROPERTY(std::string, ElementName)
    PROPERTY(std::string, HeroDescription)
    PROPERTY(std::string, CpCost)
    PROPERTY(std::string, Blocks)
    PROPERTY(std::string, PowerDescriptor)
    PROPERTY(std::string, PowerPips)
    PROPERTY(std::string, DefensePips)
    PROPERTY(std::string, NatStars) // rich text, with a sprite for each star
    PROPERTY(std::string, Rarity)
    PROPERTY(Color, RarityColor, 0, 0, 0, 0)
    PROPERTY(std::shared_ptr<const HeroPersonalityModel>, Personality)
    PROPERTY(bool, BurnButtonVisible)
    LIST_PROPERTY(HeroSkillRecord, Skills)
    LIST_PROPERTY(std::shared_ptr<const HeroTraitModel>, Traits)

  private:
    void OnBurn();
};

// A short description of a hero, for any template. Hides itself if there is no hero.
class HeroInfoWidgetViewModel : public ViewModel
{
    REFLECTED(HeroInfoWidgetViewModel)
  public:
    void SetModel(const Any& card) override; // takes a HeroCardRecord

    PROPERTY(std::string, Name)
    PROPERTY(std::string, Nature) // the personality, which tells similar heroes apart
    PROPERTY(std::string, Role)
    PROPERTY(std::string, Stars)
    PROPERTY(std::string, Power)
};

class HeroAvailabilityViewModel : public HeroPage
{
    REFLECTED(HeroAvailabilityViewModel)
  public:
    void OnCreated() override;
    void ShowHero(const HeroModel& hero) override;

    PROPERTY(std::string, SummonTomeImage)
    PROPERTY(std::string, SummonTomeName)
    PROPERTY(std::string, OwnedText) // how many heroes of this kind the player has

  private:
    void OnSummon();
    void OnMarketplace();

    Ref<ZorvikButton> _marketplace;
};
} // namespace heroes
