// The lobby, the match server, and the connections to both: without a screen.
#include "KeltoNetworking/game/lobby_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "KeltoNetworking/game/players_generated.h"
#include "KeltoNetworking/match/messages_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/battle/BattleRecorder.h"
#include "SimUpdateDataTypes/Frames.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/match/LobbyConnection.h"
#include "battle/match/MatchmakingLobbyService.h"
#include "battle/match/RemoteSimConnection.h"
#include "net/ServerCommunicator.h"
#include "sample/match_server/Lobbies.h"
#include "services/account/AccountService.h"
#include "services/heroes/HeroService.h"
#include "services/quests/QuestService.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleGameTest.h"
#include <thread>

using namespace battle;
using namespace gamemsg;

namespace
{
// A player in a match, who sees only frames.
struct Fighter : Object
{
    Owned<RemoteSimConnection> connection;
    std::shared_ptr<ActiveMatchInfo> match = std::make_shared<ActiveMatchInfo>();
    std::shared_ptr<const matchmsg::LoginResponseT> login;
    bool allLoaded = false, hasEnded = false, isTerminated = false;
    std::optional<matchmsg::MatchCancelledReason> cancelled;
    std::uint32_t latest = 0, gaps = 0, sent = 0;
    std::map<std::uint32_t, bool> answers;
    frames::SimUpdateFramesT batch;
    frames::SimUpdateFrameT frame;

    explicit Fighter(battle::MatchInfo info, const std::string& id)
    {
        match->MatchInfo = std::move(info);
        match->LocalPlayer.PlayerId = id;
        Connect();
    }

    void Connect()
    {
        login = nullptr;
        isTerminated = false;
        connection = Make<RemoteSimConnection>(match, match->LocalPlayer.PlayerId);
        RemoteSimConnectionCallbacks callbacks;
        callbacks.onLoginResult = [this](auto reply) { login = reply; };
        callbacks.onAllPlayersLoaded = [this] { allLoaded = true; };
        callbacks.onMatchCancelled = [this](auto reason) { cancelled = reason; };
        callbacks.onConnectionTerminated = [this] { isTerminated = true; };
        callbacks.onSimUpdateReceived = [this](auto bytes) { Receive(bytes); };
        connection->Run(std::move(callbacks));
    }

    void Receive(std::span<const std::uint8_t> bytes)
    {
        ASSERT_TRUE(frames::ReadFrame(bytes, batch));
        for (const auto& update : batch.Updates)
        {
            ASSERT_TRUE(frames::ReadFrame(update.SerializedData, frame));
            if (frame.FrameNumber != latest + 1) gaps++;
            latest = frame.FrameNumber;
            for (const auto& answer : frame.GenericRpcResponseItems) answers[answer.RequestId] = answer.Success;
        }
    }

    std::uint32_t Handle(std::size_t player) const { return login->Players[player]->PlayerSimHandle; }

    template <class F>
    void Command(std::uint32_t inTheNameOf, F fill)
    {
        frames::SimInputFrameT input;
        input.FrameNumber = ++sent;
        input.PlayerInputInfoItem.PlayerHandle = sim::PlayerHandle(inTheNameOf);
        fill(input);
        frames::FrameWriter writer;
        connection->SendInput(writer.Write(input), sent);
    }
};

class Matchmaking : public SampleGame
{
  protected:
    std::shared_ptr<MatchServer> server = MatchServer::Get();
    const std::string me = The<AccountService>().GetId();
    MatchmakingLobbyService& lobby = The<MatchmakingLobbyService>();
    battle::MatchInfo found;
    int ended = 0, confirmed = 0, refused = 0;
    bool endedByError = false;
    std::optional<sim::BattleEndData> end;

