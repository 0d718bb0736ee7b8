// Heroes and teams.
#include "KeltoGameDataTypes/runtime/HeroScore.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoGameDataTypes/schema/herostats_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "ZorvikCore/Words.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;

HeroSnapshotT* SamplePlayer::Hero(const std::string& id)
{
    const auto hero = heroes.find(id);
    return hero == heroes.end() ? nullptr : &hero->second;
}

// Randomly chooses what makes a hero different from others of the same name.
static std::shared_ptr<HeroRandomizationT> Roll(SamplePlayer& player, const data::HeroDataT& row)
{
    using namespace data;
    auto rolled = std::make_shared<HeroRandomizationT>();
    rolled->PersonalityId = player
                                .ChooseFrom<SO_HeroPersonalitySelectionTableData>(
                                    row.PersonalitySelectionTableId, &HeroPersonalitySelectionTableDataT::Weight)
                                .HeroPersonalityId;
    for (const Text& table : row.TraitLootTableIds)
        rolled->TraitIds.push_back(player.ChooseFrom<SO_LootTableData>(table, &LootTableDataT::Weighting).TraitKey);
    const auto upgrade = player.ChooseFrom<SO_HeroStatUpgradeSelectionTableData>(
        row.StatUpgradeSelectionTableId, &HeroStatUpgradeSelectionTableDataT::Weight);
    rolled->StatUpgradeTableId = upgrade.StatUpgradeTableId;
    rolled->UpgradeStatTypes =
        player.ChooseFrom<SO_HeroStatSelectionTableData>(upgrade.StatSelectionId, &HeroStatSelectionTableDataT::Weight)
            .StatTypes;
    for (std::size_t i = 0; i < rolled->UpgradeStatTypes.size(); i++)
        rolled->StatUpgradeBonusParams.push_back(static_cast<float>(player.random.Next(101)) / 100);
    return rolled;
}

void SamplePlayer::AddHero(const std::string& id, const std::string& heroId)
{
    const auto* row = gameData.GetItem<SO_HeroData>(heroId);
    if (!row) return;
    HeroSnapshotT& hero = heroes[id];
    hero.Id = heroId;
    hero.HeroUniqueId = id;
    hero.Level = hero.Skill = 1;
    hero.Evolution = row->NatStar;
    hero.Randomization = Roll(*this, *row);
    Changed(id);
}

// A team that has lost all its heroes stays as it is: the client decides what happens to it.
bool SamplePlayer::RemoveMissingHeroes(gamemsg::TeamT& team) const
{
    const auto isThere = [this](const Text& id) { return heroes.contains(id); };
    return std::ranges::any_of(team.HeroUniqueIds, isThere) &&
           std::erase_if(team.HeroUniqueIds, std::not_fn(isThere)) > 0;
}

void SamplePlayer::RemoveHero(const std::string& id)
{
    heroes.erase(id);
    for (auto& [teamId, team] : teams)
        if (RemoveMissingHeroes(team)) Tell(updates->UpdatedTeams, team);
    for (auto& [pieceId, piece] : gear)
        if (piece.wornBy == id) piece.wornBy.clear();
    for (const auto& [level, log] : autoPlayLogs)
        if (Contains(log.Team->HeroUniqueIds, id)) updates->AutoLogsAffectedByHeroRemoval.push_back(level);
}

namespace
{
struct TeamNumber
{
    int last = 0;
};

struct Heroes
{
    SamplePlayer& player;

    // Returns the step that leads to a level, from the steps for the hero's stars.
    template <class Set, class Level>
    const auto* Step(int stars, Level level, int wanted) const
    {
        const auto& steps = *player.gameData.GetItem<Set>(std::to_string(stars));
        const auto step = std::ranges::find(steps, wanted, level);
        return step == steps.end() ? nullptr : &*step;
    }

    const data::HeroDataT& RowOf(const HeroSnapshotT& hero) const
    {
        return *player.gameData.GetItem<SO_HeroData>(hero.Id);
    }

    // Costs name generic materials, which stand for those of the hero's element and role.
    std::vector<Amount> CostFor(const data::HeroDataT& hero, const std::string& cost) const
    {
        const auto* ofElement =
            player.gameData.GetItem<SO_ElementsData>(ToLower(data::EnumNameElementSystemTypes(hero.Element)));
        const auto* ofRole = player.gameData.GetItem<SO_HeroRoleSkillMaterialsData>(data::EnumNameRole(hero.Role));
        ById<std::string> own{{"skill_potion_role_token_t1", ofRole->SkillPotionRoleTokenT1},
                              {"skill_potion_role_token_t2", ofRole->SkillPotionRoleTokenT2},
                              {"skill_potion_role_token_t3", ofRole->SkillPotionRoleTokenT3},
                              {"skill_potion_role_token_t4", ofRole->SkillPotionRoleTokenT4},
                              {"skill_potion_role_token_t5", ofRole->SkillPotionRoleTokenT5},
                              {"skill_potion_role_token_t6", ofRole->SkillPotionRoleTokenT6},
                              {"skill_potion_role_resource_1", ofRole->SkillPotionRoleResource1},
                              {"skill_potion_role_resource_2", ofRole->SkillPotionRoleResource2}};
        const auto tiers = player.constants.ElementalMaterialTiers();
        for (std::size_t i = 0; ofElement && i < std::min(tiers.size(), ofElement->ElementMats.size()); i++)
            own[tiers[i]] = ofElement->ElementMats[i];

        auto prices = ReadAmounts(cost);
        for (Amount& price : prices)
            if (const auto found = own.find(price.id); found != own.end() && !found->second.empty())
                price.id = found->second;
        return prices;
    }

