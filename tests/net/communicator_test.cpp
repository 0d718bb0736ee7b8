#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "KeltoNetworking/game/players_generated.h"
#include "KeltoNetworking/game/profile_generated.h"
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/TimeService.h"
#include "net/PlayerStateEvents.h"
#include "net/above/IMaintenance.h"
#include "tests/net/GameServer.h"

namespace
{
// Records what happens, in order.
struct Diary : Object
{
    std::string text;

    Diary()
    {
        NetworkSendRequest::RegisterListener<&Diary::OnSend>(this);
        NetworkMessageDelayedStatusChanged::RegisterListener<&Diary::OnDelayed>(this);
        AccountDetailsUpdated::RegisterListener<&Diary::OnAccount>(this);
        CurrenciesUpdated::RegisterListener<&Diary::OnCurrencies>(this);
        TeamsUpdated::RegisterListener<&Diary::OnTeams>(this);
        TeamsRemoved::RegisterListener<&Diary::OnTeamsRemoved>(this);
        InventoryLevelUpdated::RegisterListener<&Diary::OnInventory>(this);
        Told<&UpdatesT::NftUpdates>::RegisterListener<&Diary::OnTokens>(this); // this event has no name of its own
        NewNftTransaction::RegisterListener<&Diary::OnNft>(this);
    }

    void OnSend(const RequestT& request) { text += "#" + std::to_string(request.RequestId) + " "; }
    void OnDelayed(bool isDelayed) { text += isDelayed ? "delayed " : "recovered "; }
    void OnAccount(const std::shared_ptr<AccountDetailsT>& account) { text += account->Id.Str() + " "; }
    void OnCurrencies(net::Records<CurrencyPairT>& currencies)
    {
        text += std::to_string(currencies.size()) + "currencies ";
    }
    void OnTeams(net::Records<TeamT>&) { text += "teams "; }
    void OnTeamsRemoved(std::vector<Text>&) { text += "removed "; }
    void OnInventory(int level) { text += "inventory" + std::to_string(level) + " "; }
    void OnTokens(std::vector<Text>& ids) { text += ids[0].Str() + " "; }
    void OnNft() { text += "nft "; }

    template <class T>
    Task<> Note(gamemsg::Reply<T> reply)
    {
        const auto left = std::shared_ptr<void>(nullptr, [this](void*) { text += "left "; });
        co_await reply;
        text += "replied ";
    }

    std::string Tell() { return std::exchange(text, ""); }
};

struct Maintenance : Service, IMaintenance
{
    bool isActive = true, isShown = false;

    Maintenance() { ServicesManager::Share<IMaintenance>(this); }
    bool IsMaintenanceActive() const override { return isActive; }
    void ShowMaintenanceActive(bool) override { isShown = true; }
};

struct SlowNetwork : Object
{
    ManualClock& clock;

    explicit SlowNetwork(ManualClock& clock) : clock(clock)
    {
        NetworkSendRequest::RegisterListener<&SlowNetwork::OnSend>(this);
    }
    void OnSend(const RequestT&) { clock.Advance(30); }
};

struct Calendar : Object
{
    std::optional<TimeSpan> skew; // as last reported

    Calendar() { TimeOffsetChangedEvent::RegisterListener<&Calendar::OnTime>(this); }
    void OnTime(const TimeOffset& offset) { skew = offset.skew; }
};
} // namespace

TEST_F(Communication, SendsOneRequestAfterTheOther)
{
    LogIn();
    Diary diary;
    const Task<> first = diary.Note(Communicator()->GetAllMailMessages());
    const Task<> second = diary.Note(Communicator()->LevelUpAccount());
    RunFlow(second);
    EXPECT_EQ(diary.Tell(), "#3 replied left #4 replied left ");
    EXPECT_EQ(server.Asked(), "GetMail LevelUpAccount ");
    EXPECT_EQ(server.Last().AccessToken, "token");
    EXPECT_EQ(server.Last().MessageVersion, "e4a9c1f7b20d8e6a53c7f09b1d4e8a62");

    // This request bypasses the queue.
    const auto board = Communicator()->GetLeaderboardData("board");
    EXPECT_EQ(RunFlow(board)->Result, LeaderboardRequestResult::Success);
    EXPECT_EQ(server.Last().RequestId, -1);
    EXPECT_EQ(diary.Tell(), "");
}

