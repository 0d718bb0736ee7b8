#include "ui/matchmaking/PvpHomeScreen.h"
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Words.h"
#include "battle/match/Matchmaking.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/above/IRunningMatch.h"
#include "services/account/AccountService.h"
#include "services/campaigns/Level.h"
#include "services/quests/QuestService.h"
#include "shell/OverlayManager.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/matchmaking/LevelInfoPanel.h"
#include "ui/matchmaking/PvpEvent.h"
#include "ui/matchmaking/PvpTeamSelect.h"
#include "ui/players/LeaderboardRewardsDialog.h"
#include "ui/players/SeasonResetDialog.h"
#include "widgets/NavigationController.h"

using battle::Matchmaking;
using engine::Command;

namespace matchmaking
{
REFLECT(PvPHomeViewModel, ViewModel, Prop(CurrentTierIcon), Prop(CurrentRankText), Prop(CurrentScoreText),
        Prop(BgImage), Prop(PingText), Prop(IsDevBuild), Prop(LeaderboardIsAvailable), Prop(NeedsToJoinLeaderboard),
        Read(Rewards), Prop(GoToShopCommand), Prop(GoToLeaderboardsCommand), Prop(GoToLeaderboardRewardsCommand),
        Prop(GoToLocation3Command), Field(_levelInfo))
REFLECT(PVPHomeScreenController, ScreenController, Field(_viewModel), Method(GoBack), Field(_devBotButton))

// The lock doesn't apply to navigation through home, as after a match.
static const Route route{"ui-screen-pvp_home",
                         {.needs = {data::SystemId::Pvp, "pvp_unlock_title", "pvp_unlock_desc", Route::Elsewhere}}};

static constexpr double pingEvery = 3, pauseBeforeSeasonReset = 1; // seconds

// --- what the screen shows

void PvPHomeViewModel::OnCreated()
{
    using Self = PvPHomeViewModel;
    SetGoToShopCommand(Command::To<&Self::GoToShop>(this));
    SetGoToLeaderboardsCommand(Command::To<&Self::GoToLeaderboards, &Self::HasLeaderboard>(this));
    SetGoToLeaderboardRewardsCommand(Command::To<&Self::GoToLeaderboardRewards, &Self::HasLeaderboard>(this));
    SetGoToLocation3Command(Command::To<&Self::GoToTrials>(this));
    DailyRolloverEvent::RegisterListener<&Self::Refresh>(this);
    net::SessionResumed::RegisterListener<&Self::Refresh>(this); // an expired session gets no leaderboards
    QuestsRefreshed::RegisterListener<&Self::ShowWeek>(this);    // the event's week ends with that of the quests
    PvPLevelInfoLoaded::RegisterListener<&Self::OnLevelInfoLoaded>(this);
    _levelInfo->Ended().Add<&Self::Refresh>(this);
}

void PvPHomeViewModel::OnDisabled()
{
    (void)_seasonChecks.Next();
}

static const players::LeaderboardPlayerRecordEntryModel* FindPlayer(const players::Leaderboard& leaderboard)
{
    if (!leaderboard) return nullptr;
    for (const players::LeaderboardEntry& entry : leaderboard->Entries)
        if (const auto* player = dynamic_cast<const players::LeaderboardPlayerRecordEntryModel*>(entry.get());
            player && player->IsLocalPlayer)
            return player;
    return nullptr;
}

void PvPHomeViewModel::ShowWeek()
{
    const auto* event = PvpUiUtility::TryGetActivePvpEvent();
    _level = event ? Level::GetLevelData(event->LevelCombatId) : nullptr;
    _levelInfo->Show(_level, event ? PvpUiUtility::GetResetTime(*event) : std::nullopt);
}

Task<> PvPHomeViewModel::FetchData()
{
    const auto turn = _fetches.Next();
    ShowWeek();
    players::Leaderboard leaderboard;
    if (const auto* event = PvpUiUtility::TryGetActivePvpEvent())
    {
        SetBgImage(event->Image);
        const auto found = co_await LeaderboardUtilities::GetLeaderboardsForId(event->LeaderboardId, true);
        if (!turn.IsLatest()) co_return;
        if (!found.empty()) leaderboard = found.front();
    }

    _leaderboard = leaderboard;
    const auto* player = FindPlayer(_leaderboard);
    const bool isRanked = player && player->Score > 0;
    SetLeaderboardIsAvailable(_leaderboard != nullptr);
    SetNeedsToJoinLeaderboard(_leaderboard && !isRanked);
    SetCurrentTierIcon(_leaderboard ? Constants().GetLeaderboardTierIcon(_leaderboard->Tier) : "");
    SetCurrentRankText(isRanked       ? Translate("label_rank_single", player->Rank)
                       : _leaderboard ? Translate("label_leaderboard_unranked")
                                      : "");
    SetCurrentScoreText(std::to_string(player ? player->Score : 0));
    Rewards()->Assign(isRanked && _leaderboard->Header ? _leaderboard->Header->Rewards : players::LeaderboardRewards());
    GoToLeaderboardsCommand()->NotifyCanExecuteChanged();
    GoToLeaderboardRewardsCommand()->NotifyCanExecuteChanged();
}

// --- the ping to the match servers

void PvPHomeViewModel::ScreenWillAppear()
{
    Ping().Forget();
}

void PvPHomeViewModel::ScreenWillDisappear()
{
    (void)_pings.Next();
}

static std::string_view NameOfRegion(int region)
{
    using enum Matchmaking::MultiplayerRegions;
    switch (static_cast<Matchmaking::MultiplayerRegions>(region))
    {
    case US: return "Americas";
    case AP: return "Asia";
    case EU: return "Europe";
    }
    return "Unknown";
}

Task<> PvPHomeViewModel::Ping()
{
    const auto turn = _pings.Next();
    co_await Matchmaking::InitPreferredRegion();
    while (turn.IsLatest())
    {
        const int region = The<AccountService>().GetPrefferedPvpRegion();
        const auto ping =
            co_await Matchmaking::TryPingMultiplayerServer(static_cast<Matchmaking::MultiplayerRegions>(region), 1);
        if (ping.success) SetPingText(Format("Ping: {0} ({1})", ping.milliseconds, NameOfRegion(region)));
        co_await Delay(pingEvery);
    }
}

// --- the result of the last week

Task<> PvPHomeViewModel::CheckLeaderboardSeasonStatus()
{
    const auto turn = _seasonChecks.Next();
    if (!_leaderboard) co_return;
    try
    {
        const SeasonStatus status = co_await LeaderboardUtilities::GetSeasonStatus(_leaderboard->Id, true);
        if (!status || status->PromotionStatus == gamemsg::PromotionStatusCode::Acknowledged) co_return;
        co_await GameDelay(pauseBeforeSeasonReset);
        if (turn.IsLatest()) co_return co_await players::SeasonResetDialogController::Show(status);
        Logger::Info("Checking the leaderboard season status was cancelled.", Owner::Default, {},
                     ReportingMethod::LocalOnly);
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Got an exception while looking up the leaderboard status",
                          Owner::Default);
    }
}

