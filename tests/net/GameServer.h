#pragma once
// A game server whose replies a test makes by hand, and a player who uses it.
//
//     TEST_F(Communication, ...)
//     {
//         server.Answer("RevealNft", With(RevealNftResponseT{.Success = true})); // the next one; others are empty
//         EXPECT_TRUE(RunFlow(Communicator()->RevealNft("7"))->Success);
//         EXPECT_EQ(server.Asked(), "RevealNft ");
//     }
#include "KeltoNetworking/Gzip.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "KeltoNetworking/game/session_generated.h"
#include "ZorvikCore/DateTime.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "net/above/ICollectibles.h"
#include "net/above/ILogin.h"
#include "net/above/IOverlays.h"
#include "net/above/IPlayerSystems.h"
#include "net/above/IPreferences.h"
#include "sample/servers/HttpServer.h"
#include "tests/support/Support.h"
#include <map>

using namespace gamemsg;
using namespace net;

inline HttpResponse InEnvelope(int type, std::vector<std::uint8_t> message, std::shared_ptr<UpdatesT> updates = nullptr)
{
    ResponseT envelope;
    envelope.MessageType = type;
    envelope.MessageData = std::move(message);
    envelope.Updates = std::move(updates);
    const auto bytes = PackMessage(envelope);
    return {200, {}, {bytes.begin(), bytes.end()}};
}

template <class T>
HttpResponse With(const T& message, std::shared_ptr<UpdatesT> updates = nullptr)
{
    return InEnvelope(MessageTypeOf<T>().id, PackMessage(message), std::move(updates));
}

inline HttpResponse Failed(FailureReason reason)
{
    return With(FailedResponseT{.Reason = reason});
}

inline HttpResponse Zipped(HttpResponse response)
{
    const auto bytes = Gzip({reinterpret_cast<const std::uint8_t*>(response.body.data()), response.body.size()});
    response.body.assign(bytes.begin(), bytes.end());
    return response;
}

class GameServer
{
  public:
    // `request` is the name of the message without "Request".
    void Answer(const std::string& request, HttpResponse response)
    {
        std::lock_guard guard(_lock);
        _answers[request].push_back(std::move(response));
    }

    // Nothing is answered before `released`.
    void HoldBackUntil(std::future<void> released)
    {
        std::lock_guard guard(_lock);
        _released = released.share();
    }

    // Returns the names of all requests since the last call.
    std::string Asked()
    {
        std::lock_guard guard(_lock);
        std::string names;
        for (; _told < _requests.size(); _told++) names += NameOf(*_requests[_told]) + " ";
        return names;
    }

    RequestT Last()
    {
        std::lock_guard guard(_lock);
        return *_requests.back();
    }

    std::string Url() const { return _http.Url("/"); }

  private:
    static std::string NameOf(const RequestT& request)
    {
        const std::string name(Messages().GetMessageName(request.MessageType));
        return name.substr(0, name.rfind("Request"));
    }

    HttpResponse Serve(const HttpRequest& http)
    {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(http.body.data());
        const auto request = ParseMessage<RequestT>({bytes, http.body.size()});
        if (!request || http.url != "/msg") return {400};

        std::unique_lock guard(_lock);
        _requests.push_back(request);
        if (const auto released = _released; released.valid())
        {
            guard.unlock();
            released.wait();
            guard.lock();
        }
        const std::string name = NameOf(*request);
        if (auto& answers = _answers[name]; !answers.empty())
        {
            const HttpResponse answer = answers.front();
            answers.pop_front();
            return answer;
        }
        if (name == "Login") return With(LoginResponseT{.Success = true, .SessionId = "s", .GameDataMatches = true});
        if (name == "Ping") return With(PingResponseT{.TimeStamp = std::to_string(DateTime::UtcNow().FileTime())});
        return InEnvelope(Messages().GetMessageType(name + "Response"), PackMessage(PingRequestT()));
    }

    std::mutex _lock;
    std::map<std::string, std::deque<HttpResponse>> _answers;
    std::vector<std::shared_ptr<RequestT>> _requests;
    std::size_t _told = 0;
    std::shared_future<void> _released;
    HttpServer _http{[this](const HttpRequest& request) { return Serve(request); }};
};

