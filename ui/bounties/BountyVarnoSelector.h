#pragma once
// Lets the player choose the heroes for a mission.
//
//     BountyVarnoSelectorController::Show(bounty->UniqueId).Forget();
#include "services/bounties/BountyService.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/heroes/HeroCards.h"
#include "widgets/Rewards.h"

namespace bounties
{
struct BountyReqCellModel
{
    BountyRequirement Requirement;
    bool IsMet = false;          // the chosen heroes meet the requirement
    bool FilterIsActive = false; // only heroes that meet the requirement are listed
};

// Fired when the player taps a requirement, to list only the heroes that meet it. Null removes that filter.
struct BountyRequirementFilterSelected : Event<BountyRequirementFilterSelected, const BountyRequirement&>
{
};

class BountyRequirementCellViewModel : public ViewModel
{
    REFLECTED(BountyRequirementCellViewModel)
  public:
    void SetModel(const Any& model) override; // takes a std::shared_ptr<const BountyReqCellModel>
    void OnCreated() override;

    PROPERTY(std::string, IconKey)
    PROPERTY(bool, ReqIsMet)
    PROPERTY(bool, FilterIsActive)
    PROPERTY(std::shared_ptr<engine::Command>, PressedCommand)

  private:
    Task<> OnCellPressed();

    std::shared_ptr<const BountyReqCellModel> _cell;
};

class BountyVarnoSelectorViewModel : public heroes::HeroSelectorViewModelBase
{
    REFLECTED(BountyVarnoSelectorViewModel)
  public:
    void Load(const std::string& bountyId);
    void OnCreated() override;

    PROPERTY(std::string, Title) // translated, like the description
    PROPERTY(std::string, Description)
    LIST_PROPERTY(std::shared_ptr<RewardModel>, Rewards)
    LIST_PROPERTY(std::shared_ptr<const BountyReqCellModel>, Requirements)
    PROPERTY(bool, HasRequirements)

  protected:
    bool CanSelectLockedVarnos() const override { return true; }
    Task<> OnDoneButton() override;
    bool CanPressDoneButton() const override { return _bounty && _allReqsMet; }
    void OnSelectedListChange(const HeroUniqueId& hero) override;
    int VarnoListSort(const heroes::BasicHeroModel& a, const heroes::BasicHeroModel& b) const override;

  private:
    void OnRequirementFilterSelected(const BountyRequirement& requirement);
    void FilterBy(BountyRequirement requirement);
    void ShowRequirements();
    void OnDailyReset();

    BountyRecord _bounty;
    std::vector<BountyRequirement> _unmet;
    BountyRequirement _filteredReq; // if null, no requirement filters the list
    bool _allReqsMet = false, _ignoreRollover = false;
};

class BountyVarnoSelectorController : public ScreenDialogController
{
    REFLECTED(BountyVarnoSelectorController)
  public:
    static Task<> Show(std::string bountyId);

    Task<> OnBeginScreen(Any userData) override;
};
} // namespace bounties