    // Records the events.
    struct Ears : Object
    {
        Matchmaking& test;
        explicit Ears(Matchmaking& of) : test(of)
        {
            MatchmakingLobbyEnded::RegisterListener<&Ears::OnEnded>(this);
            SentMatchmakingConfirmation::RegisterListener<&Ears::OnConfirmed>(this);
            MatchConfirmationFailed::RegisterListener<&Ears::OnRefused>(this);
            ClientBattleEndEvent::RegisterListener<&Ears::OnBattleEnd>(this);
        }
        void OnEnded(bool, const battle::MatchInfo& match, bool byError)
        {
            test.ended++;
            if (match) test.found = match;
            test.endedByError |= byError;
        }
        void OnConfirmed() { test.confirmed++; }
        void OnRefused() { test.refused++; }
        void OnBattleEnd(const sim::BattleEndData& data) { test.end = data; }
    };
    Owned<Ears> ears = Make<Ears>(*this);

    // The servers' threads need real time to follow the clock.
    void Step(double seconds)
    {
        Frame(static_cast<float>(seconds));
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }

    void Pass(double seconds)
    {
        for (double time = 0; time < seconds; time += 0.05) Step(0.05);
    }

    // Waits until the condition holds. After `seconds`, the clock goes more slowly, in case the machine is busy.
    template <class F>
    bool Until(F holds, double seconds, double step = 0.05)
    {
        for (double time = 0; time < seconds && !holds(); time += step) Step(step);
        return holds() || RunUntil([&] {
                   Step(0.005);
                   return holds();
               });
    }

    // The same for what happens at once. The clock advances slowly: otherwise, a busy server would seem to be gone.
    template <class F>
    bool Until(F holds)
    {
        return Until(holds, 30, 0.005);
    }

    std::shared_ptr<FindMatchResponseT> FindMatch(MatchType type, const std::string& code = "")
    {
        const auto team = The<HeroService>().GetDefaultTeam();
        return Finish(
            The<net::ServerCommunicator>().FindMatch(type, "leaderboard_arena", team->Id, "pvp_arena_1", code, 1));
    }

    static MatchSearch Stranger(const std::string& id, int mmr = 1000, const std::string& code = "")
    {
        MatchSearch search{.playerId = id, .level = "pvp_arena_1", .rules = "pvp_arena", .code = code, .mmr = mmr};
        int number = 100;
        for (const char* hero : {"hero_tide_guard", "hero_thorn_archer"})
        {
            search.heroes.push_back(sim::HeroUtility::CreateFake(hero, 10, 0, 1, 1));
            search.heroes.back().HeroUniqueId = HeroUniqueId(std::to_string(++number));
        }
        return search;
    }

    // Another player in a lobby.
    struct Seeker : Object
    {
        Owned<LobbyConnection> connection;
        battle::MatchInfo found;
        bool isTerminated = false;

        Seeker(MatchServer& server, const MatchSearch& search)
        {
            connection =
                Make<LobbyConnection>(std::make_shared<const LobbyInfoT>(server.Search(search)), search.playerId);
            LobbyConnectionCallbacks callbacks;
            callbacks.onSessionCreated = [this](const GetLobbySessionResponseT& session) { found = session.MatchInfo; };
            callbacks.onConnectionTerminated = [this] { isTerminated = true; };
            connection->Run(std::move(callbacks));
        }
    };

    int Balance(const char* currency) const { return The<WalletService>().GetCurrency(currency); }

    // Two players who have found each other, and load their match.
    Owned<Fighter> ann, bo;
    void FindEachOther()
    {
        lobby.ConnectToNewLobby(FindMatch(MatchType::PvP_1v1)->Lobby);
        MatchSearch bos = Stranger("bo");
        bos.tier = 0; // the player's own tier, so that they match at once
        const auto other = Make<Seeker>(*server, bos);
        ASSERT_TRUE(Until([&] { return found && other->found; }));
        lobby.LeaveLobby();
        ann = Make<Fighter>(found, me);
        bo = Make<Fighter>(other->found, "bo");
        ASSERT_TRUE(Until([&] { return ann->login && bo->login; }));
        ASSERT_TRUE(ann->login->Success && bo->login->Success);
    }

