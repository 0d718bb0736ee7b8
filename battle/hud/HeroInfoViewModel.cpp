#include "battle/hud/HeroInfoViewModel.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/herostats_generated.h"
#include "KeltoRules/HeroStatsUtility.h"
#include "KeltoRules/HeroUtility.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "battle/client/GameEvents.h"
#include "battle/hud/AbilityChargePanelUI.h"
#include "battle/hud/RunningBattle.h"
#include "battle/visuals/EntityPickingService.h"
#include "services/GameDefs.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroLook.h"
#include "services/heroes/HeroVarService.h"
#include "services/heroes/SkillDefinitionService.h"
#include "services/heroes/TargetingService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include <array>
#include <cmath>

namespace battle
{
REFLECT(HeroAbilityInfo, ViewModel, Prop(IsShown), Prop(Icon), Prop(Title), Prop(Description), Prop(Trigger),
        Prop(RegenType), Prop(HasTags), Prop(IsLocked), Prop(LockedText), Prop(MissingMana), Method(OnButton),
        Field(_abilityButton), Field(_chargePanel), Field(_offset), Field(_triggerAbilityButtonFromHeroInfo))
REFLECT(HeroInfoViewModel, ViewModel, Prop(HeroName), Prop(Level), Prop(Role), Prop(SubRole), Prop(Trait), Prop(Cost),
        Prop(Placement), Prop(PlacementIcon), Prop(Power), Prop(Health), Prop(Armor), Prop(Blocks), Prop(BlocksText),
        Prop(Stars), Prop(Score), Prop(Portrait), Prop(RoleIcon), Prop(Range), Field(_abilityInfos))

// --- one skill

AbilityRegenType HeroAbilityInfo::GetRegType(SkillSlots slot, const sim::ManaConfig& mana)
{
    if (slot != SkillSlots::Ability) return AbilityRegenType::OverTime;
    if (mana.ManaPerBasicAttackCast > 0) return AbilityRegenType::Offensive;
    if (mana.ManaPerAttackReceived > 0) return AbilityRegenType::Defensive;
    return AbilityRegenType::OverTime;
}

void HeroAbilityInfo::OnCreated()
{
    if (_abilityButton) _abilityButton->clicked.Add<&HeroAbilityInfo::UseAbility>(this);
    GameEvents::ClientHeroManaChanged::RegisterListener<&HeroAbilityInfo::OnManaChanged>(this);
}

static const char* RegenText(AbilityRegenType type)
{
    switch (type)
    {
    case AbilityRegenType::Offensive: return "label_offensive_regen";
    case AbilityRegenType::Defensive: return "label_defensive_regen";
    case AbilityRegenType::OverTime: break;
    }
    return "label_passive_regen";
}

void HeroAbilityInfo::Show(const HeroSkill& skill)
{
    SetTitle(Translate(skill.title));
    std::string description =
        Hero::GenerateVarString(skill.hero, Translate(skill.description), skill.skillRank, skill.ascension);
    const bool isLocked = skill.hero.Skill < skill.skillRank;
    if (isLocked) description = Translate("label_skill_unlock_requirement", skill.skillRank) + "\n" + description;
    SetDescription(std::move(description));
    SetIsLocked(isLocked);
    SetLockedText(isLocked ? Translate("<sprite name=lock> Unlocks at Rank {0}", skill.skillRank) : "");
    SetIcon(skill.icon);
    SetTrigger(Translate(skill.isPassive ? Constants().GetPassiveTextId()
                         : skill.isAuto  ? "label_auto_ability"
                                         : "label_manual_ability"));
    SetRegenType(skill.isPassive ? "" : Translate(RegenText(skill.regenType)));
    SetHasTags(!skill.hideTags);
    SetIsShown(true);
}

void HeroAbilityInfo::Hide()
{
    SetIsShown(false);
}

void HeroAbilityInfo::OnButton()
{
    if (_tryRequest)
        _tryRequest(*this);
    else if (_tooltipsEnabled)
        TriggerTooltip();
}

void HeroAbilityInfo::TriggerTooltip()
{
    const std::string howItWorks = RegenType().empty() ? Trigger() : Trigger() + " · " + RegenType();
    The<TooltipManager>().ShowDescriptiveTooltipWithOffset(Host(), _offset, Title(), howItWorks, Description());
}

// --- using it in a battle

void HeroAbilityInfo::SetUnit(HeroGameplayView* hero, int chargeSlot)
{
    _heroView = hero;
    if (_chargePanel && hero && chargeSlot >= 0) _chargePanel->Bind(*hero, chargeSlot);
    if (_chargePanel && (!hero || chargeSlot < 0)) _chargePanel->Deactivate();
    UpdateAbilityButton();
}

void HeroAbilityInfo::OnManaChanged(HeroGameplayView& hero)
{
    if (&hero == _heroView.Get()) UpdateAbilityButton();
}

void HeroAbilityInfo::UpdateAbilityButton()
{
    const float mana = _heroView ? _heroView->State().ManaProgressPercent : 0;
    SetMissingMana(_triggerAbilityButtonFromHeroInfo ? 1 - mana : 0);
    if (_abilityButton) _abilityButton->SetInteractable(_triggerAbilityButtonFromHeroInfo && mana >= 1);
}

void HeroAbilityInfo::UseAbility()
{
    const HeroGameplayView* hero = _heroView.Get();
    ClientInputBuffer* commands = Battle::Commands();
    if (!hero || !commands || !_triggerAbilityButtonFromHeroInfo || hero->State().ManaProgressPercent < 1) return;
    commands->UseHeroAbil(hero->State().Progress.HeroUniqueId);
    UpdateAfterUse().Forget();
}

Task<> HeroAbilityInfo::UpdateAfterUse()
{
    co_await GameDelay(SO_GameDefs::Current().DELAY_AFTER_ABILITY_USAGE);
    UpdateAbilityButton();
    The<EntityPickingService>().DeselectAny();
}

// --- the hero

void HeroInfoViewModel::SetHero(const HeroRecord& hero)
{
    const data::HeroDataT* row = hero ? Hero::GetHeroData(hero->HeroId) : nullptr;
    if (!row) return;
    const sim::HeroSnapshot snapshot = Hero::ConvertHeroInstanceToSnapshot(*hero);
    const sim::HeroRules rules = Hero::Rules();
    using sim::CompositeStatTypes;
    using sim::HeroStatsUtility;
    Fill(snapshot, *row,
         {HeroStatsUtility::GetCompositeStatForHero(CompositeStatTypes::TotalAttackDamage, snapshot, rules),
          HeroStatsUtility::GetCompositeStatForHero(CompositeStatTypes::TotalHealth, snapshot, rules)},
         Hero::ComputeHeroScore(snapshot));
}

void HeroInfoViewModel::SetHeroInBattle(HeroGameplayView& hero)
{
    const HeroState& state = hero.State();
    if (!state.HeroData) return;
    const sim::HeroRules rules = Hero::Rules();
    using sim::CompositeStatTypes;
    using sim::HeroStatsUtility;
    Strength strength{static_cast<float>(state.CurAtk), static_cast<float>(state.MaxHp), state.BoostLevel};
    if (!hero.IsInPlay())
    {
        strength.power =
            HeroStatsUtility::GetCompositeStatForHero(CompositeStatTypes::TotalAttackDamage, state.Progress, rules);
        strength.health =
            HeroStatsUtility::GetCompositeStatForHero(CompositeStatTypes::TotalHealth, state.Progress, rules);
    }
    Fill(state.Progress, *state.HeroData, strength, state.HeroScore);
    for (std::size_t i = 0; i < _abilityInfos.size(); i++)
        if (HeroAbilityInfo* info = Info(i)) info->SetUnit(&hero, i == 0 ? -1 : static_cast<int>(i) + 2);
}

void HeroInfoViewModel::Fill(const sim::HeroSnapshot& hero, const data::HeroDataT& row, const Strength& strength,
                             int score)
{
    const auto boosted = [&](std::string value) {
        return strength.boostLevel > 0 ? Translate("hero_stat_boosted", value) : value;
    };
    SetHeroName(Format("<sprite name={0}> {1}", ToLower(ToText(row.Element)), Hero::GetName(&row)));
    SetLevel(Translate("label_hero_level", hero.Level));
    SetRole(Hero::GetRoleString(row.Role));
    SetSubRole(Hero::GetSubRoleString(row.SubRole));
    SetTrait(Hero::GetTraitDescription(&row));
    SetCost(Format("<sprite name=cp> {0} {1}", Translate("title_hero_stat_cost"),
                   sim::HeroUtility::GetBaseCost(hero, The<GameDataService>())));
    const bool isHigh = static_cast<int>(row.Placement) & static_cast<int>(data::EntityPlacementFlags::HIGH);
    SetPlacement(Translate(isHigh ? "placement_type_ranged" : "placement_type_melee"));
    SetPlacementIcon(isHigh ? "atlas-dialogs[ranged]" : "atlas-dialogs[melee]");
    SetPower(boosted(Hero::GenerateStatDataString(data::StatTypes::AttackDamage, strength.power)));
    // Health is rounded up to a whole number, as on the map.
    SetHealth(boosted(Hero::GenerateStatDataString(data::StatTypes::MaxHealth, std::ceil(strength.health))));
    SetArmor(Hero::GenerateStatDataString(
        data::StatTypes::Armor,
        sim::HeroStatsUtility::GetCompositeStatForHero(sim::CompositeStatTypes::TotalArmor, hero, Hero::Rules())));
    SetBlocks(std::to_string(row.Block));
    SetBlocksText(Translate(row.Block == 1 ? "block_enemy" : "block_enemies", row.Block));
    SetStars(Hero::BuildStarsString(hero.Evo, hero.Ascension, true));
    SetScore(Translate("label_hero_score", score));
    SetPortrait(heroes::InEvolvedLook(row.IconAddress, row, hero.Evo));
    SetRoleIcon(Hero::GetRoleIcon(row.Role));
    ShowSkills(hero, row);
}

HeroAbilityInfo* HeroInfoViewModel::Info(std::size_t index) const
{
    return index < _abilityInfos.size() ? _abilityInfos[index].Get() : nullptr;
}

void HeroInfoViewModel::ShowSkills(const sim::HeroSnapshot& hero, const data::HeroDataT& row)
{
    const auto& skills = The<SkillDefinitionService>();
    const auto* rank = sim::HeroStatsUtility::GetHeroStatsSkillRankData(hero, The<GameDataService>());
    const auto nameless = [](const Text& address) { return address.Str().empty(); };
    const sim::ActionData* ability =
        rank && !nameless(rank->AbilityDef) ? skills.GetActionData(rank->AbilityDef.Str()) : nullptr;
    ShowSkill(0, hero, ability, ability);
    std::size_t index = 1;
    for (const Text& talent : rank ? std::array{rank->Talent1Def, rank->Talent2Def} : std::array<Text, 2>())
        ShowSkill(index++, hero, nameless(talent) ? nullptr : skills.GetSkillData(talent.Str()), nullptr);
    ShowRange(hero, skills.GetActionData(row.AutoAttack.Str()));
}

void HeroInfoViewModel::ShowSkill(std::size_t index, const sim::HeroSnapshot& hero, const sim::SkillData* skill,
                                  const sim::ActionData* ability)
{
    HeroAbilityInfo* info = Info(index);
    if (!info) return;
    if (!skill) return info->Hide();
    const auto& variables = The<HeroVarService>();
    const auto textOf = [&](const std::string& id) { return variables.ResolveTextId(id, hero); };
    HeroSkill shown{.hero = hero,
                    .icon = skill->Icon,
                    .title = textOf(skill->NameId),
                    .description = textOf(skill->DescId),
                    .isPassive = !ability,
                    .hideTags = !ability};
    if (ability)
    {
        shown.isAuto = ability->IsAutocast;
        shown.regenType = HeroAbilityInfo::GetRegType(SkillSlots::Ability, ability->ManaConfig);
    }
    info->Show(shown);
}

void HeroInfoViewModel::ShowRange(const sim::HeroSnapshot& hero, const sim::ActionData* attack)
{
    const sim::GridRange* range = attack ? The<TargetingService>().TryGetRange(attack->TargetingGrid, &hero) : nullptr;
    if (!range) return Logger::Warning("Range is null", Owner::Default, {{"hero", hero.Id.Str()}});
    SetRange({range->GetCoordinates(), range->GetCoordinates()});
}
} // namespace battle
