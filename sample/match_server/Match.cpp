#include "sample/match_server/Match.h"
#include "KeltoRules/BattleMessages.h"
#include "KeltoSimulation/battle/BattleRecorder.h"
#include "ZorvikCore/UniqueId.h"

using namespace matchmsg;

// Seconds. A phone may ring: a silent player has time to come back, and more to restart the game, which takes half a
// minute on a slow line. The opponent plays on meanwhile. Before the match begins, clients wait only 15 seconds for
// each other: it can't begin once one of them has waited that long.
static constexpr double longestLoading = 60, longestWait = 14, longestIntroduction = 10, cutOffAfter = 7,
                        longestSilence = 45, longestReturn = 60, keptAfterTheEnd = 60, longestStep = 1;

Match::Match(const IGameDataProvider& gameData, const std::string& level, std::vector<Player> players, Send send,
             Tell tell)
    : id(UniqueId::NewRandom()), _send(std::move(send)), _tell(std::move(tell)),
      _sim(gameData, *this,
           {.TimeSettings = *this, .SimTickStep = _clock.GetTimeStepSeconds(), .IsHostedRemotely = true})
{
    sim::SimInitData init{.levelId = level, .mode = sim::GameMode::PlayerVsPlayer};
    for (Player& player : players)
    {
        init.players.push_back({.playerId = player.id,
                                .heroes = player.heroes,
                                .hostilityGroup = init.players.empty() ? sim::HostilityGroup::PlayerGroupA
                                                                       : sim::HostilityGroup::PlayerGroupB,
                                .aiLogicId = player.aiLogicId});
        _seats.push_back(std::make_unique<Seat>(*this, std::move(player)));
    }
    const auto battle = _sim.Init(init);
    if (!battle.success) throw std::runtime_error("There can be no match in " + level);
    for (std::size_t i = 0; i < _seats.size(); i++)
    {
        Seat& seat = *_seats[i];
        seat.handle = battle.playerInitData[i].playerHandle;
        seat.player.heroes = battle.playerInitData[i].heroInfos;
        seat.secret = UniqueId::NewRandom();
        if (seat.IsComputer()) seat.isLoaded = seat.isInLevel = !seat.player.neverLoads;
        if (!seat.IsComputer()) _sim.SubscribeToViewUpdates(seat.handle, seat);
    }
}

// --- who plays

bool Match::Has(const std::string& playerId) const
{
    return std::ranges::any_of(_seats, [&](const auto& seat) { return seat->player.id == playerId && !seat->isOut; });
}

gamemsg::MatchInfoT Match::InfoFor(const std::string& playerId, const std::string& address) const
{
    gamemsg::MatchInfoT info;
    info.MatchId = info.SessionId = id;
    info.GameAddress = address;
    for (const auto& seat : _seats)
    {
        if (seat->player.id == playerId) info.MatchSecret = seat->secret;
        auto& player = *info.Players.emplace_back(std::make_shared<gamemsg::MatchPlayerT>());
        player.PlayerId = seat->player.id;
        player.IsAi = seat->IsComputer();
        player.AiLogicId = seat->player.aiLogicId;
        for (const auto& hero : seat->player.heroes)
            player.HeroesBroughtIn.push_back(sim::BuildNetMessageFromHeroSnapshot<gamemsg::HeroSnapshotT>(hero));
    }
    return info;
}

Match::Seat* Match::SeatOf(int client) const
{
    const auto found = std::ranges::find_if(_seats, [&](const auto& seat) { return seat->client == client; });
    return client && found != _seats.end() ? found->get() : nullptr;
}

bool Match::LogIn(int client, const LoginRequestT& request, double now)
{
    const auto found = std::ranges::find_if(_seats, [&](const auto& seat) {
        return !seat->IsComputer() && !seat->isOut && request.PlayerId == seat->player.id &&
               request.Secret == seat->secret;
    });
    if (found == _seats.end()) return false;
    Seat& me = **found;
    if (now < me.deafUntil) return true; // the client will retry
    me.client = client;
    me.heard = now;
    me.expectedUntil.reset();
    me.wasHere = true;
    me.next.reset();
    if (_phase == Phase::Loading) me.isLoaded = false; // the client has started over

    LoginResponseT reply;
    reply.Success = true;
    for (const auto& seat : _seats)
    {
        auto& player = *reply.Players.emplace_back(std::make_shared<SimPlayerT>());
        player.PlayerId = seat->player.id;
        player.PlayerSimHandle = seat->handle.GetId();
        for (const auto& hero : seat->player.heroes)
            player.Heroes.push_back(sim::BuildNetMessageFromHeroSnapshot<HeroSnapshotT>(hero));
    }
    SendTo(me, reply);
    return true;
}

void Match::Leave(int client)
{
    if (Seat* seat = SeatOf(client)) seat->client = 0;
}

