#pragma once
// The battle as the client sees it. It receives frames of the simulation; in each frame of the screen, it updates the
// views, players and effects, and fires the events.
//
//     auto& view = The<SimViewService>();
//     PlayerView* player = view.GetLocalPlayerView();
//     if (HeroGameplayView* hero = view.GetEntityViewManager().TryGetHeroView(handle)) ...
//     const int left = view.GetCombatStats().GetTotalEnemyCount() - view.GetCombatStats().GetKilledEnemies();
//
// It exists from the loading of a battle until the player has left it.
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

// The state of the simulation, according to its frames.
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

// The waves of the player's lane, and how many enemies were killed or leaked.
class SimCombatInfo : public Object
{
  public:
    using Step = const data::LevelCombatControllerDataT*;

    bool WavesStarted() const { return !_curStepId.empty(); }
    Step GetStep(std::string_view stepId) const; // or null
    Step GetCurrentStep() const { return GetStep(_curStepId); }
    Step GetFirstStep() const { return _steps.empty() ? nullptr : _steps.front(); }
    std::string GetFinalStepId() const;
    int GetTotalEnemyCount() const { return _totalEnemyCount; }
    int GetKilledEnemies() const { return _killedEnemies; }
    int GetLeakedEnemies() const { return _leakedEnemies; }
    bool IsSuddenDeath() const; // in a match whose time is up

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
    const sim::SimInitResultPlayerData* otherPlayer = nullptr; // only in matches
};

class SimViewService : public Service, public sim::ISimListener
{
  public:
    SimViewService();
    ~SimViewService() override;
    void OnDestroy() override;

    PlayerView* GetLocalPlayerView() const { return _localPlayer.get(); } // null until connected
    PlayerView* GetOpponentPlayerView() const { return _opponent.get(); } // only in matches
    PlayerView* TryGetPlayerViewFromHandle(sim::PlayerHandle player) const;
    sim::PlayerHandle GetLocalPlayerHandle() const;
    bool IsLocalPlayer(sim::PlayerHandle player) const;

    LevelMapView* GetMapView() const { return _mapView.get(); } // null until connected
    EntityViewManager& GetEntityViewManager() { return *_entityViews; }
    const GameSimStateView& GetGameSimView() const { return _gameSimView; }
    const SimCombatInfo& GetCombatStats() const { return *_combatStats; }
    bool IsMirrored() const { return _isMirrored; }

    // Seconds from the battle's beginning until now, and until its first wave began.
    float GetMainSimElapsedTime() const;
    float GetElapsedTimeAtCombatStart() const;

    // --- for the battle's session
    bool ConnectToSim(const SimViewInitState& init);
    void ReceiveUpdate(std::uint32_t frameNumber, std::span<const std::uint8_t> frames) override;
    void ReceiveUpdateBytes(std::span<const std::uint8_t> frames); // from a match server
    void ProcessTime();                                            // called each frame
    void RestartLevel();
    // Returns whether many frames are processed at once, as after rejoining a match: hits and their sounds are skipped.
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
