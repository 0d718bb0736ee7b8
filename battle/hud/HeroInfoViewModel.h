#pragma once
// What there is to know of a hero, for all panels that tell it: in menus and in battles.
//
//     _info->SetHero(heroes->GetHero(id));             // and the template binds: "HeroName", "Abilities", "Range", …
#include "battle/hud/RangeGrid.h"
#include "services/heroes/HeroInstance.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"

namespace sim
{
struct ManaConfig;
}

namespace battle
{
class HeroGameplayView;

enum class AbilityRegenType
{
    Offensive, // by attacking
    OverTime,
    Defensive // by being hit
};

enum class SkillSlots
{
    Ability,
    Talent1,
    Talent2,
    Trait1,
    Trait2,
    Trait3
};

// One skill. Texts are keys, translated with the hero's values in them.
struct HeroSkill
{
    sim::HeroSnapshot hero;
    std::string icon, title, description;
    bool isPassive = false;
    bool isAuto = false;
    AbilityRegenType regenType = AbilityRegenType::OverTime;
    bool hideTags = false;
    int skillRank = -1, ascension = -1; // at which it is told; -1: as the hero is
};

class HeroAbilityInfo : public ViewModel
{
    REFLECTED(HeroAbilityInfo)
  public:
    static AbilityRegenType GetRegType(SkillSlots slot, const sim::ManaConfig& mana);

    void Show(const HeroSkill& skill);
    void Hide();

    PROPERTY(bool, IsShown)
    PROPERTY(std::string, Icon)
    PROPERTY(std::string, Title)
    PROPERTY(std::string, Description)
    PROPERTY(std::string, Trigger)   // "Manual"; empty with hidden tags
    PROPERTY(std::string, RegenType) // "Charges by attacking"; empty for passive ones
    PROPERTY(bool, IsLocked)
    PROPERTY(std::string, LockedText)
};

class HeroInfoViewModel : public ViewModel
{
    REFLECTED(HeroInfoViewModel)
  public:
    void SetHero(HeroRecord hero); // nobody empties it

    PROPERTY(std::string, HeroName) // with element and level
    PROPERTY(std::string, Role)
    PROPERTY(std::string, SubRole)
    PROPERTY(std::string, Trait)
    PROPERTY(std::string, Cost)
    PROPERTY(std::string, Placement)
    PROPERTY(std::string, PlacementIcon)
    PROPERTY(std::string, Power)
    PROPERTY(std::string, Health)
    PROPERTY(std::string, Armor)
    PROPERTY(std::string, Blocks)
    PROPERTY(std::string, Stars)
    PROPERTY(std::string, Score)
    PROPERTY(std::string, Portrait)
    PROPERTY(std::string, RoleIcon)
    PROPERTY(RangeMarks, Range)
};
} // namespace battle
