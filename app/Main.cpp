#include "ZorvikCore/ConsoleLogger.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/WebRequestSender.h"
#include "app/StartupTasks.h"
#include "engine_layer/GameRunningService.h"
#include <csignal>
#include <iostream>

namespace
{
volatile std::sig_atomic_t quitAsked = 0;

// One run of the program, from the first service to the last.
class Program : public Object
{
  public:
    int Run()
    {
        ServicesManager::Set<EventManager>(Make<EventManager>());
        WebRequestSender::MakeHttpClient("Kelto-Game-Client");
        ServicesManager::Set<Logger>(Make<Logger>())->AddLogger(std::make_shared<ConsoleLogger>());
        ServicesManager::Set<GameRunningService>(Make<GameRunningService>());
        ServicesManager::Set<TimeService>(Make<TimeService>());

        const Settings settings = Settings::Load();
        auto* folder = _startup->AddTask(Make<PrepareDataFolder>(settings.DataFolder));
        _startup->AddTask(Make<StartRemoteLog>(settings, folder));
        _startup->StartTasks(OnFinishedDelegate::To<&Program::OnStarted>(this), 0, {},
                             StartupManager::OnTaskDelegate::To<&Program::OnTaskFinished>(this));
        while (!_isOver && !quitAsked)
        {
            MainLoop::Frame();
            MainLoop::Sleep(1.0 / 60);
        }
        _startup.reset();
        ServicesManager::DeleteAll();
        WebRequestSender::DisposeHttpClient();
        MainLoop::EndRun();
        return _exitCode;
    }

  private:
    void OnTaskFinished(StartupTask* task)
    {
        std::cout << Format("{0}: {1} ms\n", task->GetDisplayName(), task->TimeTakenInMS());
    }

    void OnStarted(bool success, int errorCode, const Any& errorData)
    {
        std::cout << (success ? Format("Started in {0} ms. There is nothing to see yet.\n", _startup->TimeTakenInMs())
                              : Format("The start failed with code {0}: {1}\n", errorCode, errorData));
        _exitCode = success ? 0 : 1;
        _isOver = true; // until there are screens
    }

    Owned<StartupManager> _startup = Make<StartupManager>();
    bool _isOver = false;
    int _exitCode = 0;
};
} // namespace

int main()
{
    std::signal(SIGINT, [](int) { quitAsked = 1; });
    std::signal(SIGTERM, [](int) { quitAsked = 1; });

    const auto program = Make<Program>();
    return program->Run();
}