    void BeginMatchOfTwo()
    {
        ASSERT_NO_FATAL_FAILURE(FindEachOther());
        ann->connection->SendLoadedMessage();
        Pass(1);
        EXPECT_FALSE(ann->allLoaded) << "the other still loads";
        bo->connection->SendLoadedMessage();
        ASSERT_TRUE(Until([&] { return ann->allLoaded && bo->allLoaded; }));
        ann->connection->SendInLevelMessage();
        bo->connection->SendInLevelMessage();
        ASSERT_TRUE(Until([&] { return ann->latest > 10 && bo->latest > 10; }));
    }

    ~Matchmaking() override
    {
        ann = nullptr;
        bo = nullptr;
        lobby.LeaveLobby();
        Pass(0.2);
    }
};
} // namespace

TEST_F(Matchmaking, ALonePlayerMeetsTheComputerAndIsRewardedOnce)
{
    auto& game = The<net::ServerCommunicator>();
    Finish(game.StartQuests({"quest_monthly_arena"}));
    const int tickets = Balance("pvp_energy"), coins = Balance("arena_coin");
    const auto search = FindMatch(MatchType::PvP_1v1)->Lobby;
    const double begin = Clock::Seconds();
    lobby.ConnectToNewLobby(search);
    ASSERT_TRUE(Until([&] { return found != nullptr; }, 120)) << TestLog::Complaints();
    EXPECT_GT(Clock::Seconds() - begin, 14) << "somebody might still have come";
    EXPECT_EQ(confirmed, 1);
    ASSERT_EQ(found->Players.size(), 2u);
    EXPECT_EQ(found->Players[0]->PlayerId, me) << "people come first";
    EXPECT_TRUE(found->Players[1]->IsAi);
    lobby.LeaveLobby();

    ann = Make<Fighter>(found, me);
    ASSERT_TRUE(Until([&] { return ann->login != nullptr; }));
    ann->connection->SendLoadedMessage();
    ASSERT_TRUE(Until([&] { return ann->allLoaded; }));
    ann->connection->SendInLevelMessage();
    ASSERT_TRUE(Until([&] { return end.has_value(); }, 900, 0.1)) << "after " << ann->latest << " frames";
    EXPECT_EQ(ann->gaps, 0u);
    EXPECT_EQ(end->battleLog.battleId, found->SessionId.Str());
    EXPECT_EQ(end->battleLog.playerLogs.size(), 2u);

    // The next answer brings the rewards, whatever the request was, and gets lost.
    MakeTrouble("lost");
    const auto reply = game.CheckForPlannedMaintenance();
    Frame(0);
    ASSERT_FALSE(WebRequestSender::IsIdle());
    RunUntil(&WebRequestSender::IsIdle);
    MakeTrouble("over");
    Finish(reply);
    const auto rewards = Finish(game.GetMatchRewards(found->MatchId));
    EXPECT_EQ(rewards->Result, GetMatchRewardsResult::Success);
    EXPECT_FALSE(rewards->Rewards.empty());
    Finish(game.GetMatchRewards(found->MatchId));
    EXPECT_EQ(Balance("pvp_energy"), tickets - 1);
    EXPECT_EQ(Balance("arena_coin"), coins + rewards->Rewards.front()->Amount) << "once";
    EXPECT_EQ(The<QuestService>().GetQuestInstance("quest_monthly_arena")->Progress, 1);
}

TEST_F(Matchmaking, FriendsMeetByACodeAndStrangersByTheirRating)
{
    const auto friendly = Make<Seeker>(*server, Stranger("friend", 5000, "Thé "));
    const auto master = Make<Seeker>(*server, Stranger("master", 1190));
    lobby.ConnectToNewLobby(FindMatch(MatchType::PvP_1v1)->Lobby);
    Pass(4);
    EXPECT_FALSE(found) << "the other player is too good";
    ASSERT_TRUE(Until([&] { return found != nullptr; }, 10, 0.01))
        << TestLog::Complaints(); // before the computer comes
    EXPECT_EQ(found->Players[0]->PlayerId, "master");
    lobby.LeaveLobby();
    Until([&] { return ended == 2; });
    EXPECT_EQ(ended, 2) << "one with the match, and one when the lobby was left";

    found = nullptr;
    lobby.ConnectToNewLobby(FindMatch(MatchType::PvP_1v1, "the")->Lobby); // as many keyboards write it
    ASSERT_TRUE(Until([&] { return found && friendly->found; }, 10));
    EXPECT_NE(found->MatchSecret, friendly->found->MatchSecret);
}

