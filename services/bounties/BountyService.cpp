#include "services/bounties/BountyService.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Words.h"
#include "net/ConnectionEvents.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "services/Condition.h"
#include "services/account/AccountEvents.h"
#include "services/account/PlayerMemory.h"
#include "services/heroes/Hero.h"
#include <algorithm>

static const LoadsAtStart<&BountyService::StartupTaskGetBounties> loads{"BountyService-get_bounties"};

static const Condition isAvailable{"is_bounty_board_available", 1, [](const Condition::Arguments& arguments) {
                                       return std::optional(The<BountyService>().IsBountyAvailable(arguments[0]));
                                   }};

bool BountyInstance::CanBeClaimed() const
{
    return IsStarted && TimeService::UTCNow() >= EndTime;
}

BountyService::BountyService()
{
    DailyReset::RegisterListener<&BountyService::OnDailyReset>(this);
    net::AccountDetailsUpdated::RegisterListener<&BountyService::OnAccountUpdated>(this);
    KeepLooking().Forget();
}

// --- the board

Task<TaskResult> BountyService::StartupTaskGetBounties(Ref<net::ServerCommunicator> server)
{
    const auto reply = co_await server->GetBounties();
    OnGetBounties(reply->Bounties);
    net::SessionResumed::RegisterListener<&BountyService::OnSessionResumed>(
        this); // from now on, a resumed session asks for the bounties again
    co_return TaskResult::Success();
}

Task<> BountyService::RefreshBountyBoard()
{
    return _refresh.Ask<&BountyService::AskForBounties>(*this);
}

Task<> BountyService::AskForBounties()
{
    co_await NextFrame(); // a reply may cause several requests for this: a single refresh serves them all
    _refresh.Join();
    const auto reply = co_await The<net::ServerCommunicator>().GetBounties();
    OnGetBounties(reply->Bounties);
}

void BountyService::OnGetBounties(const std::vector<std::shared_ptr<gamemsg::BountyInstanceT>>& bounties)
{
    const auto before = std::exchange(_bounties, {});
    for (std::size_t i = 0; i < bounties.size(); i++)
    {
        const gamemsg::BountyInstanceT& told = *bounties[i];
        const auto* row = Row<SO_BountyBoardData>(told.DataId.Str());
        if (!row)
        {
            Logger::Error("BountyBoard not found in csv", Owner::Default, {{"Bounty data id", told.DataId}});
            continue;
        }
        const auto known = before.find(told.UniqueId);
        BountyInstance bounty{.DataId = told.DataId,
                              .UniqueId = told.UniqueId,
                              .Duration = TimeSpan::FromSeconds(row->Duration),
                              .IsStarted = told.StartTime > 0,
                              .Requirements = {told.Requirements.begin(), told.Requirements.end()},
                              .Index = static_cast<int>(i)};
        if (known != before.end())
        {
            bounty.Requirements = known->second->Requirements; // hero selection identifies them by address
            bounty.Index = known->second->Index;
        }
        if (bounty.IsStarted)
        {
            bounty.StartTime = DateTime::FromUnixSeconds(told.StartTime);
            bounty.EndTime = bounty.StartTime + bounty.Duration;
            for (const Text& hero : told.VarnoIds)
                if (HeroUniqueId id; HeroUniqueId::FromText(hero.Str(), id)) bounty.VarnoIds.push_back(id);
        }
        _bounties[told.UniqueId] = std::make_shared<const BountyInstance>(std::move(bounty));
    }
    BountiesUpdated::Fire();
}

std::vector<BountyRecord> BountyService::GetBountyList() const
{
    std::vector<BountyRecord> list;
    for (const auto& [id, bounty] : _bounties) list.push_back(bounty);
    return list;
}

BountyRecord BountyService::GetBounty(const std::string& uniqueId) const
{
    const auto bounty = _bounties.find(uniqueId);
    if (bounty != _bounties.end()) return bounty->second;
    Logger::Error("Bounty not found", Owner::Default, {{"bounty unique id", uniqueId}});
    return nullptr;
}

bool BountyService::VarnoIsInUse(const HeroUniqueId& hero) const
{
    return std::ranges::any_of(_bounties,
                               [&](const auto& entry) { return std::ranges::count(entry.second->VarnoIds, hero) > 0; });
}

