#pragma once
// Idle heroes on missions of their own. The server owns the board; the service has what the server last said.
//
//     for (const auto& bounty : bounties->GetBountyList()) ...                 // again on BountiesUpdated
//     if (!co_await bounties->TryStartBounty(id, heroes)) ...
//     const auto claim = co_await bounties->ClaimBounty(id);
//
// Home has a dot for it: `bounties->HasClaimableBounties() || BountyService::BoardHasResetSinceLastOpen()`.
#include "KeltoNetworking/game/bounties_generated.h"
#include "KeltoRules/HeroSnapshot.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Event.h"
#include "services/GameService.h"
#include "services/Refresher.h"
#include "services/rewards/LootReward.h"
#include <map>
#include <set>

namespace data
{
struct HeroDataT;
} // namespace data

namespace gamemsg
{
struct AccountDetailsT;
}

struct HeroInstance;

struct BountiesUpdated : Event<BountiesUpdated>
{
};

// A bounty has come to its end, at most ten seconds ago.
struct BountyCompleted : Event<BountyCompleted>
{
};

using BountyRequirement = std::shared_ptr<const gamemsg::BountyRequirementT>;

struct BountyInstance
{
    std::string DataId; // of its row in SO_BountyBoardData
    std::string UniqueId;
    TimeSpan Duration;
    bool IsStarted = false;
    DateTime StartTime, EndTime;        // of a started bounty
    std::vector<HeroUniqueId> VarnoIds; // the heroes who are away for it
    std::vector<BountyRequirement> Requirements;
    int Index = 0; // on the board where it first appeared: tutorials know it by that

    bool CanBeClaimed() const;
};
using BountyRecord = std::shared_ptr<const BountyInstance>;

class BountyService : public GameService
{
  public:
    using HeroIds = std::vector<HeroUniqueId>;

    struct Claim
    {
        bool success = false;
        LootRewards rewards;
    };

    BountyService();

    Task<TaskResult> StartupTaskGetBounties(Ref<net::ServerCommunicator> server);
    Task<> RefreshBountyBoard(); // another call while one runs lets one more follow

    std::vector<BountyRecord> GetBountyList() const;
    BountyRecord GetBounty(const std::string& uniqueId) const; // a missing one is logged
    bool VarnoIsInUse(const HeroUniqueId& hero) const;

    // Whether these heroes may go. Each of them meets one requirement of each kind.
    bool VarnosMeetRequirements(const std::string& uniqueId, const HeroIds& heroes,
                                std::vector<BountyRequirement>* unmet = nullptr) const;
    static bool VarnoMeetsReq(const gamemsg::BountyRequirementT& requirement, const HeroInstance& hero,
                              const data::HeroDataT& row);

    Task<bool> TryStartBounty(std::string uniqueId, HeroIds heroes);
    Task<Claim> ClaimBounty(std::string uniqueId);
    Task<Claim> ClaimStaleBounties(); // finished bounties that have waited for a day

    bool HasClaimableBounties() const;
    bool TryGetLastRemainingBountyCompletionTime(DateTime& completionTime) const;
    bool IsBountyAvailable(std::string_view bountyDataId) const; // the bounty is on the board, and nobody has begun it

    // A new day has come since the player last looked at the board.
    static bool BoardHasResetSinceLastOpen();
    static void RememberBoardWasOpened();

  private:
    void OnDailyReset() { RefreshBountyBoard().Forget(); }
    void OnSessionResumed() { RefreshBountyBoard().Forget(); }
    void OnAccountUpdated(const std::shared_ptr<gamemsg::AccountDetailsT>&) { RefreshBountyBoard().Forget(); }
    void OnGetBounties(const std::vector<std::shared_ptr<gamemsg::BountyInstanceT>>& bounties);
    Task<> AskForBounties();
    Task<> KeepLooking();

    std::map<std::string, BountyRecord> _bounties;
    Refresher _refresh;
};
