#pragma once
// Idle heroes on missions of their own.
//
//     if (bounties->HasClaimableBounties() || BountyService::BoardHasResetSinceLastOpen()) ShowDot();
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Event.h"
#include "services/GameService.h"
#include <map>

namespace gamemsg
{
struct BountyInstanceT;
}

struct BountiesUpdated : Event<BountiesUpdated>
{
};

// One of them has come to its end, at most ten seconds ago.
struct BountyCompleted : Event<BountyCompleted>
{
};

class BountyService : public GameService
{
  public:
    BountyService();

    Task<TaskResult> StartupTaskGetBounties(Ref<net::ServerCommunicator> server);

    bool HasClaimableBounties() const;
    bool TryGetLastRemainingBountyCompletionTime(DateTime& completionTime) const;
    bool IsBountyAvailable(std::string_view bountyDataId) const; // it is on the board, and nobody has begun it

    // A new day has come since the player last looked at the board.
    static bool BoardHasResetSinceLastOpen();
    static void RememberBoardWasOpened();

  private:
    void OnDailyReset();
    void OnSessionResumed();
    void OnGetBounties(const std::vector<std::shared_ptr<gamemsg::BountyInstanceT>>& bounties);
    Task<> RefreshBountyBoard();
    Task<> KeepLooking();

    struct Bounty
    {
        std::string dataId;
        bool isStarted = false;
        DateTime endTime;
    };
    std::map<std::string, Bounty> _bounties;
};