TEST_F(Communication, OtherThreadsPostTheirRequests)
{
    LogIn();
    EXPECT_THROW(RunFlow(RunOnPool([] { Communicator()->LevelUpAccount().Forget(); })), std::logic_error);
    const Task<> work = RunOnPool([] { MainLoop::Post([] { Communicator()->UpdateHeroData("hero").Forget(); }); });
    EXPECT_TRUE(RunUntil([this] { return server.Last().RequestId == -1; }));
    EXPECT_EQ(server.Asked(), "UpdateHeroData ");
}

TEST_F(Communication, AnnouncesChangesBeforeTheCallerGoesOn)
{
    LogIn();
    Diary diary;
    auto updates = std::make_shared<UpdatesT>();
    updates->UpdatedAccount = std::make_shared<AccountDetailsT>();
    updates->UpdatedAccount->Id = "me";
    updates->UpdatedCurrencies.resize(2, std::make_shared<CurrencyPairT>());
    updates->UpdatedTeams.push_back(std::make_shared<TeamT>());
    updates->RemovedTeams = {"old"};
    updates->NftUpdates = {"token"};

    // First the changed collectibles are fetched; if that fails, the rest is announced nevertheless.
    Completion<> fetched;
    bool isFetching = false;
    player->fetch = [&] {
        isFetching = true;
        return fetched.Get();
    };
    ClaimMailResponseT rewards;
    rewards.Rewards.resize(2, std::make_shared<RewardT>());
    rewards.Rewards[0]->RewardType = RewardType::NftTransaction;
    server.Answer("ClaimMail", Zipped(With(rewards, updates)));
    const Task<> claim = diary.Note(Communicator()->ClaimMailMessages({"letter"}));
    EXPECT_TRUE(RunUntil([&] { return isFetching; }));
    EXPECT_EQ(diary.Tell(), "#3 ");
    fetched.Fail(std::make_exception_ptr(std::runtime_error("no tokens today")));
    RunFlow(claim);
    EXPECT_EQ(diary.Tell(), "me 2currencies teams removed inventory0 token nft replied left ");
    EXPECT_EQ(TestLog::Lines("Failed to fetch changed collectibles").size(), 1u);

    // If the account changes meanwhile, nothing is announced.
    Completion<> fetchedLate;
    isFetching = false;
    player->fetch = [&] {
        isFetching = true;
        return fetchedLate.Get();
    };
    server.Answer("ClaimMail", With(rewards, updates));
    const Task<> late = diary.Note(Communicator()->ClaimMailMessages({"letter"}));
    EXPECT_TRUE(RunUntil([&] { return isFetching; }));
    Communicator()->ForgetRequests();
    fetchedLate.Set();
    EXPECT_TRUE(RunUntil([&] { return !late.IsRunning(); }));
    EXPECT_EQ(diary.Tell(), "#4 left ");
}

