#include "battle/client/TickManager.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/GameEvents.h"
#include "battle/client/GameState.h"
#include "engine/scene/Engine.h"
#include "engine/world/World.h"
#include "net/ConnectionEvents.h"
#include "services/above/ITutorials.h"
#include "shell/OverlayManager.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/screens/ScreenDirector.h"

namespace battle
{
using sim::TickModePreferences;

static constexpr float slowMotion = 0.1f;

static bool IsAbout(float a, float b)
{
    return std::abs(a - b) <= 1e-6f * std::max({1e-2f, std::abs(a), std::abs(b)});
}

TickManager::TickManager(bool isPvp)
{
    if (ServicesManager::Has<GameDataService>())
        _gameSpeeds = isPvp ? std::vector{Constants().GetPvpGameSpeed()} : Constants().GetGameSpeeds();
    std::erase_if(_gameSpeeds, [](float speed) { return !(speed > 0); }); // the battle would stand still
    if (_gameSpeeds.empty()) _gameSpeeds = {1};
    net::SessionExpired::RegisterListener<&TickManager::OnSessionExpired>(this);
    net::SessionResumed::RegisterListener<&TickManager::OnSessionResumed>(this);
}

// Returns whether the battle has to wait for the player, who would lose it meanwhile. A match on a server can't wait.
bool TickManager::IsPlayerAway() const
{
    const auto& game = The<IGame>();
    if (game.IsRemotePlay()) return false;
    const auto* overlays = ServicesManager::Get<OverlayManager>();
    const auto* director = ServicesManager::Get<ScreenDirector>();
    const bool isElsewhere =
        director && director->GetCurrentScreenKey() != "level" && director->IsScreenOrDialogInStack("ui-screen-level");
    const bool canAct = !director || (director->TakesTouches() && director->GetCurrentDialogKey() != "generic_dialog");
    const bool isInBackground = engine::Engine::Current()->Part<AppLoopEventSource>().IsInBackground();
    return _isResumingSession || isElsewhere || (overlays && overlays->TellsWhyNot()) ||
           (!game.GameStartedAsAuto() && (!canAct || isInBackground));
}

TickModePreferences TickManager::GetActiveTickMode() const
{
    using enum TickModePreferences;
    if (IsPlayerAway()) return Paused;
    if (auto* tutorials = ServicesManager::Get<ITutorials>(); tutorials && tutorials->PausesBattle()) return Paused;
    for (const Preference& ask : _heeded)
        if (const auto preference = ask ? ask() : NoPreference; preference != NoPreference) return preference;
    return Normal;
}

float TickManager::CalculateTimeScale() const
{
    switch (GetActiveTickMode())
    {
    case TickModePreferences::Paused: return 0;
    case TickModePreferences::SlowMo: return slowMotion * GetDebugModifier();
    case TickModePreferences::Normal: return GetGameSpeed() * GetDebugModifier();
    case TickModePreferences::NoPreference: break;
    }
    return GetDebugModifier();
}

void TickManager::Update()
{
    if (!_hasStartedTicking) return;
    const float scale = CalculateTimeScale();
    if (!IsAbout(scale, _timeScale))
    {
        _timeScale = scale;
        GameEvents::OnGameTickScaleChanged::Fire(scale);
    }
    const float dt = static_cast<float>(MainLoop::FrameTime()) * _timeScale;
    _timeSinceStartup += dt;
    if (dt > 0)
    {
        if (_isResumingSession) return;
        OnGameTick::Fire(dt);
    }
    ShareTime(_timeSinceStartup);
}

void ShareTime(float t)
{
    auto* engine = engine::Engine::Current();
    if (!engine) return;
    engine::Values& globals = engine->Part<engine::World>().Globals();
    globals.Set(engine::ValueId("_ZorvikTime"), engine::Vec4{t / 20, t, 2 * t, 3 * t});
    globals.Set(engine::ValueId("_ZorvikSinTime"),
                engine::Vec4{std::sin(t / 8), std::sin(t / 4), std::sin(t / 2), std::sin(t)});
    globals.Set(engine::ValueId("_ZorvikCosTime"),
                engine::Vec4{std::cos(t / 8), std::cos(t / 4), std::cos(t / 2), std::cos(t)});
}

float TickManager::ToggleGameSpeed()
{
    _gameSpeedIndex = (_gameSpeedIndex + 1) % _gameSpeeds.size();
    GameEvents::GameplaySpeedChangedEvent::Fire(GetGameSpeed());
    return GetGameSpeed();
}

void TickManager::SetToFastest()
{
    _gameSpeedIndex = _gameSpeeds.size() - 1;
    GameEvents::GameplaySpeedChangedEvent::Fire(GetGameSpeed());
}

float TickManager::ResetGameSpeed()
{
    _gameSpeedIndex = 0;
    return GetGameSpeed();
}
} // namespace battle
