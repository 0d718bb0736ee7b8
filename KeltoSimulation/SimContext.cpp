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
    // Units, players and lanes lean on all other systems, and nobody needs to hear of their end.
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
} // namespace sim
