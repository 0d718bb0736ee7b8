#include "ui/bounties/BountyBoardDialog.h"
#include "ui/bounties/BountyVarnoSelector.h"
#include "net/ServerCommunicator.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleScreensTest.h"

using namespace engine;

namespace
{
class Bounties : public SampleScreens
{
  protected:
    SceneObject* InDialog(const char* path) const { return On(director->GetCurrentDialog(), path); }
};
} // namespace

TEST_F(Bounties, HeroesGoAndBringSomethingHome)
{
    auto* service = ServicesManager::Get<BountyService>();
    TapOn(On(director->GetCurrentScreen(), "Right/Bounties"));
    Settle("board");
    auto* board = director->GetCurrentDialog()->Host()->Get<bounties::BountyBoardDialogViewModel>();
    ASSERT_TRUE(board);
    for (auto& b : service->GetBountyList()) printf("%s %s %d\n", b->UniqueId.c_str(), b->DataId.c_str(), b->IsStarted);
    printf("%zu in list\n", board->Bounties()->Count());
    for (auto* row : InDialog("Panel/List")->GetInChildren<ListBinding>()) printf("%zu rows\n", row->Rows().size());
}
