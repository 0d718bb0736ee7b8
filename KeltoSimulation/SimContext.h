#pragma once
// Builds all systems of a battle, and owns them.
//
//     SimContext context(settings, gameData, abTests);
//     context.Tick();
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoRules/GridRanges.h"
#include "KeltoRules/HeroVariables.h"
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

    // `gameData` and `abTests` must outlive the context.
    SimContext(const EnvSettings& settings, const IGameDataProvider& gameData, const IHasAbDataConfig& abTests);
    ~SimContext();

    // Carries out the players' commands, advances time and builds the update frames. If one of these fails, that is
    // logged, and the others go on.
    void Tick(Commands commands = Commands::Apply);

  private:
    friend ISimContext;
    const EnvSettings _envSettings;
    const IGameDataProvider& _gameData;
    const AbGameDataProvider _abGameData;
    ScratchLists _scratchLists;

    // The systems are built in this order. It is also the order of their listeners, and of their turns in the main time
    // stream. The controller is a pointer, so that it can be destroyed first.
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
