// Matches whose simulation runs on a server, which the test plays.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoNetworking/game/matchrecords_generated.h"
#include "KeltoNetworking/match/messages_generated.h"
#include "KeltoRules/HeroMessages.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/GameSim.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/AiUtility.h"
#include "KeltoSimulation/frames/SimViewDataCollector.h"
#include "battle/client/SimInputService.h"
#include "battle/game/GameController.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/match/MatchConnection.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "engine/world/Camera.h"
#include "services/account/AccountService.h"
#include "tests/support/SampleGameTest.h"
#include "toolkit/screens/ScreenDirector.h"

using namespace battle;

// The computer is the first player, and the player the second, who sees the map mirrored.
class MatchServer : public Service, public IMatchConnections, public sim::ISimListener, sim::IMasterClientTimeSettings
{
  public:
    class Connection : public Object, public IMatchConnection
    {
      public:
        explicit Connection(MatchServer& server) : _server(server) {}

        void Run(RemoteSimConnectionCallbacks callbacks) override
        {
            _callbacks = std::move(callbacks);
            _state = State::Connected;
            _callbacks.onConnectionResult(true);
            _callbacks.onLoginResult(_server.login);
        }

        State CurState() const override { return _state; }
        std::string GetId() const override { return "test"; }

        void SendInput(std::span<const std::uint8_t> frame, std::uint32_t frameNumber) override
        {
            _server._sim.PushInputFrame(frame);
            The<SimInputService>().AckInputFrame(frameNumber);
        }

        void SendLoadedMessage() override { _callbacks.onAllPlayersLoaded(); }
        void SendInLevelMessage() override { _server.Start(); }

        void RequestDroppedFrames(std::uint32_t last) override { SendAgain(last + 1).Forget(); }

        void CancelConnection() override { _state = State::Cancelled; }

        void Deliver(std::span<const std::uint8_t> frames)
        {
            if (_state == State::Connected) _callbacks.onSimUpdateReceived(frames);
        }

        void Break() { _state = State::Disposed; }

      private:
        Task<> SendAgain(std::uint32_t firstFrame)
        {
            co_await Delay(_server.slowness);
            _server._sim.GetContext().GetSimViewCollectionSystem().RequestFrames(_server, firstFrame);
        }

        MatchServer& _server;
        RemoteSimConnectionCallbacks _callbacks;
        State _state = State::PreConnect;
    };

    explicit MatchServer(const std::string& playerId)
    {
        ServicesManager::Delete<IMatchConnections>(); // the real one
        ServicesManager::Share<IMatchConnections>(this);
        const auto& gameData = The<GameDataService>();
        const std::string ai = *sim::AiUtility::TryGenAiLogicIdFromSeed("pvp_arena_1", 0, gameData);
        std::vector<sim::HeroSnapshot> team;
        for (const char* hero : {"hero_tide_guard", "hero_night_blade"})
            team.push_back(sim::HeroUtility::CreateFake(hero, 1, 0, 1, 1));
        const sim::SimInitData init{
            .levelId = "pvp_arena_1",
            .mode = sim::GameMode::PlayerVsPlayer,
            .players = {{.playerId = "computer",
                         .heroes = sim::AiUtility::ExtractTeamFromLogicId(ai, gameData),
                         .aiLogicId = ai},
                        {.playerId = playerId, .heroes = team, .hostilityGroup = sim::HostilityGroup::PlayerGroupB}}};
        const auto result = _sim.Init(init);
        EXPECT_TRUE(result.success);
        login->Success = true;
        match->SessionId = "session";
        for (const auto& player : result.playerInitData)
        {
            auto& loggedIn = *login->Players.emplace_back(std::make_shared<matchmsg::SimPlayerT>());
            auto& found = *match->Players.emplace_back(std::make_shared<gamemsg::MatchPlayerT>());
            loggedIn.PlayerId = found.PlayerId = player.playerId;
            loggedIn.PlayerSimHandle = player.playerHandle.GetId();
            found.IsAi = player.playerId != playerId;
            found.AiLogicId = player.aiLogicId;
            for (const sim::HeroSnapshot& hero : player.heroInfos) // as the arena makes them
                loggedIn.Heroes.push_back(sim::BuildNetMessageFromHeroSnapshot<matchmsg::HeroSnapshotT>(hero));
            for (const sim::HeroSnapshot& hero : init.players[static_cast<std::size_t>(player.playerIndex)].heroes)
                found.HeroesBroughtIn.push_back(sim::BuildNetMessageFromHeroSnapshot<gamemsg::HeroSnapshotT>(hero));
            if (player.playerId == playerId) _player = player.playerHandle;
        }
    }

    Owned<IMatchConnection> Make(std::shared_ptr<ActiveMatchInfo>, std::string) override
    {
        auto made = ::Make<Connection>(*this);
        connection = made.get();
        connections++;
        return made;
    }

    void LeaveLobby() override {}