void Match::ThrowOut(int client)
{
    if (Seat* seat = SeatOf(client)) seat->isOut = true;
    Leave(client);
}

void Match::GiveUp(const std::string& playerId)
{
    for (const auto& seat : _seats)
        if (seat->player.id == playerId) seat->isOut = true;
}

void Match::Expect(const std::string& playerId)
{
    for (const auto& seat : _seats)
        if (seat->player.id == playerId && !seat->expectedUntil) seat->expectedUntil = _now + longestReturn;
}

void Match::Welcome(const std::string& playerId)
{
    for (const auto& seat : _seats)
    {
        if (seat->player.id != playerId) continue;
        seat->heard = std::max(seat->heard, _now);
        seat->secret = UniqueId::NewRandom(); // a game that is still open on another device can't take the place back
    }
}

void Match::Stall(const std::string& playerId, double until)
{
    for (const auto& seat : _seats)
        if (seat->player.id == playerId) seat->stalledUntil = until;
}

void Match::Cut(const std::string& playerId, double until)
{
    for (const auto& seat : _seats)
        if (seat->player.id == playerId) seat->deafUntil = until;
}

// --- messages from players

bool Match::Hear(int client, const PvpMessageT& message, double now)
{
    Seat* seat = SeatOf(client);
    if (!seat) return false;
    if (now < seat->deafUntil) return true;
    seat->heard = now;
    const auto is = [&]<class M>(const M&) { return message.MessageId == MessageTypeOf<M>().id; };
    const auto& data = message.MessageData;
    if (is(HeartbeatRequestT()))
    {
        const auto beat = ParseMessage<HeartbeatRequestT>(data);
        if (!beat) return false;
        HeartbeatResponseT reply;
        reply.HeartbeatRequestId = beat->HeartbeatRequestId;
        SendTo(*seat, reply);
        return true;
    }
    if (is(SimulationInputMessageT()))
    {
        const auto input = ParseMessage<SimulationInputMessageT>(data);
        if (input) TakeInput(*seat, input->MessageData);
        return input != nullptr;
    }
    const bool hasAskedBefore = seat->next.has_value(); // a client that asks repeatedly isn't sent all frames each time
    if (is(ClientLoadedMessageT()))
    {
        if (hasAskedBefore) return true;
        seat->isLoaded = true;
        seat->next = 0;
        seat->latestInput = 0; // the client counts from the start again
        seat->loadedAt = now;
        if (_cancelled)
            SendTo(*seat, *_cancelled); // the player wasn't there to hear it
        else if (_phase != Phase::Loading)
            SendTo(*seat, AllClientsLoadedMessageT());
        SendFrames(*seat);
        return true;
    }
    if (is(LostFramesMessageT()))
    {
        const auto lost = ParseMessage<LostFramesMessageT>(data);
        if (!lost || hasAskedBefore) return lost != nullptr;
        seat->next = lost->LastReceivedFrameNum;
        SendFrames(*seat);
        return true;
    }
    if (!is(ClientInLevelMessageT())) return is(LoginRequestT()); // a second login does no harm
    seat->isInLevel = true;
    return true;
}

// Rewrites the input with the player's own handle and the server's count, so that nobody can act for the opponent.
void Match::TakeInput(Seat& seat, std::span<const std::uint8_t> bytes)
{
    if (!frames::ReadFrame(bytes, _input)) return;
    if (_input.FrameNumber == seat.latestInput + 1)
    {
        seat.latestInput++;
        _input.PlayerInputInfoItem.PlayerHandle = seat.handle;
        _input.FrameNumber = ++seat.pushedInputs;
        _sim.PushInputFrame(_writer.Write(_input));
    }
    SimulationInputAckMessageT reply;
    reply.LatestReceived = seat.latestInput;
    SendTo(seat, reply);
}

// --- messages to players

template <class M>
void Match::SendTo(const Seat& seat, const M& message) const
{
    if (!seat.client || _now < seat.deafUntil) return;
    PvpMessageT envelope;
    envelope.MessageId = MessageTypeOf<M>().id;
    envelope.MessageData = PackMessage(message);
    _send(seat.client, PackMessage(envelope));
}

template <class M>
void Match::SendToAll(const M& message) const
{
    for (const auto& seat : _seats) SendTo(*seat, message);
}

void Match::Seat::ReceiveUpdate(std::uint32_t, std::span<const std::uint8_t> frames)
{
    kept.emplace_back(frames.begin(), frames.end());
    match.SendFrames(*this);
}

void Match::SendFrames(Seat& seat) const
{
    if (!seat.client || !seat.next || _now < seat.stalledUntil || _now < seat.deafUntil) return;
    for (; *seat.next < seat.kept.size(); ++*seat.next)
    {
        SimulationUpdateMessageT update;
        update.MessageData = seat.kept[*seat.next];
        SendTo(seat, update);
    }
    if (_end) SendTo(seat, *_end);
}

