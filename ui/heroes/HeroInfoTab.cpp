#include "ui/heroes/HeroInfoTab.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Words.h"
#include "engine/ui/Command.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/heroes/DismantleDialog.h"
#include "ui/heroes/HeroCards.h"
#include "widgets/GenericDialog.h"
#include "widgets/NavigationController.h"
#include "widgets/TooltipManager.h"
#include "widgets/URLHelper.h"
#include <cmath>

using data::StatTypes;

namespace heroes
{
REFLECT(HeroTraitViewModel, ViewModel, Prop(Name), Prop(Description), Prop(Icon), Prop(IsTraitSet), Prop(IsUnlocked),
        Method(OnTapped))
REFLECT(HeroPersonalityViewModel, ViewModel, Prop(Name), Prop(BackgroundAddress), Method(OnTapped))
REFLECT(HeroInfoTabViewModel, HeroPage, Prop(AttackRange), Prop(RoleIcon), Prop(RoleName), Prop(SubroleName),
        Prop(ElementIcon), Prop(ElementName), Prop(HeroDescription), Prop(CpCost), Prop(Blocks), Prop(PowerDescriptor),
        Prop(PowerPips), Prop(DefensePips), Prop(NatStars), Prop(Rarity), Prop(RarityColor), Prop(Personality),
        Prop(BurnButtonVisible), Read(Skills), Read(Traits), Method(OnBurn))
REFLECT(HeroInfoWidgetViewModel, ViewModel, Prop(Name), Prop(Nature), Prop(Role), Prop(Stars), Prop(Power))
REFLECT(HeroAvailabilityViewModel, HeroPage, Prop(SummonTomeImage), Prop(SummonTomeName), Prop(OwnedText),
        Method(OnSummon), Method(OnMarketplace), Field(_marketplace))

static void ShowTooltip(engine::SceneObject* target, const std::string& title, const std::string& data,
                        const std::string& description)
{
    The<TooltipManager>().ShowDescriptiveTooltip(target, title, data, description);
}

// --- traits

void HeroTraitViewModel::SetModel(const Any& trait)
{
    ViewModel::SetModel(trait);
    const auto* record = trait.Get<std::shared_ptr<const HeroTraitModel>>();
    SetIsTraitSet(record && *record);
    if (!IsTraitSet()) return;
    const HeroTraitModel& model = **record;
    SetName(Translate(model.Name));
    SetDescription(model.IsUnlocked ? model.Description
                                    : Translate("label_trait_unlock_requirement", model.RequiredAscension) + "\n" +
                                          model.Description);
    SetIcon(model.IconAddress);
    SetIsUnlocked(model.IsUnlocked);
}

void HeroTraitViewModel::OnTapped()
{
    ShowTooltip(Host(), Name(), "", Description());
}

// --- personality

static std::string DescribeChanges(const HeroPersonalityModel& personality)
{
    std::string text;
    const std::size_t count = std::min(personality.EffectedStats.size(), personality.StatModifiers.size());
    for (std::size_t i = 0; i < count; i++)
    {
        const StatTypes stat = personality.EffectedStats[i];
        double value = personality.StatModifiers[i];
        if (value == 0 || stat == StatTypes::None) continue;
        const auto* row = Row<SO_HeroData>(personality.HeroId);
        if (stat == StatTypes::CritChance && row) value *= row->CritChance;
        const char* key = value > 0 ? "desc_personality_stat_increase" : "desc_personality_stat_decrease";
        text += Format("{0}{1}", text.empty() ? "" : "<br>",
                       Translate(key, Translate(Constants().GetCoreStatLabelStringId(stat)), std::abs(value)));
    }
    return text.empty() ? Translate("desc_personality_stat_none") : text;
}

void HeroPersonalityViewModel::SetModel(const Any& personality)
{
    ViewModel::SetModel(personality);
    const auto* record = personality.Get<std::shared_ptr<const HeroPersonalityModel>>();
    Host()->SetActive(record && *record);
    if (!record || !*record) return;
    SetName(Translate((*record)->Title));
    SetBackgroundAddress((*record)->Background);
    _type = Translate((*record)->PersonalityTypeText);
    _tooltip = DescribeChanges(**record);
}

void HeroPersonalityViewModel::OnTapped()
{
    ShowTooltip(Host(), Name(), _type, _tooltip);
}

// --- the profile

static std::string Pips(int filled)
{
    std::string text;
    for (int i = 0; i < 5; i++) text += i < filled ? "<sprite name=pip>" : "<sprite name=pip_empty>";
    return text;
}

void HeroInfoTabViewModel::ShowHero(const HeroModel& hero)
{
    SetAttackRange({hero.AttackRange, {}});
    SetRoleIcon(hero.RoleIconKey);
    SetRoleName(hero.RoleName);
    SetSubroleName(hero.SubroleName);
    SetElementIcon(::Hero::GetAttributeIcon(hero.Element));
    SetElementName(::Hero::GetElementText(hero.Element));
    SetHeroDescription(hero.Description);
    SetCpCost(std::to_string(hero.CPCost));
    SetBlocks(std::to_string(hero.Blocks));
    SetPowerDescriptor(
        Translate(hero.Role == data::Role::Healer ? "title_hero_stat_healing" : "title_hero_stat_offense"));
    SetPowerPips(Pips(hero.PowerPips));
    SetDefensePips(Pips(hero.DefensePips));
    SetNatStars(::Hero::BuildStarsString(hero.StartingStarCount, 0, true));
    SetRarity(Translate("nat_stars_" + std::to_string(hero.StartingStarCount)));
    SetRarityColor(GetRarityColor(hero.StartingStarCount));
    SetPersonality(GetPersonality(*hero.Instance));
    Skills()->Assign(hero.Skills);
    Traits()->Assign(hero.Traits);
    SetBurnButtonVisible(hero.HeroUniqueId.IsValid());
}

void HeroInfoTabViewModel::OnBurn()
{
    const HeroModelRecord hero = View()->Hero();
    if (View()->IsHeroLocked())
        GenericDialog::Show("title_hero", "desc_cant_burn_locked_varno");
    else
        NftDismantleItemDialog::Show(hero->Instance);
}

// --- a line

void HeroInfoWidgetViewModel::SetModel(const Any& card)
{
    ViewModel::SetModel(card);
    const auto* record = card.Get<HeroCardRecord>();
    Host()->SetActive(record && *record);
    if (!record || !*record) return;
    const BasicHeroModel& hero = **record;
    SetName(Format("<sprite name={0}> {1} {2}", ToLower(ToText(hero.Element)), Translate(hero.Name),
                   Translate("label_hero_level", hero.Level)));
    const HeroRecord owned = The<HeroService>().GetHero(hero.UniqueId);
    const auto nature = owned ? GetPersonality(*owned) : nullptr;
    SetNature(nature ? Translate(nature->Title) : "");
    SetRole(::Hero::GetRoleInlineSpriteString(hero.Role) + " " + ::Hero::GetRoleString(hero.Role));
    SetStars(::Hero::BuildStarsString(hero.Evolution, hero.Ascension, true));
    SetPower(Translate("label_hero_score", ::Hero::GetHeroScore(hero.UniqueId)));
}

// --- where the hero is found

void HeroAvailabilityViewModel::OnCreated()
{
    HeroPage::OnCreated();
    SetShown(_marketplace, URLHelper::Has(URLType::NftMarketplaceForVarno));
}

void HeroAvailabilityViewModel::ShowHero(const HeroModel& hero)
{
    const auto* tome = Row<SO_TomeData>(hero.StartingStarCount < 3 ? "recruitment_tome" : "summoning_tome");
    SetSummonTomeImage(tome ? tome->Image.Str() : "");
    SetSummonTomeName(tome ? Translate(tome->TitleId) : "");
    const int count = static_cast<int>(The<HeroService>().GetHeroes(hero.HeroId).size());
    SetOwnedText(Translate(count ? "hero_owned_count" : "hero_not_owned", count));
}

void HeroAvailabilityViewModel::OnSummon()
{
    NavigationController::DirectNavigationCheck("ui-screen-summon").Forget();
}

void HeroAvailabilityViewModel::OnMarketplace()
{
    URLHelper::ShowMarketplaceURLConfirmDialog(URLType::NftMarketplaceForVarno);
}
} // namespace heroes