// --- which heroes may go

bool BountyService::VarnoMeetsReq(const gamemsg::BountyRequirementT& requirement, const HeroInstance& hero,
                                  const data::HeroDataT& row)
{
    using enum gamemsg::BountyRequirementType;
    const std::string name = ToLower(requirement.StringValue.Str());
    switch (requirement.Type)
    {
    case Element: return name == ToLower(data::EnumNameElementSystemTypes(row.Element));
    case Role: return name == ToLower(data::EnumNameRole(row.Role));
    case Ascension: return hero.Ascension >= requirement.IntValue;
    case Evolution: return hero.Evolution >= requirement.IntValue;
    case NatStar: return row.NatStar >= requirement.IntValue;
    }
    return true;
}

static int Strength(gamemsg::BountyRequirementType kind, const HeroInstance& hero, const data::HeroDataT& row)
{
    using enum gamemsg::BountyRequirementType;
    return kind == Ascension ? hero.Ascension : kind == Evolution ? hero.Evolution : row.NatStar;
}

// Each requirement of a kind needs its own hero: the strongest one left, or any with the wanted role or element.
bool BountyService::VarnosMeetRequirements(const std::string& uniqueId, const HeroIds& ids,
                                           std::vector<BountyRequirement>* unmet) const
{
    using enum gamemsg::BountyRequirementType;
    std::vector<BountyRequirement> failed;
    const BountyRecord bounty = GetBounty(uniqueId);
    const auto* board = bounty ? Row<SO_BountyBoardData>(bounty->DataId) : nullptr;
    bool mayGo = board && board->HeroCount == static_cast<int>(ids.size()) &&
                 std::ranges::none_of(ids, [&](const HeroUniqueId& id) { return VarnoIsInUse(id); });
    std::vector<std::pair<HeroRecord, const data::HeroDataT*>> heroes;
    for (const HeroRecord& hero : Hero::GetHeroes(ids))
        if (const auto* row = Hero::GetHeroData(hero->HeroId)) heroes.emplace_back(hero, row);
    if (board)
        for (const auto kind : {Ascension, Evolution, NatStar, Role, Element})
        {
            auto left = heroes;
            StableSort(left, [&](const auto& a, const auto& b) {
                return Strength(kind, *a.first, *a.second) > Strength(kind, *b.first, *b.second);
            });
            for (const BountyRequirement& requirement : bounty->Requirements)
            {
                if (requirement->Type != kind) continue;
                const auto hero = std::ranges::find_if(
                    left, [&](const auto& one) { return VarnoMeetsReq(*requirement, *one.first, *one.second); });
                if (hero == left.end())
                    failed.push_back(requirement);
                else
                    left.erase(hero);
            }
        }
    mayGo = mayGo && failed.empty();
    if (unmet) *unmet = std::move(failed);
    return mayGo;
}

// --- starting and claiming

static std::string ListOf(const gamemsg::Texts& ids)
{
    std::string text;
    for (const Text& id : ids) text += (text.empty() ? "" : ", ") + id.Str();
    return text;
}

static std::string ListOf(const BountyService::HeroIds& heroes)
{
    gamemsg::Texts ids;
    for (const HeroUniqueId& hero : heroes) ids.push_back(hero.ToText());
    return ListOf(ids);
}

Task<bool> BountyService::TryStartBounty(std::string uniqueId, HeroIds heroes)
{
    if (!VarnosMeetRequirements(uniqueId, heroes))
    {
        Logger::Error("Attempted to start a bounty without meeting requirements", Owner::Default,
                      {{"bounty id", uniqueId}, {"varno unique ids", ListOf(heroes)}}, ReportingMethod::LocalOnly);
        co_return false;
    }
    const auto reply = co_await The<net::ServerCommunicator>().StartBounty(uniqueId, heroes);
    const auto known = _bounties.find(uniqueId);
    if (reply->Success && known != _bounties.end())
    {
        BountyInstance bounty = *known->second;
        bounty.IsStarted = true;
        bounty.VarnoIds = heroes;
        bounty.StartTime = DateTime::FromUnixSeconds(reply->StartTime);
        bounty.EndTime = bounty.StartTime + bounty.Duration;
        known->second = std::make_shared<const BountyInstance>(std::move(bounty));
        BountiesUpdated::Fire();
    }
    if (reply->Success) co_return true;
    Logger::Error("Failed to start bounty", Owner::Default, {{"bounty id", uniqueId}, {"varno ids", ListOf(heroes)}});
    RefreshBountyBoard().Forget(); // perhaps the heroes are already on a mission
    co_return false;
}

