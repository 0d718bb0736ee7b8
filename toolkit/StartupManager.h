#pragma once
// The startup of the game: a graph of steps, with no central list. Each step is defined beside its service:
//
//     static Task<TaskResult> LoadCurrencies() { ... co_return TaskResult::Success(); }
//     static const StartStep step{"WalletService-currencies", &LoadCurrencies, {.after = {"AccountService-server"}, .weight = 6}};
//
// A step waits for other steps, or for a phase to begin; names that this program doesn't have are ignored. The phases
// run one after another, and each step belongs to the last one that it waits for:
//
//     "boot"      the game's data and files, and what screens need
//     "login"     who is playing; at its end the session with the game server is open
//     "systems"   what the player owns; runs again after the player has switched accounts or taken another name
//     "preload"   what the first screens show
//
//     auto manager = Make<StartupManager>("boot");
//     const TaskResult result = co_await manager->Run();
//
// The first failure ends all other steps of the phase, and is what Run() returns.
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Flow.h"
#include <optional>
#include <string>
#include <vector>

namespace StartupEvents
{
struct TaskStarted : Event<TaskStarted, const std::string&>
{
};

struct TaskFinished : Event<TaskFinished, const std::string&, bool>
{
};

// Adds a line to the log that is shown during startup.
struct AddLog : Event<AddLog, const std::string&>
{
};
} // namespace StartupEvents

struct TaskResult
{
    bool success = true;
    int errorCode = 0;
    std::string errorMessage;

    // Failure codes, as shown to the player.
    static constexpr int criticalAsset = 1, system = 3, unsupportedRegion = 4, maintenance = 5;

    static TaskResult Success() { return {}; }
    static TaskResult Failure(std::string error, int code = system) { return {false, code, std::move(error)}; }
};

class StartStep
{
  public:
    struct Options
    {
        std::vector<std::string> after; // names of steps or of phases; "boot" if there are none
        int weight = 1;                 // the step's share of the loading bar
        int (*completed)() = nullptr;   // how much of the weight is done, for steps that know
    };

    StartStep(std::string name, Task<TaskResult> (*run)(), Options options);
    StartStep(const StartStep&) = delete;
    ~StartStep();

    const std::string name; // "SERVICE-WHAT": the name in telemetry and errors
    const Options options;
    Task<TaskResult> (*const run)();

    const std::string& Phase() const;

    static const std::vector<const StartStep*>& All(); // sorted by name
};

// One run of one phase.
class StartupManager : public Object
{
  public:
    explicit StartupManager(std::string phase);
    ~StartupManager() override;

    Task<TaskResult> Run(); // call it once

    float GetPercentDone() const;                                // from 0 to 1, by the steps' weights
    const StartStep* GetCurrentTask() const { return _current; } // the one that started last
    int TimeTakenInMs() const { return _timeTakenInMs; }         // 0 until the phase has ended
    int GetTimeTakenInMSForTask(std::string_view step) const;

    // Runs a phase without showing its progress.
    static Task<TaskResult> RunPhase(std::string phase);

  private:
    struct Work
    {
        const StartStep* step;
        std::optional<Task<TaskResult>> task; // set while it runs
        bool isDone = false;
        double startTime = 0;
        int timeTakenInMs = 0;
    };

    bool CanStart(const Work& work) const;
    void Start(Work& work);
    TaskResult Finish(Work& work);
    void EndWhatRuns();

    std::string _phase;
    std::vector<Work> _works;
    const StartStep* _current = nullptr;
    double _startTime = 0;
    int _timeTakenInMs = 0;
};
