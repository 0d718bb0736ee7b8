#include "services/heroes/Hero.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/HeroScore.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "ZorvikCore/Logger.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/HeroService.h"
#include "services/heroes/HeroVarService.h"
#include "services/heroes/SkillDefinitionService.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include <algorithm>

using sim::HeroUtility;

namespace
{
const IGameDataProvider& GameData()
{
    return The<GameDataService>();
}

// The first row of a key for which something holds.
template <class Set, class Holds>
const auto* Find(int key, Holds holds)
{
    const auto* rows = GameData().GetItem<Set>(std::to_string(key));
    if (!rows) return static_cast<decltype(rows->data())>(nullptr);
    const auto row = std::ranges::find_if(*rows, holds);
    return row == rows->end() ? nullptr : &*row;
}

bool CanPay(const CurrencyPairs& cost)
{
    return The<WalletService>().HasCurrencies(cost);
}
} // namespace

static const sim::SkillDefinitionLibrary& Skills()
{
    return The<SkillDefinitionService>();
}

static const sim::HeroVarSystem& Variables()
{
    return The<HeroVarService>();
}

sim::HeroRules Hero::Rules()
{
    return {GameData(), Skills(), Variables()};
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

// --- Rows, and the player's heroes

const data::HeroDataT* Hero::GetHeroData(std::string_view heroId)
{
    return HeroUtility::GetHeroData(heroId, GameData());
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

std::vector<const data::HeroDataT*> Hero::GetHeroesData(HeroRecords& heroes)
{
    std::vector<const data::HeroDataT*> rows;
    std::erase_if(heroes, [&](const HeroRecord& hero) {
        const auto* row = GetHeroData(hero->HeroId);
        if (row) rows.push_back(row);
        return !row;
    });
    return rows;
}

// --- How far they can go

int Hero::GetMaxEvolution(int natStar)
{
    return HeroUtility::GetMaxEvolution(natStar, GameData());
}

int Hero::GetMaxAscension(int natStar, int evolution)
{
    return HeroUtility::GetMaxAscension(natStar, evolution, GameData());
}

int Hero::GetMaxSkillRank(int natStar, int evolution, int ascension)
{
    return HeroUtility::GetMaxSkillRank(natStar, evolution, ascension, GameData());
}

int Hero::GetLevelCap(const data::HeroDataT* row, int evolution)
{
    return HeroUtility::GetLevelCap(row, evolution, GameData());
}

int Hero::GetMaxAscensionPossible()
{
    int max = 0;
    if (const auto* steps = GameData().GetResource<SO_HeroAscensionData>())
        for (const std::string_view natStar : steps->GetKeys())
            for (const auto& step : *steps->GetItem(natStar)) max = std::max(max, step.AscensionLevel);
    return max;
}

HeroRecord Hero::BuildNewHero(std::string_view heroId)
{
    const auto* row = GetHeroData(heroId);
    return row ? std::make_shared<const HeroInstance>(HeroInstance::CreateFake(row->Id, 1, 0, row->NatStar)) : nullptr;
}

HeroRecord Hero::GetOwnedOrNew(const HeroUniqueId& id, std::string_view heroId)
{
    const HeroRecord owned = GetHeroInstance(id);
    return owned ? owned : BuildNewHero(heroId);
}

HeroRecord Hero::BuildMaxedHero(std::string_view heroId)
{
    const auto* row = GetHeroData(heroId);
    if (!row) return nullptr;
    const int evolution = GetMaxEvolution(row->NatStar);
    const int ascension = GetMaxAscension(row->NatStar, evolution);
    return std::make_shared<const HeroInstance>(
        HeroInstance::CreateFake(row->Id, GetLevelCap(row, evolution), ascension, evolution,
                                 GetMaxSkillRank(row->NatStar, evolution, ascension)));
}

// --- Stats and scores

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

int Hero::ComputeHeroScore(const sim::HeroSnapshot& hero)
{
    return KeltoSystems::HeroScore::CalculateVarnoScore(GameData(), hero.Id.Str(), hero.Evo, hero.Level, hero.Ascension,
                                                        hero.Skill, hero.Randomization.TraitIds, {});
}

int Hero::GetHeroScore(const HeroUniqueId& id)
{
    return id.IsValid() ? GetHeroScore(GetHeroInstance(id)) : -1;
}

// --- Their next steps

const data::HeroLevelDataT* Hero::GetHeroLevelData(const HeroInstance& hero)
{
    const auto* row = GetHeroData(hero.HeroId);
    return row ? GetHeroLevelData(hero.Level, row->NatStar, hero.Evolution) : nullptr;
}

const data::HeroLevelDataT* Hero::GetHeroLevelData(int level, int natStar, int evolution)
{
    return Find<SO_HeroLevelData>(
        evolution, [&](const auto& step) { return step.HeroLevel == level && step.MinHeroStar <= natStar; });
}

const data::HeroEvolutionDataT* Hero::GetNextEvolutionData(const HeroInstance& hero)
{
    const auto* row = GetHeroData(hero.HeroId);
    if (!row) return nullptr;
    return Find<SO_HeroEvolutionData>(row->NatStar,
                                      [&](const auto& step) { return step.EvolutionLevel == hero.Evolution + 1; });
}

const data::HeroAscensionDataT* Hero::GetAscensionData(const HeroInstance& hero)
{
    const auto* row = GetHeroData(hero.HeroId);
    if (!row) return nullptr;
    return Find<SO_HeroAscensionData>(row->NatStar,
                                      [&](const auto& step) { return step.AscensionLevel == hero.Ascension + 1; });
}

const data::HeroSkillRankDataT* Hero::GetNextSkillRankData(const HeroInstance& hero)
{
    const auto* row = GetHeroData(hero.HeroId);
    if (!row) return nullptr;
    return Find<SO_HeroSkillRankData>(row->NatStar,
                                      [&](const auto& step) { return step.SkillRankLevel == hero.Skill + 1; });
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
    for (const HeroUniqueId& id : ids) score += GetHeroScore(id);
    return score;
}

int Hero::GetTeamScore(const TeamInstance& team)
{
    return GetTeamScore(team.HeroUniqueIds);
}
