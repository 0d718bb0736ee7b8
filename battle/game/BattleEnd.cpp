#include "battle/game/BattleEnd.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoSimulation/battle/BattleRecorder.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/above/IMatchScreens.h"
#include "battle/client/GameEvents.h"
#include "battle/game/BattleReturn.h"
#include "battle/visuals/EntityPickingService.h"
#include "services/GameDefs.h"
#include "services/account/AccountService.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "services/quests/QuestService.h"
#include "services/rewards/LootReward.h"
#include "shell/AudioManager.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/TooltipManager.h"
#include <array>

namespace battle
{
using enum GameState;

BattleEnd::BattleEnd(GameController& game, GameStateMachine& state) : _game(game), _state(state)
{
    ClientBattleEndEvent::RegisterListener<&BattleEnd::OnBattleEnd>(this);
    TutorialEvents::RestrictGameEndRequest::RegisterListener<&BattleEnd::OnRestrictGameEndRequest>(this);
    TutorialEvents::RestrictVictoryButtonsRequest::RegisterListener<&BattleEnd::OnRestrictVictoryButtons>(this);
    TutorialEvents::SetHeroPreviewReturn::RegisterListener<&BattleEnd::OnSetHeroPreviewReturn>(this);
}

void BattleEnd::Restart()
{
    _isOver = false;
    _held = Held::Nothing;
    _response = nullptr;
}

void BattleEnd::OnBattleEnd(const sim::BattleEndData& end)
{
    _log = end.battleLog;
    _forcesRetry = _buttons.forceRetryIfLoss; // read now: the tutorial that sets it may end with the battle
    if (!std::exchange(_isOver, true)) GameOver().Forget();
}

const sim::PlayerLog* BattleEnd::FindMyLog() const
{
    const auto found = std::ranges::find(_log.playerLogs, _game.GetRun().playerId, &sim::PlayerLog::playerId);
    return found == _log.playerLogs.end() ? nullptr : &*found;
}

// Leads from the end of the simulation to the result. If that fails, the player is taken out of the battle.
Task<> BattleEnd::GameOver()
{
    int step = 0;
    try
    {
        co_await Conclude(&step);
    }
    catch (const std::exception&)
    {
        Escape("Exception in GameOver", {{"pos", std::to_string(step)}});
    }
}

void BattleEnd::Escape(std::string_view message, const LogFields& fields)
{
    Logger::Exception(std::current_exception(), message, Owner::Tag10, fields);
    The<BattleReturn>().GoToHome().Forget();
}

Task<> BattleEnd::Conclude(int* step)
{
    const sim::PlayerLog* mine = FindMyLog();
    if (!mine) throw std::out_of_range("the battle's log doesn't know the player");
    const bool won = mine->won;
    *step = 1;
    if (!won) GameEvents::ClientLevelWillRestart::Fire();
    LeaveWhatIsDone();
    GameEvents::OnBattleEnd::Fire(_game.GetLevelData(), _log);
    *step = 2;
    Task<Response> report = ReportBattle();
    *step = 3;
    co_await WaitForTutorial(won);
    *step = 4;
    const SO_GameDefs& defs = SO_GameDefs::Current();
    co_await GameDelay(won ? defs.DELAY_BEFORE_VICTORY_SCREEN : defs.DELAY_BEFORE_DEFEAT_SCREEN);
    *step = 5;
    if (report.IsRunning()) ShowThatItTakesLong().Forget();
    _response = co_await report;
    *step = 6;
    co_await ShowResult();
}

void BattleEnd::LeaveWhatIsDone()
{
    The<TooltipManager>().ClearTooltip();
    The<EntityPickingService>().DeselectAny();
    _game.CancelHeroPlacement();
}

// Reports a battle on this device to the game server. A match server sends its own report.
Task<BattleEnd::Response> BattleEnd::ReportBattle()
{
    const BattleRun& run = _game.GetRun();
    const bool isRemoteMatch = run.isRemotePlay && run.mode == sim::GameMode::PlayerVsPlayer;
    Response response;
    if (!isRemoteMatch) response = co_await The<WorldService>().EndBattle(run.battleId, run.playerId, _log);
    co_return response ? response : std::make_shared<gamemsg::EndBattleResponseT>();
}

bool BattleEnd::IsHeldBack(bool won) const
{
    return _hold && !(won ? _hold->allowWin : _hold->allowLoss);
}

Task<> BattleEnd::WaitForTutorial(bool won)
{
    if (_hold) _state.SetState(WaitingForBattleEndTutorial);
    while (IsHeldBack(won)) co_await _holdChange.Next();
}

Task<> BattleEnd::ShowThatItTakesLong()
{
    const std::string battleId = _game.GetRun().battleId;
    co_await GameDelay(SO_GameDefs::Current().DELAY_BEFORE_WAITING_FOR_BATTLE_END);
    if (_isOver && !_response && battleId == _game.GetRun().battleId) _state.SetState(WaitingForBattleEnd);
}

// --- the result

Task<> BattleEnd::ShowResult()
{
    const data::LevelDataT& level = *_game.GetLevelData();
    The<BattleReturn>().LastLevelId = level.Id;
    const bool won = FindMyLog()->won;
    if (won) The<QuestService>().SendBattleQuestsProgress(_log);

    if (_game.IsPvp()) return ShowMatchResult();
    if (IsHeldBack(won))
    {
        _held = won ? Held::Victory : Held::Defeat;
        return DoneTask();
    }
    return ShowDialog(won ? Held::Victory : Held::Defeat, _log.endReason == sim::BattleEndReason::Quit);
}

// Throws if the dialog hasn't appeared: the player would be stuck in a battle that is over.
Task<> BattleEnd::ShowDialog(Held result, bool didQuit)
{
    co_await (result == Held::Victory ? ShowVictory() : ShowDefeat(didQuit));
    if (!The<ScreenDirector>().GetCurrentDialog()) throw std::runtime_error("the result can't be shown");
}

HeroRecords BattleEnd::GetTeam() const
{
    const auto& heroes = The<HeroService>();
    HeroRecords team;
    for (const sim::HeroSnapshot& hero : _game.GetRun().heroes)
        if (const HeroRecord own = heroes.GetHero(hero.HeroUniqueId)) team.push_back(own); // the other heroes are lent
    return team;
}

Task<> BattleEnd::ShowVictory()
{
    The<AudioManager>().PlaySFX("music_stinger_victory");
    const BattleRun& run = _game.GetRun();
    const int stars = FindMyLog()->starsEarned;
    return The<IBattleScreens>().ShowVictory(
        {.numOfStarsToDisplay = stars,
         .showNextLevel = _game.DoesNextLevelExist(),
         .callback = {this, [this](auto request, int index) { OnVictoryReturn(request, index); }},
         .restrictVictoryButtons = _buttons,
         .levelData = run.level,
         .rewards = _response->Rewards,
         .autoUnlocked = run.level->Autoplayable && !run.autoLogExistedAtStart && stars > 2,
         .wasAuto = _game.GameStartedAsAuto(),
         .duration = _log.durationInSecs,
         .team = GetTeam(),
         .onShown = Delegate<void()>::To<&BattleEnd::OnResultShown>(this)});
}

Task<> BattleEnd::ShowDefeat(bool didQuit)
{
    return The<IBattleScreens>().ShowDefeat(
        {.didQuit = didQuit,
         .callback = Delegate<void(DefeatData::RequestState)>::To<&BattleEnd::OnDefeatReturn>(this),
         .forceRetryIfLoss = _forcesRetry,
         .levelData = _game.GetLevelData(),
         .rewards = _response->Rewards,
         .onShown = Delegate<void()>::To<&BattleEnd::OnResultShown>(this)});
}

Task<> BattleEnd::ShowMatchResult()
{
    auto* screens = ServicesManager::Get<IMatchScreens>();
    const bool won = FindMyLog()->won;
    if (screens)
    {
        co_await screens->ShowGameOver({_game.GetRun().match, won, _log, _response});
        OnResultShown();
    }
    else
        The<BattleReturn>().GoToHome().Forget();
}

Task<> BattleEnd::ShowHeld(Held result)
{
    try
    {
        co_await ShowDialog(result, false);
    }
    catch (const std::exception&)
    {
        Escape("Exception in OnRestrictGameEndRequest");
    }
}

void BattleEnd::OnRestrictGameEndRequest(const TutorialEvents::RestrictGameEnd& hold)
{
    _hold = hold;
    const bool showsDefeat = _held == Held::Defeat && hold.allowLoss;
    const bool showsVictory = _held == Held::Victory && hold.allowWin;
    if (showsDefeat || showsVictory) ShowHeld(std::exchange(_held, Held::Nothing)).Forget();
    _holdChange.Tell();
}

// --- leaving the battle

// Describes for the log how far the return got. For two ways, the step is one higher once the dialog is closed.
static LogFields DescribeReturn(VictoryData::RequestState request, int index)
{
    struct Way
    {
        const char* name;
        int step;
        bool closesDialogFirst = false;
    };
    static constexpr std::array<Way, 7> ways{{{"NextLevel", 10, true},
                                              {"MainMenu", 7, true},
                                              {"Restart", 5},
                                              {"Home", 15},
                                              {"Map", 17},
                                              {"HeroReward", 19},
                                              {"TeamSelect", 13}}};
    const Way& way = ways.at(static_cast<std::size_t>(request));
    const bool isClosed = !The<ScreenDirector>().IsScreenOrDialogInStack("ui-screen-victory");
    return {{"requestState", way.name},
            {"index", std::to_string(index)},
            {"step", std::to_string(way.step + (way.closesDialogFirst && isClosed))}};
}

static Task<> TellFailure(Task<> way, VictoryData::RequestState request, int index)
{
    try
    {
        co_await std::move(way);
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "OnVictoryReturnError", Owner::Tag10,
                          DescribeReturn(request, index));
    }
}

