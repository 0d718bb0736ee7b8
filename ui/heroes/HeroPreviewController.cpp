#include "ui/heroes/HeroPreviewController.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/motion/Animator.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Animations.h"
#include "ui/heroes/HeroRecords.h"
#include "widgets/TooltipManager.h"
#include <algorithm>

using data::StatTypes;
using engine::Animator;

namespace heroes
{
REFLECT(BarrackHeroInfo, battle::HeroInfoViewModel, Prop(LevelCap), Prop(Element), Prop(ElementIcon), Prop(Evolution),
        Prop(Ascension), Prop(SkillRank), Prop(Rarity), Prop(RarityColor), Prop(Cooldown), Prop(CritDamage),
        Prop(CritRate), Prop(ArmorPierce), Prop(Evasion), Prop(ManaRegen), Prop(CanLevelUp), Prop(CanEvolve),
        Prop(CanAscend), Prop(CanRankUp))
REFLECT(HeroSign, Component, Field(_title), Method(OnTapped))
REFLECT(HeroPreviewController, Component, Field(_displayedHeroInfo), Field(_contentAnimator), Field(_starAnimators),
        Field(_heroInfoAnim), Field(_starsAnim), Field(_starStartDelay), Field(_starAnimDelay))

// --- the info

void BarrackHeroInfo::Show(const HeroRecord& hero)
{
    const auto* row = hero ? Row<SO_HeroData>(hero->HeroId) : nullptr;
    if (!row) return;
    SetHero(hero);
    ShowComingTalents(*hero);
    const auto number = [](const char* key, int value) { return Translate(key, value); };
    SetLevelCap("/" + std::to_string(::Hero::GetLevelCap(row, hero->Evolution)));
    SetElement(::Hero::GetElementText(row->Element));
    SetElementIcon(::Hero::GetAttributeIcon(row->Element));
    SetEvolution(number("label_evolution_display", hero->Evolution));
    SetAscension(number("label_ascension_display", hero->Ascension));
    SetSkillRank(number("label_skillrank_display", hero->Skill));
    SetRarity(Translate("nat_stars_" + std::to_string(row->NatStar)));
    SetRarityColor(GetRarityColor(row->NatStar));
    SetCost(std::to_string(::Hero::GetAdjustedCost(*hero)));
    SetCooldown(std::to_string(static_cast<int>(row->RedeployCooldown)));

    const auto text = [&](StatTypes label, auto stat) {
        return ::Hero::GenerateStatDataString(label, ::Hero::GetStat(*hero, stat));
    };
    SetBlocks(text(StatTypes::Block, StatTypes::Block));
    SetCritDamage(text(StatTypes::CritDamageMult, StatTypes::CritDamageMult));
    SetCritRate(text(StatTypes::CritChance, sim::CompositeStatTypes::TotalCritChance));
    SetArmorPierce(text(StatTypes::PercentArmorPierce, StatTypes::PercentArmorPierce));
    SetEvasion(text(StatTypes::PercentEvasion, StatTypes::PercentEvasion));
    SetManaRegen(text(StatTypes::ManaRegenMult, StatTypes::ManaRegenMult));

    const bool isOwned = !!The<HeroService>().GetHero(hero->HeroUniqueId); // otherwise it is only a preview
    SetCanLevelUp(isOwned && ::Hero::CanLevelUp(*hero));
    SetCanEvolve(isOwned && ::Hero::CanEvolve(*hero));
    SetCanAscend(isOwned && ::Hero::CanAscend(*hero));
    SetCanRankUp(isOwned && ::Hero::CanRankUpSkill(*hero));
    _isShowing = true;
}

// Also shows talents that the hero hasn't learned yet, at their first rank.
void BarrackHeroInfo::ShowComingTalents(const HeroInstance& hero)
{
    using enum battle::SkillSlots;
    for (const auto slot : {Talent1, Talent2})
    {
        const HeroSkillRecord skill = GetSkillForSlot(hero, slot);
        battle::HeroAbilityInfo* info = Info(static_cast<std::size_t>(slot));
        if (!info || !skill || skill->IsUnlocked) continue;
        info->Show({.hero = ::Hero::ConvertHeroInstanceToSnapshot(hero),
                    .icon = skill->Icon,
                    .title = skill->Name,
                    .description = skill->Description,
                    .isPassive = true,
                    .hideTags = true,
                    .skillRank = skill->Rank});
    }
}

void BarrackHeroInfo::EnableAbilityTooltips(bool enabled)
{
    for (auto* info : Host()->GetInChildren<battle::HeroAbilityInfo>(engine::Inactive::Include))
        info->EnableToolTips(enabled);
}

void HeroSign::OnTapped()
{
    The<TooltipManager>().ShowGenericTooltip(Host(), Translate(_title), "");
}

// --- the reveal

static void PoseAt(const Ref<Animator>& animator, const std::string& state, float share)
{
    if (!animator) return;
    animator->SetSpeed(0);
    animator->Play(state, share);
}

int HeroPreviewController::StarCount() const
{
    return _heroData ? std::min(_heroData->NatStar, static_cast<int>(_starAnimators.size())) : 0;
}

void HeroPreviewController::InitWithHeroData(const HeroRecord& hero, bool animate)
{
    _heroData = hero ? Row<SO_HeroData>(hero->HeroId) : nullptr;
    _displayedHeroInfo->Show(hero);
    EnableTooltips(!animate);
    const float share = animate ? 0.f : 1.f;
    PoseAt(_contentAnimator, _heroInfoAnim, share);
    for (int i = 0; i < std::ssize(_starAnimators); i++)
    {
        const auto& star = _starAnimators[static_cast<std::size_t>(i)];
        if (star) star->Host()->SetActive(i < StarCount());
        PoseAt(star, _starsAnim, share);
    }
}

void HeroPreviewController::EnableTooltips(bool enabled)
{
    _displayedHeroInfo->EnableAbilityTooltips(enabled);
}

Task<> HeroPreviewController::PlayHeroInfoReveal()
{
    PlayAndWaitForAnimation(_contentAnimator, _heroInfoAnim).Forget();
    if (_contentAnimator) _contentAnimator->Step(0); // or the content would be visible at rest before it moves
    co_await Delay(_starStartDelay);
    EnableTooltips(true); // not earlier, when a tap to continue might hit the panel that appears under it
    for (int i = 0; i < StarCount(); i++)
    {
        PlayAndWaitForAnimation(_starAnimators[static_cast<std::size_t>(i)], _starsAnim).Forget();
        co_await Delay(_starAnimDelay);
    }
}
} // namespace heroes
