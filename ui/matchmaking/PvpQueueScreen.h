#pragma once
// The overlay that searches for an opponent, on top of any screen, and then loads the match.
//
//     The<WorldService>().StoreMultiplayerInfo(level, team, isBotMatch); // what to play, and with whom
//     co_await PVPQueueDialogController::ShowAsOverlay(nullptr, "");     // "" for anybody, or a friend's code
#include "battle/match/MatchmakingLobbyService.h"
#include "engine/motion/TimelinePlayer.h"
#include "engine/ui/Command.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ViewModel.h"
#include "widgets/Navigation.h"

class ZorvikText;

namespace gamemsg
{
enum class FindMatchResult : std::int8_t;
}

namespace matchmaking
{
// Fired when the match has loaded for all players.
struct PvPLevelLoaded : Event<PvPLevelLoaded>
{
};

enum class QueueState : std::int32_t
{
    Initing,
    SearchingForMatch,
    PotentialMatchFound,
    OpponentFailedToConfirm,
    MatchNotFound,
    Loading,
    AllPlayersLoaded,
    OpponentLoading,
    LeavingQueue,
    Error
};

class PvPQueueViewModel : public ViewModel, public engine::IFrameStep
{
    REFLECTED(PvPQueueViewModel)
  public:
    void OnCreated() override;
    void OnFrame() override;

    Task<> JoinQueue();
    void LeaveQueue();

    void SetState(QueueState state);
    QueueState State() const { return _state; }
    bool InQueue() const;
    bool DidFailToMatch() const { return _state == QueueState::MatchNotFound; }

    PROPERTY(gamemsg::FindMatchResult, FindMatchResult)
    PROPERTY(float, LoadingPercent) // from 0 to 1
    PROPERTY(std::shared_ptr<engine::Command>, CTACommand)
    PROPERTY(bool, HasFoundPlayer)
    PROPERTY(std::string, FoundPlayerAvatar)
    PROPERTY(std::string, FoundPlayerName)
    PROPERTY(std::string, MatchCode)

  private:
    Task<> OnCallToAction();
    bool CanAct() const;

    void OnLobbyEnded(bool foundMatch, const battle::MatchInfo& match, bool byError);
    void OnConfirmed() { SetState(QueueState::PotentialMatchFound); }
    void OnConfirmationFailed() { SetState(QueueState::OpponentFailedToConfirm); }
    Task<> LoadIntoMatch(battle::MatchInfo match);
    void OnLoadingPercent(float percent);
    void OnLevelLoaded();
    void OnLevelExit();

    QueueState _state = QueueState::Initing;
    float _stateTime = 0; // seconds in this state
};

class PVPQueueDialogController : public ScreenDialogController, public INavigatable
{
    REFLECTED(PVPQueueDialogController)
  public:
    struct InitData
    {
        Instruction nav;
        std::string matchCode;
    };

    static Task<> ShowAsOverlay(Instruction instruction, std::string matchCode); // ends when the overlay has opened
    static Task<> HideOverlay();

    Task<> OnBeginScreen(Any userData) override;
    Instruction ExtractNavigationInstruction(const Any& userData) const override;
    Task<bool> TryNavigate(std::string key, Instruction instruction) override;

    // Called by the overlay's timeline.
    void OnLoopStartEvent();
    void OnLoopEndEvent();
    void OnIntroAnimationDone();
    void OnHideOverlayEvent();

    void OnCreated() override;

  private:
    void GoTo(std::string_view point);
    void OnPropertyChanged(const PropertyChange& change);
    void ShowState(QueueState state);
    void ShowTitle(const std::string& key);
    void ShowError();
    Task<> Close();
    Task<> CountSeconds();

    Ref<PvPQueueViewModel> _model;
    Ref<engine::TimelinePlayer> _director;
    Ref<ZorvikText> _titleText, _countdownText;
    Ref<engine::SceneObject> _loadingBar;
    double _loopStartTime = 0;
    int _secondsInQueue = 0;
    Turns _countings;
};
} // namespace matchmaking
