#pragma once
// Sets how fast the battle runs on the screen: at the speed that the player has chosen, unless something pauses it or
// slows it down.
//
//     OnGameTick::RegisterListener<&FloatingText::OnTick>(this);      // seconds of the battle; not fired while paused
//     const float speed = The<TickManager>().ToggleGameSpeed();
//     The<TickManager>().Heed(TickManager::Preference::To<&Camera::GetPreferredTickMode>(camera));
#include "KeltoRules/BattleEnums.h"
#include "ZorvikCore/Delegate.h"
#include <vector>

namespace battle
{
struct OnGameTick : Event<OnGameTick, float /*seconds*/>
{
};

// Sets the time for materials that move by themselves: the battle's seconds, or the game's if there is no battle.
void ShareTime(float seconds);

class TickManager : public Service
{
  public:
    using Preference = Delegate<sim::TickModePreferences()>;

    explicit TickManager(bool isPvp);
    void Heed(Preference preference) { _heeded.push_back(std::move(preference)); } // the first with a preference wins

    void StartTicking() { _hasStartedTicking = true; } // until then, the battle's time stands still
    void Update();                                     // called each frame by the battle's session

    sim::TickModePreferences GetActiveTickMode() const;
    float GetTimeScale() const { return _timeScale; }
    float TimeSinceStartup() const { return _timeSinceStartup; } // seconds of the battle
    float GetDebugModifier() const { return 1; }

    float GetGameSpeed() const { return _gameSpeeds[_gameSpeedIndex]; }
    float ToggleGameSpeed(); // switches to the next speed, and from the last to the first
    void SetToFastest();
    float ResetGameSpeed();

  private:
    bool IsPlayerAway() const;
    float CalculateTimeScale() const;
    void OnSessionExpired() { _isResumingSession = true; }
    void OnSessionResumed() { _isResumingSession = false; }

    std::vector<Preference> _heeded;
    std::vector<float> _gameSpeeds;
    std::size_t _gameSpeedIndex = 0;
    float _timeScale = 1;
    float _timeSinceStartup = 0;
    bool _hasStartedTicking = false;
    bool _isResumingSession = false;
};
} // namespace battle
