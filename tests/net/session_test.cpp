#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "KeltoNetworking/game/profile_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "KeltoRules/BattleLog.h"
#include "tests/net/GameServer.h"

namespace
{
// A service that loads its state again with each session.
struct Wallet : Object
{
    std::string story;

    Wallet()
    {
        SessionExpired::RegisterListener<&Wallet::OnExpired>(this);
        StartingNewSession::RegisterListener<&Wallet::OnNewSession>(this);
        SessionResumed::RegisterListener<&Wallet::OnResumed>(this);
        NetworkMessageDelayedStatusChanged::RegisterListener<&Wallet::OnDelayed>(this);
    }

    void OnExpired() { story += "expired "; }
    void OnNewSession(ServerCommunicator& server) { Load(server.GetCurrencies()).Forget(); }
    void OnResumed() { story += "resumed "; }
    void OnDelayed(bool isDelayed) { story += isDelayed ? "delayed " : "recovered "; }

    Task<> Load(gamemsg::Reply<GetCurrenciesResponseT> reply)
    {
        co_await reply;
        story += "loaded ";
    }

    std::string Tell() { return std::exchange(story, ""); }
};

// If the game's clock is ahead of the server's, what is due stays due until the next session sets the clock right.
struct Impatient : Object
{
    int answers = 0;

    Task<> AskOn()
    {
        for (;; answers++) co_await ServicesManager::Get<ServerCommunicator>()->CheckCampaignResets();
    }
};
} // namespace

TEST_F(Communication, LosesNothingWhenTheSessionExpires)
{
    LogIn();
    Wallet wallet;
    const Ref<ServerCommunicator> old = Communicator();
    server.Answer("EndBattle", Zipped(Failed(FailureReason::SessionExpired)));
    sim::BattleLog battle;
    battle.playerLogs.resize(1);

    const auto mail = Communicator()->GetAllMailMessages();
    const auto rewards = Communicator()->EndBattle("battle", "", battle);
    const auto quest = Communicator()->CompleteQuest("quest");
    EXPECT_TRUE(RunUntil([&] { return player->timesBlocked > 0; }));
    const auto level = Communicator()->LevelUpAccount(); // asked while there is no session
    RunFlow(level);
    EXPECT_TRUE(mail.IsDone() && rewards.IsDone() && quest.IsDone());
    EXPECT_EQ(server.Asked(), "GetMail EndBattle Login Ping GetCurrencies EndBattle CompleteQuest LevelUpAccount ");
    EXPECT_EQ(server.Last().RequestId, 6) << "each session counts its own";

    EXPECT_TRUE(RunUntil([&] { return !old; }));
    EXPECT_EQ(wallet.Tell(), "expired loaded resumed ");
    EXPECT_EQ(player->timesBlocked, 0);
    EXPECT_EQ(player->story, "");
    RunFlow(Communicator()->LevelUpAccount());

    // During the start only a restart helps.
    player->hasStarted = false;
    server.Answer("GetMail", Failed(FailureReason::ErrorNotLoggedIn));
    RunUntil([task = Communicator()->GetAllMailMessages()] { return !task.IsRunning(); });
    EXPECT_EQ(player->story, "network_error_title, ");
}

TEST_F(Communication, BringsThePlayerBackDespiteConstantRequests)
{
    LogIn();
    const Ref<ServerCommunicator> old = Communicator();
    server.Answer("CheckCampaignResets", Failed(FailureReason::SessionExpired));
    Impatient impatient;
    const auto asks = impatient.AskOn();
    EXPECT_TRUE(RunUntil([&] { return !old; }));
    EXPECT_EQ(player->timesBlocked, 0);
    const int answers = impatient.answers;
    EXPECT_TRUE(RunUntil([&] { return impatient.answers > answers + 1; })) << "requests made meanwhile are answered";
    impatient.Die();
}

