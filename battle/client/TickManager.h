#pragma once
// The battle's pace on the screen: from the player's speed, unless somebody pauses it or slows it down.
//
//     OnGameTick::RegisterListener<&FloatingText::OnTick>(this);      // seconds of the battle, none while it is paused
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

// The time for materials that move by themselves: seconds of the battle, or of the game where there is none.
void ShareTime(float seconds);

class TickManager : public Service
{
  public:
    using Preference = Delegate<sim::TickModePreferences()>;

    explicit TickManager(bool isPvp);
    void Heed(Preference preference) { _heeded.push_back(std::move(preference)); } // the first who has one decides

    void StartTicking() { _hasStartedTicking = true; } // before, the battle's time stands still
    void Update();                                     // in each frame, by the battle's session

    sim::TickModePreferences GetActiveTickMode() const;
    float GetTimeScale() const { return _timeScale; }
    float TimeSinceStartup() const { return _timeSinceStartup; } // seconds of the battle
    float GetDebugModifier() const { return 1; }

    float GetGameSpeed() const { return _gameSpeeds[_gameSpeedIndex]; }
    float ToggleGameSpeed(); // to the next one, and from the last to the first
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