TEST_F(Matchmaking, APlayerWhoLeavesALobbyMayEnterTheNextAtOnce)
{
    for (int i = 0; i < 3; i++)
    {
        lobby.ConnectToNewLobby(FindMatch(MatchType::PvP_1v1)->Lobby);
        Pass(0.1 * i);
        lobby.LeaveLobby();
    }
    const auto next = FindMatch(MatchType::PvP_1v1)->Lobby;
    const int before = ended;
    lobby.ConnectToNewLobby(next);
    EXPECT_TRUE(Until([&] { return found != nullptr; }, 90));
    EXPECT_EQ(ended, before + 1);
    EXPECT_FALSE(endedByError);
}

TEST_F(Matchmaking, AnOpponentWhoDoesNotConfirmIsReplaced)
{
    server->MakeTrouble(me, "unconfirmed");
    lobby.ConnectToNewLobby(FindMatch(MatchType::PvP_1vb)->Lobby);
    ASSERT_TRUE(Until([&] { return found != nullptr; }, 90));
    EXPECT_EQ(refused, 1);
    EXPECT_EQ(confirmed, 2);
}

// Lobbies without a server: the test advances the time.
struct QuietLobbies
{
    std::vector<LobbyState> states; // of the first client
    Lobbies lobbies{The<GameDataService>(),
                    [this](int client, std::span<const std::uint8_t> bytes) {
                        const auto envelope = ParseMessage<LobbyMessageT>(bytes);
                        if (client == 1 && envelope->MessageId == MessageTypeOf<LobbyUpdateMessageT>().id)
                            states.push_back(ParseMessage<LobbyUpdateMessageT>(envelope->MessageData)->State);
                    },
                    [](const auto&, const std::string&) { return std::vector<MatchInfoT>(); }};

    template <class M>
    bool Hear(int client, const M& content, double now)
    {
        LobbyMessageT message;
        message.MessageId = MessageTypeOf<M>().id;
        message.MessageData = PackMessage(content);
        return lobbies.Hear(client, message, now);
    }

    void Join(int client, const MatchSearch& search, double now)
    {
        const LobbyInfoT lobby = lobbies.Add(search, {}, now);
        JoinLobbyRequestT join;
        join.PlayerId = search.playerId;
        join.LobbyId = lobby.LobbyId;
        join.LobbySecret = lobby.LobbySecret;
        ASSERT_TRUE(Hear(client, join, now));
    }
};

TEST_F(Matchmaking, APlayerWhoseOpponentLeavesGoesOnSearching)
{
    QuietLobbies quiet;
    quiet.Join(1, Stranger("1"), 1);
    quiet.Join(2, Stranger("2"), 1);
    quiet.lobbies.Advance(1);
    ASSERT_EQ(quiet.states.back(), LobbyState::AwaitingConfirmation);
    quiet.lobbies.Leave(2);
    quiet.lobbies.Advance(1.02);
    EXPECT_EQ(quiet.states.back(), LobbyState::Searching);
}

TEST_F(Matchmaking, ASilentPlayerIsAskedAfterComingBack)
{
    QuietLobbies quiet;
    quiet.Join(1, Stranger("1"), 1);
    quiet.lobbies.Advance(17); // by now, the computer would be the opponent
    EXPECT_EQ(quiet.states.back(), LobbyState::Searching);
    quiet.Hear(1, LobbyHeartbeatResponseT(), 18);
    quiet.lobbies.Advance(18.5);
    EXPECT_EQ(quiet.states.back(), LobbyState::AwaitingConfirmation);

    // The phone rings again. A player who is there and doesn't confirm is removed.
    quiet.lobbies.Advance(25);
    EXPECT_EQ(quiet.states.back(), LobbyState::Searching);
    quiet.Hear(1, LobbyHeartbeatResponseT(), 30);
    quiet.lobbies.Advance(30);
    quiet.Hear(1, LobbyHeartbeatResponseT(), 32);
    quiet.lobbies.Advance(37);
    EXPECT_EQ(quiet.states.back(), LobbyState::Cancelled);

    // After too long a silence the search is cancelled: a player who comes back doesn't search in vain.
    quiet.Join(1, Stranger("1"), 40);
    quiet.lobbies.Advance(70);
    EXPECT_EQ(quiet.states.back(), LobbyState::Cancelled);
    EXPECT_TRUE(quiet.lobbies.IsEmpty());
}