Task<BountyService::Claim> BountyService::ClaimBounty(std::string uniqueId)
{
    const BountyRecord bounty = GetBounty(uniqueId);
    if (!bounty || !bounty->CanBeClaimed())
        Logger::Error("Attempted to claim a bounty that is not ready to be collected", Owner::Default,
                      {{"bounty id", uniqueId}}, ReportingMethod::LocalOnly);
    if (!bounty || !bounty->CanBeClaimed()) co_return Claim{true, {}}; // no failure: the player may have tapped twice
    const auto reply = co_await The<net::ServerCommunicator>().ClaimBounty(uniqueId);
    if (reply->Success)
        _bounties.erase(uniqueId);
    else
        Logger::Error("Failed to collect bounty", Owner::Default, {{"bounty unique id", uniqueId}});
    RefreshBountyBoard().Forget();
    co_return Claim{reply->Success, LootReward::BuildFromServerRewards(reply->Rewards)};
}

Task<BountyService::Claim> BountyService::ClaimStaleBounties()
{
    gamemsg::Texts stale;
    for (const auto& [id, bounty] : _bounties)
        if (bounty->IsStarted && bounty->EndTime + TimeSpan::FromDays(1) <= TimeService::UTCNow()) stale.push_back(id);
    if (stale.empty()) co_return Claim{true, {}};
    const auto reply = co_await The<net::ServerCommunicator>().ClaimMultipleBounties(stale);
    if (!reply->Success)
        Logger::Error("Failed to claim stale bounties", Owner::Default,
                      {{"requested bounty unique ids", ListOf(stale)},
                       {"claimed bounty unique ids", ListOf(reply->ClaimedBountyUniqueIds)}});
    for (const Text& id : reply->ClaimedBountyUniqueIds) _bounties.erase(id);
    RefreshBountyBoard().Forget();
    co_return Claim{reply->Success, LootReward::BuildFromServerRewards(reply->Rewards)};
}

// --- queries

bool BountyService::HasClaimableBounties() const
{
    return std::ranges::any_of(_bounties, [](const auto& entry) { return entry.second->CanBeClaimed(); });
}

bool BountyService::TryGetLastRemainingBountyCompletionTime(DateTime& completionTime) const
{
    completionTime = {};
    const DateTime now = TimeService::UTCNow();
    for (const auto& [id, bounty] : _bounties)
        if (bounty->IsStarted && bounty->EndTime > now) completionTime = std::max(completionTime, bounty->EndTime);
    return completionTime != DateTime();
}

bool BountyService::IsBountyAvailable(std::string_view bountyDataId) const
{
    return std::ranges::any_of(
        _bounties, [&](const auto& entry) { return !entry.second->IsStarted && entry.second->DataId == bountyDataId; });
}

Task<> BountyService::KeepLooking()
{
    for (DateTime last = TimeService::UTCNow();;)
    {
        co_await Delay(10);
        const DateTime now = TimeService::UTCNow();
        const bool hasEnded = std::ranges::any_of(_bounties, [&](const auto& entry) {
            return entry.second->IsStarted && entry.second->EndTime > last && entry.second->EndTime <= now;
        });
        last = now;
        if (hasEnded) BountyCompleted::Fire();
    }
}

// --- when the player last looked at the board

static const PlayerMemory lastView{"last_bounty_view_time"};

bool BountyService::BoardHasResetSinceLastOpen()
{
    std::int64_t seconds = 0;
    if (!StandardParser::ParseLong(lastView.Text().value_or("0"), seconds)) return false;
    return TimeService::UTCNow().Date() > DateTime::FromUnixSeconds(seconds).Date();
}

void BountyService::RememberBoardWasOpened()
{
    lastView.Set(std::to_string(TimeService::UTCNow().UnixSeconds()));
}
