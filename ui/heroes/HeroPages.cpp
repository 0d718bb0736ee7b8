#include "ui/heroes/HeroPages.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoGameDataTypes/schema/herostats_generated.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "engine/motion/ClipPlayer.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/heroes/SkillDefinitionService.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/heroes/FusionDialog.h"
#include "widgets/ConfirmationDialog.h"
#include <cmath>

using namespace engine;
using data::StatTypes;

namespace heroes
{
REFLECT(HeroCostViewModel, ViewModel, Prop(Icon), Prop(Text))
REFLECT(HeroLineViewModel, ViewModel, Prop(Icon), Prop(Title), Prop(Text), Prop(IsLocked))
REFLECT(HeroInfoPage, HeroPage, Prop(Description), Prop(Role), Prop(SubRole), Prop(Element), Prop(Cost), Prop(RoleIcon),
        Prop(ElementIcon), Prop(Availability), Read(Abilities))
REFLECT(HeroStatsPage, HeroPage, Read(Stats))
REFLECT(HeroLevelUpPage, HeroPage, Prop(Level), Prop(Health), Prop(Armor), Prop(Power), Prop(NextHealth),
        Prop(NextArmor), Prop(NextPower), Prop(ButtonText), Prop(Guidance), Prop(IsMaxLevel), Read(Costs),
        Field(_slider), Field(_minus), Field(_plus), Field(_levelUp), Field(_levelText))
REFLECT(HeroSkillsPage, HeroPage, Prop(Rank), Prop(NextRank), Prop(Guidance), Prop(HasNextRank), Read(Skills),
        Read(Costs), Field(_rankUp))
REFLECT(HeroAscensionPage, HeroPage, Prop(Title), Prop(Bonus), Prop(Consumed), Prop(Guidance), Prop(HasStep),
        Read(Costs), Field(_ascend))
REFLECT(HeroEvolutionPage, HeroPage, Prop(Title), Prop(LevelCap), Prop(Consumed), Prop(Guidance), Prop(HasStep),
        Read(Costs), Field(_evolve))

static std::string Translate(const Text& key)
{
    return LocalizationService::Translate(key);
}

// --- prices

void HeroCostViewModel::SetModel(const Any& cost)
{
    ViewModel::SetModel(cost);
    const auto* record = cost.Get<std::shared_ptr<const HeroCost>>();
    if (!record) return;
    SetIcon((*record)->Icon);
    SetText((*record)->Text);
}

static std::vector<std::shared_ptr<const HeroCost>> Describe(const CurrencyPairs& cost)
{
    std::vector<std::shared_ptr<const HeroCost>> chips;
    const auto* wallet = ServicesManager::Get<WalletService>();
    for (const CurrencyPair& pair : cost)
    {
        const auto* currency = Currency::GetData(pair.id);
        const int owned = wallet ? wallet->GetCurrency(pair.id) : 0;
        const bool isShort = owned < pair.quantity;
        const std::string has = Currency::PrettifyQuantity(pair.id, owned);
        chips.push_back(
            std::make_shared<const HeroCost>(HeroCost{currency ? currency->Icon.Str() : "",
                                                      Format(isShort ? "<color=#ff7d6e>{0}</color>/{1}" : "{0}/{1}",
                                                             has, Currency::PrettifyQuantity(pair.id, pair.quantity)),
                                                      isShort}));
    }
    return chips;
}

// --- lines

void HeroLineViewModel::SetModel(const Any& line)
{
    ViewModel::SetModel(line);
    const auto* record = line.Get<std::shared_ptr<const HeroLine>>();
    if (!record) return;
    SetIcon((*record)->Icon);
    SetTitle((*record)->Title);
    SetText((*record)->Text);
    SetIsLocked((*record)->IsLocked);
}

// --- skills

static const data::HeroStatsSkillRankDataT* FindRank(const HeroInstance& hero, int rank)
{
    const auto* ranks = Row<SO_HeroStatsSkillRankData>(hero.HeroId);
    if (!ranks) return nullptr;
    const auto found = std::ranges::find(*ranks, rank, &data::HeroStatsSkillRankDataT::SkillRank);
    return found == ranks->end() ? nullptr : &*found;
}

// The ability, and both talents; those to come are locked.
static std::vector<std::shared_ptr<const HeroLine>> DescribeSkills(const HeroInstance& hero)
{
    std::vector<std::shared_ptr<const HeroLine>> lines;
    const auto* library = ServicesManager::Get<SkillDefinitionService>();
    const auto* ranks = Row<SO_HeroStatsSkillRankData>(hero.HeroId);
    if (!library || !ranks || ranks->empty()) return lines;
    const auto snapshot = Hero::ConvertHeroInstanceToSnapshot(hero);
    const auto* now = FindRank(hero, hero.Skill);
    for (const auto skillOf : {&data::HeroStatsSkillRankDataT::AbilityDef, &data::HeroStatsSkillRankDataT::Talent1Def,
                               &data::HeroStatsSkillRankDataT::Talent2Def})
        if (const sim::SkillData* skill = library->GetSkillData((ranks->back().*skillOf).Str()))
            lines.push_back(std::make_shared<const HeroLine>(HeroLine{
                skill->Icon, Translate(skill->NameId), Hero::GenerateVarString(snapshot, Translate(skill->DescId)),
                !now || (now->*skillOf).Str().empty()}));
    return lines;
}

// --- who he is

void HeroInfoPage::ShowHero(const HeroRecord& hero)
{
    const auto* row = Row<SO_HeroData>(hero->HeroId);
    if (!row) return;
    SetDescription(Translate(row->Description));
    SetRole(Hero::GetRoleString(row->Role));
    SetRoleIcon(Hero::GetRoleIcon(row->Role));
    SetSubRole(Hero::GetSubRoleString(row->SubRole));
    SetElement(Hero::GetElementText(row->Element));
    SetElementIcon(Hero::GetAttributeIcon(row->Element));
    SetCost(std::to_string(Hero::GetAdjustedCost(*hero)));
    const auto* owned = ServicesManager::Get<HeroService>();
    const auto count = owned ? owned->GetHeroes(hero->HeroId).size() : 0;
    SetAvailability(Format(Translate(count ? "hero_owned_count" : "hero_not_owned"), static_cast<int>(count)));
    auto skills = DescribeSkills(*hero);
    if (skills.size() > 2) skills.resize(2); // there is no room for more; his skills have a page
    Abilities()->Assign(std::move(skills));
}

// --- his numbers

void HeroStatsPage::ShowHero(const HeroRecord& hero)
{
    using enum StatTypes;
    constexpr std::pair<StatTypes, const char*> stats[] = {
        {MaxHealth, "icon-health"}, {Armor, "icon-slot_chest"}, {AttackDamage, "icon-slot_weapon"},
        {AttackSpeed, "icon-time"}, {CritChance, "icon-find"},  {CritDamageMult, "icon-stats"},
        {Block, "icon-lock"}};
    std::vector<std::shared_ptr<const HeroLine>> lines;
    for (const auto& [stat, icon] : stats)
        lines.push_back(
            std::make_shared<const HeroLine>(HeroLine{icon, Translate(Constants().GetCoreStatLabelStringId(stat)),
                                                      Hero::GenerateStatDataString(stat, Hero::GetStat(*hero, stat))}));
    Stats()->Assign(std::move(lines));
}

// --- his level

void HeroLevelUpPage::OnCreated()
{
    HeroPage::OnCreated();
    _slider.Get()->changed.Add<&HeroLevelUpPage::OnSlider>(this);
    _minus.Get()->SetAction<&HeroLevelUpPage::OnMinus>(this);
    _plus.Get()->SetAction<&HeroLevelUpPage::OnPlus>(this);
    _levelUp.Get()->SetAction<&HeroLevelUpPage::OnLevelUp>(this);
}

bool HeroLevelUpPage::HasDot(const HeroInstance& hero) const
{
    return Hero::CanLevelUp(hero);
}

static int GetLevelCap(const HeroInstance& hero)
{
    return Hero::GetLevelCap(Row<SO_HeroData>(hero.HeroId), hero.Evolution);
}

static bool CanPay(const CurrencyPairs& cost)
{
    const auto* wallet = ServicesManager::Get<WalletService>();
    return wallet && wallet->HasCurrencies(cost);
}

void HeroLevelUpPage::ShowHero(const HeroRecord& hero)
{
    const bool isAnother = !_hero || _hero->HeroUniqueId != hero->HeroUniqueId || _hero->Level != hero->Level;
    _hero = hero;
    const int levels = GetLevelCap(*hero) - hero->Level;
    _affordable = 0;
    while (_affordable < levels && CanPay(Hero::GetCostToLevelUp(*hero, hero->Level + _affordable + 1))) _affordable++;

    SetIsMaxLevel(levels <= 0);
    const auto* row = Row<SO_HeroData>(hero->HeroId);
    const bool canEvolve = levels <= 0 && row && hero->Evolution < Hero::GetMaxEvolution(row->NatStar);
    SetGuidance(levels > 0 ? "" : Translate(canEvolve ? "hero_evolve_to_level_label" : "hero_max_level_label"));
    _slider.Get()->SetMinimum(_affordable > 1 ? 1.f : 0.f);
    _slider.Get()->SetMaximum(static_cast<float>(std::max(1, _affordable)));
    SetTimes(isAnother ? 1 : _times);
}

// What levels bring, and what gear and skills add isn't part of it.
static std::string StatText(const HeroInstance& hero, StatTypes stat, int level)
{
    using enum sim::StatSourceFlag;
    return Hero::GenerateStatDataString(
        stat, Hero::GetStat(hero, stat, {.Level = level, .Sources = ScaledBase | Personality | Upgrade}));
}

void HeroLevelUpPage::SetTimes(int times)
{
    if (!_hero) return;
    const int levels = GetLevelCap(*_hero) - _hero->Level;
    _times = std::clamp(times, std::min(levels, 1), std::max({_affordable, std::min(levels, 1)}));
    const int next = _hero->Level + _times;
    SetLevel(_times > 0 ? Format(Translate("hero_level_to_label"), _hero->Level, next)
                        : Format(Translate("hero_level_label"), _hero->Level));
    const auto show = [&](StatTypes stat, auto setNow, auto setNext) {
        const std::string now = StatText(*_hero, stat, _hero->Level), then = StatText(*_hero, stat, next);
        (this->*setNow)(now);
        (this->*setNext)(now == then ? "" : "<sprite name=arrow_stats> <style=green>" + then + "</style>");
    };
    show(StatTypes::MaxHealth, &HeroLevelUpPage::SetHealth, &HeroLevelUpPage::SetNextHealth);
    show(StatTypes::Armor, &HeroLevelUpPage::SetArmor, &HeroLevelUpPage::SetNextArmor);
    show(StatTypes::AttackDamage, &HeroLevelUpPage::SetPower, &HeroLevelUpPage::SetNextPower);

    Costs()->Assign(Describe(Hero::GetCostToLevelUp(*_hero, next)));
    SetButtonText(Format(Translate("btn_level_up_by"), std::max(1, _times)));
    _slider.Get()->SetValueSilently(_affordable ? static_cast<float>(_times) : 0.f);
    _slider.Get()->SetInteractable(_affordable > 1);
    _minus.Get()->SetInteractable(_times > 1);
    _plus.Get()->SetInteractable(_times < _affordable);
    _levelUp.Get()->SetInteractable(_times > 0 && _times <= _affordable);
}

// The answers of all improvements.
template <class Result>
static Task<bool> HasSucceeded(Task<Result> request, std::string heroId)
{
    const Result result = co_await request;
    if (result == Result::Success) co_return true;
    Logger::Error("RankUp failed", Owner::Tag10,
                  {{"result", std::to_string(static_cast<int>(result))}, {"heroId", heroId}});
    co_return false;
}

Task<> HeroLevelUpPage::OnLevelUp()
{
    auto* heroes = ServicesManager::Get<HeroService>();
    const bool hasImproved =
        co_await Owner()->Improve(HasSucceeded(heroes->LevelUpHero(_hero->HeroUniqueId, _times), _hero->HeroId));
    if (!hasImproved) co_return;
    HeroLeveledUpEvent::Fire();
    if (!_levelText) co_return;
    if (auto* player = _levelText.Get()->Get<ClipPlayer>()) player->Play("panel-pop");
}

// --- his skills

void HeroSkillsPage::OnCreated()
{
    HeroPage::OnCreated();
    _rankUp.Get()->SetAction<&HeroSkillsPage::OnRankUp>(this);
}

bool HeroSkillsPage::HasDot(const HeroInstance& hero) const
{
    return Hero::CanRankUpSkill(hero);
}

void HeroSkillsPage::ShowHero(const HeroRecord& hero)
{
    _hero = hero;
    Skills()->Assign(DescribeSkills(*hero));

    const auto* step = Hero::GetNextSkillRankData(*hero);
    const auto* next = step ? FindRank(*hero, hero->Skill + 1) : nullptr;
    SetRank(Format(Translate("hero_skill_rank_label"), hero->Skill));
    SetHasNextRank(next != nullptr);
    SetNextRank(next ? Format(Translate("hero_next_rank_label"), Translate(next->ShortDescription)) : "");
    const bool isReady =
        step && hero->Evolution >= step->MinEvolutionLevel && hero->Ascension >= step->MinAscensionLevel;
    SetGuidance(!next ? Translate("hero_max_rank_label")
                : !isReady
                    ? Format(Translate("hero_rank_needs_label"), step->MinEvolutionLevel, step->MinAscensionLevel)
                    : "");
    Costs()->Assign(step ? Describe(Parsing::ParseRankUpSkillRequirements(hero->HeroId, *step))
                         : std::vector<std::shared_ptr<const HeroCost>>());
    _rankUp.Get()->SetInteractable(Hero::CanRankUpSkill(*hero));
}

Task<> HeroSkillsPage::OnRankUp()
{
    auto* heroes = ServicesManager::Get<HeroService>();
    if (co_await Owner()->Improve(HasSucceeded(heroes->RankUpHeroSkill(_hero->HeroUniqueId), _hero->HeroId)))
        HeroRankedUpEvent::Fire();
}

// --- his ascension

// The first of his family whom the player hasn't locked, and who wears nothing.
static HeroRecord FindFodder(const HeroInstance& hero)
{
    const auto* heroes = ServicesManager::Get<HeroService>();
    const auto* row = Row<SO_HeroData>(hero.HeroId);
    if (!heroes || !row) return nullptr;
    for (const HeroRecord& other : heroes->GetAllOwnedHeroes())
        if (const auto* otherRow = Row<SO_HeroData>(other->HeroId);
            otherRow && other->HeroUniqueId != hero.HeroUniqueId && !other->Locked && other->EquipmentIds.empty() &&
            Hero::AreFamiliesCompatible(row->FamilyId, otherRow->FamilyId))
            return other;
    return nullptr;
}

void HeroAscensionPage::OnCreated()
{
    HeroPage::OnCreated();
    _ascend.Get()->SetAction<&HeroAscensionPage::OnAscend>(this);
}

bool HeroAscensionPage::HasDot(const HeroInstance& hero) const
{
    return Hero::CanAscend(hero) && FindFodder(hero);
}

void HeroAscensionPage::ShowHero(const HeroRecord& hero)
{
    _hero = hero;
    _fodder = FindFodder(*hero);
    const auto* step = Hero::GetAscensionData(*hero);
    const bool isEvolved = hero->Ascension < hero->Evolution;
    SetHasStep(step && isEvolved);
    SetTitle(Format(Translate("hero_ascension_label"), hero->Ascension));
    SetGuidance(!step        ? Translate("hero_max_ascension_label")
                : !isEvolved ? Translate("hero_evolve_to_ascend_label")
                             : "");
    std::string bonus;
    if (const auto* ranks = step ? Row<SO_HeroStatsAscensionData>(hero->HeroId) : nullptr)
        for (const auto& rank : *ranks)
            if (rank.AscensionLevel == hero->Ascension + 1) bonus = Translate(rank.Description);
    SetBonus(bonus);
    SetConsumed(_fodder ? Format(Translate("hero_consumes_label"), Hero::GetName(Row<SO_HeroData>(_fodder->HeroId)),
                                 _fodder->Level)
                        : Translate("hero_nobody_to_consume_label"));
    Costs()->Assign(step ? Describe(Parsing::ParseAscensionRequirements(hero->HeroId, *step))
                         : std::vector<std::shared_ptr<const HeroCost>>());
    _ascend.Get()->SetInteractable(HasDot(*hero));
}

// The question isn't awaited by the button: its own buttons would do nothing.
Task<> HeroAscensionPage::AskAndAscend()
{
    const HeroRecord hero = _hero, fodder = _fodder;
    if (!fodder) co_return;
    const auto answer = co_await ConfirmationDialog::Ask(
        {.titleText = Translate("title_ascension"),
         .bodyText =
             Format(Translate("hero_ask_consume"), Hero::GetName(Row<SO_HeroData>(fodder->HeroId)), fodder->Level),
         .localize = false});
    if (answer != ConfirmationDialog::RequestState::Confirm) co_return;
    auto* heroes = ServicesManager::Get<HeroService>();
    if (co_await Owner()->Improve(
            HasSucceeded(heroes->AscendHero(hero->HeroUniqueId, fodder->HeroUniqueId), hero->HeroId)))
        HeroAscendedEvent::Fire();
}

// --- his evolution

void HeroEvolutionPage::OnCreated()
{
    HeroPage::OnCreated();
    _evolve.Get()->SetAction<&HeroEvolutionPage::OnEvolve>(this);
}

static HeroRecords FindEvolutionFodder(const HeroInstance& hero)
{
    const auto* heroes = ServicesManager::Get<HeroService>();
    HeroRecords fodder = heroes ? heroes->GetAllOwnedHeroes() : HeroRecords();
    std::erase_if(fodder, [&](const HeroRecord& other) {
        return other->HeroUniqueId == hero.HeroUniqueId || other->Evolution != hero.Evolution || other->Locked ||
               !other->EquipmentIds.empty();
    });
    HeroSort::Sort(fodder, HeroesSortType::Score, false);
    return fodder;
}

bool HeroEvolutionPage::HasDot(const HeroInstance& hero) const
{
    if (!Hero::CanEvolve(hero)) return false;
    const auto* step = Hero::GetNextEvolutionData(hero);
    return step && std::ssize(FindEvolutionFodder(hero)) >= step->HeroCost;
}

void HeroEvolutionPage::ShowHero(const HeroRecord& hero)
{
    _hero = hero;
    const auto* row = Row<SO_HeroData>(hero->HeroId);
    const auto* step = Hero::GetNextEvolutionData(*hero);
    const int cap = GetLevelCap(*hero);
    SetHasStep(step != nullptr);
    SetTitle(Format(Translate("hero_evolution_label"), hero->Evolution));
    SetGuidance(!step               ? Translate("hero_max_evolution_label")
                : hero->Level < cap ? Format(Translate("hero_level_to_evolve_label"), cap)
                                    : "");
    SetLevelCap(step ? Format(Translate("hero_level_cap_label"), cap, Hero::GetLevelCap(row, hero->Evolution + 1))
                     : "");
    SetConsumed(!step                 ? ""
                : step->HeroCost == 0 ? Translate("hero_no_fusion_label")
                                      : Format(Translate("hero_fusion_label"), step->HeroCost, hero->Evolution));
    Costs()->Assign(step ? Describe(Currency::ParseCurrencyRequirements(step->CurrencyCost.Str()))
                         : std::vector<std::shared_ptr<const HeroCost>>());
    _evolve.Get()->SetInteractable(HasDot(*hero));
}

void HeroEvolutionPage::OnEvolve()
{
    const auto* step = Hero::GetNextEvolutionData(*_hero);
    if (!step) return;
    if (step->HeroCost == 0) return OnChosen({});
    FusionDialog::Show({.heroes = FindEvolutionFodder(*_hero),
                        .count = step->HeroCost,
                        .onChosen = Delegate<void(const HeroRecords&)>::To<&HeroEvolutionPage::OnChosen>(this)});
}

Task<> HeroEvolutionPage::Evolve(HeroRecords fodder)
{
    HeroUniqueIds ids;
    for (const HeroRecord& hero : fodder) ids.push_back(hero->HeroUniqueId);
    auto* heroes = ServicesManager::Get<HeroService>();
    if (co_await Owner()->Improve(HasSucceeded(heroes->EvolveHero(_hero->HeroUniqueId, std::move(ids)), _hero->HeroId)))
        HeroEvolvedEvent::Fire();
}
} // namespace heroes
