#include "ui/campaigns/StarProgression.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/StandardParser.h"
#include "engine/draw/Sprite.h"
#include "net/ConnectionEvents.h"
#include "services/account/FeatureUnlocks.h"
#include "services/campaigns/Campaigns.h"
#include "services/campaigns/WorldService.h"
#include "services/rewards/LootReward.h"
#include "services/rewards/Parsing.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/lists/PagingScrollList.h"
#include "ui/campaigns/LevelSelectScreen.h"
#include "widgets/GrantedRewards.h"
#include "widgets/Rewards.h"

using engine::Command;

namespace campaigns
{
REFLECT(StarProgressionViewModel, ViewModel, Prop(CurrentStarCount), Prop(MaxStarCount), Prop(CurrentStarGroup),
        Prop(MaxGroupCount), Prop(IsStarProgressionActive), Prop(IsStarProgressionShown), Prop(StarLabel),
        Prop(GroupLabel), Read(GroupList), Read(RewardList), Prop(HelpCommand))
REFLECT(StarProgressRewardViewModel, ViewModel, Prop(StarRewardId), Prop(StarCount), Prop(MinimumStarCount),
        Prop(TargetStarCount), Prop(Progress), Prop(RequirementText), Prop(HasBeenCollected), Prop(CanBeCollected),
        Prop(Reward), Prop(ClaimStarRewardCommand))
REFLECT(StarRewardsGroupListViewModel, ViewModel, Read(GroupRewards), Prop(GroupNumber), Prop(PartTitle),
        Prop(StarLabel))
REFLECT(StarProgressionHelpDialog, ScreenDialogController, Field(_normalStarProgressionViewModel),
        Field(_hardStarProgressionViewModel), Field(_expertStarProgressionViewModel))

// --- the bar

void StarProgressionViewModel::OnCreated()
{
    SetHelpCommand(Command::To<&StarProgressionViewModel::OnHelp>(this));
    StarRewardClaimed::RegisterListener<&StarProgressionViewModel::OnStarRewardClaimed>(this);
    LevelInfoNodeSelected::RegisterListener<&StarProgressionViewModel::OnLevelInfoNodeSelected>(this);
    net::SessionResumed::RegisterListener<&StarProgressionViewModel::OnSessionResumed>(this);
}

Task<> StarProgressionViewModel::OnHelp()
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-star_progression_help");
}

void StarProgressionViewModel::OnStarRewardClaimed(const std::vector<LootReward>& rewards)
{
    if (Host()->Active()) GrantedRewards::Float(rewards, Host()).Forget();
    FetchData(_category, _difficulty).Forget();
}

// Hides the bar on the map while the panel about a level covers it. The bar on the chapter screen below stays.
void StarProgressionViewModel::OnLevelInfoNodeSelected(const data::LevelDataT* level)
{
    if (Host()->GetInParents<LevelSelectScreen>()) SetIsStarProgressionShown(!level);
}

void StarProgressionViewModel::OnSessionResumed()
{
    FetchData(_category, _difficulty).Forget();
}

static Task<int> CountStars(data::LevelCategory category, data::Difficulty difficulty)
{
    co_await The<WorldService>().AwaitInit();
    const auto campaigns = Campaigns::GetAllCampaignsForCategoryAndDifficulty(category, difficulty);
    WorldService::LevelIds levels; // one request for all
    for (const auto* campaign : campaigns)
        std::ranges::move(Level::GetLevelIds(campaign->Id), std::back_inserter(levels));
    co_await The<WorldService>().GetLevelRunInfo(levels);
    int stars = 0;
    for (const auto* campaign : campaigns) stars += co_await The<WorldService>().GetStarsForCampaign(campaign->Id);
    co_return stars;
}

Task<> StarProgressionViewModel::FetchData(data::LevelCategory category, data::Difficulty difficulty)
{
    const auto turn = _fetches.Next();
    _category = category;
    _difficulty = difficulty;
    const int stars = co_await CountStars(category, difficulty);
    if (!turn.IsLatest()) co_return;

    const StarRewardGroups groups = GetStarGroupList(stars, category, difficulty);
    if (groups.empty()) SetIsStarProgressionActive(false);
    if (groups.empty()) co_return;
    std::string current = The<WorldService>().GetActiveStarRewardsGroup(category, difficulty);
    if (!groups.contains(current)) current = groups.rbegin()->first;
    const auto shown = groups.find(current);
    SetCurrentStarCount(stars);
    SetMaxStarCount(shown->second->MaxStarCount);
    SetCurrentStarGroup(static_cast<int>(std::distance(groups.begin(), shown)) + 1);
    SetMaxGroupCount(static_cast<int>(groups.size()));
    SetStarLabel(Translate("star_count", stars, MaxStarCount()));
    SetGroupLabel(Translate("star_reward_part", CurrentStarGroup(), MaxGroupCount()));
    RewardList()->Assign(shown->second->Rewards);
    std::vector<std::shared_ptr<StarRewardGroupModel>> all;
    for (const auto& [id, group] : groups) all.push_back(group);
    GroupList()->Assign(std::move(all));
    SetIsStarProgressionActive(FeatureUnlocks::IsFeatureUnlocked(data::SystemId::StarRewards));
}

