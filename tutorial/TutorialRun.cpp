#include "tutorial/TutorialRun.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "toolkit/screens/ScreenDirector.h"
#include "tutorial/TutorialService.h"
#include <algorithm>

namespace tutorial
{
REFLECT(DisposableStepPart, StepPart, Field(disposeAfterNStepParts), Field(autoDisposeAfterStepEnds))

TutorialRun::TutorialRun(Options options) : _options(std::move(options)) {}

TutorialRun::~TutorialRun()
{
    if (_overlay) engine::Destroy(_overlay->Host());
}

void TutorialRun::SetTutorial(std::string name, bool writesRecord)
{
    _options.name = std::move(name);
    _options.writesRecord = writesRecord;
}

void TutorialRun::Lock()
{
    TutorialLock::RegisterListener<&TutorialRun::TutorialLocker>(this);
}

// --- the sequence

static bool IsNamed(const std::string& id, const std::string& checkpoint)
{
    return !id.empty() && ToLower(id) == ToLower(checkpoint);
}

static void TellSkipped(const std::string& what)
{
    Logger::Info("<b>" + what + "</b> is deactivated! Skipping!", Owner::Default, {}, ReportingMethod::LocalOnly);
}

Task<> TutorialRun::Play(std::shared_ptr<const Sequence> sequence)
{
    bool isDue = _options.checkpoint.empty(); // parts before a checkpoint are skipped, except a first HardBlocker
    for (std::size_t s = 0; s < sequence->steps.size(); s++)
    {
        const Sequence::Step& step = sequence->steps[s];
        isDue |= IsNamed(step.id, _options.checkpoint);
        if (step.deactivated)
        {
            TellSkipped(Name() + "." + std::to_string(s));
            continue;
        }
        for (const Sequence::Part& part : step.parts)
        {
            isDue |= IsNamed(part.Common().id, _options.checkpoint);
            const bool isFirst = s == 0 && &part == &step.parts.front();
            if (!isDue && !(isFirst && part.kind->type == StepPartTypes::HardBlocker)) continue;
            while (!IsHint() && The<TutorialService>().IsAnyHintPlaying()) co_await The<TutorialService>().NextEnd();
            CountPartBegun();
            co_await PlayPart(part, Name() + "." + std::to_string(s + 1) + "." + std::to_string(part.number));
        }
        std::erase_if(_shown, [](const Shown& shown) { return shown.endsWithStep; });
    }
}

// Plays a part. One that fails counts as done, so that the player doesn't get stuck.
Task<> TutorialRun::PlayPart(Sequence::Part part, std::string internalId)
{
    if (!part.Common().active)
    {
        TellSkipped(internalId);
        co_return;
    }
    Logger::Verbose(Format("[Tutorial] ->\t{0}\t{1}\t->{2}", internalId, ToText(part.kind->type),
                           WriteJson(*part.kind->record, part.record.get())),
                    Owner::Default);
    const auto running = std::make_shared<RunningPart>(internalId, part.kind->type, part.Common());
    running->common.pausesGame |= IsHint();
    _running.push_back(running);
    const Task<> playing = part.kind->play(*this, part.record.get());
    try
    {
        co_await playing;
    }
    catch (const FlowCancelled&)
    {
        if (playing.IsRunning() || !Alive()) throw; // the whole run ends
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "A part of a tutorial failed", Owner::Default,
                          {{"part", internalId}, {"type", ToText(part.kind->type)}});
    }
    std::erase(_running, running);
    The<TutorialService>().OnPartCompleted(*this, *running);
}

std::string TutorialRun::IdWithin()
{
    return _running.empty() ? Name() : _running.back()->internalId + "." + std::to_string(_running.back()->within++);
}

void TutorialRun::EndSequence()
{
    _kept.clear();
    _shown.clear();
    _running.clear();
    if (_overlay) engine::Destroy(_overlay->Host());
    _overlay = nullptr;
    TutorialLock::UnregisterListener<&TutorialRun::TutorialLocker>(this);
    _ended.Set();
}

void TutorialRun::EndByForce()
{
    for (const auto& [what, undo] : _restrictions) undo();
    _restrictions.clear();
    _beyond.clear();
    EndSequence();
}

// --- effects that outlast their part

Effect ShownUntilThen(Ref<engine::SceneObject> object)
{
    return MakeEffect([object] {
        if (object) engine::Destroy(object.Get());
    });
}

TutorialOverlay* TutorialRun::Overlay()
{
    if (!_overlay && (!_ended.IsSet() || Lasts())) _overlay = TutorialOverlay::Make();
    return _overlay.Get();
}

void TutorialRun::Keep(const std::string& what, Effect effect)
{
    _kept[what] = std::move(effect);
}

void TutorialRun::Show(Effect effect, const DisposableStepPart& part)
{
    _shown.push_back({std::move(effect), part.disposeAfterNStepParts, part.autoDisposeAfterStepEnds});
}

void TutorialRun::CountPartBegun()
{
    std::erase_if(_shown, [](Shown& shown) { return shown.partsLeft > 0 && --shown.partsLeft == 0; });
}

void TutorialRun::UndoIfForced(const std::string& what, void (*undo)())
{
    _restrictions[what] = undo;
}

void TutorialRun::KeepBeyondEnd(Owned<Object> object)
{
    _beyond.push_back(std::move(object));
}

void TutorialRun::Drop(const Object* object)
{
    std::erase_if(_beyond, [object](const auto& kept) { return kept.get() == object; });
    if (auto* service = ServicesManager::Get<TutorialService>()) service->ForgetEndedRuns();
}

Task<> TutorialRun::AwaitMissing(Task<> coming, std::string what)
{
    while (coming.IsRunning())
    {
        Miss(what);
        co_await NextFrame();
    }
    ForgetMissing();
}

bool TutorialRun::TakesAllTouches() const
{
    const auto hidden = _kept.find(battleInterface);
    return (_overlay && _overlay->TakesAllTouches()) || (hidden != _kept.end() && hidden->second) ||
           (_options.outer && _options.outer->TakesAllTouches());
}

void TutorialRun::Miss(const std::string& element)
{
    const auto& director = The<ScreenDirector>();
    if (!director.TakesTouches()) return; // something is loading, and the player can see that
    // In a battle, things can take longer. Elsewhere, what doesn't appear soon is on a screen that the player has left.
    const double patience = director.GetCurrentScreenKey() == "level" ? 10 : 3;
    _missingSeconds = TakesAllTouches() ? _missingSeconds + MainLoop::UnscaledFrameTime() : 0;
    if (_missingSeconds < patience) return;
    Logger::Error("A tutorial waits for what isn't there", Owner::Default,
                  {{"part", _running.empty() ? Name() : _running.back()->internalId}, {"element", element}});
    The<TutorialService>().EndByForce(*this);
    throw FlowCancelled{};
}
} // namespace tutorial
