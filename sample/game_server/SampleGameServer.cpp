#include "sample/game_server/SampleGameServer.h"
#include "KeltoNetworking/Gzip.h"
#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/session_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Md5.h"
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

static std::span<const std::uint8_t> BytesOf(const std::string& text)
{
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

struct SampleGameServer::State
{
    SampleWorld world;
    std::string expired; // how replies say that the session has ended, until somebody logs in
    std::shared_ptr<ChatRooms> chat = ChatRooms::Get();
    HttpServer http;

    State(std::filesystem::path players, std::filesystem::path data, int number, std::uint16_t port)
        : world(std::move(players), std::move(data), number),
          http([this](const HttpRequest& request) { return Serve(request); }, [this] { world.Sync(); }, port)
    {
    }

    // Answers a request in one transaction: it happens as a whole or not at all.
    HttpResponse Serve(const HttpRequest& http)
    {
        std::optional<HttpResponse> response;
        try
        {
            if (!world.Begin()) return {503, {}, world.Problem()};
            response = Answer(http);
        }
        catch (...)
        {
            Logger::Exception(std::current_exception(), "A request failed", Owner::Default, {{"url", http.url}});
        }
        if (world.End(response.has_value()) || (response && world.onlyAsks)) return *response;
        const auto request = http.url == "/msg" ? ReadRequest(http) : nullptr;
        if (!request) return {500};
        return Fail(*request, response ? FailureReason::FailedToSave : FailureReason::ErrorProcessingRequest);
    }

    static std::shared_ptr<RequestT> ReadRequest(const HttpRequest& http)
    {
        const auto request = ParseMessage<RequestT>(BytesOf(http.body));
        return request && request->MessageType >= 0 ? request : nullptr;
    }

    HttpResponse Answer(const HttpRequest& http)
    {
        world.url = this->http.Url("/");
        if (constexpr std::string_view wish = "/trouble/"; http.url.starts_with(wish))
            return MakeTrouble(http.url.substr(wish.size()));
        if (http.url == "/tomorrow") return LetADayPass();
        if (http.url == "/multiplayer/ping") return {200};
        if (http.url.starts_with("/chat/"))
        {
            const auto account = world.FindByToken(BearerOf(http));
            world.onlyAsks = !http.url.starts_with("/chat/settings/");
            return chat->Answer(http.url, account ? &world.PlayerOf(*account) : nullptr, http.body,
                                account ? account->language : data::Language::English);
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
        const auto request = ReadRequest(http);
        if (!request) return {400};
        if (world.trouble == "down") return {503};
        if (world.trouble == "timeout" || world.trouble == "500")
            return {std::exchange(world.trouble, "") == "500" ? 500 : HttpServer::noAnswer};
        const auto account = world.FindByToken(request->AccessToken);
        if (!account) return Fail(*request, FailureReason::ErrorNotLoggedIn);

        if (request->MessageType == MessageTypeOf<LoginRequestT>().id)
        {
            expired.clear();
            world.BeginSession(request->AccessToken);
            if (world.trouble == "update") MakeOld(*request);
        }
        if (world.HasEnded(request->AccessToken)) return Fail(*request, FailureReason::SessionMismatch);
        if (!expired.empty()) return Fail(*request, FailureReason::SessionExpired, expired == "compressed");
        // A client that retries because the answer was lost sends the same key, even in another session.
        std::string key = HeaderOf(http, "Idempotency-Key");
        if (!key.empty())
            key = Md5(key + " " + std::to_string(request->MessageType) + " " +
                      std::string(request->MessageData.begin(), request->MessageData.end()));
        if (const auto answer = key.empty() ? std::nullopt : world.FindAnswer(*account, key))
        {
            const auto reply = ParseMessage<ResponseT>(BytesOf(*answer));
            if (!reply) return Fail(*request, FailureReason::ErrorProcessingRequest); // damaged, but already paid for
            reply->RequestId = request->RequestId;
            return Reply(*reply);
        }
        if (request->MessageType == MessageTypeOf<DebugForceSessionTimeoutRequestT>().id) expired = "expired";
        SamplePlayer& player = world.PlayerOf(*account);
        if (world.trouble == "transaction")
        {
            world.trouble.clear();
            player.SellSomebody();
        }
        world.onlyAsks = player.OnlyAsks(*request);
        const bool tellsNews = player.HasUpdates();
        HttpResponse reply = Reply(player.Answer(*request));
        chat->Meet(player);
        if (!key.empty()) world.KeepAnswer(*account, key, reply.body, tellsNews);
        if (world.trouble != "lost") return reply;
        world.trouble = "down";
        return {503};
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
        for (const auto& [number, account] : world.accounts) world.PlayerOf(account).account.TimeOffsetDays++;
        expired = "expired";
        return {200, {}, "Good morning!\n"};
    }

    // Simulates a fault in the players' current matches, or in the next one.
    bool MakeTroubleInMatches(const std::string& kind)
    {
        bool isKnown = false;
        for (const auto& [number, account] : world.accounts)
        {
            SamplePlayer& player = world.PlayerOf(account);
            isKnown |= player.Matches().MakeTrouble(player.account.Id, kind);
        }
        return isKnown;
    }

    void PlanMaintenance(const gamemsg::CheckPlannedMaintenanceResponseT& plan)
    {
        for (const auto& [number, account] : world.accounts) world.PlayerOf(account).maintenance = plan;
    }

    HttpResponse MakeTrouble(const std::string& kind)
    {
        static const std::set<std::string> once{"timeout", "500",      "down", "lost",   "region",
                                                "closed",  "conflict", "code", "update", "transaction"};
        if (kind == "maintenance")
        {
            const DateTime begin = DateTime::UtcNow() + TimeSpan::FromMinutes(1);
            PlanMaintenance({.PlannedMaintenance = true,
                             .BeginTime = begin.UnixSeconds(),
                             .EndTime = (begin + TimeSpan::FromMinutes(2)).UnixSeconds()});
        }
        else if (kind == "expired" || kind == "compressed")
            expired = kind;
        else if (once.contains(kind))
            world.trouble = kind;
        else if (kind == "over")
        {
            world.trouble.clear();
            PlanMaintenance({});
        }
        else if (kind == "ban")
            for (const auto& [number, account] : world.accounts)
                chat->Ban(world.PlayerOf(account).account.Id, "You have annoyed the sheep.", 60);
        else if (!MakeTroubleInMatches(kind))
            return {404};
        return {200, {}, "As you wish: " + kind + "\n"};
    }
};

SampleGameServer::SampleGameServer(std::filesystem::path playerFolder, std::filesystem::path gameData, int number,
                                   std::uint16_t port)
    : _state(std::make_unique<State>(std::move(playerFolder), std::move(gameData), number, port))
{
}

SampleGameServer::~SampleGameServer() = default;

void SampleGameServer::OpenLinksWith(std::function<bool(const std::string&)> open)
{
    _state->world.SetLinkOpener(std::move(open));
}

std::string SampleGameServer::Url() const
{
    return _state->http.Url("/");
}
