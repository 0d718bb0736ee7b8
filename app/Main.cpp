#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/ConsoleLogger.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/WebRequestSender.h"
#include "app/StartupTasks.h"
#include "engine_layer/DevicePerformanceCapabilities.h"
#include "engine_layer/GameDataTexts.h"
#include "engine_layer/GameRunningService.h"
#include "engine_layer/ResourceCache.h"
#include "engine_layer/ZorvikInput.h"
#include "engine_layer/screens/ScreenDirector.h"
#include "engine_layer/ui/DragThresholdScaler.h"
#include "engine_layer/ui/ThemeService.h"
#include "platform/audio/Audio.h"
#include "platform/audio/Loudspeaker.h"
#include "platform/device/Application.h"
#include "platform/device/Files.h"
#include "platform/device/Notifications.h"
#include "platform/draw/Screen.h"
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <iostream>
#include <optional>
#include <thread>

namespace
{
constexpr const char* help = "kelto                    opens the game in a window\n"
                             "kelto --shot FILE        draws the first screen to a picture, without a window\n"
                             "      --size WxH         how large, in pixels; 1080x1920 by default\n"
                             "kelto --link ADDRESS     opens the game as a link to it does\n"
                             "kelto --notification DATA     as a notification with that data does\n"
                             "kelto --notifications FILE    shows those that the game has left there, in their time\n";

struct Options
{
    std::string shot, link, notification, notifications;
    std::optional<Vec2> size;
};

volatile std::sig_atomic_t quitAsked = 0;

std::string ThisProgram()
{
    return std::filesystem::read_symlink("/proc/self/exe");
}

// While the game doesn't run. A notification that the player chooses starts it.
void ShowNotifications(const std::filesystem::path& file)
{
    std::vector<std::jthread> shown; // each until the player has seen it
    engine::Notifications::ShowWhenDue(file, [&](const engine::Notification& notification) {
        shown.emplace_back([&file, notification] {
            if (engine::Notifications::AskOnDesktop(notification) && std::filesystem::exists(file))
                engine::Launch({ThisProgram(), "--notification", notification.data});
        });
    });
}

// One run of the program, from the first service to the last.
class Program : public Object
{
  public:
    explicit Program(Options options) : _options(std::move(options)) {}

    int Run()
    {
        ServicesManager::Set<EventManager>(Make<EventManager>());
        WebRequestSender::MakeHttpClient("Kelto-Game-Client");
        ServicesManager::Set<Logger>(Make<Logger>())->AddLogger(std::make_shared<ConsoleLogger>());
        ServicesManager::Set<GameRunningService>(Make<GameRunningService>());
        ServicesManager::Set<TimeService>(Make<TimeService>());
        ServicesManager::Set<ResourceCache>(Make<ResourceCache>());
        ServicesManager::Set<ThemeService>(Make<ThemeService>());
        ServicesManager::Set<LocalizationService>(Make<LocalizationService>());

        StartUp(); // what it loads comes in while the window opens
        const bool isOpen = OpenScreen();
        while (isOpen && !_isOver)
        {
            if (quitAsked) engine::QuitRequested::Fire();
            _engine->Frame();
            // Until there is something to see, frames only wait for what is being loaded.
            if (!_screen->IsPaced()) MainLoop::Sleep(_screen->HasShown() ? 1.0 / 60 : 0.001);
        }
        _startup.reset();
        _engine->Close();
        ServicesManager::DeleteAll();
        WebRequestSender::DisposeHttpClient();
        MainLoop::EndRun();
        return isOpen ? _exitCode : 1;
    }

  private:
    bool OpenScreen()
    {
        _screen = &_engine->Part<engine::Screen>();
        if (_options.size) _screen->SetSize(*_options.size);
        engine::QuitRequested::RegisterListener<&Program::Quit>(this);
        if (!_options.shot.empty()) return true;
        if (!_options.size) _screen->SetSize({540, 960});
        try
        {
            _screen->OpenWindow("Kelto");
            return true;
        }
        catch (const std::exception& error)
        {
            std::cerr << "No window can be opened here (" << error.what() << "). Try --shot FILE.\n";
            return false;
        }
    }

    void StartUp()
    {
        const Settings settings = Settings::Load();
        GameDataService::SetFolders({.Persistent = settings.DataFolder});
        auto& folders = _engine->Part<engine::Folders>();
        folders.builtIn = settings.AssetFolder;
        folders.writable = settings.DataFolder;
        folders.keys = settings.KeyFolder;
        _engine->Part<engine::Device>().facts = settings.Device;
        _engine->Part<engine::AppLinks>().atLaunch = _options.link;
        if (_options.shot.empty()) _engine->Part<engine::AppLinks>().Listen(settings.DataFolder);
        _engine->Part<engine::Assets>().AddFolder(settings.AssetFolder);
        auto& notifications = _engine->Part<engine::Notifications>();
        notifications.launchData = _options.notification;
        notifications.keeper = {ThisProgram(), "--notifications"};

        _engine->Part<AppLoopEventSource>();
        ServicesManager::Set<ZorvikInput>(Make<ZorvikInput>());
        ServicesManager::Set<DevicePerformanceCapabilities>(Make<DevicePerformanceCapabilities>());

        auto* folder = _startup->AddTask(Make<PrepareDataFolder>(settings.DataFolder));
        _startup->AddTask(Make<StartRemoteLog>(settings, folder));
        _startup->AddTask(Make<LoadGameData>());
        _startup->StartTasks(OnFinishedDelegate::To<&Program::OnStarted>(this), 0, {},
                             StartupManager::OnTaskDelegate::To<&Program::OnTaskFinished>(this));
    }

