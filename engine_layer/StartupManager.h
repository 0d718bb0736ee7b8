#pragma once
// Start-up work as a graph of tasks: each starts when all that it depends on is done; the first failure cancels the
// rest and is reported once.
//
//     StartupManager manager;
//     auto* data = manager.AddTask(Make<LoadGameData>());
//     manager.AddTask(Make<ShowLogin>(std::vector<StartupTask*>{data}));
//     manager.StartTasks(onFinished);
//
// Tasks that can start at the same time start in the reverse order of their addition.
#include "ZorvikCore/Any.h"
#include "ZorvikCore/Delegate.h"
#include "ZorvikCore/Event.h"

class StartupTask;

namespace StartupEvents
{
struct TaskStarted : Event<TaskStarted, const std::string&>
{
};

struct TaskFinished : Event<TaskFinished, const std::string&, bool>
{
};

// A line for whoever shows the start-up's log.
struct AddLog : Event<AddLog, const std::string&>
{
};
} // namespace StartupEvents

// Whether it went well, or else an error code and what belongs to it.
using OnFinishedDelegate = Delegate<void(bool success, int errorCode, const Any& errorData)>;

class StartupTask : public Object
{
  public:
    enum class Status
    {
        NotStarted,
        Started,
        Done,
        Failed
    };

    explicit StartupTask(const std::vector<StartupTask*>& dependencies = {});

    Status GetStatus() const { return _status; }
    int TimeTakenInMS() const { return _timeTakenInMs; }
    std::string GetDisplayName() const;

    bool CanStart() const;

    // False, and nothing happens, unless it can start.
    bool Start(OnFinishedDelegate onFinished);
    void Cancel();

    // For tasks that report progress: the whole of their work, and the part already done.
    virtual int LoadingWeight() const { return 1; }
    virtual int LoadingWeightCompleted() const { return 0; }

  protected:
    // Begins the work, which ends by one of the Finish functions, possibly at once.
    virtual void OnStart() = 0;
    virtual void OnCancel() = 0;

    void FinishSuccess() { Finish(true, 0, {}); }
    void FinishError(int errorCode, const Any& errorData) { Finish(false, errorCode, errorData); }

  private:
    void Finish(bool success, int errorCode, const Any& errorData);

    Status _status = Status::NotStarted;
    int _timeTakenInMs = 0;
    double _startTime = 0;
    std::vector<Ref<StartupTask>> _dependencies;
    OnFinishedDelegate _onFinished;
};

class StartupManager : public Object
{
  public:
    using OnTaskDelegate = Delegate<void(StartupTask*)>;

    // The manager owns the task. After the start no more are taken: nothing is returned.
    template <class T>
    T* AddTask(Owned<T> task)
    {
        T* added = task.get();
        return Add(std::move(task)) ? added : nullptr;
    }

    // At most `maxParallelTasks` run at once; without a limit if it is 0.
    void StartTasks(OnFinishedDelegate onFinished, int maxParallelTasks = 0, OnTaskDelegate onTaskStarted = {},
                    OnTaskDelegate onTaskFinished = {});

    // From 0 to 1, by the tasks' loading weights.
    float GetPercentDone() const;

    // Of the whole graph; 0 until it has ended.
    int TimeTakenInMs() const { return _timeTakenInMs; }

    template <class T>
    int GetTimeTakenInMSForTask() const
    {
        for (const auto& task : _finished)
            if (dynamic_cast<const T*>(task.get())) return task->TimeTakenInMS();
        return 0;
    }

  private:
    using Tasks = std::vector<Owned<StartupTask>>;

    bool Add(Owned<StartupTask> task);
    void StartWaitingTasks();
    void OnTaskFinished(bool success, int errorCode, const Any& errorData);
    void CancelAllTasks();

    Tasks _waiting, _running, _finished;
    bool _hasStarted = false;
    bool _isScanning = false;
    bool _scanAgain = false;
    int _maxParallelTasks = 0;
    int _timeTakenInMs = 0;
    double _startTime = 0;
    OnFinishedDelegate _onFinished;
    OnTaskDelegate _onTaskStarted, _onTaskFinished;
};
