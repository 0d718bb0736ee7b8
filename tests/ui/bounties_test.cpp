#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "engine/ui/RecyclingGrid.h"
#include "net/ServerCommunicator.h"
#include "net/above/ILogin.h"
#include "services/account/AccountEvents.h"
#include "services/bounties/BountyService.h"
#include "services/heroes/HeroInstance.h"
#include "services/heroes/HeroService.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ListBinding.h"
#include "ui/bounties/BountyBoardDialog.h"
#include "ui/bounties/BountyVarnoSelector.h"

using namespace engine;

namespace
{
class Bounties : public SampleScreens
{
  protected:
    static BountyService& Service() { return The<BountyService>(); }
    static int Gold() { return The<WalletService>().GetCurrency("soft_currency"); }
    static int GoldFor(const char* bounty)
    {
        return AmountsIn(::Row<SO_BountyBoardData>(bounty)->Rewards).at("soft_currency");
    }
    SceneObject* InDialog(const char* path) const { return On(director->GetCurrentDialog(), path); }

    SceneObject* Row(const char* list, std::size_t index) const
    {
        if (const auto* grid = InDialog(list)->Get<RecyclingGrid>()) return grid->CellOf(static_cast<int>(index));
        return InDialog(list)->GetInChildren<ListBinding>().front()->Rows().at(index);
    }

    static BountyRecord Find(const char* dataId)
    {
        for (const BountyRecord& bounty : Service().GetBountyList())
            if (bounty->DataId == dataId) return bounty;
        return nullptr;
    }
};
} // namespace

TEST_F(Bounties, ABountyPaysGoldOnceItIsOver)
{
    Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 4));
    director->GetCurrentScreen()->ScreenDidHideDialogs(); // refreshes the screen
    Settle("home-later");
    TapOn(On(director->GetCurrentScreen(), "Right/Bounties"));
    Settle("board");
    const BountyRecord cat = Find("bounty_cat");
    ASSERT_TRUE(cat);
    TapOn(Row("Panel/List", 0)->FindChild("Dispatch")); // the shortest of the easy ones
    Settle("heroes_for_it");
    EXPECT_FALSE(InDialog("Panel/Buttons/Done")->Get<ZorvikButton>()->Interactable());
    TapOn(Row("Panel/Content/Heroes", 0));
    Settle("chosen_for_it");
    TapOn(InDialog("Panel/Buttons/Done"));
    Settle("under_way");
    ASSERT_EQ(director->GetCurrentDialogKey(), "bounty_board_dialog");
    EXPECT_TRUE(Find("bounty_cat")->IsStarted);
    EXPECT_TRUE(Service().VarnoIsInUse(Find("bounty_cat")->VarnoIds.at(0)));
    EXPECT_FALSE(Service().HasClaimableBounties());

    for (int minute = 0; minute <= ::Row<SO_BountyBoardData>("bounty_cat")->Duration / 60; minute++)
    {
        RunUntil(&WebRequestSender::IsIdle); // or the requests would come too late
        clock.Advance(60);
        Frames(1);
    }
    Settle("come_back");
    const int gold = Gold();
    Finish(WebRequestSender::SendHttpRequest( // the player's session has ended meanwhile
        {"GET", The<net::ILogin>().GameServerUrl() + "trouble/expired"}));
    TapOn(Row("Panel/List", 0)->FindChild("Collect"));
    Settle("bounty_rewards");
    EXPECT_EQ(Gold(), gold + GoldFor("bounty_cat"));
    EXPECT_FALSE(Find("bounty_cat") && Find("bounty_cat")->IsStarted);
    EXPECT_EQ(director->GetCurrentDialogKey(), "rewards");
}

// Regenerated energy changes the account, and the board is requested again.
TEST_F(Bounties, RefreshingTheBoardDoesntDisturbTheChoice)
{
    Finish(The<net::ServerCommunicator>().DebugAddBounties({"bounty_caravan"}));
    Finish(Service().RefreshBountyBoard());
    Finish(bounties::BountyVarnoSelectorController::Show(Find("bounty_caravan")->UniqueId));
    Settle("heroes_for_it");
    constexpr const char* needs = "Panel/Content/Needs/List"; // two roles
    TapOn(Row(needs, 0));
    Settle("heroes_of_the_first_role");
    Finish(Service().RefreshBountyBoard());
    TapOn(Row("Panel/Content/Heroes", 0));
    Settle("first_role_is_there");
    EXPECT_TRUE(Row(needs, 0)->FindChild("Met")->Active());
    EXPECT_FALSE(Row(needs, 1)->FindChild("Met")->Active());
    EXPECT_TRUE(Row(needs, 1)->FindChild("On")->Active()); // missing heroes are listed now
}

TEST_F(Bounties, ABountyThatEndsDuringTheChoiceIsReported)
{
    Finish(bounties::BountyBoardDialogController::Show(nullptr));
    Settle("board");
    TapOn(Row("Panel/List", 0)->FindChild("Dispatch"));
    Settle("heroes_for_it");
    DailyReset::Fire();
    Settle("too_late");
    EXPECT_EQ(director->GetCurrentDialogKey(), "generic_dialog");
    Finish(director->PopDialog("ui-screen-generic_dialog"));
    EXPECT_EQ(director->GetCurrentDialogKey(), "bounty_board_dialog");
}

TEST_F(Bounties, RewardsForgottenForADayComeWhenTheBoardOpens)
{
    const BountyRecord cat = Find("bounty_cat");
    ASSERT_TRUE(Finish(
        Service().TryStartBounty(cat->UniqueId, {The<HeroService>().GetAllOwnedHeroes().front()->HeroUniqueId})));
    clock.Advance(25 * 3600);
    Settle("next_day");
    const int gold = Gold();
    Finish(director->PopAllDialogs(false));
    Finish(bounties::BountyBoardDialogController::Show(nullptr));
    Settle("forgotten");
    EXPECT_EQ(Gold(), gold + GoldFor("bounty_cat"));
    EXPECT_EQ(director->GetCurrentDialogKey(), "rewards");
}
