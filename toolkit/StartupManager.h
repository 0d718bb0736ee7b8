#pragma once
// The start of the game: one graph of steps, of which no file has a list. Each step stands beside its service:
//
//     static Task<TaskResult> LoadCurrencies() { ... co_return TaskResult::Success(); }
//     static const StartStep step{"WalletService-currencies", &LoadCurrencies, {.after = {"AccountService-server"}, .weight = 6}};
//
// A step waits for other steps, or for a phase to begin; names that this program doesn't have are ignored. The phases
// follow each other, and each step belongs to the last one that it waits for:
//
//     "boot"      the game's data and files, and what screens need
//     "login"     who plays; at its end the game server's session is open
//     "systems"   what the player owns; again whenever the session had to be made anew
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

// A line for the log that is shown during the start.
struct AddLog : Event<AddLog, const std::string&>
{
};
} // namespace StartupEvents

struct TaskResult
{
    bool success = true;
    int errorCode = 0;
    std::string errorMessage;

    // Codes of failures, as the player is told them.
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
        int weight = 1;                 // the step's part in the loading bar
        int (*completed)() = nullptr;   // how much of the weight is done already, for steps that know
    };

    StartStep(std::string name, Task<TaskResult> (*run)(), Options options);
    StartStep(const StartStep&) = delete;
    ~StartStep();

    const std::string name; // "SERVICE-WHAT": telemetry and errors call it so
    const Options options;
    Task<TaskResult> (*const run)();

    const std::string& Phase() const;

    static const std::vector<const StartStep*>& All(); // by name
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

    // Runs a phase whose progress nobody shows.
    static Task<TaskResult> RunPhase(std::string phase);

  private:
    struct Work
    {
        const StartStep* step;
        std::optional<Task<TaskResult>> task; // while it runs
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
