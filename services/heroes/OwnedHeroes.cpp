// The functions of Hero that need other services, such as the player's heroes, gear and wallet. Hero.cpp uses only game
// data, so HeroService can use it.
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "ZorvikCore/Logger.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/heroes/HeroVarService.h"
#include "services/heroes/SkillDefinitionService.h"
#include "services/heroes/TargetingService.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"

using sim::HeroUtility;

static const IGameDataProvider& GameData()
{
    return The<GameDataService>();
}

static bool CanPay(const CurrencyPairs& cost)
{
    return The<WalletService>().HasCurrencies(cost);
}

sim::HeroRules Hero::Rules()
{
    return {GameData(), The<SkillDefinitionService>(), The<HeroVarService>()};
}

sim::HeroSnapshot Hero::ConvertHeroInstanceToSnapshot(const HeroInstance& hero)
{
    sim::HeroSnapshot snapshot{hero.HeroId,    hero.HeroUniqueId, hero.Level,        hero.Ascension,
                               hero.Evolution, hero.Skill,        hero.Randomization};
    const auto& gear = The<EquipmentService>();
    for (const std::string& id : hero.EquipmentIds)
        if (const EquipmentRecord piece = gear.GetEquipment(id))
            snapshot.EquipmentInfos.push_back(EquipmentUtil::ToEquipmentInfo(*piece));
        else
            Logger::Error("Failed to get equipment when converting Hero Instance to Hero Snapshot", Owner::Tag10,
                          {{"equipmentId", id}, {"heroUniqueId", hero.HeroUniqueId.ToText()}});
    return snapshot;
}

std::vector<sim::HeroSnapshot> Hero::ConvertHeroInstancesToSnapshots(const HeroRecords& heroes)
{
    std::vector<sim::HeroSnapshot> snapshots;
    for (const HeroRecord& hero : heroes) snapshots.push_back(ConvertHeroInstanceToSnapshot(*hero));
    return snapshots;
}

HeroRecord Hero::GetHeroInstance(const HeroUniqueId& id)
{
    return The<HeroService>().GetHero(id);
}

const data::HeroDataT* Hero::GetHeroData(const HeroUniqueId& id)
{
    const HeroRecord hero = GetHeroInstance(id);
    return hero ? GetHeroData(hero->HeroId) : nullptr;
}

std::vector<const data::HeroDataT*> Hero::GetHeroesData(const Ids& ids)
{
    HeroRecords heroes = GetHeroes(ids);
    return GetHeroesData(heroes);
}

HeroRecord Hero::GetOwnedOrNew(const HeroUniqueId& id, std::string_view heroId)
{
    const HeroRecord owned = GetHeroInstance(id);
    return owned ? owned : BuildNewHero(heroId);
}

int Hero::GetBaseCost(const HeroInstance& hero)
{
    return HeroUtility::GetBaseCost(ConvertHeroInstanceToSnapshot(hero), GameData());
}

int Hero::GetAdjustedCost(const HeroInstance& hero)
{
    return HeroUtility::GetAdjustedCost(ConvertHeroInstanceToSnapshot(hero), Rules());
}

float Hero::GetStat(const HeroInstance& hero, data::StatTypes stat, const sim::HeroStatOptions& options)
{
    return sim::HeroStatsUtility::GetCoreStatForHero(stat, ConvertHeroInstanceToSnapshot(hero), Rules(), options);
}

float Hero::GetStat(const HeroInstance& hero, sim::CompositeStatTypes stat, const sim::HeroStatOptions& options)
{
    return sim::HeroStatsUtility::GetCompositeStatForHero(stat, ConvertHeroInstanceToSnapshot(hero), Rules(), options);
}

int Hero::GetHeroScore(const HeroUniqueId& id)
{
    return id.IsValid() ? GetHeroScore(GetHeroInstance(id)) : -1;
}

const sim::GridRange* TargetingService::TryGetRange(std::string_view variable, const HeroInstance& hero, int skillRank,
                                                    int ascension) const
{
    const sim::HeroSnapshot snapshot = Hero::ConvertHeroInstanceToSnapshot(hero);
    return TryGetRange({data::RangeSources::HeroProgressionVariable, std::string(variable)}, &snapshot, skillRank,
                       ascension);
}

const sim::GridRange* Hero::GetRange(std::string_view id)
{
    return id.empty() ? nullptr : The<TargetingService>().GetRange(id);
}

// --- Their next steps

