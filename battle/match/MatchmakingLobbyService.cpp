#include "battle/match/MatchmakingLobbyService.h"
#include "KeltoNetworking/game/lobby_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "battle/match/LobbyConnection.h"
#include "battle/match/Matchmaking.h"
#include "battle/match/RemoteSimConnection.h"
#include "net/ServerCommunicator.h"
#include "services/account/AccountService.h"
#include "services/campaigns/WorldService.h"
#include "shell/MatchmakingLogService.h"

using namespace gamemsg;

namespace battle
{
MatchmakingLobbyService::MatchmakingLobbyService()
{
    ServicesManager::Share<IMatchConnections>(this);
}

MatchmakingLobbyService::~MatchmakingLobbyService() = default;

static std::string MyId()
{
    return The<AccountService>().GetId();
}

void MatchmakingLobbyService::ConnectToNewLobby(std::shared_ptr<const LobbyInfoT> lobby)
{
    The<MatchmakingLogService>().StartLog(lobby->LobbyId);
    Log("ConnectToNewLobby", {{"lobbyId", lobby->LobbyId}});
    if (InLobby()) return LogError("You're already connected to a lobby!");
    _left = nullptr; // the end of the earlier lobby no longer matters
    _connection = ::Make<LobbyConnection>(std::move(lobby), MyId());

    using Self = MatchmakingLobbyService;
    LobbyConnectionCallbacks callbacks;
    callbacks.onConnectionResult = Delegate<void(bool)>::To<&Self::OnConnectionResult>(this);
    callbacks.onJoinResult = Delegate<void(bool)>::To<&Self::OnJoinResult>(this);
    callbacks.onSessionCreated = decltype(callbacks.onSessionCreated)::To<&Self::OnSessionCreated>(this);
    callbacks.onConnectionTerminated = Delegate<void()>::To<&Self::OnConnectionTerminated>(this);
    callbacks.onSentOurMatchConfirmation = [] { SentMatchmakingConfirmation::Fire(); };
    callbacks.onMatchConfirmationFailed = [] { MatchConfirmationFailed::Fire(); };
    _connection->Run(std::move(callbacks));
}

void MatchmakingLobbyService::LeaveLobby()
{
    Log("LeaveLobby");
    if (auto* log = ServicesManager::Get<MatchmakingLogService>()) log->UploadLogIfNeeded();
    if (!_connection) return;
    _left = std::move(_connection);
    _left->CancelConnection();
}

// Ignores messages of a lobby that the player has left.
void MatchmakingLobbyService::OnConnectionResult(bool success)
{
    if (!_connection) return;
    if (success) return Log("Established connection to matchmaking lobby");
    LogError("Failed to connect to matchmaking lobby");
    LeaveLobby();
    MatchmakingLobbyEnded::Fire(false, nullptr, true);
}

void MatchmakingLobbyService::OnJoinResult(bool success)
{
    if (success || !_connection) return;
    LogError("Failed to join matchmaking lobby");
    LeaveLobby();
}

// Tells the game server who plays against whom.
void MatchmakingLobbyService::OnSessionCreated(const GetLobbySessionResponseT& session)
{
    if (!_connection) return;
    const std::string me = MyId();
    Texts heroes;
    Text opponent = "";
    for (const auto& player : session.MatchInfo->Players)
        if (player->PlayerId != me)
            opponent = player->IsAi ? player->AiLogicId : player->PlayerId;
        else
            for (const auto& hero : player->HeroesBroughtIn) heroes.push_back(hero->HeroUniqueId);
    const std::string levelId = The<WorldService>().GetMultiplayerInfo().levelId;
    The<net::ServerCommunicator>()
        .StartingMultiplayer(heroes, opponent, session.MatchInfo->SessionId, levelId)
        .Forget();
    MatchmakingLobbyEnded::Fire(true, session.MatchInfo, false);
}

void MatchmakingLobbyService::OnConnectionTerminated()
{
    _connection = nullptr;
    MatchmakingLobbyEnded::Fire(false, nullptr, false);
    Log("Left lobby");
}

Owned<IMatchConnection> MatchmakingLobbyService::Make(std::shared_ptr<ActiveMatchInfo> match, std::string playerId)
{
    return ::Make<RemoteSimConnection>(std::move(match), std::move(playerId));
}

// --- the log

static LogFields WithDomain(LogFields fields)
{
    fields.insert(fields.begin(), {"domain", "MatchmakingLobbyService"});
    return fields;
}

void MatchmakingLobbyService::Log(std::string_view message, LogFields fields) const
{
    const auto* account = ServicesManager::Get<AccountService>(); // null at the program's end
    if (!account || !account->UseExtraLogging()) return;
    fields = WithDomain(std::move(fields));
    The<MatchmakingLogService>().Log(message, fields);
    Logger::Info(message, Owner::Tag10, fields);
}

void MatchmakingLobbyService::LogError(std::string_view message) const
{
    const LogFields fields = WithDomain({});
    The<MatchmakingLogService>().Log(message, fields);
    Logger::Error(message, Owner::Tag10, fields);
}

// --- at the start

static Task<TaskResult> StartMatchmaking()
{
    ServicesManager::Set<MatchmakingLogService>(::Make<MatchmakingLogService>());
    ServicesManager::Set<MatchmakingLobbyService>(::Make<MatchmakingLobbyService>());
    Matchmaking::InitPreferredRegion().Forget();
    return DoneTask(TaskResult::Success());
}

static const StartStep start{"Matchmaking", &StartMatchmaking, {.after = {"preload"}}};
} // namespace battle