TEST_F(Communication, RetriesFailedRequests)
{
    LogIn();
    ManualClock clock;
    Diary diary;
    const auto run = [&](const Task<>& task) {
        EXPECT_TRUE(RunThroughTimeUntil(clock, [&] { return !task.IsRunning(); }));
        return diary.Tell();
    };
    const auto fail = [&](int times) {
        while (times-- > 0) server.Answer("GetMail", {500, {}, "oops"});
    };

    fail(3);
    EXPECT_EQ(run(diary.Note(Communicator()->GetAllMailMessages())), "#3 #3 #3 #3 replied left ");
    EXPECT_EQ(TestLog::Lines("server request recovered")[0].Field("retry"), "3");
    EXPECT_EQ(TestLog::Lines("server request failed")[0].Field("responseCode"), "500");

    // While a battle runs the communicator never gives up.
    run(diary.Note(Communicator()->StartBattle("level", false, {})));
    fail(6);
    EXPECT_EQ(run(diary.Note(Communicator()->GetAllMailMessages())),
              "#5 #5 #5 #5 delayed #5 #5 #5 recovered replied left ");

    // Afterwards it gives up. The player may reconnect, and the request waits for that.
    sim::BattleLog log;
    log.playerLogs.resize(1);
    log.playerLogs[0].playerId = "me";
    EXPECT_EQ(RunFlow(Communicator()->EndBattle("battle", "somebody", log))->Result,
              EndBattleResult::ErrorUnknownBattle);
    fail(4);
    const Task<> mail = diary.Note(Communicator()->GetAllMailMessages());
    EXPECT_TRUE(RunThroughTimeUntil(clock, [&] { return player->dialog.has_value(); }));
    EXPECT_EQ(player->story, "network_timeout_title, ");
    EXPECT_EQ(diary.Tell(), "#6 #6 #6 #6 delayed ");
    EXPECT_EQ(ServerCommunicator::GetLastSessionNetworkingIssueStatus(), NetworkIssueStatus::Disconnected);
    player->Reconnect();
    EXPECT_EQ(run(mail), "recovered #1 #2 #3 replied left ");
    EXPECT_EQ(player->timesBlocked, 0);
}

TEST_F(Communication, ComesBackByItselfAfterMaintenance)
{
    LogIn();
    ManualClock clock;
    auto* maintenance = ServicesManager::Set<Maintenance>(Make<Maintenance>());
    for (const bool isEndKnown : {true, false})
    {
        maintenance->isActive = true;
        maintenance->isShown = false;
        for (int i = 0; i < 4; i++) server.Answer("GetMail", {503, {}, ""});
        const auto mail = Communicator()->GetAllMailMessages();
        EXPECT_TRUE(RunThroughTimeUntil(clock, [&] { return maintenance->isShown; }));
        maintenance->isActive = !isEndKnown;
        EXPECT_TRUE(RunThroughTimeUntil(clock, [&] { return !mail.IsRunning(); })) << isEndKnown;
        EXPECT_FALSE(player->dialog);
    }
}

TEST_F(Communication, EndsWhereOnlyARestartHelps)
{
    struct Case
    {
        HttpResponse answer;
        std::string story;
    };
    const std::vector<Case> cases{{Failed(FailureReason::PermissionDenied), "network_error_title, "},
                                  {Zipped(Failed(FailureReason::ClientVersionMismatch)), "upgrade_client_desc, "},
                                  {Failed(FailureReason::GameDataMismatch), "upgrade_client_data_desc, "},
                                  {Failed(FailureReason::SessionMismatch), "session_mismatch_title, "},
                                  {With(PingResponseT()), "network_error_title, "},
                                  {{200, {}, "no envelope"}, "network_error_title, "},
                                  {{200, {}, ""}, "network_error_title, "}};
    for (const Case& one : cases)
    {
        SCOPED_TRACE(one.story);
        ServicesManager::Delete<ServerCommunicator>();
        ServicesManager::Set<ServerCommunicator>(Make<ServerCommunicator>());
        LogIn();
        player->story.clear();
        Diary diary;
        server.Answer("GetMail", one.answer);
        const Task<> mail = diary.Note(Communicator()->GetAllMailMessages());
        const Task<> next = diary.Note(Communicator()->LevelUpAccount());
        EXPECT_TRUE(RunUntil([&] { return !mail.IsRunning(); }));
        EXPECT_EQ(player->story, one.story);
        EXPECT_EQ(diary.Tell(), "#3 left left ") << "who waits lets go";
        EXPECT_EQ(Communicator()->LevelUpAccount().State(), FlowState::Cancelled);
        EXPECT_EQ(Communicator()->SetAccountNameAsync("Ada").State(), FlowState::Cancelled);
        EXPECT_EQ(server.Asked(), "GetMail ");
    }
}

TEST_F(Communication, SendsNothingUnencryptedToOtherMachines)
{
    player->url = "http://game.example.com/";
    RunUntil([&, task = Communicator()->Initialize(true)] { return !task.IsRunning(); });
    EXPECT_EQ(player->story, "network_unable_to_connect_title, ");
    EXPECT_EQ(Communicator()->GetState(), ServerCommunicationState::Initializing);
}

