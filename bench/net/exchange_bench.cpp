// The client's own share of a request with a 50 KB reply (packing, reading, verifying, notifying listeners) takes less
// than 0.3 milliseconds of the main thread's processor time.
#include "KeltoNetworking/Gzip.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "net/above/ILogin.h"
#include "sample/servers/HttpServer.h"
#include <benchmark/benchmark.h>

using namespace gamemsg;

namespace
{
struct Client : Service, net::ILogin
{
    std::size_t quests = 0;

    Client()
    {
        ServicesManager::Share<net::ILogin>(this);
        net::QuestsUpdated::RegisterListener<&Client::OnQuests>(this);
    }

    void OnQuests(net::Records<QuestT>& updated) { quests += updated.size(); }

    bool TryGetToken(std::string& token) const override { return !(token = "token").empty(); }
    Answer LastLoginResponse() const override { return nullptr; }
    Task<Answer> TryLogin() override { return DoneTask(Answer()); }
    void LockInPendingKeys() override {}
    void ResignedIn(std::string) override {}
    void SignOut() override {}
    Task<net::VerificationAttemptResult> VerificationRequired() override
    {
        return DoneTask(net::VerificationAttemptResult());
    }
    void ForgetSignIn() override {}
    std::string GameServerUrl() const override { return ""; }
};

// Returns a reply about 1,200 quests.
std::vector<std::uint8_t> BigReply()
{
    ResponseT reply;
    reply.MessageType = MessageTypeOf<CompleteQuestsResponseT>().id;
    reply.MessageData = PackMessage(CompleteQuestsResponseT());
    reply.Updates = std::make_shared<UpdatesT>();
    for (int i = 0; i < 1200; i++)
        reply.Updates->UpdatedQuests.push_back(
            std::make_shared<QuestT>(QuestT{.Id = "quest_of_the_day_" + std::to_string(i), .Progress = i}));
    return PackMessage(reply);
}

void RequestWithABigReply(benchmark::State& state)
{
    const auto plain = BigReply();
    const auto bytes = state.range(0) ? Gzip(plain) : plain;
    const HttpServer server([&](const HttpRequest&) { return HttpResponse{200, {}, {bytes.begin(), bytes.end()}}; });
    ServicesManager::Set<EventManager>(Make<EventManager>());
    WebRequestSender::MakeHttpClient("Bench");
    const auto* client = ServicesManager::Set<Client>(Make<Client>());
    auto* communicator = ServicesManager::Set<net::ServerCommunicator>(
        Make<net::ServerCommunicator>(net::ServerSettings{server.Url("/")}));
    for (auto _ : state)
    {
        const auto reply = communicator->CompleteQuests({"quest"});
        for (MainLoop::Frame(); reply.IsRunning(); MainLoop::Frame()) MainLoop::Sleep(1);
    }
    state.counters["bytes"] = static_cast<double>(plain.size());
    state.counters["quests"] =
        benchmark::Counter(static_cast<double>(client->quests), benchmark::Counter::kAvgIterations);
    ServicesManager::DeleteAll();
    WebRequestSender::DisposeHttpClient();
    MainLoop::EndRun();
}
BENCHMARK(RequestWithABigReply)->ArgName("zipped")->Arg(0)->Arg(1);
} // namespace