    // Whether the player owns all the others, none occurs twice or is the hero that gains, and all of them pass.
    template <class Passes>
    bool CanConsume(const HeroSnapshotT& hero, const std::vector<Text>& others, Passes passes) const
    {
        return AreDifferent(others) && std::ranges::all_of(others, [&](const Text& id) {
                   const auto* other = player.Hero(id);
                   return other && other != &hero && passes(*other);
               });
    }

    bool IsAnyLocked(const std::vector<Text>& heroes) const
    {
        return std::ranges::any_of(heroes, [&](const Text& id) { return player.IsLocked(id); });
    }

    LevelUpHeroResponseT Answer(const LevelUpHeroRequestT& request)
    {
        using enum LevelUpHeroResult;
        HeroSnapshotT* hero = player.Hero(request.HeroUniqueId);
        if (!hero) return {.Result = ErrorMissingHero};
        const int left = KeltoSystems::Hero::GetLevelCap(hero->Id, hero->Evolution, player.gameData) - hero->Level;
        if (request.Levels > left) return {.Result = ErrorHeroIsMaxLevel};
        if (request.Levels < 1) return {.Result = ErrorUnknown};
        const int target = hero->Level + request.Levels;
        const auto levelFor = [natStar = RowOf(*hero).NatStar](const data::HeroLevelDataT& step) {
            return step.MinHeroStar <= natStar ? step.HeroLevel : 0; // 0: not for this hero
        };
        std::string cost;
        for (int level = hero->Level; level < target; level++)
        {
            const auto* step = Step<SO_HeroLevelData>(hero->Evolution, levelFor, level);
            if (!step) return {.Result = ErrorMissingHeroLevelData};
            cost += step->HeroCost.Str() + ",";
        }
        if (!player.Pay(ReadAmounts(cost))) return {.Result = ErrorNotEnoughCurrency};
        player.Count(data::QuestObjective::HeroLevel, hero->Id, target - hero->Level);
        hero->Level = target;
        player.Changed(request.HeroUniqueId);
        return {};
    }

    EvolveHeroResponseT Answer(const EvolveHeroRequestT& request)
    {
        using enum EvolveHeroResult;
        HeroSnapshotT* hero = player.Hero(request.HeroUniqueId);
        if (!hero) return {.Result = ErrorMissingHero};
        const auto* step = Step<SO_HeroEvolutionData>(RowOf(*hero).NatStar, &data::HeroEvolutionDataT::EvolutionLevel,
                                                      hero->Evolution + 1);
        if (!step) return {.Result = ErrorMissingHeroEvolveData};
        if (hero->Level < KeltoSystems::Hero::GetLevelCap(hero->Id, hero->Evolution, player.gameData))
            return {.Result = ErrorHeroIsUnderLeveled};
        const auto& fodder = request.HeroUniqueIdsToConsume;
        const auto isAsEvolved = [&](const HeroSnapshotT& other) { return other.Evolution == hero->Evolution; };
        if (static_cast<int>(fodder.size()) != step->HeroCost || !CanConsume(*hero, fodder, isAsEvolved))
            return {.Result = ErrorBadFodder};
        if (IsAnyLocked(fodder)) return {.Result = ErrorHeroIsLocked};
        if (!player.Pay(ReadAmounts(step->CurrencyCost))) return {.Result = ErrorNotEnoughCurrency};
        hero->Evolution++;
        hero->Level = 1;
        player.Count(data::QuestObjective::HeroEvolve, hero->Id);
        player.Changed(request.HeroUniqueId);
        for (const Text& other : fodder) player.RemoveHero(other);
        return {};
    }

    AscendHeroResponseT Answer(const AscendHeroRequestT& request)
    {
        using enum AscendHeroResult;
        HeroSnapshotT* hero = player.Hero(request.HeroUniqueId);
        if (!hero) return {.Result = ErrorMissingHero};
        const data::HeroDataT& row = RowOf(*hero);
        const auto* step =
            Step<SO_HeroAscensionData>(row.NatStar, &data::HeroAscensionDataT::AscensionLevel, hero->Ascension + 1);
        if (!step) return {.Result = ErrorMissingHeroAscensionData};
        if (hero->Evolution < step->MinEvolutionLevel) return {.Result = ErrorHeroIsUnderLeveled};
        if (!CanConsume(*hero, {request.HeroUniqueIdToConsume},
                        [&](const HeroSnapshotT& other) { return RowOf(other).FamilyId == row.FamilyId; }))
            return {.Result = ErrorBadFodder};
        if (IsAnyLocked({request.HeroUniqueIdToConsume})) return {.Result = ErrorHeroIsLocked};
        if (!player.Pay(CostFor(row, step->Cost))) return {.Result = ErrorNotEnoughCurrency};
        hero->Ascension++;
        player.Count(data::QuestObjective::HeroAscend, hero->Id);
        player.Changed(request.HeroUniqueId);
        player.RemoveHero(request.HeroUniqueIdToConsume);
        return {};
    }

