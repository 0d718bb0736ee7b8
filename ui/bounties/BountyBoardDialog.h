#pragma once
// The bounty board: missions for heroes who have nothing to do.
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
    void SetModel(const Any& model) override; // a BountyRecord
    void OnCreated() override;
    void OnFrame() override;

    PROPERTY(std::string, Title) // translated
    PROPERTY(std::string, StarsString)
    PROPERTY(std::string, DurationText)
    PROPERTY(std::shared_ptr<RewardModel>, Reward) // the first one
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

    LIST_PROPERTY(BountyRecord, Bounties) // rewards to collect come first, then missions under way
    PROPERTY(bool, IsBountyListEmpty, true)
    PROPERTY(DateTime, ResetTime) // the next new board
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

// Shows the rewards that heroes brought home. If the claim failed, the player is told if he has asked for it.
Task<> Collect(Task<BountyService::Claim> claim, bool hasAsked);
} // namespace bounties
