#include "battle/match/Matchmaking.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/WebRequestSender.h"
#include "net/ServerCommunicator.h"
#include "net/above/ILogin.h"
#include "services/account/AccountService.h"
#include "shell/Settings.h"

namespace battle
{
using Region = Matchmaking::MultiplayerRegions;
REFLECT_ENUM(Region, US, AP, EU)
using enum Matchmaking::MultiplayerRegions;
using PingResult = Matchmaking::PingResult;

// Each region is a subdomain of the host. Without a host, the local game server answers for all regions.
static std::string AddressOf(Matchmaking::MultiplayerRegions region)
{
    const std::string& host = Settings::Current().RegionHost;
    if (!host.empty()) return (region == US ? "https://us." : "https://ap.") + host + "/multiplayer/ping";
    const auto* login = ServicesManager::Get<net::ILogin>();
    return login ? login->GameServerUrl() + "multiplayer/ping" : std::string();
}

static Task<PingResult> Ping(std::string url)
{
    const double start = Clock::Seconds();
    try
    {
        const auto reply = co_await WebRequestSender::SendHttpRequest({"GET", url});
        const bool success = reply && reply->IsSuccess();
        co_return PingResult{success, success ? static_cast<int>((reply->arrivedAt - start) * 1000) : -1};
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Failed to ping multiplayer", Owner::Tag10, {{"url", url}});
    }
    co_return PingResult{false, -1};
}

Task<PingResult> Matchmaking::TryPingMultiplayerServer(MultiplayerRegions region, int samples)
{
    if (samples < 1) co_return PingResult{false, -1};
    if (region != US && region != AP)
    {
        Logger::Error("Trying to ping unsupported region", Owner::Tag10, {{"region", std::string(ToText(region))}});
        co_return PingResult();
    }
    const std::string url = AddressOf(region);
    std::vector<Task<PingResult>> pings;
    for (int i = 0; i < samples; i++) pings.push_back(Ping(url));
    co_await WhenAll(pings);
    int sum = 0;
    for (const auto& ping : pings)
    {
        if (!ping.Get().success)
        {
            Logger::Error("Failed to ping multiplayer", Owner::Tag10, {{"url", url}});
            co_return PingResult();
        }
        sum += ping.Get().milliseconds;
    }
    co_return PingResult{true, sum / samples};
}

Task<> Matchmaking::InitPreferredRegion()
{
    if (The<AccountService>().PvpRegionInited()) co_return;
    const auto us = TryPingMultiplayerServer(US, 3), ap = TryPingMultiplayerServer(AP, 3);
    const PingResult usResult = co_await us, apResult = co_await ap;
    if (!usResult.success || !apResult.success) co_return;
    if (The<AccountService>().PvpRegionInited()) co_return; // the player has chosen meanwhile
    co_await The<net::ServerCommunicator>().SetPrefferedPvpRegion(
        static_cast<int>(apResult.milliseconds < usResult.milliseconds ? AP : US));
}
} // namespace battle