TEST_F(Communication, LosesNoVictoryWhenTheServerHasForgottenTheToken)
{
    LogIn();
    player->platform = {{.errorCode = "unreachable"}, {.succeeded = true, .token = "another"}};
    for (const char* request : {"EndBattle", "Login", "Login"})
        server.Answer(request, Failed(FailureReason::ErrorNotLoggedIn));
    sim::BattleLog battle;
    battle.playerLogs.resize(1);
    const auto rewards = Communicator()->EndBattle("battle", "", battle);
    EXPECT_TRUE(RunUntil([&] { return player->dialog.has_value(); }));
    ASSERT_TRUE(player->dialog->reconnect) << "the platform may answer later";
    player->Reconnect();
    RunFlow(rewards);
    EXPECT_EQ(server.Last().AccessToken, "another");

    // No token is accepted.
    for (const char* request : {"GetMail", "Login", "Login"})
        server.Answer(request, Failed(FailureReason::ErrorNotLoggedIn));
    player->story.clear();
    Communicator()->GetAllMailMessages().Forget();
    EXPECT_TRUE(RunUntil([&] { return !player->story.empty(); }));
    EXPECT_EQ(player->story, "network_error_title, ");
}

TEST_F(Communication, LetsThePlayerTryAgainWhenNoSessionCanBeHad)
{
    LogIn();
    Wallet wallet;
    server.Answer("GetMail", Failed(FailureReason::SessionExpired));
    server.Answer("Login", With(LoginResponseT{.Success = false}));
    const auto mail = Communicator()->GetAllMailMessages();
    const auto level = Communicator()->LevelUpAccount();
    const auto quest = Communicator()->CompleteQuest("quest");
    EXPECT_TRUE(RunUntil([&] { return player->dialog.has_value(); }));
    EXPECT_EQ(player->timesBlocked, 0) << "nothing covers the dialog";
    EXPECT_EQ(TestLog::Lines("Session Resume Failed")[0].Field("state"), "ErrorLoginFailure");

    // The next session is lost while the service loads, another has ended by then, and one is lost while the requests
    // are repeated.
    ManualClock clock;
    const auto untilDialog = [&] { return RunThroughTimeUntil(clock, [&] { return player->dialog.has_value(); }); };
    for (int i = 0; i < 4; i++) server.Answer("GetCurrencies", {503, {}, ""});
    player->Reconnect();
    EXPECT_TRUE(untilDialog());
    server.Answer("GetCurrencies", Failed(FailureReason::SessionExpired));
    player->Reconnect();
    EXPECT_TRUE(untilDialog());
    for (int i = 0; i < 4; i++) server.Answer("LevelUpAccount", {503, {}, ""});
    player->Reconnect();
    EXPECT_TRUE(untilDialog());
    EXPECT_TRUE(mail.IsDone());
    server.Asked();
    player->Reconnect();
    RunFlow(quest);
    EXPECT_TRUE(level.IsDone());
    EXPECT_EQ(server.Asked(), "Login Ping GetCurrencies LevelUpAccount CompleteQuest ");
    EXPECT_TRUE(RunUntil([&] { return wallet.story.ends_with("resumed "); }));
    EXPECT_EQ(wallet.Tell(), "expired "                 // the login is refused
                             "expired delayed expired " // loading takes too long
                             "recovered expired expired "
                             "expired loaded delayed expired "
                             "recovered expired loaded resumed ");
    EXPECT_EQ(player->timesBlocked, 0);
}

TEST_F(Communication, DoesNotBringThePlayerBackWithoutTheHeroes)
{
    LogIn();
    ManualClock clock;
    const Completion<> fetched;
    player->fetching = fetched.Get();
    server.Answer("GetMail", Failed(FailureReason::SessionExpired));
    const auto mail = Communicator()->GetAllMailMessages();
    EXPECT_TRUE(RunThroughTimeUntil(clock, [&] { return player->dialog.has_value(); }));
    EXPECT_EQ(player->timesBlocked, 0);
    player->fetching = DoneTask();
    player->Reconnect();
    RunFlow(mail);
}

