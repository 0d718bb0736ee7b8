#include "sample/game_server/SampleGameServer.h"
#include "KeltoNetworking/Gzip.h"
#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/session_generated.h"
#include "sample/game_server/Chat.h"
#include "sample/game_server/SampleWorld.h"
#include "sample/match_server/MatchServer.h"
#include "sample/servers/HttpServer.h"

using namespace gamemsg;

static HttpResponse Reply(const ResponseT& reply, bool compressed = false)
{
    auto bytes = PackMessage(reply);
    if (compressed) bytes = Gzip(bytes);
    return {200, {}, {bytes.begin(), bytes.end()}};
}

struct SampleGameServer::State
{
    SampleWorld world;
    std::string expired; // how it is told that the session has ended, until somebody logs in
    // By account. Whoever asks again because the answer was lost hears the same, and pays once.
    std::map<int, std::pair<std::string, HttpResponse>> answered;
    std::shared_ptr<ChatRooms> chat = ChatRooms::Get();
    HttpServer http{[this](const HttpRequest& request) { return Serve(request); }};

    State(std::filesystem::path players, std::filesystem::path data, int number)
        : world(std::move(players), std::move(data), number)
    {
    }

    HttpResponse Serve(const HttpRequest& http)
    {
        world.url = this->http.Url("/");
        if (constexpr std::string_view wish = "/trouble/"; http.url.starts_with(wish))
            return MakeTrouble(http.url.substr(wish.size()));
        if (http.url == "/tomorrow") return LetADayPass();
        if (http.url == "/multiplayer/ping") return {200};
        if (http.url.starts_with("/chat/"))
        {
            const auto account = world.FindByToken(BearerOf(http));
            return chat->Answer(http.url, account ? &world.PlayerOf(*account) : nullptr, http.body);
        }
        if (http.url == "/msg") return AnswerGame(http);
        const auto answer = SampleAddress::Find(http.url);
        return answer ? answer(world, http) : HttpResponse{404};
    }

    static HttpResponse Fail(const RequestT& request, FailureReason reason, bool compressed = false)
    {
        ResponseT failure;
        failure.RequestId = request.RequestId;
        failure.MessageType = MessageTypeOf<FailedResponseT>().id;
        failure.MessageData = PackMessage(FailedResponseT{.Reason = reason});
        return Reply(failure, compressed);
    }

    HttpResponse AnswerGame(const HttpRequest& http)
    {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(http.body.data());
        const auto request = ParseMessage<RequestT>({bytes, http.body.size()});
        if (!request || request->MessageType < 0) return {400};
        if (world.trouble == "down") return {503};
        if (world.trouble == "timeout" || world.trouble == "500")
            return {std::exchange(world.trouble, "") == "500" ? 500 : HttpServer::noAnswer};
        const auto account = world.FindByToken(request->AccessToken);
        if (!account) return Fail(*request, FailureReason::ErrorNotLoggedIn);

        if (request->MessageType == MessageTypeOf<LoginRequestT>().id)
        {
            expired.clear();
            if (world.trouble == "update") MakeOld(*request);
        }
        if (!expired.empty()) return Fail(*request, FailureReason::SessionExpired, expired == "compressed");
        auto& [lastRequest, lastReply] = answered[account->number];
        if (request->RequestId > 1 && http.body == lastRequest) return lastReply;
        if (request->MessageType == MessageTypeOf<DebugForceSessionTimeoutRequestT>().id) expired = "expired";
        SamplePlayer& player = world.PlayerOf(*account);
        for (const RequestT& news : player.TakeNews())
        {
            world.Write(*account, player.present, PackMessage(news));
            player.Answer(news);
        }
        if (request->MessageType != MessageTypeOf<PingRequestT>().id)
            world.Write(*account, player.present, {bytes, http.body.size()});
        const ResponseT reply = player.Answer(*request);
        chat->Meet(player);
        if (world.trouble == "transaction")
        {
            world.trouble.clear();
            player.SellSomebody();
        }
        lastRequest = http.body;
        lastReply = Reply(reply);
        if (world.trouble == "lost")
        {
            world.trouble = "down";
            return {503};
        }
        return lastReply;
    }

    void MakeOld(RequestT& request)
    {
        world.trouble.clear();
        const auto login = ParseMessage<LoginRequestT>(request.MessageData);
        if (!login) return;
        login->GameDataVersion = "of yesterday";
        request.MessageData = PackMessage(*login);
    }

    HttpResponse LetADayPass()
    {
        for (const auto& account : world.accounts)
        {
            SamplePlayer& player = world.PlayerOf(*account);
            const AccountDetailsT& clock = player.account;
            RequestT request;
            request.MessageType = MessageTypeOf<DebugSetTimeOffsetRequestT>().id;
            request.MessageData = PackMessage(DebugSetTimeOffsetRequestT{
                .Days = clock.TimeOffsetDays + 1, .Hours = clock.TimeOffsetHours, .Minutes = clock.TimeOffsetMinutes});
            world.Write(*account, player.present, PackMessage(request));
            player.Answer(request);
        }
        expired = "expired";
        return {200, {}, "Good morning!\n"};
    }

    // In the match that somebody is in, or finds next.
    bool MakeTroubleInMatches(const std::string& kind)
    {
        bool isKnown = false;
        for (const auto& account : world.accounts)
        {
            SamplePlayer& player = world.PlayerOf(*account);
            isKnown |= player.Matches().MakeTrouble(player.account.Id, kind);
        }
        return isKnown;
    }

    HttpResponse MakeTrouble(const std::string& kind)
    {
        static const std::set<std::string> once{"timeout", "500",      "down", "lost",   "region",
                                                "closed",  "conflict", "code", "update", "transaction"};
        if (kind == "maintenance")
        {
            const DateTime begin = DateTime::UtcNow() + TimeSpan::FromMinutes(1);
            for (const auto& account : world.accounts)
                world.PlayerOf(*account).maintenance = {.PlannedMaintenance = true,
                                                        .BeginTime = begin.UnixSeconds(),
                                                        .EndTime = (begin + TimeSpan::FromMinutes(2)).UnixSeconds()};
        }
        else if (kind == "expired" || kind == "compressed")
            expired = kind;
        else if (once.contains(kind))
            world.trouble = kind;
        else if (kind == "over")
            world.trouble.clear();
        else if (kind == "ban")
            for (const auto& account : world.accounts)
                chat->Ban(world.PlayerOf(*account).account.Id, "You have annoyed the sheep.", 60);
        else if (!MakeTroubleInMatches(kind))
            return {404};
        return {200, {}, "As you wish: " + kind + "\n"};
    }
};

SampleGameServer::SampleGameServer(std::filesystem::path playerFolder, std::filesystem::path gameData, int number)
    : _state(std::make_unique<State>(std::move(playerFolder), std::move(gameData), number))
{
}

SampleGameServer::~SampleGameServer() = default;

void SampleGameServer::OpenLinksWith(std::function<void(const std::string&)> open)
{
    _state->world.SetLinkOpener(std::move(open));
}

std::string SampleGameServer::Url() const
{
    return _state->http.Url("/");
}