// --- the course of the match

void Match::Enter(Phase phase, double now)
{
    _phase = phase;
    _since = now;
}

void Match::Advance(double now)
{
    const double passed = _now == 0 ? 0 : std::min(now - _now, longestStep);
    if (_now == 0) _since = now;
    _now = now;
    for (const auto& seat : _seats)
        if (const double end = std::max(seat->stalledUntil, seat->deafUntil); end > 0 && now >= end)
        {
            seat->stalledUntil = seat->deafUntil = 0;
            SendFrames(*seat);
        }
    switch (_phase)
    {
    case Phase::Loading: return WaitForPlayers(now);
    case Phase::Starting:
        if (now > _since + longestIntroduction ||
            std::ranges::all_of(_seats, [](const auto& seat) { return seat->isInLevel; }))
            Start(now);
        return;
    case Phase::Running:
        for (int due = _clock.AdvanceAndGetTicks(passed * 1000); due > 0 && _phase == Phase::Running; due--)
            _sim.Tick();
        if (_phase == Phase::Running) EndForTheSilent(now);
        return;
    case Phase::Over: return;
    }
}

void Match::WaitForPlayers(double now)
{
    // A player who is cut off can't come back before the match begins, and would lose, and pay, without seeing it.
    const auto isHere = [now](const auto& seat) {
        return seat->IsComputer() || (seat->client && now <= seat->heard + cutOffAfter);
    };
    const auto isReady = [&](const auto& seat) { return seat->isLoaded && isHere(seat); };
    if (std::ranges::all_of(_seats, isReady))
    {
        Enter(Phase::Starting, now);
        return SendToAll(AllClientsLoadedMessageT());
    }
    const auto hasWaited = [&](const auto& seat) {
        return isReady(seat) && !seat->IsComputer() && now > seat->loadedAt + longestWait;
    };
    if (now <= _since + longestLoading && std::ranges::none_of(_seats, hasWaited)) return;
    const bool wereHere =
        std::ranges::all_of(_seats, [](const auto& seat) { return seat->wasHere || seat->IsComputer(); });
    _cancelled.emplace().Reason =
        wereHere ? MatchCancelledReason::OtherPlayerNeverWasReady : MatchCancelledReason::OtherPlayerNeverJoined;
    SendToAll(*_cancelled);
    Enter(Phase::Over, now);
    for (const auto& seat : _seats)
        if (!isHere(seat)) TellServer(*seat, MatchNews::Kind::Undecided); // so that the player reads how it ended
}

void Match::Start(double now)
{
    Enter(Phase::Running, now);
    for (const auto& seat : _seats)
    {
        seat->heard = now;
        TellServer(*seat, MatchNews::Kind::Began);
    }
    _sim.Start({.battleId = id}, [this](const sim::BattleEndData& end) { OnEnd(end); });
}

void Match::TellServer(const Seat& seat, MatchNews::Kind what) const
{
    MatchNews news{what, id};
    for (const auto& other : _seats)
        if (other.get() != &seat && !other->IsComputer())
            std::tie(news.opponent, news.opponentScore) = std::tie(other->player.id, other->player.score);
    if (!seat.IsComputer()) _tell(seat.player.id, news);
}

// A player who is out loses at once. Of two silent players, the one who may stay away longer wins.
void Match::EndForTheSilent(double now)
{
    const auto patience = [now](const auto& seat) {
        if (seat->IsComputer()) return now;
        if (seat->isOut) return 0.0;
        return std::max(seat->heard + longestSilence, seat->expectedUntil.value_or(0));
    };
    const auto silent = std::ranges::min_element(_seats, {}, patience);
    if (now <= patience(*silent)) return;
    std::vector<sim::PlayerHandle> winners;
    for (const auto& seat : _seats)
        if (seat != *silent) winners.push_back(seat->handle);
    _sim.ForceEndSim(sim::BattleEndReason::Disconnected, winners);
}

// The game servers are told first: players ask them for the rewards at once.
void Match::OnEnd(const sim::BattleEndData& end)
{
    using enum MatchNews::Kind;
    Enter(Phase::Over, _now);
    const auto& logs = end.battleLog.playerLogs;
    const bool isDraw = std::ranges::none_of(logs, &sim::PlayerLog::won);
    for (const auto& seat : _seats)
    {
        const auto mine = std::ranges::find(logs, seat->handle, &sim::PlayerLog::playerHandle);
        const bool won = mine != logs.end() && mine->won;
        TellServer(*seat, isDraw ? Undecided : won ? Won : Lost);
    }
    _end.emplace().Log = sim::BuildNetMessageFromBattleLog<BattleLogT>(end.battleLog);
    for (const auto& seat : _seats) SendFrames(*seat);
}

bool Match::IsForgotten(double now) const
{
    return _phase == Phase::Over && now > _since + keptAfterTheEnd;
}