    RankUpHeroSkillResponseT Answer(const RankUpHeroSkillRequestT& request)
    {
        using enum RankUpHeroSkillResult;
        HeroSnapshotT* hero = player.Hero(request.HeroUniqueId);
        if (!hero) return {.Result = ErrorMissingHero};
        const data::HeroDataT& row = RowOf(*hero);
        const auto* step =
            Step<SO_HeroSkillRankData>(row.NatStar, &data::HeroSkillRankDataT::SkillRankLevel, hero->Skill + 1);
        if (!step || step->MinEvolutionLevel < 0 || step->MinAscensionLevel < 0)
            return {.Result = ErrorMissingHeroSkillData};
        if (hero->Evolution < step->MinEvolutionLevel || hero->Ascension < step->MinAscensionLevel)
            return {.Result = ErrorHeroIsUnderLeveled};
        if (!player.Pay(CostFor(row, step->Cost))) return {.Result = ErrorNotEnoughCurrency};
        hero->Skill++;
        player.Count(data::QuestObjective::HeroSkillUp, hero->Id);
        player.Changed(request.HeroUniqueId);
        return {};
    }

    BurnVarnoResponseT Answer(const BurnVarnoRequestT& request)
    {
        using enum BurnVarnoResult;
        const HeroSnapshotT* hero = player.Hero(request.NftId);
        if (!hero) return {.Result = ErrorVarnoNotFound};
        if (player.IsLocked(request.NftId)) return {.Result = ErrorVarnoIsLocked};
        const auto isWorn = [&](const auto& piece) { return piece.second.wornBy == request.NftId; };
        if (std::ranges::any_of(player.gear, isWorn)) return {.Result = ErrorVarnoIsEquipped};
        for (const auto& value : *player.gameData.GetItem<SO_HeroBurns>(std::to_string(RowOf(*hero).NatStar)))
            if (value.EvolutionLevel == hero->Evolution && value.HeroLevel == hero->Level)
                player.AddEach(value.BurnCurrency, value.BurnCurrencyValues);
        player.RemoveHero(request.NftId);
        return {};
    }

    UpdateHeroDataResponseT Answer(const UpdateHeroDataRequestT&) { return {}; } // heroes are always up to date

    GetTeamsResponseT Answer(const GetTeamsRequestT&)
    {
        for (auto& [id, team] : player.teams) player.RemoveMissingHeroes(team); // earlier versions didn't
        TellAll(player.updates->UpdatedTeams, player.teams);
        return {};
    }

    SetTeamResponseT Answer(const SetTeamRequestT& request)
    {
        const std::string id = request.TeamId.Str().empty() ? "team_" + std::to_string(++player.Of<TeamNumber>().last)
                                                            : request.TeamId.Str();
        auto& team = player.teams[id];
        const bool isBlank = request.Name.Str().find_first_not_of(' ') == std::string::npos;
        const Text name = isBlank ? team.Name : request.Name; // without a new name, the team keeps its own
        team = {.Id = id, .Name = name, .TeamSlot = request.TeamSlot, .HeroUniqueIds = request.HeroUniqueIds};
        Tell(player.updates->UpdatedTeams, team);
        return {};
    }

    RemoveTeamResponseT Answer(const RemoveTeamRequestT& request)
    {
        if (!player.teams.erase(request.TeamId)) return {.Result = RemoveTeamResult::ErrorUnknownTeam};
        player.updates->RemovedTeams = {request.TeamId};
        return {};
    }
};
} // namespace

static void FormFirstTeam(SamplePlayer& player)
{
    const std::string id = "team_" + std::to_string(++player.Of<TeamNumber>().last);
    gamemsg::TeamT& team = player.teams[id] = {.Id = id};
    for (const auto& [heroUniqueId, hero] : player.heroes)
        if (std::ranges::count(SamplePlayer::firstTeam, hero.Id.Str())) team.HeroUniqueIds.emplace_back(heroUniqueId);
}

static void LearnHeroes(SamplePlayer& player)
{
    FormFirstTeam(player);
    const Heroes heroes{player};
    player.Learn<LevelUpHeroRequestT, EvolveHeroRequestT, AscendHeroRequestT, RankUpHeroSkillRequestT>(heroes);
    player.Learn<BurnVarnoRequestT, SetTeamRequestT, RemoveTeamRequestT>(heroes);
    player.LearnQuestions<GetTeamsRequestT, UpdateHeroDataRequestT>(heroes);
}

static const SampleFeature heroes(&LearnHeroes);
