#pragma once
// Leads from the end of the simulation to the result on the screen: reports a battle on this device to the game server,
// waits while a tutorial delays the result, and shows the result's dialog.
//
// It lives as long as the battle. From the result, BattleReturn takes the player to the next screen.
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/Change.h"
#include "ZorvikCore/Logger.h"
#include "battle/above/IBattleScreens.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/game/GameController.h"

namespace gamemsg
{
struct EndBattleResponseT;
}

namespace sim
{
struct BattleEndData;
}

namespace battle
{
class BattleEnd : public Object
{
  public:
    BattleEnd(GameController& game, GameStateMachine& state);

    void Restart(); // call this when the level is restarted
    const sim::BattleLog* GetLog() const { return _isOver ? &_log : nullptr; }

  private:
    using Response = std::shared_ptr<gamemsg::EndBattleResponseT>;

    enum class Held // the result that a tutorial delays
    {
        Nothing,
        Defeat,
        Victory
    };

    void OnBattleEnd(const sim::BattleEndData& end);
    Task<> GameOver();
    Task<> Conclude(int* step);
    void LeaveWhatIsDone();
    Task<Response> ReportBattle();
    bool IsHeldBack(bool won) const; // whether a tutorial delays the result
    Task<> WaitForTutorial(bool won);
    Task<> ShowThatItTakesLong();

    Task<> ShowResult();
    Task<> ShowDialog(Held result, bool didQuit);
    Task<> ShowHeld(Held result);
    void Escape(std::string_view message, const LogFields& fields = {}); // only in a catch block
    Task<> ShowVictory();
    Task<> ShowDefeat(bool didQuit);
    Task<> ShowMatchResult();
    void OnResultShown() { _state.SetState(GameState::GameOver); }
    const sim::PlayerLog* FindMyLog() const;
    HeroRecords GetTeam() const;

    void OnRestrictGameEndRequest(const TutorialEvents::RestrictGameEnd& hold);
    void OnRestrictVictoryButtons(const TutorialEvents::RestrictVictoryButtons& buttons) { _buttons = buttons; }
    void OnSetHeroPreviewReturn(TutorialEvents::VictoryButtons button) { _heroPreviewReturn = button; }

    void OnVictoryReturn(VictoryData::RequestState request, int index);
    void OnDefeatReturn(DefeatData::RequestState request);
    Task<> ShowHeroReward(int index);

    GameController& _game; // owns this object
    GameStateMachine& _state;

    sim::BattleLog _log;
    Response _response;
    bool _isOver = false, _forcesRetry = false;

    std::optional<TutorialEvents::RestrictGameEnd> _hold;
    Change _holdChange;
    Held _held = Held::Nothing;
    TutorialEvents::RestrictVictoryButtons _buttons;
    TutorialEvents::VictoryButtons _heroPreviewReturn = TutorialEvents::VictoryButtons::Home;
};
} // namespace battle