// Game data state prices in generic materials. Returns the price in those of the hero's element and role.
static CurrencyPairs PriceFor(std::string_view heroId, std::string_view cost)
{
    CurrencyPairs prices = Parsing::ParseCurrencyRequirements(cost);
    if (const auto* hero = Row<SO_HeroData>(heroId))
    {
        Currency::ConvertElementalCurrencies(hero->Element, prices);
        Currency::ConvertRoleCurrencies(hero->Role, prices);
    }
    return prices;
}

CurrencyPairs Parsing::ParseRankUpSkillRequirements(std::string_view heroId, const data::HeroSkillRankDataT& rank)
{
    return PriceFor(heroId, rank.Cost.Str());
}

CurrencyPairs Parsing::ParseAscensionRequirements(std::string_view heroId, const data::HeroAscensionDataT& step)
{
    return PriceFor(heroId, step.Cost.Str());
}

CurrencyPairs Hero::GetCostToLevelUp(const HeroInstance& hero, int targetLevel)
{
    CurrencyPairs cost;
    const auto* row = GetHeroData(hero.HeroId);
    for (int level = hero.Level; row && level < targetLevel; level++)
        if (const auto* step = GetHeroLevelData(level, row->NatStar, hero.Evolution))
            Currency::AddTo(cost, Currency::ParseCurrencyRequirements(step->HeroCost.Str()));
    return cost;
}

bool Hero::CanLevelUp(const HeroInstance& hero)
{
    if (hero.Level >= GetLevelCap(GetHeroData(hero.HeroId), hero.Evolution)) return false;
    const auto* step = GetHeroLevelData(hero);
    return step && CanPay(Currency::ParseCurrencyRequirements(step->HeroCost.Str()));
}

bool Hero::CanAscend(const HeroInstance& hero)
{
    const auto* step = GetAscensionData(hero);
    const auto& heroes = The<HeroService>();
    return step && hero.Ascension != hero.Evolution && heroes.PlayerOwns(hero) &&
           heroes.HasOthersOfFamily(hero, step->HeroDupeTokenCost) &&
           CanPay(Parsing::ParseAscensionRequirements(hero.HeroId, *step));
}

bool Hero::CanEvolve(const HeroInstance& hero)
{
    const auto* row = GetHeroData(hero.HeroId);
    const auto* step = GetNextEvolutionData(hero);
    return step && hero.Level >= GetLevelCap(row, hero.Evolution) && hero.Evolution != GetMaxEvolution(row->NatStar) &&
           The<HeroService>().HasOthersAsEvolved(hero, step->HeroCost) &&
           CanPay(Currency::ParseCurrencyRequirements(step->CurrencyCost.Str()));
}

bool Hero::CanRankUpSkill(const HeroInstance& hero)
{
    const auto* step = GetNextSkillRankData(hero);
    return step && step->MinEvolutionLevel >= 0 && step->MinAscensionLevel >= 0 &&
           hero.Evolution >= step->MinEvolutionLevel && hero.Ascension >= step->MinAscensionLevel &&
           CanPay(Parsing::ParseRankUpSkillRequirements(hero.HeroId, *step));
}

bool Hero::HasProgressionAvailable(const HeroInstance& hero)
{
    return CanAscend(hero) || CanEvolve(hero) || CanRankUpSkill(hero) || CanLevelUp(hero);
}

bool Hero::AreFamiliesCompatible(std::string_view familyA, std::string_view familyB)
{
    const std::string family = HeroService::FamilyName(familyA);
    return !family.empty() && family == HeroService::FamilyName(familyB);
}

// --- Teams

bool Hero::IsAutoPlayTeam(const TeamInstance* team)
{
    return team && team->TeamSlot < 0;
}

bool Hero::IsPvpTeam(const TeamInstance* team)
{
    const Constants constants(GameData());
    const int place = team ? team->TeamSlot - constants.InitialPvPTeamSlot() : -1;
    return place >= 0 && place < constants.PvPTeamCount();
}

HeroRecords Hero::GetHeroes(const Ids& ids)
{
    HeroRecords heroes;
    for (const HeroUniqueId& id : ids)
        if (HeroRecord hero = GetHeroInstance(id)) heroes.push_back(std::move(hero));
    return heroes;
}

HeroRecords Hero::GetHeroes(const TeamInstance& team)
{
    return GetHeroes(team.HeroUniqueIds);
}

int Hero::GetTeamScore(const Ids& ids)
{
    int score = 0;
    for (const HeroUniqueId& id : ids) score += GetHeroScore(GetHeroInstance(id));
    return score;
}

int Hero::GetTeamScore(const TeamInstance& team)
{
    return GetTeamScore(team.HeroUniqueIds);
}