TEST_F(Communication, MakesOneSessionWhenTheAccountChangesMeanwhile)
{
    LogIn();
    Wallet wallet;
    const Completion<> fetched;
    player->fetching = fetched.Get(); // keeps the first resume from ending
    server.Answer("GetMail", Failed(FailureReason::SessionExpired));
    const auto mail = Communicator()->GetAllMailMessages();
    EXPECT_TRUE(RunUntil([&] { return wallet.story == "expired loaded "; }));

    player->fetching = DoneTask();
    const auto pause = ServerCommunicator::PreForceNewSession();
    EXPECT_EQ(Communicator()->LevelUpAccount().State(), FlowState::Cancelled);
    RunFlow(ServerCommunicator::ForceNewSession());
    EXPECT_TRUE(mail.IsDone());
    EXPECT_EQ(wallet.Tell(), "expired loaded expired loaded resumed ");
    EXPECT_EQ(server.Asked(), "GetMail Login Ping GetCurrencies Login Ping GetCurrencies GetMail ");
    EXPECT_EQ(player->story, "services gone, services back, ");
    EXPECT_EQ(player->timesBlocked, 0);
    RunFlow(Communicator()->LevelUpAccount());
}

TEST_F(Communication, AsksForNothingThatTheFormerAccountWanted)
{
    LogIn();
    for (const HttpResponse& answer :
         {Failed(FailureReason::SessionExpired), Failed(FailureReason::SessionMismatch), With(GetMailResponseT())})
    {
        std::promise<void> released;
        server.HoldBackUntil(released.get_future());
        server.Answer("GetMail", answer);
        const auto mail = Communicator()->GetAllMailMessages();
        const auto level = Communicator()->LevelUpAccount();
        std::string asked;
        EXPECT_TRUE(RunUntil([&] { return !(asked += server.Asked()).empty(); }));

        Communicator()->ForgetRequests();
        player->token += "'"; // another account's
        const auto session = ServerCommunicator::ForceNewSession();
        released.set_value();
        RunFlow(session);
        RunFlow(Communicator()->GetCurrencies());
        EXPECT_EQ(asked + server.Asked(), "GetMail Login Ping GetCurrencies ");
        EXPECT_FALSE(mail.IsDone() || level.IsDone());
    }
}

TEST_F(Communication, GivesThePlayerAnotherNameAndSession)
{
    LogIn();
    server.Answer("SetAccountName", With(SetAccountNameResponseT{.Success = true, .AccessToken = "renamed"}));
    EXPECT_TRUE(RunFlow(Communicator()->SetAccountNameAsync("Ada"))->Success);
    EXPECT_EQ(server.Asked(), "SetAccountName Login Ping ");
    EXPECT_EQ(server.Last().AccessToken, "renamed");

    // Changing the avatar only takes another token for the same session.
    player->platform = {{.succeeded = true, .token = "with picture"}};
    const auto avatar = Communicator()->SetAccountAvatar("hero");
    RunFlow(Communicator()->LevelUpAccount());
    EXPECT_EQ(server.Asked(), "SetAccountAvatar SessionUpdated LevelUpAccount ");
    EXPECT_EQ(server.Last().AccessToken, "with picture");
}

TEST_F(Communication, GoesOnWhenThePlayerStaysTheSame)
{
    LogIn();
    auto pause = ServerCommunicator::PreForceNewSession();
    EXPECT_TRUE(player->ignoresSessionResume);
    EXPECT_EQ(Communicator()->LevelUpAccount().State(), FlowState::Cancelled);
    pause = nullptr;
    EXPECT_FALSE(player->ignoresSessionResume);
    RunFlow(Communicator()->LevelUpAccount());
}