    void Advance(double seconds)
    {
        if (_sim.GetSimState() != sim::SimControllerState::Running) return;
        for (_time += seconds; _time >= tickStep; _time -= tickStep) _sim.Tick();
    }

    double slowness = 0;        // seconds until lost frames are sent again
    Ref<Connection> connection; // the latest
    int connections = 0;
    std::shared_ptr<matchmsg::LoginResponseT> login = std::make_shared<matchmsg::LoginResponseT>();
    std::shared_ptr<gamemsg::MatchInfoT> match = std::make_shared<gamemsg::MatchInfoT>();

  private:
    static constexpr double tickStep = 0.1;

    void Start()
    {
        _sim.SubscribeToViewUpdates(_player, *this);
        _sim.Start({.battleId = "session"}, {});
    }

    void ReceiveUpdate(std::uint32_t, std::span<const std::uint8_t> frames) override
    {
        if (connection) connection->Deliver(frames);
    }

    sim::TickModePreferences GetMasterClientTickPref() const override { return sim::TickModePreferences::Normal; }
    float GetMasterClientGameTimeScale() const override { return 1; }
    float GetMasterClientDebugModifier() const override { return 1; }

    sim::GameSim _sim{The<GameDataService>(),
                      The<AbGameDataService>(),
                      {.TimeSettings = *this, .SimTickStep = tickStep, .IsHostedRemotely = true}};
    sim::PlayerHandle _player;
    double _time = 0;
};

class ClientMatch : public SampleGame
{
  protected:
    void Play(double seconds)
    {
        for (double time = 0; time < seconds; time += 0.02)
        {
            RunUntil(&WebRequestSender::IsIdle);
            server->Advance(0.02);
            Frame(0.02);
        }
    }

    Owned<MatchServer> server = Make<MatchServer>(The<AccountService>().GetId());
};

TEST_F(ClientMatch, AMatchGoesOnWhereItWasWhenTheConnectionBreaks)
{
    Finish(GameplayLoadingService::LoadAndPlayLevel(LevelLoadData::RemoteLoad("pvp_arena_1", server->match)));
    Play(6); // the players see each other first
    ASSERT_TRUE(ServicesManager::Has<SimViewService>()) << TestLog::Complaints();
    const auto& view = The<SimViewService>();
    const auto& game = The<GameController>();
    ASSERT_TRUE(view.FirstUpdateReceived());
    EXPECT_TRUE(game.GameIsRunning());

    // The hero stands on the player's own side, which is below on the player's screen.
    PlayerView& player = *view.GetLocalPlayerView();
    Play(10);
    ASSERT_EQ(player.GetViewList().size(), 2u) << TestLog::Complaints();
    HeroGameplayView& hero = *player.GetViewList().front();
    LevelMapView& map = *view.GetMapView();
    const auto tile = std::ranges::find_if(
        map.GetTiles(), [&](const TileView& candidate) { return map.TryPlaceHero(candidate.GetCoord(), hero); });
    ASSERT_NE(tile, map.GetTiles().end());
    hero.SetSpawnFacing(data::Facing::NORTH);
    player.ClientSidePurchase(hero);
    Play(2);
    EXPECT_TRUE(hero.IsInPlay());
    EXPECT_EQ(player.DeployedHeroCount(), 1);

    // Selecting a hero after the phone was turned doesn't zoom the camera.
    engine->Part<engine::Screen>().SetSize({1920, 1080});
    Play(1);
    const engine::Camera& camera = *The<GameplayCameraService>().LevelMainCamera();
    const float height = camera.GetLens().leastHeight;
    The<EntityPickingService>().TrySelect(&hero);
    Play(1);
    EXPECT_EQ(camera.GetLens().leastHeight, height);

    server->connection->Break();
    const auto lastFrame = view.GetLastFrameReceived();
    Play(3);
    EXPECT_EQ(server->connections, 2);
    EXPECT_GT(view.GetLastFrameReceived(), lastFrame + 25) << "also those that were lost";
    EXPECT_EQ(player.DeployedHeroCount(), 1);

    server->slowness = 1.3;
    server->connection->Break();
    server->Advance(0.2); // these frames are lost
    SimInputService::Commands()->SellHero(hero.State().Progress.HeroUniqueId);
    Play(5);
    EXPECT_LT(view.MsSinceLastUpdate(), 500);
    EXPECT_EQ(player.DeployedHeroCount(), 0) << "what the player does without a line reaches the server later";
    if (const char* folder = std::getenv("SHOTS"))
        engine->Part<engine::Screen>().TakePicture().SavePng(std::string(folder) + "/match.png");
}

TEST_F(ClientMatch, AMatchThatCantBeReachedIsReportedWithItsCode)
{
    server->login->Success = false;
    const auto result =
        Finish(GameplayLoadingService::LoadLevel(LevelLoadData::RemoteLoad("pvp_arena_1", server->match)));
    EXPECT_FALSE(result.success);
    EXPECT_EQ(result.DisplayCode(), "E8S10");
}