static int GroupNumber(const std::string& groupId)
{
    int number = 0;
    if (!StandardParser::ParseInt(groupId.substr(groupId.rfind('_') + 1), number))
        Logger::Warning("Invalid star reward group id", Owner::Default, {{"group id", groupId}});
    return number;
}

StarRewardGroups StarProgressionViewModel::GetStarGroupList(int starCount, data::LevelCategory category,
                                                            data::Difficulty difficulty)
{
    using RewardState = ChapterStarReward::RewardState;
    StarRewardGroups groups;
    const auto& world = The<WorldService>();
    int previous = 0;
    for (const auto* row : ChapterStarReward::GetSortedStarRewardsData(category, difficulty))
    {
        auto& group = groups[row->GroupId];
        if (!group)
            group = std::make_shared<StarRewardGroupModel>(
                StarRewardGroupModel{row->GroupId, GroupNumber(row->GroupId), category, difficulty, starCount});
        group->MaxStarCount = std::max(group->MaxStarCount, row->StarObjective);
        auto reward = std::make_shared<StarRewardModel>();
        reward->Id = row->StarId;
        reward->DisplayOrder = row->DisplayOrder;
        if (const auto loot = Parsing::ParseLootRewardsFromString(row->Reward))
            reward->Reward = RewardModel::FromLootReward(*loot);
        reward->StarCount = starCount;
        reward->TargetStarCount = row->StarObjective;
        reward->MinimumStarCount = std::exchange(previous, row->StarObjective);
        reward->RewardState = world.IsStarRewardClaimed(row->StarId) ? RewardState::Past
                              : starCount >= row->StarObjective      ? RewardState::Claimable
                                                                     : RewardState::Empty;
        group->Rewards.push_back(std::move(reward));
    }
    return groups;
}

// --- one reward

void StarProgressRewardViewModel::OnCreated()
{
    SetClaimStarRewardCommand(Command::To<&StarProgressRewardViewModel::OnClaimStarReward>(this));
}

void StarProgressRewardViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* given = model.Get<std::shared_ptr<StarRewardModel>>();
    if (!given || !*given) return;
    const StarRewardModel& reward = **given;
    SetReward(reward.Reward);
    SetStarRewardId(reward.Id);
    SetStarCount(reward.StarCount);
    SetMinimumStarCount(reward.MinimumStarCount);
    SetTargetStarCount(reward.TargetStarCount);
    const int way = std::max(1, reward.TargetStarCount - reward.MinimumStarCount);
    const float done = static_cast<float>(reward.StarCount - reward.MinimumStarCount) / static_cast<float>(way);
    SetProgress(std::clamp(done, 0.0f, 1.0f));
    SetRequirementText(Translate("star_requirement", reward.TargetStarCount));
    SetHasBeenCollected(reward.RewardState == ChapterStarReward::RewardState::Past);
    SetCanBeCollected(reward.RewardState == ChapterStarReward::RewardState::Claimable);
}

Task<> StarProgressRewardViewModel::OnClaimStarReward()
{
    if (!CanBeCollected() || Host()->GetInParents<StarProgressionHelpDialog>())
    {
        if (Reward())
            The<TooltipManager>().ShowGenericTooltip(Host(), Translate(Reward()->Name),
                                                     Translate(Reward()->TooltipLocKey));
        co_return;
    }
    const auto circle = The<ScreenDirector>().ShowLoadingCircle();
    const auto reply = co_await The<WorldService>().ClaimStarReward(StarRewardId());
    if (reply && reply->Result == gamemsg::ClaimChapterStarRewardsResult::Success)
        StarRewardClaimed::Fire(LootReward::BuildFromServerRewards(reply->Rewards));
}

// --- all bars

void StarRewardsGroupListViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* group = model.Get<std::shared_ptr<StarRewardGroupModel>>();
    if (!group || !*group) return;
    GroupRewards()->Assign((*group)->Rewards);
    SetGroupNumber((*group)->GroupNumber);
    SetPartTitle(Translate("desc_star_reward_part_label", GroupNumber()));
    SetStarLabel(Translate("star_count", (*group)->StarCount, (*group)->MaxStarCount));
}

Task<> StarProgressionHelpDialog::OnPreloadScreen(Any)
{
    const Ref<StarProgressionViewModel> bars[] = {_normalStarProgressionViewModel, _hardStarProgressionViewModel,
                                                  _expertStarProgressionViewModel};
    for (int difficulty = 0; difficulty < 3; difficulty++)
        if (bars[difficulty])
            co_await bars[difficulty]->FetchData(data::LevelCategory::Story, static_cast<data::Difficulty>(difficulty));
}

void StarProgressionHelpDialog::ScreenDidAppear(bool isFirstAppearance)
{
    if (!isFirstAppearance) return;
    for (const auto* bar : Host()->GetInChildren<StarProgressionViewModel>())
        for (auto* parts : bar->Host()->GetInChildren<PagingScrollList>())
            parts->GoToPage(bar->CurrentStarGroup() - 1, true);
}
} // namespace campaigns
