#include "battle/hud/HeroInfoViewModel.h"
#include "KeltoRules/SkillData.h"

namespace battle
{
REFLECT(HeroAbilityInfo, ViewModel, Prop(IsShown), Prop(Icon), Prop(Title), Prop(Description), Prop(Trigger),
        Prop(RegenType), Prop(IsLocked), Prop(LockedText))
REFLECT(HeroInfoViewModel, ViewModel, Prop(HeroName), Prop(Role), Prop(SubRole), Prop(Trait), Prop(Cost),
        Prop(Placement), Prop(PlacementIcon), Prop(Power), Prop(Health), Prop(Armor), Prop(Blocks), Prop(Stars),
        Prop(Score), Prop(Portrait), Prop(RoleIcon), Prop(Range))

AbilityRegenType HeroAbilityInfo::GetRegType(SkillSlots slot, const sim::ManaConfig& mana)
{
    if (slot != SkillSlots::Ability) return AbilityRegenType::OverTime;
    if (mana.ManaPerBasicAttackCast > 0) return AbilityRegenType::Offensive;
    if (mana.ManaPerAttackReceived > 0) return AbilityRegenType::Defensive;
    return AbilityRegenType::OverTime;
}

void HeroAbilityInfo::Show(const HeroSkill&) {}

void HeroAbilityInfo::Hide()
{
    SetIsShown(false);
}

void HeroInfoViewModel::SetHero(HeroRecord) {}
} // namespace battle
