#pragma once
// Builds all systems of a battle, and owns them.
//
//     SimContext context(settings, gameData, abTests);
//     context.Tick();
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoRules/GridRanges.h"
#include "KeltoRules/PhysicsSystem.h"
#include "KeltoRules/SkillDefinitions.h"
#include "KeltoRules/StatScalingLibrary.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/SimRandom.h"
#include "KeltoSimulation/battle/AutoplaySystem.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/combat/StatusEffects.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/frames/SimInputProcessor.h"
#include "KeltoSimulation/frames/SimViewDataCollector.h"
#include "KeltoSimulation/skills/AffectorSystem.h"
#include "KeltoSimulation/skills/SimulationProjectileSystem.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include "KeltoSimulation/units/UnitFactory.h"
#include "ZorvikCore/TypeName.h"

namespace sim
{
class SimContext : public ISimContext
{
  public:
    enum class Commands
    {
        Apply,
        Wait
    };

    // Game data and groups must outlive it.
    SimContext(const EnvSettings& settings, const IGameDataProvider& gameData, const IHasAbDataConfig& abTests);
    ~SimContext() override;

    // One step of everything. What fails on the way is logged, and the rest goes on.
    void Tick(Commands commands = Commands::Apply);

    // clang-format off
    const EnvSettings& GetEnvSettings() override { return _envSettings; }
    const IGameDataProvider& GetGameDataProvider() override { return _gameData; }
    const AbGameDataProvider& GetAbGameDataFetcher() override { return _abGameData; }
    EventHub& GetEventHub() override { return _eventHub; }
    ScratchLists& GetScratchLists() override { return _scratchLists; }
    SimRandom& GetRandomizer() override { return _random; }
    void SeedRandomizer(std::optional<int> seed) override { _random = SimRandom(seed); }
    SimTimeSystem& GetTimeSystem() override { return _timeSystem; }
    EntitySystem& GetEntitySystem() override { return _entitySystem; }
    SkillContextSystem& GetSkillContextSystem() override { return _skillContextSystem; }
    const HeroVarSystem& GetVarSystem() override { return _varSystem; }
    SimulationProjectileSystem& GetProjSystem() override { return _projSystem; }
    SimViewDataCollector& GetSimViewCollectionSystem() override { return _viewDataCollector; }
    CombatManager& GetCombatManager() override { return _combatManager; }
    PhysicsSystem& GetPhysicsSystem() override { return _physicsSystem; }
    const SkillDefinitionLibrary& GetSkillDefs() override { return _skillDefLibrary; }
    SimController& GetSimController() override { return *_simController; }
    AffectorSystem& GetAffectorSystem() override { return _affectorSystem; }
    UnitFactory& GetUnitFactory() override { return _unitFactory; }
    AutoplaySystem& GetAutoplaySystem() override { return _autoplaySystem; }
    AutoState GetAutoState() override { return _autoplaySystem.GetState(); }
    const GridRangeLibrary& GetGridRangeLibrary() override { return _rangeLibrary; }
    const StatScalingLibrary& GetStatScaling() override { return _statScalingLibrary; }
    StatusEffectLibrary& GetStatusEffectLibrary() override { return _statusEffectLibrary; }
    SimInputProcessor& GetSimInputProcessor() override { return _simInputProcessor; }
    // clang-format on

  private:
    const EnvSettings _envSettings;
    const IGameDataProvider& _gameData;
    const AbGameDataProvider _abGameData;
    ScratchLists _scratchLists;

    // The systems are built in this order: it is that of their listeners, and of those who subscribe to the main time
    // stream. The controller is a pointer because it goes first.
    EventHub _eventHub;
    SimTimeSystem _timeSystem{*this};
    EntitySystem _entitySystem{*this};
    SkillContextSystem _skillContextSystem{*this};
    HeroVarSystem _varSystem{_gameData};
    SimulationProjectileSystem _projSystem{*this};
    SimViewDataCollector _viewDataCollector{*this};
    CombatManager _combatManager{*this};
    PhysicsSystem _physicsSystem{_eventHub};
    SkillDefinitionLibrary _skillDefLibrary{_gameData.GetResource<SO_SkillScripts>()};
    std::unique_ptr<SimController> _simController = std::make_unique<SimController>(*this);
    AffectorSystem _affectorSystem{*this};
    UnitFactory _unitFactory{*this};
    AutoplaySystem _autoplaySystem{*this};
    GridRangeLibrary _rangeLibrary{_gameData, _varSystem};
    StatScalingLibrary _statScalingLibrary{_gameData};
    StatusEffectLibrary _statusEffectLibrary{*this};
    SimInputProcessor _simInputProcessor{*this};
    SimRandom _random;
};
} // namespace sim