void BattleEnd::OnVictoryReturn(VictoryData::RequestState request, int index)
{
    using enum VictoryData::RequestState;
    using InitStyle = BattleReturn::InitStyle;
    auto& out = The<BattleReturn>();
    const std::string levelId = _game.GetLevelData()->Id;
    const auto follow = [&](Task<> way) { TellFailure(std::move(way), request, index).Forget(); };
    switch (request)
    {
    case NextLevel: return follow(out.GoToNextLevel(levelId));
    case MainMenu: return follow(out.GoBackToLevelSelect(levelId, InitStyle::Nothing));
    case Restart: return follow(_game.RequestRestartLevel());
    case Home: return follow(out.GoToHome());
    case Map: return follow(out.GoToMap(levelId, InitStyle::SelectNextLevel));
    case HeroReward: return follow(ShowHeroReward(index));
    case TeamSelect: return _game.GoToTeamSelect();
    }
}

void BattleEnd::OnDefeatReturn(DefeatData::RequestState request)
{
    using enum DefeatData::RequestState;
    using InitStyle = BattleReturn::InitStyle;
    auto& out = The<BattleReturn>();
    const std::string levelId = _game.GetLevelData()->Id;
    switch (request)
    {
    case NextLevel: return out.GoBackToLevelSelect(levelId, InitStyle::OpenLevel).Forget();
    case MainMenu:
    case Map: return out.GoBackToLevelSelect(levelId, InitStyle::Nothing).Forget();
    case Restart: return _game.RequestRestartLevel().Forget();
    case Home: return out.GoToHome().Forget();
    case TeamSelect: return _game.GoToTeamSelect();
    case Custom: return;
    }
}

// Shows the hero that was won, and hides the battle as soon as the transition covers it.
Task<> BattleEnd::ShowHeroReward(int index)
{
    const auto& rewards = _response->Rewards;
    if (index >= 0 && static_cast<std::size_t>(index) < rewards.size())
    {
        const HeroPreview preview = The<AccountService>().ShowHeroRewardPreview(
            LootReward::BuildFromServerReward(*rewards[static_cast<std::size_t>(index)]), true);
        co_await preview.covered;
        _game.SetLevelVisible(false);
        co_await preview.ended;
    }
    using enum TutorialEvents::VictoryButtons;
    using Request = VictoryData::RequestState;
    const auto next = [this] {
        switch (_heroPreviewReturn)
        {
        case MainMenu: return Request::MainMenu;
        case Restart: return Request::Restart;
        case NextLevel: return Request::NextLevel;
        case Map: return Request::Map;
        case TeamSelect: return Request::TeamSelect;
        default: return Request::Home;
        }
    }();
    OnVictoryReturn(next, 0);
}
} // namespace battle
