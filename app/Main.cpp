#include "ZorvikCore/Clock.h"
#include "ZorvikCore/ConsoleLogger.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/WebRequestSender.h"
#include "engine/audio/Audio.h"
#include "engine/audio/Loudspeaker.h"
#include "engine/device/Application.h"
#include "engine/device/Notifications.h"
#include "engine/draw/Screen.h"
#include "shell/EntryPoint.h"
#include "shell/Settings.h"
#include "toolkit/StartupManager.h"
#include "toolkit/screens/ScreenDirector.h"
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <iostream>
#include <optional>
#include <thread>

namespace
{
constexpr const char* help = "kelto                    opens the game in a window\n"
                             "kelto --shot FILE        draws what a player would see to a picture, without a window\n"
                             "      --size WxH         how large, in pixels; 1080x1920 by default\n"
                             "      --do \"COMMAND: INPUT\"   runs a developer's command first; as often as you like\n"
                             "kelto --link ADDRESS     opens the game as a link to it does\n"
                             "kelto --notification DATA     as a notification with that data does\n"
                             "kelto --notifications FILE    shows those that the game has left there, in their time\n";

struct Options
{
    std::vector<std::string> commands;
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
        DebugCommand::Allow(Settings::Current().DeveloperMenu && Settings::Current().PlatformAddress.empty());

        EntryPoint::InstallServices(*_engine);
        PrepareEngine();
        Start().Forget(); // what it loads comes in while the window opens
        const bool isOpen = OpenScreen();
        while (isOpen && !_isOver)
        {
            if (quitAsked) engine::QuitRequested::Fire();
            _engine->Frame();
            // Until there is something to see, frames only wait for what is being loaded.
            if (!_screen->IsPaced()) MainLoop::Sleep(_screen->HasShown() ? 1.0 / 60 : 0.001);
        }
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

    void PrepareEngine()
    {
        const std::string folder = Settings::Current().DataFolder;
        _engine->Part<engine::AppLinks>().atLaunch = _options.link;
        if (_options.shot.empty()) _engine->Part<engine::AppLinks>().Listen(folder);
        auto& notifications = _engine->Part<engine::Notifications>();
        notifications.launchData = _options.notification;
        notifications.keeper = {ThisProgram(), "--notifications"};
    }

    Task<> Start()
    {
        for (const char* phase : {"boot", "login", "systems", "preload"})
        {
            const auto manager = Make<StartupManager>(phase);
            const TaskResult result = co_await manager->Run();
            std::cout << Format("{0}: {1} ms\n", phase, manager->TimeTakenInMs());
            if (result.success) continue;
            std::cerr << Format("The start failed with code {0}: {1}\n", result.errorCode, result.errorMessage);
            _exitCode = 1;
            _isOver = true;
            co_return;
        }
        auto* director = ServicesManager::Get<ScreenDirector>();
        co_await director->PushScreenWithAddress("ui-screen-home");
        co_await NextFrame();
        std::cout << Format("First screen after {0} ms\n", static_cast<int>(Clock::Seconds() * 1000));
        for (const std::string& line : _options.commands)
            if (const auto result = co_await DebugCommand::RunLine(line))
                std::cout << line << ": " << result->text << "\n";
        if (_options.shot.empty())
            StartSound();
        else
            co_await TakeShot();
    }

    Task<> TakeShot()
    {
        const auto* director = ServicesManager::Get<ScreenDirector>();
        while (director->IsLoadingScreenOrDialog()) co_await NextFrame();
        co_await Delay(0.5); // until everything has found its place
        _screen->TakePicture().SavePng(_options.shot);
        std::cout << "Drawn to " << _options.shot << "\n";
        _exitCode = director->GetCurrentScreen() ? 0 : 1;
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
        else if (name == "--do" && !value.empty())
            options.commands.emplace_back(value);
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