TEST_F(Matchmaking, ASearchOnAnotherDeviceEndsTheFirst)
{
    QuietLobbies quiet;
    quiet.Join(1, Stranger("1"), 1);
    quiet.Join(2, Stranger("1"), 2);
    EXPECT_EQ(quiet.states.back(), LobbyState::Cancelled);
}

TEST_F(Matchmaking, ASearchEndsWhenTheGameStartsOnAnotherDevice)
{
    lobby.ConnectToNewLobby(FindMatch(MatchType::PvP_1v1)->Lobby);
    Pass(1);
    Finish(The<net::ServerCommunicator>().GetCurrentMatch()); // as each start does
    EXPECT_TRUE(Until([&] { return ended == 1; }));
    EXPECT_FALSE(found);
}

TEST_F(Matchmaking, ALevelThatAllowsNoMatchEndsTheSearchAndNothingElse)
{
    MatchSearch one = Stranger("one", 1000, "here"), other = Stranger("other", 1000, "here");
    one.level = other.level = "nowhere";
    const auto first = Make<Seeker>(*server, one), second = Make<Seeker>(*server, other);
    EXPECT_TRUE(Until([&] { return first->isTerminated && second->isTerminated; }));
    EXPECT_FALSE(first->found);
}

TEST_F(Matchmaking, ALobbyThatCantBeReachedIsAnError)
{
    LobbyInfoT nowhere;
    nowhere.LobbyAddress = "ws://127.0.0.1:1";
    lobby.ConnectToNewLobby(std::make_shared<const LobbyInfoT>(nowhere));
    EXPECT_TRUE(Until([&] { return ended == 2; }));
    EXPECT_TRUE(endedByError);
    EXPECT_FALSE(lobby.InLobby());

    endedByError = false;
    nowhere.LobbyAddress = "ws://example.com"; // anybody on the way could read the secret
    lobby.ConnectToNewLobby(std::make_shared<const LobbyInfoT>(nowhere));
    EXPECT_TRUE(Until([&] { return endedByError; }, 0.5));
}

TEST_F(Matchmaking, NobodyCanPlayForTheOpponentAndFloodingLoses)
{
    BeginMatchOfTwo();
    const auto buyGuard = [](std::uint32_t request) {
        return [request](frames::SimInputFrameT& input) {
            auto& buy = input.PurchaseHeroInputItems.Add();
            buy.RequestId = request;
            buy.HeroUniqueId = HeroUniqueId("101"); // Bo's
            buy.TilePosX = 10;
            buy.TilePoxY = 4;
            buy.Facing = frames::FbFacing::NORTH;
        };
    };
    const std::uint32_t hisHandle = ann->Handle(ann->login->Players[0]->PlayerId == me ? 1 : 0);
    ann->Command(hisHandle, buyGuard(7));
    ASSERT_TRUE(Until([&] { return ann->answers.contains(7); }));
    EXPECT_FALSE(ann->answers[7]);

    // Ann doesn't get the same frames again, however often she asks.
    for (int i = 0; i < 50; i++) ann->connection->RequestDroppedFrames(0);
    Pass(0.5);
    EXPECT_EQ(ann->gaps, 0u);

    // Then she sends too much at once.
    ann->Command(hisHandle, [](frames::SimInputFrameT& input) {
        for (int i = 0; i < 20000; i++) input.TileTargetQueryInputItems.Add().RequestId = 1;
    });
    ASSERT_TRUE(Until([&] { return ann->isTerminated; }));
    ann->Connect();
    ASSERT_TRUE(Until([&] { return ann->login != nullptr; }));
    EXPECT_FALSE(ann->login->Success);
    ASSERT_TRUE(Until([&] { return end.has_value(); }));
    EXPECT_EQ(bo->gaps, 0u);
    EXPECT_EQ(end->battleLog.endReason, sim::BattleEndReason::Disconnected);
    for (const sim::PlayerLog& log : end->battleLog.playerLogs)
        EXPECT_EQ(log.won, log.playerHandle.GetId() == hisHandle);

    // The opponent is on the player's leaderboard.
    const auto board = Finish(The<net::ServerCommunicator>().GetLeaderboardData("leaderboard_arena"));
    EXPECT_TRUE(std::ranges::any_of(board->AllScores,
                                    [](const auto& line) { return line->AccountId == "bo" && line->Score == 12; }));
}

