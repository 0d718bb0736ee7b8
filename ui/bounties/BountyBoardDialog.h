#pragma once
// The bounty board, from which the player sends idle heroes on missions.
#include "engine/ui/Command.h"
#include "services/bounties/BountyService.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/Tagger.h"
#include "ui/heroes/HeroCards.h"
#include "widgets/Navigation.h"
#include "widgets/Rewards.h"

namespace bounties
{
class BountyBoardListItemViewModel : public ViewModel, public engine::IFrameStep
{
    REFLECTED(BountyBoardListItemViewModel)
  public:
    void SetModel(const Any& model) override; // takes a BountyRecord
    void OnCreated() override;
    void OnFrame() override;

    PROPERTY(std::string, Title) // translated
    PROPERTY(std::string, StarsString)
    PROPERTY(std::string, DurationText)
    PROPERTY(std::shared_ptr<RewardModel>, Reward) // the mission's first reward
    LIST_PROPERTY(heroes::HeroCardRecord, DeployedVarnoIcons)
    PROPERTY(bool, IsUnStarted)
    PROPERTY(bool, IsInProgress)
    PROPERTY(bool, IsComplete)
    PROPERTY(float, Progress) // from 0 to 1
    PROPERTY(DateTime, EndTime)
    PROPERTY(std::shared_ptr<engine::Command>, DispatchCommand)
    PROPERTY(std::shared_ptr<engine::Command>, CollectCommand)

  private:
    void ShowState();
    void ShowTags();
    Task<> OnDispatchButton();
    Task<> OnCollectButton();

    BountyRecord _bounty;
    Ref<Tagger> _tagger, _dispatchTag, _collectTag;
};

class BountyBoardDialogViewModel : public ViewModel
{
    REFLECTED(BountyBoardDialogViewModel)
  public:
    void OnCreated() override;
    void RefreshBounties();

    LIST_PROPERTY(BountyRecord, Bounties) // missions with rewards to collect come first, then those under way
    PROPERTY(bool, IsBountyListEmpty, true)
    PROPERTY(DateTime, ResetTime) // when new missions arrive
    PROPERTY(std::shared_ptr<engine::Command>, HelpCommand)
};

class BountyBoardDialogController : public ScreenDialogController
{
    REFLECTED(BountyBoardDialogController)
  public:
    static Task<> Show(Instruction instruction);

    Task<> OnBeginScreen(Any userData) override;
    void ScreenWillDisappear() override;
};

// Waits for the claim and shows its rewards. A failure is only reported if the player has asked for the claim.
Task<> Collect(Task<BountyService::Claim> claim, bool hasAsked);
} // namespace bounties
