#include "ui/bounties/BountyBoardDialog.h"
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/TimeService.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/quests/QuestService.h"
#include "services/rewards/Parsing.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/bounties/BountyVarnoSelector.h"
#include "widgets/GenericDialog.h"
#include "widgets/RewardDialogs.h"

using engine::Command;

namespace bounties
{
REFLECT(BountyBoardListItemViewModel, ViewModel, Prop(Title), Prop(StarsString), Prop(DurationText), Prop(Reward),
        Read(DeployedVarnoIcons), Prop(IsUnStarted), Prop(IsInProgress), Prop(IsComplete), Prop(Progress),
        Prop(EndTime), Prop(DispatchCommand), Prop(CollectCommand), Field(_tagger), Field(_dispatchTag),
        Field(_collectTag))
REFLECT(BountyBoardDialogViewModel, ViewModel, Read(Bounties), Prop(IsBountyListEmpty), Prop(ResetTime),
        Prop(HelpCommand))
REFLECT(BountyBoardDialogController, ScreenDialogController)

static bool HasNews()
{
    return The<BountyService>().HasClaimableBounties() || BountyService::BoardHasResetSinceLastOpen();
}

static const Route route{"ui-screen-bounty_board_dialog",
                         &BountyBoardDialogController::Show,
                         {.needs = {data::SystemId::BountyBoards, "bounty_boards_unlock_title",
                                    "bounty_boards_unlock_desc", Route::Elsewhere},
                          .hasDot = &HasNews}};

Task<> Collect(Task<BountyService::Claim> claim, bool hasAsked)
{
    auto circle = The<ScreenDirector>().ShowLoadingCircle();
    const auto [success, rewards] = co_await claim;
    circle.reset();
    if (!rewards.empty()) RewardsDialog::Show(rewards);
    if (!success && hasAsked) GenericDialog::Show("title_bounty_failed_claim_error", "desc_bounty_failed_claim_error");
}

// --- a mission

void BountyBoardListItemViewModel::OnCreated()
{
    SetDispatchCommand(Command::To<&BountyBoardListItemViewModel::OnDispatchButton>(this));
    SetCollectCommand(Command::To<&BountyBoardListItemViewModel::OnCollectButton>(this));
}

static std::string Stars(int count)
{
    std::string text;
    for (int i = 0; i < count; i++) text += "<sprite name=\"" + Constants().StarSpriteId(true) + "\">";
    return text;
}

void BountyBoardListItemViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    _bounty = model.GetOr(BountyRecord());
    const auto* row = _bounty ? Row<SO_BountyBoardData>(_bounty->DataId) : nullptr;
    if (!row) return;
    SetTitle(Translate(row->Title));
    SetStarsString(Stars(row->StarDifficulty));
    SetDurationText(
        Translate("bounty_item_duration_text", TimeSpanHelper::GetTimeSpanLeftText(_bounty->Duration, false)));
    const auto rewards = RewardModel::FromLootRewards(Parsing::ParseLootRewardsList(row->Rewards));
    if (!rewards.empty()) SetReward(rewards.front());
    std::vector<heroes::HeroCardRecord> cards;
    for (const HeroUniqueId& hero : _bounty->VarnoIds)
        if (auto card = heroes::GetHeroModelFromUniqueId(hero)) cards.push_back(std::move(card));
    DeployedVarnoIcons()->Assign(std::move(cards));
    SetEndTime(_bounty->EndTime);
    ShowState();
    ShowTags();
}

void BountyBoardListItemViewModel::ShowState()
{
    SetIsComplete(_bounty->CanBeClaimed());
    SetIsUnStarted(!_bounty->IsStarted);
    SetIsInProgress(_bounty->IsStarted && !IsComplete());
    const double seconds = (TimeService::UTCNow() - _bounty->StartTime).TotalSeconds();
    if (_bounty->IsStarted)
        SetProgress(IsComplete() ? 1 : static_cast<float>(seconds / std::max(_bounty->Duration.TotalSeconds(), 1.0)));
}

void BountyBoardListItemViewModel::ShowTags()
{
    const std::string key = std::to_string(_bounty->Index);
    _tagger->SetTagInfo(Tag::BountyBoard_Listing, key);
    _dispatchTag->SetTagInfo(Tag::BountyBoard_ListingDispatch, key);
    _collectTag->SetTagInfo(Tag::BountyBoard_ListingCollect, key);
}

void BountyBoardListItemViewModel::OnFrame()
{
    if (IsInProgress()) ShowState();
}

Task<> BountyBoardListItemViewModel::OnDispatchButton()
{
    return _bounty ? BountyVarnoSelectorController::Show(_bounty->UniqueId) : DoneTask();
}

Task<> BountyBoardListItemViewModel::OnCollectButton()
{
    return _bounty ? Collect(The<BountyService>().ClaimBounty(_bounty->UniqueId), true) : DoneTask();
}

// --- the board

void BountyBoardDialogViewModel::OnCreated()
{
    SetHelpCommand(std::make_shared<Command>([](const Any&) {
        GenericDialog::ShowScrollable({.title = "title_bounty_board_help_dialog",
                                       .body = "desc_bounty_board_help_dialog",
                                       .showsCloseButton = true,
                                       .cancelOnDividerClick = true});
        return DoneTask();
    }));
    BountiesUpdated::RegisterListener<&BountyBoardDialogViewModel::RefreshBounties>(this);
    RefreshBounties();
}

void BountyBoardDialogViewModel::RefreshBounties()
{
    auto bounties = The<BountyService>().GetBountyList();
    const auto difficulty = [](const BountyRecord& bounty) {
        const auto* row = Row<SO_BountyBoardData>(bounty->DataId);
        return row ? row->StarDifficulty : 0;
    };
    const auto order = [&](const BountyRecord& bounty) {
        return std::tuple(!bounty->IsStarted, !bounty->CanBeClaimed(), -difficulty(bounty), bounty->EndTime,
                          bounty->Duration);
    };
    StableSort(bounties, [&](const auto& a, const auto& b) { return order(a) < order(b); });
    SetIsBountyListEmpty(bounties.empty());
    Bounties()->Assign(std::move(bounties));
    SetResetTime(The<QuestService>().GetNextDailyResetDateTime());
}

Task<> BountyBoardDialogController::Show(Instruction)
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-bounty_board_dialog");
}

Task<> BountyBoardDialogController::OnBeginScreen(Any)
{
    co_await Collect(The<BountyService>().ClaimStaleBounties(), false);
    Host()->Need<BountyBoardDialogViewModel>().RefreshBounties();
}

void BountyBoardDialogController::ScreenWillDisappear()
{
    BountyService::RememberBoardWasOpened();
}
} // namespace bounties
