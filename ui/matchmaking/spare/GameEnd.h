#pragma once
// Base view model of screens at the end of a match that let the player queue again.
#include "engine/ui/Command.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "widgets/Rewards.h"

namespace matchmaking
{
class GameEndViewModel : public ViewModel
{
    REFLECTED(GameEndViewModel)
  public:
    ~GameEndViewModel() override = 0;
    void OnCreated() override;

    PROPERTY(std::shared_ptr<engine::Command>, GoToPvpHomeCommand)
    PROPERTY(std::shared_ptr<engine::Command>, GoToTeamEditCommand)
    PROPERTY(std::shared_ptr<engine::Command>, JoinQueueCommand)
    LIST_PROPERTY(std::shared_ptr<RewardModel>, Rewards)

  private:
    Task<> GoToPvpHome();
    Task<> GoToTeamEdit();
    Task<> JoinQueue();
};
} // namespace matchmaking
