#pragma once
// One match: its simulation, and the messages from and to its players. Not thread-safe.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/game/matchrecords_generated.h"
#include "KeltoNetworking/match/messages_generated.h"
#include "KeltoSimulation/GameSim.h"
#include "KeltoSimulation/frames/SimViewDataCollector.h"
#include "KeltoSimulation/time/GameClock.h"
#include "sample/match_server/MatchServer.h"

class Match final : sim::IMasterClientTimeSettings, IHasAbDataConfig
{
  public:
    struct Player
    {
        std::string id;
        std::vector<sim::HeroSnapshot> heroes;
        std::string aiLogicId = {}; // of the computer opponent
        bool neverLoads = false;
        int score = 0;
    };

    using Send = std::function<void(int client, std::span<const std::uint8_t> message)>;
    using Tell = std::function<void(const std::string& playerId, const MatchNews& news)>;

    // The computer comes last among the players: its tiles are on the second side.
    Match(const IGameDataProvider& gameData, const std::string& level, std::vector<Player> players, Send send,
          Tell tell);

    gamemsg::MatchInfoT InfoFor(const std::string& playerId, const std::string& address) const;
    bool Has(const std::string& playerId) const;
    bool CanGoOn() const { return _phase != Phase::Over; }
    bool IsForgotten(double now) const; // nobody needs it any more

    // Returns whether the client is in this match now. It takes the place of the player's earlier client.
    bool LogIn(int client, const matchmsg::LoginRequestT& request, double now);
    // Returns false if the client isn't in this match, or has to be disconnected.
    bool Hear(int client, const matchmsg::PvpMessageT& message, double now);
    void Leave(int client); // the player may come back
    void ThrowOut(int client);
    void GiveUp(const std::string& playerId);  // the player won't come back
    void Expect(const std::string& playerId);  // the player has left, but may come back; counts from the first time
    void Welcome(const std::string& playerId); // the player is coming back, with a new secret

    void Advance(double now);

    void Stall(const std::string& playerId, double until);
    void Cut(const std::string& playerId, double until);

    const std::string id;

  private:
    enum class Phase
    {
        Loading,
        Starting, // all players have loaded, and see each other
        Running,
        Over
    };

    struct Seat final : sim::ISimListener
    {
        Match& match;
        Player player;
        std::string secret;
        sim::PlayerHandle handle;

        int client = 0; // 0: none
        double heard = 0, loadedAt = 0, stalledUntil = 0, deafUntil = 0;
        std::optional<double> expectedUntil;
        bool wasHere = false, isLoaded = false, isInLevel = false, isOut = false;
        std::uint32_t latestInput = 0, pushedInputs = 0;
        std::vector<std::vector<std::uint8_t>> kept; // one batch for each tick
        std::optional<std::size_t> next;             // the next batch to send; empty until the client has named it

        Seat(Match& of, Player who) : match(of), player(std::move(who)) {}
        bool IsComputer() const { return !player.aiLogicId.empty(); }
        void ReceiveUpdate(std::uint32_t, std::span<const std::uint8_t> frames) override;
    };

    template <class M>
    void SendTo(const Seat& seat, const M& message) const;
    template <class M>
    void SendToAll(const M& message) const;
    void SendFrames(Seat& seat) const;
    Seat* SeatOf(int client) const;

    void TakeInput(Seat& seat, std::span<const std::uint8_t> bytes);
    void WaitForPlayers(double now);
    void Start(double now);
    void EndForTheSilent(double now);
    void OnEnd(const sim::BattleEndData& end);
    void TellServer(const Seat& seat, MatchNews::Kind what) const;
    void Enter(Phase phase, double now);

    sim::TickModePreferences GetMasterClientTickPref() const override { return sim::TickModePreferences::NoPreference; }
    float GetMasterClientGameTimeScale() const override { return 1; }
    const AbTests& GetActiveNonDefaultTestTypes() const override { return _noTests; }

    const AbTests _noTests;
    const Send _send;
    const Tell _tell;
    sim::GameClock _clock{true};
    std::vector<std::unique_ptr<Seat>> _seats; // have to outlive the simulation
    sim::GameSim _sim;
    Phase _phase = Phase::Loading;
    double _now = 0, _since = 0; // `_since`: when the phase began
    std::optional<matchmsg::BattleEndMessageT> _end;
    std::optional<matchmsg::MatchCancelledMessageT> _cancelled;
    frames::SimInputFrameT _input;
    frames::FrameWriter _writer;
};
