#pragma once
// Provides the data of a hero for info panels, in menus and in battles.
//
//     _info->SetHero(heroes->GetHero(id));       // and the template binds "HeroName", "Power", "Range", …
//
// Each of the hero's skills has a HeroAbilityInfo below it: "abilityInfos": ["@Ability", "@Talent1", "@Talent2"].
#include "battle/hud/RangeGrid.h"
#include "services/heroes/HeroInstance.h"
#include "toolkit/ui/ViewModel.h"
#include "widgets/TooltipManager.h"

class ZorvikButton;

namespace data
{
struct HeroDataT;
}

namespace sim
{
struct ActionData;
struct ManaConfig;
struct SkillData;
} // namespace sim

namespace battle
{
class AbilityChargePanelUI;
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

// The data of one skill. Its texts are keys of translations, into which the hero's values are filled.
struct HeroSkill
{
    sim::HeroSnapshot hero;
    std::string icon, title, description;
    bool isPassive = false;
    bool isAuto = false;
    AbilityRegenType regenType = AbilityRegenType::OverTime;
    bool hideTags = false;
    int skillRank = -1, ascension = -1; // for the values in the texts; -1: the hero's own
};

// One skill in a panel. A tap on its button shows a tooltip, or calls back the panel's owner.
class HeroAbilityInfo : public ViewModel, public ITooltipable
{
    REFLECTED(HeroAbilityInfo)
  public:
    static AbilityRegenType GetRegType(SkillSlots slot, const sim::ManaConfig& mana);

    void Init(Delegate<void(HeroAbilityInfo&)> tryRequest) { _tryRequest = std::move(tryRequest); }
    void Show(const HeroSkill& skill);
    void Hide();
    void EnableToolTips(bool areEnabled) { _tooltipsEnabled = areEnabled; }
    void TriggerTooltip() override;

    // In a battle: shows the hero's mana and charges, and lets the player use the ability here if the template says so.
    void SetUnit(HeroGameplayView* hero, int chargeSlot = -1);
    void UseAbility();

    void OnCreated() override;

    PROPERTY(bool, IsShown)
    PROPERTY(std::string, Icon)
    PROPERTY(std::string, Title)
    PROPERTY(std::string, Description)
    PROPERTY(std::string, Trigger)   // such as "Automatic"
    PROPERTY(std::string, RegenType) // "Charges by attacking"; empty for passive ones
    PROPERTY(bool, HasTags)
    PROPERTY(bool, IsLocked)
    PROPERTY(std::string, LockedText)
    PROPERTY(float, MissingMana) // from 0 to 1

  private:
    void OnButton();
    void OnManaChanged(HeroGameplayView& hero);
    void UpdateAbilityButton();
    Task<> UpdateAfterUse();

    Ref<ZorvikButton> _abilityButton;
    Ref<AbilityChargePanelUI> _chargePanel;
    Vec2 _offset; // offset of the tooltip
    bool _triggerAbilityButtonFromHeroInfo = false;

    Ref<HeroGameplayView> _heroView;
    Delegate<void(HeroAbilityInfo&)> _tryRequest;
    bool _tooltipsEnabled = true;
};

class HeroInfoViewModel : public ViewModel
{
    REFLECTED(HeroInfoViewModel)
  public:
    void SetHero(const HeroRecord& hero);         // with its stats in menus; null changes nothing
    void SetHeroInBattle(HeroGameplayView& hero); // with its current stats

    PROPERTY(std::string, HeroName) // begins with the icon of the hero's element
    PROPERTY(std::string, Level)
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
    PROPERTY(std::string, BlocksText)
    PROPERTY(std::string, Stars)
    PROPERTY(std::string, Score)
    PROPERTY(std::string, Portrait)
    PROPERTY(std::string, RoleIcon)
    PROPERTY(RangeMarks, Range)

  protected:
    HeroAbilityInfo* Info(std::size_t index) const; // null if the template has none

  private:
    struct Strength
    {
        float power = 0, health = 0;
        int boostLevel = 0;
    };

    void Fill(const sim::HeroSnapshot& hero, const data::HeroDataT& row, const Strength& strength, int score);
    void ShowSkills(const sim::HeroSnapshot& hero, const data::HeroDataT& row);
    void ShowRange(const sim::HeroSnapshot& hero, const sim::ActionData* attack);
    void ShowSkill(std::size_t index, const sim::HeroSnapshot& hero, const sim::SkillData* skill,
                   const sim::ActionData* ability); // null for a talent

    std::vector<Ref<HeroAbilityInfo>> _abilityInfos; // the ability, and two talents
};
} // namespace battle
