// Developer's commands for writing tutorials.
#include "ZorvikCore/ClosestWord.h"
#include "ZorvikCore/DebugCommand.h"
#include "engine/scene/Engine.h"
#include "services/IsSomebodyPlaying.h"
#include "toolkit/ResourceCache.h"
#include "tutorial/Sequence.h"
#include "tutorial/TutorialService.h"

namespace tutorial
{
// Plays a tutorial, whose file is read again each time.
static Task<DebugResult> PlayTutorial(std::string name, std::optional<std::string> checkpoint)
{
    NeedPlayer();
    auto& cache = The<ResourceCache>();
    auto* engine = engine::Engine::Current();
    if (!engine) co_return DebugResult{false, "The game has not started"};
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
    cache.RemoveGroup("tutorial");
    cache.UnloadUnused();
    const auto sequence = co_await engine->Part<engine::Assets>().Load<Sequence>(name);
    if (!sequence) co_return DebugResult{false, sequence.error};
    std::string mistakes;
    for (const std::string& mistake : sequence->mistakes) mistakes += "\n" + mistake;
    const std::string start = checkpoint.value_or("");
    if (!co_await The<TutorialService>().Play(name, start).started)
        co_return DebugResult{false, "It has no step or part with the id \"" + start + "\""};
    co_return DebugResult{mistakes.empty(), mistakes.empty() ? "It plays" : "It plays without" + mistakes};
}

static Task<DebugResult> ForgetTutorial(std::string name)
{
    auto* tutorials = ServicesManager::Get<TutorialService>();
    if (!tutorials) return DoneTask(DebugResult{false, "The game has not started"});
    const bool wasPlayed = tutorials->ForgetTutorialRecord(name);
    return DoneTask(
        DebugResult{wasPlayed, wasPlayed ? "It comes again where it came before"
                                         : "It hasn't been played" + DidYouMean(name, tutorials->PlayedTutorials())});
}

static const DebugCommand forget{"Forget Tutorial", "A lesson that was played comes again. Format is 'tutorial_name'",
                                 &ForgetTutorial};
static const DebugCommand play{
    "Play Tutorial", "Reads a tutorial anew and plays it here. Format is 'tutorial_name', or 'tutorial_name step_id'",
    &PlayTutorial};
} // namespace tutorial
