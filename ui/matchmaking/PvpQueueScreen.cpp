#include "ui/matchmaking/PvpQueueScreen.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/GameEvents.h"
#include "battle/game/GameplayLoadingService.h"
#include "net/ServerCommunicator.h"
#include "services/account/AccountService.h"
#include "services/campaigns/WorldService.h"
#include "shell/OverlayManager.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/matchmaking/PlayerInfo.h"
#include "ui/matchmaking/PvpEvent.h"

using namespace battle;
using gamemsg::FindMatchResult;

namespace matchmaking
{
using enum QueueState;

REFLECT(PvPQueueViewModel, ViewModel, Read(State), Read(InQueue), Read(DidFailToMatch), Prop(FindMatchResult),
        Prop(LoadingPercent), Prop(CTACommand), Prop(HasFoundPlayer), Prop(FoundPlayerAvatar), Prop(FoundPlayerName),
        Prop(MatchCode))
REFLECT(PVPQueueDialogController, ScreenDialogController, Field(_model), Field(_director), Field(_titleText),
        Field(_countdownText), Field(_loadingBar), Method(OnLoopStartEvent), Method(OnLoopEndEvent),
        Method(OnIntroAnimationDone), Method(OnHideOverlayEvent))

static constexpr char address[] = "ui-screen-pvp_queue";
static constexpr float showsRefusalFor = 2, longestSilence = 15; // seconds

// --- the search

void PvPQueueViewModel::OnCreated()
{
    SetCTACommand(engine::Command::To<&PvPQueueViewModel::OnCallToAction, &PvPQueueViewModel::CanAct>(this));
    MatchmakingLobbyEnded::RegisterListener<&PvPQueueViewModel::OnLobbyEnded>(this);
    SentMatchmakingConfirmation::RegisterListener<&PvPQueueViewModel::OnConfirmed>(this);
    MatchConfirmationFailed::RegisterListener<&PvPQueueViewModel::OnConfirmationFailed>(this);
    PvPLevelLoaded::RegisterListener<&PvPQueueViewModel::OnLevelLoaded>(this);
    GameEvents::OnLevelExit::RegisterListener<&PvPQueueViewModel::OnLevelExit>(this);
}

void PvPQueueViewModel::SetState(QueueState state)
{
    _stateTime = 0;
    SetValue(_state, state, "State");
    NotifyPropertyChanged("InQueue");
    NotifyPropertyChanged("DidFailToMatch");
    if (CTACommand()) CTACommand()->NotifyCanExecuteChanged();
}

bool PvPQueueViewModel::InQueue() const
{
    return _state == SearchingForMatch || _state == OpponentFailedToConfirm;
}

void PvPQueueViewModel::OnFrame()
{
    const bool couldAct = CanAct();
    _stateTime += static_cast<float>(MainLoop::FrameTime());
    if (_state == OpponentFailedToConfirm && _stateTime > showsRefusalFor) SetState(SearchingForMatch);
    if (CanAct() != couldAct) CTACommand()->NotifyCanExecuteChanged();
}

// Returns whether the player can leave: while searching, or when a lobby has proposed a match and then gone silent.
bool PvPQueueViewModel::CanAct() const
{
    return _state == SearchingForMatch || (_state == PotentialMatchFound && _stateTime > longestSilence);
}

Task<> PvPQueueViewModel::OnCallToAction()
{
    if (CanAct())
        LeaveQueue();
    else if (_state == MatchNotFound || _state == QueueState::Error)
        JoinQueue().Forget();
    return DoneTask();
}

Task<> PvPQueueViewModel::JoinQueue()
{
    const auto* event = PvpUiUtility::TryGetActivePvpEvent();
    auto& world = The<WorldService>();
    if (!event)
    {
        Logger::Error("Failed to get active pvp event", Owner::Default);
        SetFindMatchResult(FindMatchResult::InternalError);
        co_return SetState(QueueState::Error);
    }
    const MultiplayerStateInfo match = world.GetMultiplayerInfo();
    // Another event may have started since the player chose a team.
    world.StoreMultiplayerInfo(event->LevelCombatId, match.teamId, match.isBotMatch);
    const auto reply = co_await The<net::ServerCommunicator>().FindMatch(
        match.isBotMatch ? gamemsg::MatchType::PvP_1vb : gamemsg::MatchType::PvP_1v1, event->LeaderboardId,
        match.teamId, event->LevelCombatId, MatchCode(), The<AccountService>().GetPrefferedPvpRegion());
    SetFindMatchResult(reply->Result);
    if (reply->Result != FindMatchResult::LobbyCreated || !reply->Lobby) co_return SetState(QueueState::Error);
    SetState(SearchingForMatch);
    The<MatchmakingLobbyService>().ConnectToNewLobby(reply->Lobby);
}

void PvPQueueViewModel::LeaveQueue()
{
    if (_state == LeavingQueue) return;
    SetState(LeavingQueue);
    The<MatchmakingLobbyService>().LeaveLobby();
}

void PvPQueueViewModel::OnLobbyEnded(bool foundMatch, const MatchInfo& match, bool byError)
{
    const bool isSearching = InQueue() || _state == PotentialMatchFound;
    if (!isSearching) return; // the match is found, or the player has left, or sees an error
    if (foundMatch)
        LoadIntoMatch(match).Forget();
    else if (byError)
        SetState(QueueState::Error);
    else
        LeaveQueue();
}

Task<> PvPQueueViewModel::LoadIntoMatch(MatchInfo match)
{
    SetState(Loading);
    The<MatchmakingLobbyService>().LeaveLobby();
    const MatchPlayers players = co_await MatchPlayers::Of(match);
    SetFoundPlayerAvatar(players.theirs->PlayerAvatar);
    SetFoundPlayerName(players.theirs->PlayerName);
    SetHasFoundPlayer(true);
    LoadingPercentChanged::RegisterListener<&PvPQueueViewModel::OnLoadingPercent>(this);
    GameplayLoadingService::LoadAndPlayLevel(
        LevelLoadData::RemoteLoad(The<WorldService>().GetMultiplayerInfo().levelId, match),
        [] { PvPLevelLoaded::Fire(); }, false)
        .Forget();
}

void PvPQueueViewModel::OnLoadingPercent(float percent)
{
    if (_state == AllPlayersLoaded) return;
    SetLoadingPercent(std::clamp(percent, 0.0f, 1.0f));
    if (LoadingPercent() >= 1 && _state != OpponentLoading) SetState(OpponentLoading);
}

void PvPQueueViewModel::OnLevelLoaded()
{
    LoadingPercentChanged::UnregisterListener<&PvPQueueViewModel::OnLoadingPercent>(this);
    SetState(AllPlayersLoaded);
}

// Leaves the queue if the player exits the match while the opponent is still loading.
void PvPQueueViewModel::OnLevelExit()
{
    if (_state == OpponentLoading) SetState(LeavingQueue);
}

// --- what the overlay shows

Task<> PVPQueueDialogController::ShowAsOverlay(Instruction instruction, std::string matchCode)
{
    const Ref<engine::SceneObject> overlay = co_await The<OverlayManager>().ShowAsOverlay(address);
    auto* queue = overlay ? overlay->Get<PVPQueueDialogController>() : nullptr;
    if (!queue) co_return;
    const InitData data{std::move(instruction), std::move(matchCode)};
    co_await queue->Preload(data);
    if (overlay) co_await overlay->Get<PVPQueueDialogController>()->Begin(data);
}

Task<> PVPQueueDialogController::HideOverlay()
{
    return The<OverlayManager>().HideOverlay(address, true);
}

void PVPQueueDialogController::OnCreated()
{
    _model->AddPropertyListener(
        INotifyPropertyChanged::Handler::To<&PVPQueueDialogController::OnPropertyChanged>(this));
}

Task<> PVPQueueDialogController::OnBeginScreen(Any userData)
{
    if (const auto* data = userData.Get<InitData>()) _model->SetMatchCode(data->matchCode);
    SetShown(_loadingBar, false);
    ShowTitle("match_search_title");
    _director->Play();
    FollowInstruction(this, userData).Forget();
    return DoneTask();
}

Instruction PVPQueueDialogController::ExtractNavigationInstruction(const Any& userData) const
{
    const auto* data = userData.Get<InitData>();
    return data ? data->nav : nullptr;
}

Task<bool> PVPQueueDialogController::TryNavigate(std::string key, Instruction)
{
    return DoneTask(key == "resume_match");
}

void PVPQueueDialogController::OnLoopStartEvent()
{
    _loopStartTime = _director->Time();
}

void PVPQueueDialogController::OnLoopEndEvent()
{
    _director->SetTime(_loopStartTime);
}

void PVPQueueDialogController::OnIntroAnimationDone()
{
    if (_model->State() == Initing) _model->JoinQueue().Forget();
}

void PVPQueueDialogController::OnHideOverlayEvent()
{
    HideOverlay().Forget();
}

void PVPQueueDialogController::GoTo(std::string_view point)
{
    engine::TimelinePlayer& director = *_director;
    for (const auto* track : director.Tracks<engine::SignalTrack>())
        for (const engine::Marker& marker : track->markers)
            if (marker.signal == "skip-to" && marker.name == point)
            {
                director.Pause();
                director.SetTime(marker.time);
                return director.Play();
            }
}

void PVPQueueDialogController::OnPropertyChanged(const PropertyChange& change)
{
    if (change.PropertyName == "State") ShowState(_model->State());
}

void PVPQueueDialogController::ShowTitle(const std::string& key)
{
    _titleText->SetText(Translate(key));
}

void PVPQueueDialogController::ShowState(QueueState state)
{
    switch (state)
    {
    case Initing: return;
    case SearchingForMatch:
        GoTo("QueueEntered");
        ShowTitle("match_search_title");
        return CountSeconds().Forget();
    case PotentialMatchFound: return ShowTitle("potential_match_title");
    case OpponentFailedToConfirm: return ShowTitle("opponent_rejected_reentering_queue");
    case MatchNotFound: GoTo("MatchNotFound"); return ShowTitle("match_failed_desc");
    case Loading:
        SetShown(_loadingBar, true);
        GoTo("Load");
        return ShowTitle("match_loading_title");
    case OpponentLoading:
        SetShown(_loadingBar, true);
        GoTo("LoadEnd");
        return ShowTitle("opponent_loading_title");
    case AllPlayersLoaded: SetShown(_loadingBar, false); return GoTo("LevelLoaded");
    case LeavingQueue: SetShown(_loadingBar, false); return GoTo("ExitQueue");
    case QueueState::Error: SetShown(_loadingBar, false); return ShowError();
    }
}

Task<> PVPQueueDialogController::CountSeconds()
{
    const auto turn = _countings.Next();
    while (turn.IsLatest() && _model->State() == SearchingForMatch)
    {
        _countdownText->SetText(std::to_string(_secondsInQueue));
        co_await Delay(1);
        _secondsInQueue++;
    }
}

void PVPQueueDialogController::ShowError()
{
    std::string title = "generic_error_title", text = "desc_pvp_unexpected_error_queue";
    switch (_model->FindMatchResult())
    {
    case FindMatchResult::InsufficientEnergy:
        title = "insufficient_pvp_energy_title";
        text = "insufficient_pvp_energy_desc";
        break;
    case FindMatchResult::MissingHero:
        title = "missing_hero_title";
        text = "missing_hero_desc";
        break;
    case FindMatchResult::BadTeamSize:
        title = "bad_team_size_title";
        text = "bad_team_size_desc";
        break;
    default: break;
    }
    The<OverlayManager>().ShowErrorDialog(title, text,
                                          OverlayManager::Action::To<&PVPQueueDialogController::Close>(this));
}

Task<> PVPQueueDialogController::Close()
{
    The<OverlayManager>().HideNetworkError();
    GoTo("ExitQueue");
    return DoneTask();
}
} // namespace matchmaking
