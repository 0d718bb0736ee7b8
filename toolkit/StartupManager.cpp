#include "toolkit/StartupManager.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Exceptions.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>
#include <array>
#include <utility>

static constexpr std::array<std::string_view, 4> phases{"boot", "login", "systems", "preload"};

static std::vector<const StartStep*>& Steps()
{
    static std::vector<const StartStep*> steps;
    return steps;
}

StartStep::StartStep(std::string stepName, Task<TaskResult> (*runs)(), Options stepOptions)
    : name(std::move(stepName)), options(std::move(stepOptions)), run(runs)
{
    auto& steps = Steps();
    steps.insert(std::ranges::upper_bound(steps, name, {}, &StartStep::name), this);
}

StartStep::~StartStep()
{
    std::erase(Steps(), this);
}

const std::vector<const StartStep*>& StartStep::All()
{
    return Steps();
}

static const StartStep* Find(std::string_view name)
{
    const auto found = std::ranges::find(Steps(), name, &StartStep::name);
    return found == Steps().end() ? nullptr : *found;
}

// Returns the index of the step's phase. `depth` ends the search if steps wait for each other in a circle.
static std::size_t PhaseOf(const StartStep& step, std::size_t depth = 0)
{
    std::size_t latest = 0;
    if (depth > Steps().size()) return latest;
    for (const std::string& name : step.options.after)
    {
        const auto phase = std::ranges::find(phases, name);
        const StartStep* before = phase == phases.end() ? Find(name) : nullptr;
        if (phase != phases.end())
            latest = std::max(latest, static_cast<std::size_t>(phase - phases.begin()));
        else if (before)
            latest = std::max(latest, PhaseOf(*before, depth + 1));
    }
    return latest;
}

const std::string& StartStep::Phase() const
{
    static const std::vector<std::string> names(phases.begin(), phases.end());
    return names[PhaseOf(*this)];
}

static int Milliseconds(double seconds)
{
    return static_cast<int>(seconds * 1000);
}

StartupManager::StartupManager(std::string phase) : _phase(std::move(phase))
{
    for (const StartStep* step : Steps())
        if (step->Phase() == _phase) _works.push_back({.step = step});
}

StartupManager::~StartupManager()
{
    EndWhatRuns();
}

Task<TaskResult> StartupManager::RunPhase(std::string phase)
{
    const auto manager = Make<StartupManager>(std::move(phase));
    co_return co_await manager->Run();
}

Task<TaskResult> StartupManager::Run()
{
    _startTime = Clock::Seconds();
    TaskResult result;
    while (result.success && !std::ranges::all_of(_works, &Work::isDone))
    {
        for (Work& work : _works)
            if (CanStart(work)) Start(work);
        std::vector<FlowCore*> running;
        for (const Work& work : _works)
            if (work.task) running.push_back(work.task->Core());
        if (running.empty())
            result = TaskResult::Failure(_phase + ": steps wait for each other", TaskResult::criticalAsset);
        else
            co_await WhenAnyOf(std::move(running));
        for (Work& work : _works)
            if (result.success && work.task && !work.task->IsRunning()) result = Finish(work);
    }
    EndWhatRuns();
    _timeTakenInMs = Milliseconds(Clock::Seconds() - _startTime);
    if (!result.success)
        Logger::Error(
            "Startup tasks failed ", Owner::Tag10,
            {{"phase", _phase}, {"errorCode", std::to_string(result.errorCode)}, {"errorData", result.errorMessage}});
    co_return result;
}

bool StartupManager::CanStart(const Work& work) const
{
    if (work.task || work.isDone) return false;
    return std::ranges::none_of(work.step->options.after, [this](const std::string& name) {
        return std::ranges::any_of(_works,
                                   [&name](const Work& other) { return other.step->name == name && !other.isDone; });
    });
}

void StartupManager::Start(Work& work)
{
    const std::string& name = work.step->name;
    _current = work.step;
    work.startTime = Clock::Seconds();
    StartupEvents::TaskStarted::Fire(name);
    Logger::Info("Startup Task Started: " + name, Owner::Tag10, {{"typeName", name}}, ReportingMethod::LocalOnly);
    work.task = work.step->run();
}

// Returns the result of a step, which is a failure if it threw or was cancelled.
static TaskResult ResultOf(const Task<TaskResult>& task)
{
    if (task.IsDone()) return task.Get();
    const auto error = task.Error();
    return TaskResult::Failure(error ? Describe(error).message : "cancelled");
}

TaskResult StartupManager::Finish(Work& work)
{
    const std::string& name = work.step->name;
    TaskResult result = ResultOf(*work.task);
    work.task.reset();
    work.isDone = result.success;
    const double duration = Clock::Seconds() - work.startTime;
    work.timeTakenInMs = Milliseconds(duration);
    Logger::Info(
        "Startup Task Ended: " + name, Owner::Tag10,
        {{"typeName", name}, {"duration", std::to_string(duration)}, {"status", work.isDone ? "Done" : "Failed"}},
        ReportingMethod::LocalOnly);
    StartupEvents::TaskFinished::Fire(name, result.success);
    if (!result.success) result.errorMessage = name + ": " + result.errorMessage;
    return result;
}

void StartupManager::EndWhatRuns()
{
    for (Work& work : _works)
        if (const auto task = std::exchange(work.task, {})) task->Core()->End();
}

float StartupManager::GetPercentDone() const
{
    int total = 0, done = 0;
    for (const Work& work : _works)
    {
        const auto& options = work.step->options;
        total += options.weight;
        if (work.isDone)
            done += options.weight;
        else if (work.task && options.completed)
            done += std::clamp(options.completed(), 0, options.weight);
    }
    return total == 0 ? 1 : static_cast<float>(done) / static_cast<float>(total);
}

int StartupManager::GetTimeTakenInMSForTask(std::string_view step) const
{
    const auto found = std::ranges::find_if(_works, [step](const Work& work) { return work.step->name == step; });
    return found == _works.end() ? 0 : found->timeTakenInMs;
}