TEST_F(Matchmaking, APlayerWhoWasCutOffGetsAllMissedFramesAndTheEnd)
{
    BeginMatchOfTwo();
    const auto had = ann->latest;
    ann->connection = nullptr;
    Pass(3);
    ann->Connect();
    ASSERT_TRUE(Until([&] { return ann->login != nullptr; }));
    ann->connection->RequestDroppedFrames(had);
    ASSERT_TRUE(Until([&] { return ann->latest + 2 > bo->latest; }));
    EXPECT_EQ(ann->gaps, 0u);

    server->MakeTrouble(me, "cut");
    Pass(5);
    EXPECT_FALSE(end) << "less than seven seconds";

    // Bo leaves; Ann isn't there when the match ends.
    bo->connection = nullptr;
    Pass(4);
    ann->connection = nullptr;
    Pass(4);
    EXPECT_FALSE(end);
    ann->Connect();
    ASSERT_TRUE(Until([&] { return ann->login != nullptr; }));
    ann->connection->RequestDroppedFrames(ann->latest);
    ASSERT_TRUE(Until([&] { return end.has_value(); }, 60)) << "whoever stays away keeps nobody waiting for ever";
    EXPECT_EQ(ann->gaps, 0u);
}

// A client that leaves for good asks for the rewards at once.
TEST_F(Matchmaking, LeavingForGoodKeepsNobodyWaiting)
{
    BeginMatchOfTwo();
    const auto reply = Finish(The<net::ServerCommunicator>().GetMatchRewards(found->MatchId));
    EXPECT_EQ(reply->Result, GetMatchRewardsResult::MatchNotFinished);
    const auto before = bo->latest;
    ASSERT_TRUE(Until([&] { return end.has_value(); }));
    EXPECT_LT(bo->latest, before + 60);
    EXPECT_EQ(end->battleLog.endReason, sim::BattleEndReason::Disconnected);
    const auto won = std::ranges::find(end->battleLog.playerLogs, true, &sim::PlayerLog::won);
    ASSERT_NE(won, end->battleLog.playerLogs.end());
    EXPECT_EQ(won->playerHandle.GetId(), ann->Handle(ann->login->Players[0]->PlayerId == me ? 1 : 0));

    // The player knows how it ended: no letter reports it.
    const auto letters = [this] {
        return Finish(The<net::ServerCommunicator>().GetAllMailMessages())->Messages.size();
    };
    const std::size_t had = letters();
    Pass(12);
    EXPECT_EQ(letters(), had);
}

TEST_F(Matchmaking, APlayerWhoRestartsTheGameHasTimeToRejoin)
{
    const auto canGoBack = [this] {
        return Finish(The<net::ServerCommunicator>().GetCurrentMatch())->Result == GetCurrentMatchResult::Success;
    };
    BeginMatchOfTwo();
    ann->connection = nullptr;
    Pass(15);
    ASSERT_TRUE(canGoBack());
    Pass(50); // the game loads on a slow line, and the player thinks about it
    ASSERT_TRUE(canGoBack());
    ann->Connect();
    ASSERT_TRUE(Until([&] { return ann->login != nullptr; }));
    EXPECT_TRUE(ann->login->Success);

    // Asking whether the match goes on doesn't keep the opponent waiting.
    ann->connection = nullptr;
    for (int i = 0; i < 7 && canGoBack(); i++) Pass(10);
    EXPECT_FALSE(canGoBack());
    EXPECT_TRUE(end);
}

