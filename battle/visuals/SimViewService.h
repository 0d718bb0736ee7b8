#pragma once
// The battle as the client sees it. Frames of the simulation come in, and in each frame of the screen the views, players,
// effects and events get what is shown of them.
//
//     auto& view = The<SimViewService>();
//     PlayerView* player = view.GetLocalPlayerView();
//     if (HeroGameplayView* hero = view.GetEntityViewManager().TryGetHeroView(handle)) ...
//     const int left = view.GetCombatStats().GetTotalEnemyCount() - view.GetCombatStats().GetKilledEnemies();
//
// It is there from the loading of a battle until the player has left it.
#include "KeltoRules/BattleEnums.h"
#include "KeltoSimulation/frames/SimViewDataCollector.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/visuals/EntityViewManager.h"
#include "battle/visuals/LevelMapView.h"
#include "battle/visuals/PlayerView.h"

namespace data
{
struct LevelCombatControllerDataT;
}

namespace battle
{
class ClientUpdateBuffer;
struct FrameEffects;
class SimToClientProjectileDispatcher;
class TimeStreamNotifier;

// How the simulation runs, as its frames tell.
class GameSimStateView
{
  public:
    sim::SimControllerState GetSimState() const { return _simState; }
    sim::AutoState GetAutoState() const { return _autoState; }
    sim::TickModePreferences GetCurSimTickMode() const { return _tickMode; }

    void ProcessUpdate(const frames::SimUpdateFrameT& frame);

  private:
    sim::SimControllerState _simState{};
    sim::AutoState _autoState{};
    sim::TickModePreferences _tickMode{};
};

// The waves of the player's lane, and how many enemies have gone.
class SimCombatInfo : public Object
{
  public:
    using Step = const data::LevelCombatControllerDataT*;

    bool WavesStarted() const { return !_curStepId.empty(); }
    Step GetStep(std::string_view stepId) const; // or nothing
    Step GetCurrentStep() const { return GetStep(_curStepId); }
    Step GetFirstStep() const { return _steps.empty() ? nullptr : _steps.front(); }
    std::string GetFinalStepId() const;
    int GetTotalEnemyCount() const { return _totalEnemyCount; }
    int GetKilledEnemies() const { return _killedEnemies; }
    int GetLeakedEnemies() const { return _leakedEnemies; }
    bool IsSuddenDeath() const; // of a match whose time is up

    // --- for the SimViewService
    void Init(const std::string& levelId);
    void RestartLevel();

  private:
    void InitCombatController(const std::string& levelCombatId);
    void OnUnitDestroyed(const frames::UnitDestroyedEventDataT& destroyed);
    void OnStepAdvanced(const frames::CombatStepAdvancedEventDataT& step);
    void OnCombatControllerStarted(const frames::CombatControllerStartedEventDataT& started);

    std::string _levelId, _levelCombatId, _curStepId;
    std::vector<Step> _steps;
    int _totalEnemyCount = 0, _killedEnemies = 0, _leakedEnemies = 0;
};

struct SimViewInitState
{
    std::string levelId;
    bool isRemoteHosted = false;
    bool considerAsFirstClear = false;
    const sim::SimInitResultPlayerData* localPlayer = nullptr;
    const sim::SimInitResultPlayerData* otherPlayer = nullptr; // in matches
};

class SimViewService : public Service, public sim::ISimListener
{
  public:
    SimViewService();
    ~SimViewService() override;
    void OnDestroy() override;

    PlayerView* GetLocalPlayerView() const { return _localPlayer.get(); } // nothing before it is connected
    PlayerView* GetOpponentPlayerView() const { return _opponent.get(); } // only in matches
    PlayerView* TryGetPlayerViewFromHandle(sim::PlayerHandle player) const;
    sim::PlayerHandle GetLocalPlayerHandle() const;
    bool IsLocalPlayer(sim::PlayerHandle player) const;

    LevelMapView* GetMapView() const { return _mapView.get(); } // nothing before it is connected
    EntityViewManager& GetEntityViewManager() { return *_entityViews; }
    const GameSimStateView& GetGameSimView() const { return _gameSimView; }
    const SimCombatInfo& GetCombatStats() const { return *_combatStats; }
    bool IsMirrored() const { return _isMirrored; }

    // Seconds since the battle began, and when its first wave did.
    float GetMainSimElapsedTime() const;
    float GetElapsedTimeAtCombatStart() const;

    // --- for the battle's session
    bool ConnectToSim(const SimViewInitState& init);
    void ReceiveUpdate(std::uint32_t frameNumber, std::span<const std::uint8_t> frames) override;
    void ReceiveUpdateBytes(std::span<const std::uint8_t> frames); // of a match server
    void ProcessTime();                                            // in each frame
    void RestartLevel();
    // Many frames are shown at once, as to who comes back into a match: nobody could follow hits and their sounds.
    bool IsCatchingUp() const;
    double MsSinceLastUpdate() const; // -1 before the first
    bool FirstUpdateReceived() const;
    std::uint32_t GetLastFrameReceived() const;

  private:
    void Show(const UpdateState& update);

    std::unique_ptr<LevelMapView> _mapView;
    std::unique_ptr<ClientUpdateBuffer> _updateBuffer;
    std::unique_ptr<UpdateState> _shown;
    Owned<EntityViewManager> _entityViews = Make<EntityViewManager>();
    Owned<PlayerView> _localPlayer, _opponent;
    GameSimStateView _gameSimView;
    Owned<SimCombatInfo> _combatStats = Make<SimCombatInfo>();
    std::unique_ptr<TimeStreamNotifier> _timeStreams;
    std::unique_ptr<FrameEffects> _effects;
    Owned<SimToClientProjectileDispatcher> _projectiles;
    bool _isMirrored = false;
    bool _isBusy = false;
};
} // namespace battle