TEST_F(Communication, KeepsTheOrderWhenAnotherSessionBeginsMeanwhile)
{
    LogIn();
    ManualClock clock;
    server.Answer("GetMail", {503, {}, ""});
    const auto mail = Communicator()->GetAllMailMessages();
    const auto level = Communicator()->LevelUpAccount();
    EXPECT_TRUE(RunUntil([&] { return !TestLog::Lines("server request failed").empty(); }));

    // Mail will be asked for again in half a second.
    ServerCommunicator::ForceNewSession().Forget();
    std::string asked;
    EXPECT_TRUE(RunUntil([&] { return (asked += server.Asked()).ends_with("Ping ") && WebRequestSender::IsIdle(); }));
    for (int i = 0; i < 10; i++) MainLoop::Frame();
    EXPECT_TRUE(RunThroughTimeUntil(clock, [&] { return !level.IsRunning(); }));
    EXPECT_TRUE(mail.IsDone());
    EXPECT_EQ(asked + server.Asked(), "GetMail Login Ping GetMail LevelUpAccount ");
}

TEST_F(Communication, FinishesAnExchangeAfterAnotherTookOver)
{
    LogIn();
    for (const bool succeeds : {true, false})
    {
        std::promise<void> released;
        server.HoldBackUntil(released.get_future());
        if (!succeeds) server.Answer("GetMail", {503, {}, ""});
        const auto mail = Communicator()->GetAllMailMessages();
        std::string asked;
        EXPECT_TRUE(RunUntil([&] { return !(asked += server.Asked()).empty(); }));
        ServicesManager::Delete<ServerCommunicator>();
        ServicesManager::Set<ServerCommunicator>(Make<ServerCommunicator>(ServerSettings{server.Url()}));
        released.set_value();
        RunFlow(mail);
        EXPECT_EQ(asked + server.Asked(), succeeds ? "GetMail " : "GetMail GetMail ");
    }
}

TEST_F(Communication, LogsInWithASecondFactor)
{
    player->platform = {{.errorCode = "verificationRequired"}, {.succeeded = true, .token = "verified"}};
    player->codes = {VerificationAttemptResult::Failure, VerificationAttemptResult::Success};
    LogIn();
    EXPECT_EQ(server.Last().AccessToken, "verified");
    EXPECT_EQ(player->logins, 2);
}

TEST_F(Communication, ForgetsTheStoredSignInOnlyWhenItIsRefused)
{
    struct Case
    {
        PlatformLogin answer;
        std::string story;
        ServerCommunicationState state;
    };
    using enum ServerCommunicationState;
    const std::vector<Case> cases{{{.errorCode = "unreachable"}, "", ErrorPlayerLaunchFailure},
                                  {{.errorCode = "accountConflict"}, "", ErrorPlayerLaunchAccountConflict},
                                  {{.errorCode = "x", .isRefused = true},
                                   "title_login_unrecoverable_error, forgotten, ",
                                   ErrorPlayerLaunchFailure}};
    for (const Case& one : cases)
    {
        player->platform = {one.answer};
        player->lastLogin = nullptr;
        player->story.clear();
        const auto communicator = Make<ServerCommunicator>();
        RunFlow(communicator->Initialize(true));
        EXPECT_EQ(player->story, one.story);
        EXPECT_EQ(communicator->GetState(), one.state);
    }
    EXPECT_EQ(server.Asked(), "");
}

TEST_F(Communication, ReportsAMissingLogin)
{
    ServicesManager::Delete<ILogin>();
    RunFlow(Communicator()->Initialize(true));
    const auto told = TestLog::Lines("A requested Service does not exist");
    ASSERT_EQ(told.size(), 1);
    EXPECT_EQ(told[0].Field("Service"), "ILogin");
}

TEST_F(Communication, AsksThePlatformAgainWhenThePlayerTriesAgain)
{
    player->platform = {{.errorCode = "unreachable"}, {.succeeded = true, .token = "token"}};
    RunFlow(Communicator()->Initialize(true));
    EXPECT_EQ(Communicator()->GetState(), ServerCommunicationState::ErrorPlayerLaunchFailure);
    LogIn();
    EXPECT_EQ(player->logins, 2);
}
