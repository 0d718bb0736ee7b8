#include "ui/heroes/HeroFusion.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/hero_variables_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoGameDataTypes/schema/herostats_generated.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "ZorvikCore/Format.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroLook.h"
#include "services/heroes/HeroService.h"
#include "services/heroes/TargetingService.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/Currency.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/ShowDialog.h"
#include <algorithm>
#include <cmath>

using data::StatTypes;

namespace heroes
{
REFLECT(HeroFusionPage, HeroPage, Prop(Progress), Prop(Missing), Prop(IsAtMax), Prop(HasStep), Read(Stats), Read(Cost),
        Field(_button), Field(_stats), Field(_effect), Method(OnButton))
REFLECT(HeroEvolutionViewModel, HeroFusionPage)
REFLECT(HeroAscensionViewModel, HeroFusionPage, Prop(AscensionDescription), Prop(RangeDisplayText), Prop(CurrentRange),
        Prop(NextRange), Prop(HasAttackRangeChanges))
REFLECT(HeroFusionViewModel, HeroSelectorViewModelBase)
REFLECT(HeroFusionDialog, ScreenDialogController)

static const HeroService& Heroes()
{
    return The<HeroService>();
}

bool FusionRule::Allows(const HeroInstance& other) const
{
    if (other.HeroUniqueId == UniqueId) return false;
    if (HeroFamily.empty()) return other.Evolution == StarLevel;
    const auto* row = Row<SO_HeroData>(other.HeroId);
    return row && Hero::AreFamiliesCompatible(row->FamilyId, HeroFamily);
}

// Describes a family by the names of its heroes, since players don't know families.
static std::string NamesOfFamily(const std::string& family)
{
    std::string names;
    for (const std::string_view id : AllRows<SO_HeroData>()->GetKeys())
        if (const auto* row = Row<SO_HeroData>(id);
            HeroService::IsSummonable(id) && Hero::AreFamiliesCompatible(row->FamilyId, family))
            names += (names.empty() ? "" : " / ") + Hero::GetName(row);
    return names;
}

// --- common to both pages

void HeroFusionPage::OnEnabled()
{
    HeroPage::OnEnabled();
    HearWhileEnabled<CostItemTapped, &HeroFusionPage::OnCostItemTapped>();
    HearWhileEnabled<HeroFusionSelectedEvent, &HeroFusionPage::OnHeroesChosen>();
}

void HeroFusionPage::ShowHero(const HeroModel& hero)
{
    const auto step = FindStep(hero);
    SetHasStep(step.has_value());
    const std::string stars = Hero::BuildStarsString(hero.Evolution, hero.Ascension, true);
    SetProgress(step ? stars + " <sprite name=arrow_stats> " + NextStars(hero) : stars);
    Stats()->Assign(step ? step->stats : StatRecords());
    _price = step ? DescribeCosts(step->price) : CostRecords();

    if (std::exchange(_for, hero.HeroUniqueId) != hero.HeroUniqueId) _chosen.clear();
    _chosen.resize(step ? static_cast<std::size_t>(step->heroes) : 0);
    const FusionRule rule = Rule(hero);
    for (HeroUniqueId& id : _chosen)
    {
        const HeroRecord chosen = Heroes().GetHero(id);
        if (!chosen || chosen->Locked || !rule.Allows(*chosen)) id = HeroUniqueId();
    }

    std::string missing = step ? step->missing : "";
    const HeroRecords owned = Heroes().GetAllOwnedHeroes();
    const auto others = std::ranges::count_if(owned, [&](const HeroRecord& other) { return rule.Allows(*other); });
    _hasEnoughHeroes = step && others >= step->heroes;
    if (step && !_hasEnoughHeroes)
        missing = Format(
            "<style=red>{0}{1}{2}</style>", missing, missing.empty() ? "" : "\n",
            Translate(rule.HeroFamily.empty() ? "desc_not_enough_heroes_to_evolve" : "desc_not_enough_heroes_to_ascend",
                      NamesOfFamily(rule.HeroFamily)));
    SetMissing(missing);
    ShowPlaces();
}

void HeroFusionPage::ShowPlaces()
{
    CostRecords costs = _price;
    for (const HeroUniqueId& id : _chosen)
    {
        auto place = std::make_shared<CostModel>();
        place->QuantityNeeded = 1;
        if (const HeroRecord chosen = Heroes().GetHero(id))
        {
            const auto& row = *Row<SO_HeroData>(chosen->HeroId);
            place->Id = id.ToText();
            place->Icon = InEvolvedLook(row.IconAddress, row, chosen->Evolution);
            place->QuantityOwned = 1;
        }
        costs.push_back(std::move(place));
    }
    const bool isCovered = std::ranges::all_of(costs, [](const CostRecord& cost) { return cost->IsCovered(); });
    Cost()->Assign(std::move(costs));
    _button->SetInteractable(isCovered && HasStep() && CanImprove(*View()->Hero()->Instance));
}

void HeroFusionPage::OnCostItemTapped(const CostRecord&)
{
    const HeroModelRecord hero = View()->Hero();
    if (_hasEnoughHeroes && CanChoose(*hero)) HeroFusionDialog::Show({Rule(*hero), _chosen});
}

void HeroFusionPage::OnHeroesChosen(const std::vector<HeroUniqueId>& ids)
{
    for (std::size_t i = 0; i < _chosen.size(); i++) _chosen[i] = i < ids.size() ? ids[i] : HeroUniqueId();
    ShowPlaces();
}

// Asks for confirmation, then improves the hero. The button doesn't await this: that would block the dialog's buttons.
Task<> HeroFusionPage::AskAndImprove()
{
    const HeroModelRecord hero = View()->Hero();
    const auto consumed = _chosen;
    const auto answer =
        co_await ConfirmationDialog::Ask({.titleText = Format("title_hero_fusion_confirmation_{0}", Name()),
                                          .bodyText = Format("desc_hero_fusion_confirmation_{0}", Name())});
    if (answer != ConfirmationDialog::RequestState::Confirm || View()->Hero()->HeroUniqueId != hero->HeroUniqueId)
        co_return;
    auto before = RememberNumbers(*_stats);
    if (!co_await View()->Improve(Request(hero, consumed))) co_return;
    PlayEffect(_effect).Forget();
    StartRoutine(FlashChanges(_stats, std::move(before))).Forget();
}

// --- evolution

bool HeroEvolutionViewModel::CanImprove(const HeroInstance& hero) const
{
    return Hero::CanEvolve(hero);
}

FusionRule HeroEvolutionViewModel::Rule(const HeroModel& hero) const
{
    return {hero.HeroUniqueId, "", hero.Evolution};
}

std::string HeroEvolutionViewModel::NextStars(const HeroModel& hero) const
{
    return Hero::BuildStarsString(hero.Evolution + 1, hero.Ascension, true);
}

std::optional<HeroFusionPage::Step> HeroEvolutionViewModel::FindStep(const HeroModel& hero)
{
    const HeroInstance& now = *hero.Instance;
    const auto* row = Hero::GetNextEvolutionData(now);
    SetIsAtMax(!row);
    if (!row) return std::nullopt;
    Step step{.price = Currency::ParseCurrencyRequirements(row->CurrencyCost.Str()), .heroes = row->HeroCost};
    if (hero.Level < hero.MaxLevel) step.missing = Translate("hero_level_up_to_evolve_label", hero.MaxLevel);

    HeroInstance then = now;
    then.Evolution++;
    then.Level = 1;
    const auto add = [&](const char* title, const char* icon, int before, int after) {
        if (before != after) step.stats.push_back(MakeStat(title, icon, before, after));
    };
    add("label_max_level", "badge-level", hero.MaxLevel, Hero::GetLevelCap(hero.Data, then.Evolution));
    add("label_max_ascension", "icon-star_ascended", Hero::GetMaxAscension(hero.StartingStarCount, now.Evolution),
        Hero::GetMaxAscension(hero.StartingStarCount, then.Evolution));
    add("label_hero_level_stat", "badge-level", now.Level, then.Level);
    if (const int cost = Hero::GetAdjustedCost(then); cost != hero.CPCost)
        step.stats.push_back(MakeCost(hero.CPCost, cost));
    return step;
}

Task<bool> HeroEvolutionViewModel::Request(HeroModelRecord hero, std::vector<HeroUniqueId> consumed)
{
    const bool hasEvolved = co_await HasSucceeded(
        The<HeroService>().EvolveHero(hero->HeroUniqueId, std::move(consumed)), "Evolution failed", hero->HeroId);
    if (hasEvolved) HeroEvolvedEvent::Fire();
    co_return hasEvolved;
}

// --- ascension

bool HeroAscensionViewModel::CanImprove(const HeroInstance& hero) const
{
    return Hero::CanAscend(hero);
}

FusionRule HeroAscensionViewModel::Rule(const HeroModel& hero) const
{
    return {hero.HeroUniqueId, hero.FamilyId, 0};
}

std::string HeroAscensionViewModel::NextStars(const HeroModel& hero) const
{
    return Hero::BuildStarsString(hero.Evolution, hero.Ascension + 1, true);
}

void HeroAscensionViewModel::ShowHero(const HeroModel& hero)
{
    SetAscensionDescription("");
    HeroFusionPage::ShowHero(hero);
    ShowRange(hero);
}

std::optional<HeroFusionPage::Step> HeroAscensionViewModel::FindStep(const HeroModel& hero)
{
    const HeroInstance& now = *hero.Instance;
    const auto* row = Hero::GetAscensionData(now);
    SetIsAtMax(!row);
    if (!row) return std::nullopt;
    Step step{.price = Parsing::ParseAscensionRequirements(hero.HeroId, *row), .heroes = row->HeroDupeTokenCost};
    if (hero.Evolution < row->MinEvolutionLevel)
        step.missing =
            Translate("hero_evolve_to_ascend_label", Constants().GetEvolutionInlineSpriteId(row->MinEvolutionLevel));

    const auto* ranks = Row<SO_HeroStatsAscensionData>(hero.HeroId);
    if (!ranks) return step;
    const auto next = std::ranges::find(*ranks, hero.Ascension + 1, &data::HeroStatsAscensionDataT::AscensionLevel);
    if (next == ranks->end()) return step;
    SetAscensionDescription(Hero::GenerateVarString(Hero::ConvertHeroInstanceToSnapshot(now),
                                                    Translate(next->Description.Str()), hero.SkillRank,
                                                    hero.Ascension + 1));
    HeroInstance then = now;
    then.Ascension++;
    if (const int cost = Hero::GetAdjustedCost(then); cost != hero.CPCost)
        step.stats.push_back(MakeCost(hero.CPCost, cost));
    std::vector<StatTypes> listed;
    for (const StatTypes stat : next->StatTypes)
    {
        if (stat == StatTypes::None) continue;
        if (std::ranges::find(listed, stat) != listed.end())
        {
            Logger::Warning("Trying to add a duplicate stat", ::Owner::Default, {{"stat type", ToText(stat)}},
                            ReportingMethod::LocalOnly);
            continue;
        }
        listed.push_back(stat);
        const float before = Hero::GetStat(now, stat), after = Hero::GetStat(then, stat);
        if (std::abs(after - before) > 1e-5f) step.stats.push_back(MakeStat(stat, before, after));
    }
    return step;
}

// Shows the first of the hero's ranges that ascension changes.
void HeroAscensionViewModel::ShowRange(const HeroModel& hero)
{
    SetHasAttackRangeChanges(false);
    const auto& targeting = The<TargetingService>();
    const auto* variables = Row<SO_HeroAbilityVariablesData>(hero.HeroId);
    if (!variables || !HasStep()) return;
    for (const auto& variable : *variables)
    {
        if (variable.DisplayVarId.Str().empty()) continue;
        const auto find = [&](int ascension) {
            return targeting.TryGetRange(variable.DisplayVarId, *hero.Instance, -1, ascension);
        };
        const auto *now = find(hero.Ascension), *next = find(hero.Ascension + 1);
        if (!now || !next || now->GetGridId() == next->GetGridId()) continue;
        SetRangeDisplayText(TranslateOr(variable.DisplayStringId.Str(), ""));
        SetCurrentRange({now->GetCoordinates(), {}, next->GetCoordinates()});
        SetNextRange({next->GetCoordinates(), {}, now->GetCoordinates()});
        SetHasAttackRangeChanges(true);
        return;
    }
}

// Ascends the hero. This consumes only one hero, however many were chosen.
Task<bool> HeroAscensionViewModel::Request(HeroModelRecord hero, std::vector<HeroUniqueId> consumed)
{
    if (consumed.empty())
    {
        Logger::Error("Ascension failed", ::Owner::Default,
                      {{"result", "no hero to consume"}, {"heroId", hero->HeroId}});
        co_return false;
    }
    const bool hasAscended = co_await HasSucceeded(The<HeroService>().AscendHero(hero->HeroUniqueId, consumed.front()),
                                                   "Ascension failed", hero->HeroId);
    if (hasAscended) HeroAscendedEvent::Fire();
    co_return hasAscended;
}

// --- the picker

void HeroFusionDialog::Show(InitData init)
{
    ShowDialog("ui-screen-hero_fusion", std::move(init));
}

Task<> HeroFusionDialog::OnBeginScreen(Any userData)
{
    const auto* init = userData.Get<InitData>();
    auto* picker = Host()->Get<HeroFusionViewModel>();
    if (!init || !picker) return DoneTask();
    picker->LoadHeroes(
        [rule = init->rule](const HeroInstance& hero, const data::HeroDataT&) { return rule.Allows(hero); });
    picker->LoadSelectedHeroes(init->heroesNeededToFuse);
    return DoneTask();
}
} // namespace heroes