// --- going to other screens

Task<> PvPHomeViewModel::GoToShop()
{
    ShowRoute("ui-screen-shop", NavigationInstruction::From("pvp")).Forget();
    return DoneTask();
}

Task<> PvPHomeViewModel::GoToLeaderboards()
{
    ShowRoute("ui-screen-leaderboards").Forget();
    return DoneTask();
}

Task<> PvPHomeViewModel::GoToLeaderboardRewards()
{
    if (_leaderboard) players::LeaderboardRewardsDialogController::Show(_leaderboard->Header).Forget();
    return DoneTask();
}

Task<> PvPHomeViewModel::GoToTrials()
{
    NavigationController::DirectNavigationCheck("ui-screen-objectives | trials | CustomA").Forget();
    return DoneTask();
}

// --- the screen

Task<> PVPHomeScreenController::OnPreloadScreen(Any)
{
    The<net::ServerCommunicator>().SettleUpMultiplayerEnergy().Forget();
    SetShown(_devBotButton, false);
    return _viewModel->FetchData();
}

// A tutorial of this screen opens the introduction, so its dialog is created in advance.
Task<> PVPHomeScreenController::WillBeginScreen(Any)
{
    co_await The<ScreenDirector>().CacheDialog("ui-screen-pvp_introduction");
    while (!_viewModel->IsDoneLoading()) co_await NextFrame();
}

Task<> PVPHomeScreenController::ScreenWillAppear(bool)
{
    _viewModel->ScreenWillAppear();
    return DoneTask();
}

Task<> PVPHomeScreenController::OnBeginScreen(Any userData)
{
    CheckTutorial(userData).Forget();
    return DoneTask();
}

void PVPHomeScreenController::ScreenDidAppear(bool)
{
    The<OverlayManager>().RequestHideLoadingOverlay();
    _viewModel->CheckLeaderboardSeasonStatus().Forget();
}

void PVPHomeScreenController::ScreenWillDisappear()
{
    _viewModel->ScreenWillDisappear();
}

// Follows the instruction, unless a tutorial starts, which takes over the navigation.
Task<> PVPHomeScreenController::CheckTutorial(Any userData)
{
    auto* tutorials = ServicesManager::Get<ITutorials>();
    if (tutorials && co_await tutorials->CheckLoadTutorial(*this, "").started) co_return;
    FollowInstruction(this, userData).Forget();
}

Task<> PVPHomeScreenController::GoBack()
{
    return The<ScreenDirector>().PopScreen();
}

Task<bool> PVPHomeScreenController::TryNavigate(std::string key, Instruction instruction)
{
    if (key == "ui-screen-pvp_team_select")
    {
        const bool isAgainstComputer = instruction && ToLower(instruction->Peek()) == "ai";
        if (isAgainstComputer) instruction->Dequeue();
        if (const auto* event = PvpUiUtility::TryGetActivePvpEvent())
            PvpTeamSelect::Show(event->LevelCombatId, isAgainstComputer, true).Forget();
        co_return true;
    }
    if (key == "ui-screen-leaderboards")
    {
        co_await ShowRoute(key, instruction);
        co_return true;
    }
    if (key != "resume_match") co_return false;
    The<IRunningMatch>().Resume().Forget();
    co_return true;
}
} // namespace matchmaking
