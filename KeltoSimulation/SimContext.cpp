#include "KeltoSimulation/SimContext.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
SimContext::SimContext(const EnvSettings& settings, const IGameDataProvider& gameData, const IHasAbDataConfig& abTests)
    : _envSettings(settings), _gameData(gameData), _abGameData(gameData, abTests)
{
}

SimContext::~SimContext()
{
    // Units, players and lanes use all other systems, so they are destroyed first. Listeners aren't notified of this.
    _eventHub.Dispose();
    _entitySystem.FreeAll();
    _simController.reset();
}

template <class Stage>
static void Run(std::string_view error, Stage stage)
{
    try
    {
        stage();
    }
    catch (...)
    {
        Logger::Exception(std::current_exception(), error, Owner::Tag10);
    }
}

void SimContext::Tick(Commands commands)
{
    PreSimTickEvent::Fire(_eventHub);
    if (commands == Commands::Apply) Run("Exception in ProcessInputs", [this] { _simInputProcessor.ProcessInputs(); });
    Run("Exception in TimeSystem Tick", [this] { _timeSystem.Tick(); });
    Run("Exception in BuildUpdateFrames", [this] { _viewDataCollector.BuildUpdateFrames(); });
    _entitySystem.Sweep();
}

// clang-format off
SimContext& ISimContext::Self() { return static_cast<SimContext&>(*this); }
const EnvSettings& ISimContext::GetEnvSettings() { return Self()._envSettings; }
const IGameDataProvider& ISimContext::GetGameDataProvider() { return Self()._gameData; }
const AbGameDataProvider& ISimContext::GetAbGameDataFetcher() { return Self()._abGameData; }
EventHub& ISimContext::GetEventHub() { return Self()._eventHub; }
ScratchLists& ISimContext::GetScratchLists() { return Self()._scratchLists; }
SimRandom& ISimContext::GetRandomizer() { return Self()._random; }
void ISimContext::SeedRandomizer(std::optional<int> seed) { Self()._random = SimRandom(seed); }
SimTimeSystem& ISimContext::GetTimeSystem() { return Self()._timeSystem; }
EntitySystem& ISimContext::GetEntitySystem() { return Self()._entitySystem; }
SkillContextSystem& ISimContext::GetSkillContextSystem() { return Self()._skillContextSystem; }
const HeroVarSystem& ISimContext::GetVarSystem() { return Self()._varSystem; }
SimulationProjectileSystem& ISimContext::GetProjSystem() { return Self()._projSystem; }
SimViewDataCollector& ISimContext::GetSimViewCollectionSystem() { return Self()._viewDataCollector; }
CombatManager& ISimContext::GetCombatManager() { return Self()._combatManager; }
PhysicsSystem& ISimContext::GetPhysicsSystem() { return Self()._physicsSystem; }
const SkillDefinitionLibrary& ISimContext::GetSkillDefs() { return Self()._skillDefLibrary; }
SimController& ISimContext::GetSimController() { return *Self()._simController; }
AffectorSystem& ISimContext::GetAffectorSystem() { return Self()._affectorSystem; }
UnitFactory& ISimContext::GetUnitFactory() { return Self()._unitFactory; }
AutoplaySystem& ISimContext::GetAutoplaySystem() { return Self()._autoplaySystem; }
AutoState ISimContext::GetAutoState() { return Self()._autoplaySystem.GetState(); }
const GridRangeLibrary& ISimContext::GetGridRangeLibrary() { return Self()._rangeLibrary; }
const StatScalingLibrary& ISimContext::GetStatScaling() { return Self()._statScalingLibrary; }
StatusEffectLibrary& ISimContext::GetStatusEffectLibrary() { return Self()._statusEffectLibrary; }
SimInputProcessor& ISimContext::GetSimInputProcessor() { return Self()._simInputProcessor; }
// clang-format on
} // namespace sim