    void OnTaskFinished(StartupTask* task)
    {
        std::cout << Format("{0}: {1} ms\n", task->GetDisplayName(), task->TimeTakenInMS());
    }

    void OnStarted(bool success, int errorCode, const Any& errorData)
    {
        if (!success)
        {
            std::cerr << Format("The start failed with code {0}: {1}\n", errorCode, errorData);
            _exitCode = 1;
            _isOver = true;
            return;
        }
        std::cout << Format("Started in {0} ms\n", _startup->TimeTakenInMs());
        ShowFirstScreen().Forget();
    }

    Task<> ShowFirstScreen()
    {
        const int language = LocalizationService::GetPlayerLanguageChoice();
        co_await GameDataTexts::Speak(language < 0 ? LocalizationService::GetSystemLanguage()
                                                   : static_cast<data::Language>(language));
        DragThresholdScaler::UpdateEventSystem(_engine->Part<engine::Pointers>(),
                                               _engine->Part<engine::Input>().DotsPerInch());
        auto made = Make<ScreenDirector>();
        if (co_await made->Load())
        {
            made->DialogZMovementPerLayer = -300;
            made->DividerZOffset = 10;
            auto* director = ServicesManager::Set<ScreenDirector>(std::move(made));
            co_await director->PushScreenWithAddress("ui-screen-home");
        }
        const auto* director = ServicesManager::Get<ScreenDirector>();
        const bool isThere = director && director->GetCurrentScreen();
        if (_options.shot.empty())
        {
            co_await NextFrame();
            std::cout << Format("First screen after {0} ms\n", static_cast<int>(Clock::Seconds() * 1000));
            StartSound();
            co_return;
        }

        for (int frame = 0; frame < 2; frame++) co_await NextFrame(); // until everything has found its place
        _screen->TakePicture().SavePng(_options.shot);
        std::cout << "Drawn to " << _options.shot << "\n";
        _exitCode = isThere ? 0 : 1;
        _isOver = true;
    }

    void StartSound()
    {
        auto& audio = _engine->Part<engine::Audio>();
        try
        {
            audio.SetSpeaker(Make<engine::Loudspeaker>());
        }
        catch (const std::exception& error)
        {
            Logger::Info("It stays silent", Owner::Tag10, {{"error", error.what()}});
        }
        audio.PlaySong("home-music");
    }

    void Quit()
    {
        _isOver = true;
        if (!_options.shot.empty()) _exitCode = 1; // there is no picture yet
    }

    const Options _options;
    Owned<engine::Engine> _engine = Make<engine::Engine>();
    engine::Screen* _screen = nullptr; // a part of it
    Owned<StartupManager> _startup = Make<StartupManager>();
    bool _isOver = false;
    int _exitCode = 0;
};

// Nothing if the arguments can't be understood.
std::optional<Options> ReadOptions(int count, char** arguments)
{
    Options options;
    for (int i = 1; i < count; i += 2)
    {
        const std::string_view name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
        Vec2 size;
        if (name == "--shot" && !value.empty())
            options.shot = value;
        else if (name == "--link" && !value.empty())
            options.link = value;
        else if (name == "--notification" && i + 1 < count)
            options.notification = value;
        else if (name == "--notifications" && !value.empty())
            options.notifications = value;
        else if (name == "--size" && std::sscanf(value.data(), "%fx%f", &size.x, &size.y) == 2 && size.x >= 1 &&
                 size.y >= 1 && size.x <= 8192 && size.y <= 8192)
            options.size = size;
        else
            return {};
    }
    return options;
}
} // namespace

int main(int count, char** arguments)
{
    const auto options = ReadOptions(count, arguments);
    if (!options)
    {
        std::cerr << help;
        return 2;
    }
    if (!options->notifications.empty())
    {
        ShowNotifications(options->notifications);
        return 0;
    }
    std::signal(SIGINT, [](int) { quitAsked = 1; });
    std::signal(SIGTERM, [](int) { quitAsked = 1; });

    if (!options->link.empty() && engine::AppLinks::HandOver(Settings::Load().DataFolder, options->link)) return 0;
    const auto program = Make<Program>(*options);
    return program->Run();
}