// Stands in for the upper layers of the client, and records what the player sees.
struct Player : Service, ILogin, IPreferences, IOverlays, IPlayerSystems, ICollectibles
{
    Player()
    {
        ServicesManager::Share<ILogin>(this);
        ServicesManager::Share<IPreferences>(this);
        ServicesManager::Share<IOverlays>(this);
        ServicesManager::Share<IPlayerSystems>(this);
        ServicesManager::Share<ICollectibles>(this);
    }

    // The platform's answers, in this order; the last one is repeated.
    std::deque<PlatformLogin> platform{{.succeeded = true, .token = "token"}};
    std::string token, pendingToken, url;
    std::shared_ptr<PlatformLogin> lastLogin;
    std::deque<VerificationAttemptResult> codes;
    int logins = 0;

    bool TryGetToken(std::string& out) const override { return !(out = token).empty(); }
    Answer LastLoginResponse() const override { return lastLogin; }
    Task<Answer> TryLogin() override
    {
        logins++;
        lastLogin = std::make_shared<PlatformLogin>(platform.front());
        pendingToken = lastLogin->token;
        if (platform.size() > 1) platform.pop_front();
        return DoneTask(Answer(lastLogin));
    }
    void LockInPendingKeys() override { token = pendingToken; }
    void ResignedIn(std::string newToken) override { token = newToken; }
    void SignOut() override { story += "signed out, "; }
    Task<VerificationAttemptResult> VerificationRequired() override
    {
        const auto result = codes.front();
        codes.pop_front();
        return DoneTask(result);
    }
    void ForgetSignIn() override { story += "forgotten, "; }
    std::string GameServerUrl() const override { return url; }

    std::map<std::string, int> preferences;
    int GetInt(const std::string& key) const override { return preferences.contains(key) ? preferences.at(key) : 0; }
    void SetInt(const std::string& key, int value) override { preferences[key] = value; }
    void Delete(const std::string& key) override { preferences.erase(key); }

    std::string story; // what the player sees, one after the other
    std::optional<ErrorDialog> dialog;
    int timesBlocked = 0;
    Task<> ShowSessionResumeOverlay() override
    {
        timesBlocked++;
        return NextFrame();
    }
    void HideSessionResumeOverlay() override { timesBlocked--; }
    bool ignoresSessionResume = false;
    void SetIgnoreSessionResume(bool ignore) override { ignoresSessionResume = ignore; }
    void ShowErrorDialog(const ErrorDialog& error) override
    {
        dialog = error;
        story += error.title + ", ";
    }
    void Reconnect() { std::exchange(dialog, {})->reconnect(); } // the dialog closes first
    void ShowUpdateRequired(const std::string&, const std::string& body, bool) override { story += body + ", "; }
    Task<bool> Confirm(const std::string& title, const std::string&) override
    {
        story += title + ", ";
        return DoneTask(true);
    }

    bool hasStarted = true;
    bool HasFinished() const override { return hasStarted; }
    void CancelAll() override { story += "services gone, "; }
    Task<> StartAgain() override
    {
        story += "services back, ";
        return DoneTask();
    }

    Task<> fetching = DoneTask();
    std::function<Task<>()> fetch = [] { return DoneTask(); };
    Task<> AwaitNfts() const override { return fetching; }
    Task<> AwaitUpdateNftDetails(std::vector<Text>) override { return fetch(); }
};

// Steps frames until something holds, and lets time pass. The clock stands still while a request is under way: on a
// slow machine, it would advance by minutes.
template <class F>
bool RunThroughTimeUntil(ManualClock& clock, F holds)
{
    return RunUntil([&] {
        if (holds()) return true;
        if (WebRequestSender::IsIdle()) clock.Advance(0.5);
        return false;
    });
}

class Communication : public testing::Test
{
  protected:
    GameServer server;
    Player* player = ServicesManager::Set<Player>(Make<Player>());

    Communication()
    {
        WebRequestSender::MakeHttpClient("Test-Client");
        player->url = server.Url();
        ServicesManager::Set<ServerCommunicator>(Make<ServerCommunicator>());
    }

    ~Communication() override { WebRequestSender::DisposeHttpClient(); }

    static ServerCommunicator* Communicator() { return ServicesManager::Get<ServerCommunicator>(); }

    void LogIn()
    {
        RunFlow(Communicator()->Initialize(true));
        ASSERT_EQ(Communicator()->GetState(), ServerCommunicationState::Initialized);
        Communicator()->SetCanRetryNetworkErrors();
        EXPECT_EQ(server.Asked(), "Login Ping ");
    }
};
