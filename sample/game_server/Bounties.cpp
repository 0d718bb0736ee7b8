// The bounty board, which is filled up to the number that the account's level allows. Most bounties that weren't
// started are replaced the next day.
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/bounties_generated.h"
#include "ZorvikCore/StandardParser.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;

namespace
{
struct BountyRecords
{
    std::vector<BountyInstanceT> board;
    int last = 0;
    std::set<std::string> yesterdays; // yesterday's bounties that weren't started: others are preferred
};
} // namespace

bool SamplePlayer::AddBounty(const std::string& dataId)
{
    const auto* row = gameData.GetItem<SO_BountyBoardData>(dataId);
    if (!row) return false;
    BountyInstanceT bounty;
    bounty.UniqueId = "bounty_" + std::to_string(++Of<BountyRecords>().last);
    bounty.DataId = dataId;
    const auto demand = [&](BountyRequirementType type, int count, std::vector<Text> pool) {
        for (; count > 0 && !pool.empty(); count--)
        {
            const auto choice = pool.begin() + random.Next(static_cast<int>(pool.size()));
            auto& requirement = *bounty.Requirements.emplace_back(std::make_shared<BountyRequirementT>());
            requirement.Type = type;
            if (!StandardParser::ParseInt(*choice, requirement.IntValue)) requirement.StringValue = *choice;
            pool.erase(choice);
        }
    };
    demand(BountyRequirementType::Element, row->ElementCount, row->ElementPool);
    demand(BountyRequirementType::Role, row->RoleCount, row->RolePool);
    demand(BountyRequirementType::NatStar, row->NatStarCount, row->NatStarPool);
    demand(BountyRequirementType::Evolution, row->EvolutionCount, row->EvolutionPool);
    demand(BountyRequirementType::Ascension, row->AscensionCount, row->AscensionPool);
    Of<BountyRecords>().board.push_back(bounty);
    return true;
}

namespace
{
struct Bounties
{
    SamplePlayer& player;
    std::vector<BountyInstanceT>& board = player.Of<BountyRecords>().board;

    auto Find(const std::string& id)
    {
        return std::ranges::find_if(board, [&](const auto& bounty) { return bounty.UniqueId == id; });
    }

    GetBountiesResponseT Answer(const GetBountiesRequestT&)
    {
        const int level = player.account.Level;
        while (static_cast<int>(board.size()) < player.LevelRow(level)->MaxBounties)
        {
            using Choice = std::pair<std::string, const data::BountyBoardDataT*>;
            std::vector<Choice> choices;
            for (const std::string_view id : player.gameData.GetResource<SO_BountyBoardData>()->GetKeys())
            {
                const auto* row = player.gameData.GetItem<SO_BountyBoardData>(id);
                if (row->MinAccountLevel <= level && player.IsOpen(row->Timespans) &&
                    player.IsShown(row->ConditionsShow, row->ConditionsHide) &&
                    std::ranges::none_of(board, [&](const auto& bounty) { return bounty.DataId == id; }))
                    choices.emplace_back(id, row);
            }
            if (choices.empty()) break;
            const auto& yesterdays = player.Of<BountyRecords>().yesterdays;
            const auto isOld = [&](const Choice& choice) { return yesterdays.contains(choice.first); };
            if (!std::ranges::all_of(choices, isOld)) std::erase_if(choices, isOld);
            player.AddBounty(
                player.Choose(choices, [](const Choice& choice) { return choice.second->Weighting; }).first);
        }
        GetBountiesResponseT reply;
        for (BountyInstanceT& bounty : board)
        {
            // The clock may have been set back.
            bounty.StartTime = std::min(bounty.StartTime, player.Now().UnixSeconds());
            reply.Bounties.push_back(std::make_shared<BountyInstanceT>(bounty));
        }
        return reply;
    }

    bool Meets(const std::string& id, const BountyRequirementT& requirement) const
    {
        const HeroSnapshotT& hero = *player.Hero(id);
        const auto& row = *player.gameData.GetItem<SO_HeroData>(hero.Id);
        switch (requirement.Type)
        {
        case BountyRequirementType::Element:
            return requirement.StringValue == data::EnumNameElementSystemTypes(row.Element);
        case BountyRequirementType::Role: return requirement.StringValue == data::EnumNameRole(row.Role);
        case BountyRequirementType::Ascension: return hero.Ascension >= requirement.IntValue;
        case BountyRequirementType::Evolution: return hero.Evolution >= requirement.IntValue;
        case BountyRequirementType::NatStar: return row.NatStar >= requirement.IntValue;
        }
        return false;
    }

