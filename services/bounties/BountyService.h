#pragma once
// Bounties are missions for idle heroes. The server owns the board; this service keeps what the server last sent.
//
//     for (const auto& bounty : bounties->GetBountyList()) ...                 // again on BountiesUpdated
//     if (!co_await bounties->TryStartBounty(id, heroes)) ...
//     const auto claim = co_await bounties->ClaimBounty(id);
//
// The home screen has a dot for it: `bounties->HasClaimableBounties() || BountyService::BoardHasResetSinceLastOpen()`.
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

// Fired when a bounty has ended, up to ten seconds late.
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
    std::vector<HeroUniqueId> VarnoIds; // the heroes that are away for it
    std::vector<BountyRequirement> Requirements;
    int Index = 0; // its place on the board when it first appeared, by which tutorials identify it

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
    Task<> RefreshBountyBoard(); // if called during a refresh, it runs once more if necessary

    std::vector<BountyRecord> GetBountyList() const;
    BountyRecord GetBounty(const std::string& uniqueId) const; // if it is missing, logs an error
    bool VarnoIsInUse(const HeroUniqueId& hero) const;

    // Returns whether these heroes may start the bounty. Each hero counts for only one requirement of each kind.
    bool VarnosMeetRequirements(const std::string& uniqueId, const HeroIds& heroes,
                                std::vector<BountyRequirement>* unmet = nullptr) const;
    static bool VarnoMeetsReq(const gamemsg::BountyRequirementT& requirement, const HeroInstance& hero,
                              const data::HeroDataT& row);

    Task<bool> TryStartBounty(std::string uniqueId, HeroIds heroes);
    Task<Claim> ClaimBounty(std::string uniqueId);
    Task<Claim> ClaimStaleBounties(); // finished bounties that have waited for a day

    bool HasClaimableBounties() const;
    bool TryGetLastRemainingBountyCompletionTime(DateTime& completionTime) const;
    bool IsBountyAvailable(std::string_view bountyDataId) const; // on the board, and not started

    // Returns whether a new day has begun since the player last looked at the board.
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
