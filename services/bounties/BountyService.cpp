#include "services/bounties/BountyService.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/bounties_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "engine/device/Preferences.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/Condition.h"
#include "services/account/AccountEvents.h"
#include <algorithm>

static const LoadsAtStart<&BountyService::StartupTaskGetBounties> loads{"BountyService-get_bounties"};

static const Condition isAvailable{"is_bounty_board_available", 1, [](const Condition::Arguments& arguments) {
                                       const auto* bounties = ServicesManager::Get<BountyService>();
                                       return std::optional(bounties && bounties->IsBountyAvailable(arguments[0]));
                                   }};

BountyService::BountyService()
{
    DailyReset::RegisterListener<&BountyService::OnDailyReset>(this);
    net::SessionResumed::RegisterListener<&BountyService::OnSessionResumed>(this);
    KeepLooking().Forget();
}

Task<TaskResult> BountyService::StartupTaskGetBounties(Ref<net::ServerCommunicator> server)
{
    const auto reply = co_await server.Get()->GetBounties();
    OnGetBounties(reply->Bounties);
    co_return TaskResult::Success();
}

void BountyService::OnDailyReset()
{
    RefreshBountyBoard().Forget();
}

void BountyService::OnSessionResumed()
{
    RefreshBountyBoard().Forget();
}

Task<> BountyService::RefreshBountyBoard()
{
    auto* server = ServicesManager::Get<net::ServerCommunicator>();
    if (!server) co_return;
    const auto reply = co_await server->GetBounties();
    OnGetBounties(reply->Bounties);
}

void BountyService::OnGetBounties(const std::vector<std::shared_ptr<gamemsg::BountyInstanceT>>& bounties)
{
    const auto* gameData = ServicesManager::Get<GameDataService>();
    _bounties.clear();
    for (const auto& bounty : bounties)
    {
        const auto* row = gameData ? gameData->GetItem<SO_BountyBoardData>(bounty->DataId) : nullptr;
        if (row)
            _bounties[bounty->UniqueId] = {bounty->DataId, bounty->StartTime > 0,
                                           DateTime::FromUnixSeconds(bounty->StartTime + row->Duration)};
        else
            Logger::Error("BountyBoard not found in csv", Owner::Default, {{"Bounty data id", bounty->DataId}});
    }
    BountiesUpdated::Fire();
}

bool BountyService::HasClaimableBounties() const
{
    const DateTime now = TimeService::UTCNow();
    return std::ranges::any_of(
        _bounties, [&](const auto& entry) { return entry.second.isStarted && entry.second.endTime <= now; });
}

bool BountyService::TryGetLastRemainingBountyCompletionTime(DateTime& completionTime) const
{
    completionTime = {};
    const DateTime now = TimeService::UTCNow();
    for (const auto& [id, bounty] : _bounties)
        if (bounty.isStarted && bounty.endTime > now) completionTime = std::max(completionTime, bounty.endTime);
    return completionTime != DateTime();
}

bool BountyService::IsBountyAvailable(std::string_view bountyDataId) const
{
    return std::ranges::any_of(
        _bounties, [&](const auto& entry) { return !entry.second.isStarted && entry.second.dataId == bountyDataId; });
}

Task<> BountyService::KeepLooking()
{
    for (DateTime last = TimeService::UTCNow();;)
    {
        co_await Delay(10);
        const DateTime now = TimeService::UTCNow();
        const bool hasEnded = std::ranges::any_of(_bounties, [&](const auto& entry) {
            return entry.second.isStarted && entry.second.endTime > last && entry.second.endTime <= now;
        });
        last = now;
        if (hasEnded) BountyCompleted::Fire();
    }
}

// --- when the player last looked at the board

static constexpr const char* lastViewKey = "last_bounty_view_time";

bool BountyService::BoardHasResetSinceLastOpen()
{
    auto* engine = engine::Engine::Current();
    std::int64_t seconds = 0;
    if (!engine ||
        !StandardParser::ParseLong(engine->Part<engine::Preferences>().Text(lastViewKey).value_or("0"), seconds))
        return false;
    return TimeService::UTCNow().Date() > DateTime::FromUnixSeconds(seconds).Date();
}

void BountyService::RememberBoardWasOpened()
{
    if (auto* engine = engine::Engine::Current())
        engine->Part<engine::Preferences>().Set(lastViewKey, std::to_string(TimeService::UTCNow().UnixSeconds()));
}