    bool MayGo(const BountyInstanceT& bounty, const std::vector<Text>& heroes) const
    {
        const auto* row = player.gameData.GetItem<SO_BountyBoardData>(bounty.DataId);
        const auto isAway = [&](const Text& hero) {
            return std::ranges::any_of(board, [&](const auto& other) { return Contains(other.VarnoIds, hero); });
        };
        if (bounty.StartTime > 0 || static_cast<int>(heroes.size()) != row->HeroCount || !AreDifferent(heroes) ||
            !std::ranges::all_of(heroes, [&](const Text& hero) { return player.Hero(hero) && !isAway(hero); }))
            return false;
        // Requirements of the same kind each need a different hero. The hardest one is matched first.
        auto requirements = bounty.Requirements;
        std::ranges::sort(requirements, std::greater(), [](const auto& one) { return one->IntValue; });
        std::map<BountyRequirementType, std::vector<Text>> left;
        for (const auto& requirement : requirements)
        {
            auto& candidates = left.try_emplace(requirement->Type, heroes).first->second;
            const auto hero = std::ranges::find_if(candidates, [&](const Text& id) { return Meets(id, *requirement); });
            if (hero == candidates.end()) return false;
            candidates.erase(hero);
        }
        return true;
    }

    StartBountyResponseT Answer(const StartBountyRequestT& request)
    {
        const auto bounty = Find(request.BountyUniqueId);
        if (bounty == board.end() || !MayGo(*bounty, request.VarnoIds)) return {};
        bounty->StartTime = player.Now().UnixSeconds();
        bounty->VarnoIds = request.VarnoIds;
        return {.Success = true, .StartTime = bounty->StartTime};
    }

    bool Claim(const std::string& id, Rewards& given)
    {
        const auto bounty = Find(id);
        if (bounty == board.end()) return false;
        const auto* row = player.gameData.GetItem<SO_BountyBoardData>(bounty->DataId);
        if (bounty->StartTime <= 0 || player.Now().UnixSeconds() < bounty->StartTime + row->Duration) return false;
        player.Give(ReadRewards(row->Rewards), given);
        board.erase(bounty);
        player.Count(data::QuestObjective::BountyComplete);
        player.Count(data::QuestObjective::BountyStarComplete, std::to_string(row->StarDifficulty));
        return true;
    }

    ClaimBountyResponseT Answer(const ClaimBountyRequestT& request)
    {
        ClaimBountyResponseT reply;
        reply.Success = Claim(request.BountyUniqueId, reply.Rewards);
        return reply;
    }

    ClaimMultipleBountiesResponseT Answer(const ClaimMultipleBountiesRequestT& request)
    {
        ClaimMultipleBountiesResponseT reply;
        for (const Text& id : request.BountyUniqueIds)
            if (Claim(id, reply.Rewards)) reply.ClaimedBountyUniqueIds.push_back(id);
        reply.Success = reply.ClaimedBountyUniqueIds.size() == request.BountyUniqueIds.size();
        return reply;
    }
};
} // namespace

static void LearnBounties(SamplePlayer& player)
{
    player.resets.push_back([&player](const SamplePlayer::Due& due) {
        auto& [board, last, yesterdays] = player.Of<BountyRecords>();
        if (due.day) yesterdays.clear();
        std::erase_if(board, [&](const auto& bounty) {
            const auto* row = player.gameData.GetItem<SO_BountyBoardData>(bounty.DataId);
            if (row && (!due.day || bounty.StartTime > 0 || row->IgnoreRollover)) return false;
            yesterdays.insert(bounty.DataId.Str());
            return true;
        });
    });
    player.Learn<StartBountyRequestT, ClaimBountyRequestT, ClaimMultipleBountiesRequestT>(Bounties{player});
    player.LearnQuestions<GetBountiesRequestT>(Bounties{player});
}

static const SampleFeature bounties(&LearnBounties);