TEST_F(Communication, ReportsTheAverageResponseTime)
{
    ManualClock clock;
    LogIn();
    EXPECT_EQ(Communicator()->CalcAverageResponseDelayMSLogString(), "0");
    const SlowNetwork slow(clock);
    RunFlow(Communicator()->GetAllMailMessages());
    EXPECT_EQ(Communicator()->CalcAverageResponseDelayMSLogString(), "10,000"); // the average of three
}

TEST_F(Communication, FollowsTheServersClock)
{
    ManualClock clock;
    ServicesManager::Set<TimeService>(Make<TimeService>())->GetTimeOffset = {
        player, [&] { return TimeOffset{.skew = Communicator()->GetTimeSkew()}; }};
    const DateTime before = TimeService::UTCNow();
    server.Answer("Ping",
                  With(PingResponseT{.TimeStamp = std::to_string((before - TimeSpan::FromHours(1)).FileTime())}));
    LogIn();
    EXPECT_EQ(Communicator()->GetTimeSkew(), TimeSpan::FromHours(1));
    EXPECT_EQ(TimeService::UTCNow(), before - TimeSpan::FromHours(1));

    // An invalid time stamp changes nothing.
    server.Answer("Ping", With(PingResponseT{.TimeStamp = "soon"}));
    RunFlow(Communicator()->SendPing());
    EXPECT_EQ(Communicator()->GetTimeSkew(), TimeSpan::FromHours(1));

    // Nor does the time for which the connection was lost.
    server.Answer("Ping", {503, {}, ""});
    server.Answer("Ping", With(PingResponseT{.TimeStamp = std::to_string(
                                                 (DateTime::UtcNow() - TimeSpan::FromMinutes(59.5)).FileTime())}));
    const auto late = Communicator()->SendPing();
    EXPECT_TRUE(RunUntil([&] { return !TestLog::Lines("server request failed").empty(); }));
    clock.Advance(30);
    RunFlow(late);
    EXPECT_EQ(Communicator()->GetTimeSkew(), TimeSpan::FromHours(1));

    // After a minute without a request, the communicator pings by itself.
    RunFlow(Communicator()->SendPing());
    server.Asked();
    clock.Advance(59);
    for (int i = 0; i < 10; i++) MainLoop::Frame();
    EXPECT_EQ(server.Asked(), "");
    clock.Advance(2);
    EXPECT_TRUE(RunUntil([&] { return !TestLog::Lines("Logging Ping Latency Once").empty(); }));
    EXPECT_EQ(server.Asked(), "Ping ");

    // Each session compares the clocks again.
    Calendar calendar;
    server.Answer("GetMail", Failed(FailureReason::SessionExpired));
    server.Answer("Ping", With(PingResponseT{.TimeStamp = std::to_string(DateTime::UtcNow().FileTime())}));
    RunFlow(Communicator()->GetAllMailMessages());
    EXPECT_TRUE(RunUntil([&] { return Communicator()->GetTimeSkew() == TimeSpan(); }));
    EXPECT_EQ(calendar.skew, TimeSpan());

    // An answer that is read only when the player returns to the game says nothing about the clock.
    std::promise<void> isBack;
    server.HoldBackUntil(isBack.get_future());
    server.Asked();
    const auto awaited = Communicator()->SendPing();
    while (server.Asked().empty()) MainLoop::Frame();
    clock.Advance(3600);
    isBack.set_value();
    RunFlow(awaited);
    EXPECT_EQ(Communicator()->GetTimeSkew(), TimeSpan());

    // While the phone sleeps, only its calendar clock runs.
    std::promise<void> isAwake;
    server.HoldBackUntil(isAwake.get_future());
    server.Asked();
    const auto slept = Communicator()->SendPing();
    while (server.Asked().empty()) MainLoop::Frame();
    clock.SetUtcTicks((DateTime::UtcNow() + TimeSpan::FromHours(8)).Ticks());
    isAwake.set_value();
    RunFlow(slept);
    EXPECT_EQ(Communicator()->GetTimeSkew(), TimeSpan());
}
