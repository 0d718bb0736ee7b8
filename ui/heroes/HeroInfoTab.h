#pragma once
// The page that tells who a hero is, and in the codex the one that tells where he is found.
#include "battle/hud/RangeGrid.h"
#include "toolkit/ui/ObservableList.h"
#include "ui/heroes/HeroScreen.h"

namespace heroes
{
class HeroTraitViewModel : public ViewModel
{
    REFLECTED(HeroTraitViewModel)
  public:
    void SetModel(const Any& trait) override; // a std::shared_ptr<const HeroTraitModel>

    PROPERTY(std::string, Name)
    PROPERTY(std::string, Description) // says also what the trait still needs
    PROPERTY(std::string, Icon)
    PROPERTY(bool, IsTraitSet)
    PROPERTY(bool, IsUnlocked)

  private:
    void OnTapped();
};

// Hidden for a hero without a personality.
class HeroPersonalityViewModel : public ViewModel
{
    REFLECTED(HeroPersonalityViewModel)
  public:
    void SetModel(const Any& personality) override; // a std::shared_ptr<const HeroPersonalityModel>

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
    PROPERTY(std::string, NatStars) // this and the next two stand inside a text
    PROPERTY(std::string, Rarity)
    PROPERTY(Color, RarityColor, 0, 0, 0, 0)
    PROPERTY(std::shared_ptr<const HeroPersonalityModel>, Personality)
    PROPERTY(bool, BurnButtonVisible)
    LIST_PROPERTY(HeroSkillRecord, Skills)
    LIST_PROPERTY(std::shared_ptr<const HeroTraitModel>, Traits)

  private:
    void OnBurn();
};

// A card about a hero, wherever a template has room for it. Without a hero, the card hides itself.
class HeroInfoWidgetViewModel : public ViewModel
{
    REFLECTED(HeroInfoWidgetViewModel)
  public:
    void SetModel(const Any& card) override; // a HeroCardRecord

    PROPERTY(std::string, Name)
    PROPERTY(std::string, Nature) // tells him from others like him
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
