#include "ui/players/LeaderboardRewardsDialog.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "ZorvikCore/TimeService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/TooltipManager.h"

namespace players
{
REFLECT(LeaderboardRewardsGroupViewModel, ViewModel, Prop(RankTitle), Read(GroupRewards))
REFLECT(LeaderboardViewModel, ViewModel, Prop(Title), Prop(Description), Read(RewardGroups))
REFLECT(LeaderboardRewardsDialogController, ScreenDialogController, Field(_leaderboardViewModel))

void LeaderboardRewardsGroupViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* record = model.Get<std::shared_ptr<LeaderboardRewardGroupModel>>();
    if (!record || !*record) return;
    const LeaderboardRewardGroupModel& group = **record;
    const bool isTier = group.RewardType == data::LeaderboardRewardType::Tier, isOne = group.MinRank == group.MaxRank;
    const auto name = [&](int rank) {
        return isTier ? TranslateOr("label_tier_" + std::to_string(rank - 1), "") : std::to_string(rank);
    };
    const std::string key = std::string(isTier ? "label_tier_" : "label_rank_") + (isOne ? "single" : "range");
    GroupRewards()->Assign(group.Rewards);
    SetRankTitle(TranslateOr(key, "", name(group.MinRank), name(group.MaxRank)));
}

void LeaderboardViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* record = model.Get<std::shared_ptr<const LeaderboardHeaderModel>>();
    const LeaderboardHeaderModel header = record && *record ? **record : LeaderboardHeaderModel();
    SetTitle(Translate(header.Title));
    SetDescription(Translate(header.Description));

    // The last row's type applies to all rewards.
    const auto* rows = ::Row<SO_LeaderboardRewardsData>(header.RewardId);
    const auto type = rows && !rows->empty() ? rows->back().LeaderboardType : data::LeaderboardRewardType::Rank;
    std::vector<std::shared_ptr<LeaderboardRewardGroupModel>> groups;
    int start = 1;
    for (const auto& bracket : LeaderboardUtilities::GetLeaderboardRewards(header.RewardId))
    {
        const int end = bracket.target + (header.IsTiered ? 1 : 0); // tiers count from 0
        groups.push_back(std::make_shared<LeaderboardRewardGroupModel>(
            LeaderboardRewardGroupModel{type, start, end, bracket.rewards}));
        start = end + 1;
    }
    RewardGroups()->Assign(std::move(groups));
}

Task<> LeaderboardRewardsDialogController::Show(std::shared_ptr<const LeaderboardHeaderModel> header)
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-leaderboard_rewards", false, std::move(header));
}

Task<> LeaderboardRewardsDialogController::WillBeginScreen(Any userData)
{
    _leaderboardViewModel->SetModel(userData);
    DailyRolloverEvent::RegisterListener<&LeaderboardRewardsDialogController::OnDailyRollover>(this);
    return DoneTask();
}

void LeaderboardRewardsDialogController::EndScreen()
{
    The<TooltipManager>().ClearTooltip();
}
} // namespace players
