#include "engine_layer/StartupManager.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include <algorithm>

using Status = StartupTask::Status;
REFLECT_ENUM(Status, NotStarted, Started, Done, Failed)

static int Milliseconds(double seconds)
{
    return static_cast<int>(seconds * 1000);
}

StartupTask::StartupTask(const std::vector<StartupTask*>& dependencies)
    : _dependencies(dependencies.begin(), dependencies.end())
{
}

std::string StartupTask::GetDisplayName() const
{
    return std::string(TypeNameOf(typeid(*this)).brief);
}

bool StartupTask::CanStart() const
{
    return _status == Status::NotStarted &&
           std::all_of(_dependencies.begin(), _dependencies.end(), [](const auto& ref) {
               const StartupTask* task = ref.Get();
               return task && task->_status == Status::Done;
           });
}

bool StartupTask::Start(OnFinishedDelegate onFinished)
{
    if (!CanStart()) return false;
    _startTime = Clock::Seconds();
    _onFinished = std::move(onFinished);
    _status = Status::Started;
    const std::string name = GetDisplayName();
    StartupEvents::TaskStarted::Fire(name);
    Logger::Info("Startup Task Started: " + name, Owner::Tag10, {{"typeName", name}}, ReportingMethod::LocalOnly);
    OnStart();
    return true;
}

void StartupTask::Finish(bool success, int errorCode, const Any& errorData)
{
    const std::string name = GetDisplayName();
    if (_status != Status::Started)
        Logger::Warning("A startup task is trying to be finished before it has been started", Owner::Tag10,
                        {{"status", ToText(_status)}, {"task", TypeNameOf(typeid(*this)).full}});
    _status = success ? Status::Done : Status::Failed;
    const double duration = Clock::Seconds() - _startTime;
    Logger::Info("Startup Task Ended: " + name, Owner::Tag10,
                 {{"typeName", name}, {"duration", std::to_string(duration)}, {"status", ToText(_status)}},
                 ReportingMethod::LocalOnly);
    _timeTakenInMs = Milliseconds(duration);
    StartupEvents::TaskFinished::Fire(name, success);
    _onFinished(success, errorCode, errorData);
}

void StartupTask::Cancel()
{
    _status = Status::Failed;
    OnCancel();
}

bool StartupManager::Add(Owned<StartupTask> task)
{
    if (_hasStarted)
    {
        Logger::Error("Can not add more startup tasks after the startup manager has already started!", Owner::Tag10);
        return false;
    }
    _waiting.push_back(std::move(task));
    return true;
}

void StartupManager::StartTasks(OnFinishedDelegate onFinished, int maxParallelTasks, OnTaskDelegate onTaskStarted,
                                OnTaskDelegate onTaskFinished)
{
    _startTime = Clock::Seconds();
    _maxParallelTasks = maxParallelTasks;
    _onTaskStarted = std::move(onTaskStarted);
    _onTaskFinished = std::move(onTaskFinished);
    if (_hasStarted)
    {
        Logger::Error("You can not start the startup task manager more than once", Owner::Tag10);
        return;
    }
    _hasStarted = true;
    _onFinished = std::move(onFinished);
    StartWaitingTasks();
}

void StartupManager::StartWaitingTasks()
{
    if (_isScanning)
    {
        _scanAgain = true; // a task ended inside its own start
        return;
    }
    do {
        _isScanning = true;
        _scanAgain = false;
        // A failure inside a start empties the list.
        for (std::size_t i = _waiting.size(); i-- > 0 && i < _waiting.size();)
        {
            if (_maxParallelTasks > 0 && _running.size() >= static_cast<std::size_t>(_maxParallelTasks)) break;
            if (!_waiting[i]->CanStart()) continue;
            StartupTask* task = _running.emplace_back(std::move(_waiting[i])).get();
            _waiting.erase(_waiting.begin() + static_cast<std::ptrdiff_t>(i));
            _onTaskStarted(task);
            task->Start(OnFinishedDelegate::To<&StartupManager::OnTaskFinished>(this));
        }
        _isScanning = false;
    } while (_scanAgain);
}

void StartupManager::OnTaskFinished(bool success, int errorCode, const Any& errorData)
{
    const double duration = Clock::Seconds() - _startTime;
    if (!success)
    {
        const auto onFinished =
            std::exchange(_onFinished, {}); // tasks that end because of the cancelling change nothing
        CancelAllTasks();
        if (!onFinished) return;
        Logger::Error("Startup tasks failed ", Owner::Tag10,
                      {{"errorCode", std::to_string(errorCode)},
                       {"errorData", errorData.ToText()},
                       {"duration", std::to_string(duration)}});
        _timeTakenInMs = Milliseconds(duration);
        onFinished(false, errorCode, errorData);
        return;
    }

    for (std::size_t i = _running.size(); i-- > 0;)
    {
        if (_running[i]->GetStatus() != Status::Done) continue;
        _onTaskFinished(_running[i].get());
        _finished.push_back(std::move(_running[i]));
        _running.erase(_running.begin() + static_cast<std::ptrdiff_t>(i));
    }
    if (_waiting.empty() && _running.empty() && _onFinished)
    {
        Logger::Info("Startup tasks finished", Owner::Tag10, {{"duration", std::to_string(duration)}},
                     ReportingMethod::LocalOnly);
        _timeTakenInMs = Milliseconds(duration);
        std::exchange(_onFinished, {})(true, 0, {});
        return;
    }
    StartWaitingTasks();
}

void StartupManager::CancelAllTasks()
{
    // Cancelling can end other tasks, which cancel everything once more.
    Tasks leaving = std::exchange(_running, {});
    std::move(_waiting.begin(), _waiting.end(), std::back_inserter(leaving));
    _waiting.clear();
    for (const auto& task : leaving) task->Cancel();
    std::move(leaving.begin(), leaving.end(), std::back_inserter(_finished));
}

float StartupManager::GetPercentDone() const
{
    int total = 0, done = 0;
    for (const auto& task : _finished)
    {
        total += task->LoadingWeight();
        done += task->LoadingWeight();
    }
    for (const auto& task : _running)
    {
        total += task->LoadingWeight();
        done += std::min(task->LoadingWeightCompleted(), task->LoadingWeight());
    }
    for (const auto& task : _waiting) total += task->LoadingWeight();
    return total == 0 ? 0 : static_cast<float>(done) / static_cast<float>(total);
}