TEST_F(Matchmaking, AMatchGoesOnOnTheDeviceWhereThePlayerWentBackToIt)
{
    BeginMatchOfTwo();
    ASSERT_TRUE(server->Rejoin(me));
    const auto onTablet = Make<Fighter>(std::make_shared<MatchInfoT>(*server->CurrentMatch(me)), me);
    ASSERT_TRUE(Until([&] { return onTablet->login != nullptr; }));
    EXPECT_TRUE(onTablet->login->Success);
    ann->Connect();
    ASSERT_TRUE(Until([&] { return ann->login != nullptr; }));
    EXPECT_FALSE(ann->login->Success);
}

TEST_F(Matchmaking, NobodyPaysForAMatchThatOneNeverLoads)
{
    const int tickets = Balance("pvp_energy");
    server->MakeTrouble(me, "unloaded");
    lobby.ConnectToNewLobby(FindMatch(MatchType::PvP_1vb)->Lobby);
    ASSERT_TRUE(Until([&] { return found != nullptr; }, 10));
    ann = Make<Fighter>(found, me);
    ASSERT_TRUE(Until([&] { return ann->login != nullptr; }));
    ann->connection->SendLoadedMessage();
    Pass(12);
    EXPECT_FALSE(ann->cancelled);
    ASSERT_TRUE(Until([&] { return ann->cancelled.has_value(); }, 3));
    EXPECT_EQ(ann->cancelled, matchmsg::MatchCancelledReason::OtherPlayerNeverWasReady);
    const auto rewards = Finish(The<net::ServerCommunicator>().GetMatchRewards(found->MatchId));
    EXPECT_EQ(rewards->Result, GetMatchRewardsResult::SessionDoesNotExist);
    EXPECT_EQ(Balance("pvp_energy"), tickets);
}

TEST_F(Matchmaking, NobodyPaysIfOneIsCutOffWhileTheOtherStillLoads)
{
    const int tickets = Balance("pvp_energy");
    FindEachOther();
    ann->connection->SendLoadedMessage();
    Pass(1);
    ann->connection = nullptr;
    Pass(1);
    bo->connection->SendLoadedMessage();
    ASSERT_TRUE(Until([&] { return bo->cancelled.has_value(); }, 15)) << "the game waits no longer";
    EXPECT_FALSE(bo->allLoaded);
    EXPECT_EQ(Finish(The<net::ServerCommunicator>().GetCurrentMatch())->Result, GetCurrentMatchResult::NotInAMatch);
    const auto letters = Finish(The<net::ServerCommunicator>().GetAllMailMessages())->Messages;
    EXPECT_TRUE(std::ranges::any_of(letters, [](const auto& letter) {
        return letter->Subject == "mail_match_undecided";
    })) << "who was missing isn't told";
    Finish(The<net::ServerCommunicator>().GetMatchRewards(found->MatchId));
    EXPECT_EQ(Balance("pvp_energy"), tickets);
}

TEST_F(Matchmaking, AMatchThatLoadsWaitsForAPlayerWhoIsCutOff)
{
    ASSERT_NO_FATAL_FAILURE(FindEachOther());
    ann->connection->SendLoadedMessage();
    Pass(1);
    ann->connection = nullptr;
    Pass(1);
    bo->connection->SendLoadedMessage();
    Pass(5);
    EXPECT_FALSE(bo->allLoaded || bo->cancelled);
    ann->Connect();
    ASSERT_TRUE(Until([&] { return ann->login != nullptr; }));
    ASSERT_TRUE(ann->login->Success);
    ann->connection->SendLoadedMessage();
    EXPECT_TRUE(Until([&] { return ann->allLoaded && bo->allLoaded; }));
}
