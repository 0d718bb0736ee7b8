#include "sample/game_server/SampleGameServer.h"
#include "KeltoNetworking/Gzip.h"
#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/session_generated.h"
#include "ZorvikCore/Logger.h"
#include "sample/game_server/Chat.h"
#include "sample/game_server/Journal.h"
#include "sample/game_server/SamplePlayer.h"
#include "sample/match_server/MatchServer.h"
#include "sample/match_server/ServerGameData.h"
#include "sample/servers/HttpServer.h"

using namespace gamemsg;

namespace
{
HttpResponse Reply(const ResponseT& reply, bool compressed = false)
{
    auto bytes = PackMessage(reply);
    if (compressed) bytes = Gzip(bytes);
    return {200, {}, {bytes.begin(), bytes.end()}};
}
} // namespace

struct SampleGameServer::State
{
    ServerGameData gameData;
    Journal journal;
    SamplePlayer player;
    std::string trouble;
    ChatRooms chat{[] { return DateTime::UtcNow().UnixSeconds(); }};
    HttpServer http{[this](const HttpRequest& request) { return Serve(request); }};

    State(const std::filesystem::path& players, std::filesystem::path data, int number)
        : gameData(std::move(data)), journal(players.empty() ? players : players / "player.journal"),
          player(gameData, journal.Born(), number)
    {
        player.isLive = false;
        journal.Read([this](DateTime time, std::span<const std::uint8_t> bytes) {
            player.present = time;
            if (const auto request = ParseMessage<RequestT>(bytes)) player.Answer(*request);
        });
        player.isLive = true;
        player.summoned.clear(); // that was told then
    }

    HttpResponse Serve(const HttpRequest& http)
    {
        if (constexpr std::string_view wish = "/trouble/"; http.url.starts_with(wish))
            return MakeTrouble(http.url.substr(wish.size()));
        if (http.url == "/tomorrow") return LetADayPass();
        if (http.url == "/collectibles") return {200, {}, player.DescribeCollectibles()};
        if (http.url == "/multiplayer/ping") return {200};
        if (http.url.starts_with("/chat/")) return chat.Answer(http.url, AccountOf(http), http.body);

        const auto* bytes = reinterpret_cast<const std::uint8_t*>(http.body.data());
        const auto request = ParseMessage<RequestT>({bytes, http.body.size()});
        if (http.url != "/msg" || !request || request->MessageType < 0) return {400};

        if (request->MessageType == MessageTypeOf<LoginRequestT>().id) trouble.clear();
        if (trouble == "expired" || trouble == "compressed")
        {
            ResponseT failure;
            failure.RequestId = request->RequestId;
            failure.MessageType = MessageTypeOf<FailedResponseT>().id;
            failure.MessageData = PackMessage(FailedResponseT{.Reason = FailureReason::SessionExpired});
            return Reply(failure, trouble == "compressed");
        }
        const std::string once = std::exchange(trouble, "");
        if (once == "timeout") return {HttpServer::noAnswer};
        if (once == "500") return {500};
        if (request->MessageType == MessageTypeOf<DebugForceSessionTimeoutRequestT>().id) trouble = "expired";
        player.present = DateTime::UtcNow();
        for (const RequestT& news : player.TakeNews())
        {
            journal.Write(player.present, PackMessage(news));
            player.Answer(news);
        }
        if (request->MessageType != MessageTypeOf<PingRequestT>().id)
            journal.Write(player.present, {bytes, http.body.size()});
        const ResponseT reply = player.Answer(*request);
        chat.Announce(player);
        return Reply(reply);
    }

    HttpResponse LetADayPass()
    {
        const AccountDetailsT& clock = player.account;
        RequestT request;
        request.MessageType = MessageTypeOf<DebugSetTimeOffsetRequestT>().id;
        request.MessageData = PackMessage(DebugSetTimeOffsetRequestT{
            .Days = clock.TimeOffsetDays + 1, .Hours = clock.TimeOffsetHours, .Minutes = clock.TimeOffsetMinutes});
        player.present = DateTime::UtcNow();
        journal.Write(player.present, PackMessage(request));
        player.Answer(request);
        trouble = "expired";
        return {200, {}, "Good morning!\n"};
    }

    // Nobody's without a token.
    std::string AccountOf(const HttpRequest& request) const
    {
        for (const auto& [name, value] : request.headers)
            if (name == "Authorization" && value.size() > std::string_view("Bearer ").size()) return player.account.Id;
        return "";
    }

    HttpResponse MakeTrouble(const std::string& kind)
    {
        if (kind == "maintenance")
        {
            const DateTime begin = DateTime::UtcNow() + TimeSpan::FromMinutes(1);
            player.maintenance = {.PlannedMaintenance = true,
                                  .BeginTime = begin.UnixSeconds(),
                                  .EndTime = (begin + TimeSpan::FromMinutes(2)).UnixSeconds()};
        }
        else if (kind == "ban")
            chat.Ban(player.account.Id, "You have annoyed the sheep.", 60);
        else if (kind == "timeout" || kind == "500" || kind == "expired" || kind == "compressed")
            trouble = kind;
        else if (!player.Matches().MakeTrouble(player.account.Id, kind))
            return {404};
        return {200, {}, "As you wish: " + kind + "\n"};
    }
};

SampleGameServer::SampleGameServer(std::filesystem::path playerFolder, std::filesystem::path gameData, int number)
    : _state(std::make_unique<State>(playerFolder, std::move(gameData), number))
{
}

SampleGameServer::~SampleGameServer() = default;

std::string SampleGameServer::Url() const
{
    return _state->http.Url("/");
}
