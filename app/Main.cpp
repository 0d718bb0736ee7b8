#include "ZorvikCore/Clock.h"
#include "ZorvikCore/ConsoleLogger.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/WebRequestSender.h"
#include "app/Telemetry.h"
#include "engine/audio/Audio.h"
#include "engine/audio/Loudspeaker.h"
#include "engine/device/Application.h"
#include "engine/device/Notifications.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/world/Quality.h"
#include "login/LoginScreen.h"
#include "login/LoginService.h"
#include "sample/login/LocalServers.h"
#include "shell/EntryPoint.h"
#include "shell/OverlayManager.h"
#include "shell/Settings.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/PopupPrioritizer.h"
#include <algorithm>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <iostream>
#include <optional>
#include <thread>
#include <unistd.h>

namespace
{
constexpr const char* help =
    "kelto                    opens the game in a window\n"
    "kelto --shot FILE        draws what a player would see to a picture, without a window\n"
    "      --size WxH         its size in pixels, 1080x1920 by default\n"
    "      --half N           opens in the left half of the display, 0, or in the right one, 1\n"
    "      --do \"COMMAND: INPUT\"   runs a developer command first; as often as you like\n"
    "kelto --sample-player    plays as a player of the local servers who owns all heroes\n"
    "kelto --rich-player      the same, with the shop, twenty more books and 5,000 more gems\n"
    "kelto --new-player       plays as a new player each time\n"
    "kelto --link ADDRESS     starts as if a link with this address had been opened\n"
    "kelto --notification DATA     starts as if a notification with this data had been tapped\n"
    "kelto --notifications FILE    shows the notifications that the game has scheduled in FILE, each when it is due\n"
    "      --log              also prints the log, log.txt beside the player's files\n";

struct Options
{
    std::vector<std::string> commands;
    std::string shot, link, notification, notifications;
    std::optional<Vec2> size;
    std::optional<int> half;
    bool samplePlayer = false, newPlayer = false, showsLog = false;
};

volatile std::sig_atomic_t quitAsked = 0;

// Ends the game in order. If that can't be done, because the desktop hangs or has gone, the alarm ends it.
void AskToQuit(int)
{
    if (!quitAsked) alarm(10);
    quitAsked = 1;
}

std::string ThisProgram()
{
    return std::filesystem::read_symlink("/proc/self/exe");
}

// Reads the settings, and reports mistakes in them on the terminal.
const Settings& ReadSettings()
{
    Logger logger;
    logger.AddLogger(std::make_shared<ConsoleLogger>());
    return Settings::Current();
}

// Opens the logs. The last run's log is kept beside the new one: that run may have crashed, or may still be running.
std::vector<std::shared_ptr<ILogger>> OpenLogs(const std::filesystem::path& folder, const Options& options)
{
    std::vector<std::shared_ptr<ILogger>> logs;
    if (options.showsLog)
        logs.push_back(std::make_shared<ConsoleLogger>());
    else if (!options.shot.empty() || !options.commands.empty())
        logs.push_back(std::make_shared<ComplaintLogger>());
    if (folder.empty()) return logs;
    try
    {
        std::filesystem::create_directories(folder);
        const auto file = folder / "log.txt";
        if (std::filesystem::exists(file)) std::filesystem::rename(file, folder / "log-before.txt");
        logs.push_back(std::make_shared<ConsoleLogger>(file));
        std::filesystem::permissions(file, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    }
    catch (const std::exception& error)
    {
        std::cerr << "There is no log: " << error.what() << "\n";
    }
    return logs;
}

// Shows due notifications while the game isn't running. When the player opens one, the game starts.
void ShowNotifications(const Options& options)
{
    const std::filesystem::path file = options.notifications;
    std::vector<std::jthread> shown; // one thread per notification, until the player has seen it
    engine::Notifications::ShowWhenDue(file, [&](const engine::Notification& notification) {
        shown.emplace_back([&, notification] {
            if (!engine::Notifications::AskOnDesktop(notification) || !std::filesystem::exists(file)) return;
            std::vector<std::string> game{ThisProgram(), "--notification", notification.data};
            if (options.samplePlayer) game.emplace_back("--sample-player");
            engine::Launch(game);
        });
    });
}

// The program itself, which outlives restarts of the game.
class Program : public Object
{
  public:
    explicit Program(Options options) : _options(std::move(options)) {}

    int Run()
    {
        ServicesManager::Share<EventManager>(_events.get());
        _engine->Part<engine::AppLinks>().atLaunch = _options.link;
        LocalServers::UsesSamplePlayer = _options.samplePlayer || (!_options.shot.empty() && !_options.newPlayer);
        BeginGame(); // its data is loaded while the window opens
        const bool isOpen = OpenScreen();
        while (isOpen && !EntryPoint::IsQuitting())
        {
            if (quitAsked) EntryPoint::QuitApplication();
            ShowFrame();
            if (!EntryPoint::IsRestartAskedFor() || EntryPoint::IsQuitting()) continue;
            EntryPoint::EndRun(*_engine);
            ServicesManager::Share<EventManager>(_events.get());
            BeginGame();
        }
        _engine->Close();
        ServicesManager::DeleteAll();
        WebRequestSender::DisposeHttpClient();
        MainLoop::EndRun();
        return isOpen ? _exitCode : 1;
    }

  private:
    void BeginGame()
    {
        auto* logger = ServicesManager::Set<Logger>(Make<Logger>());
        for (const auto& log : _logs) logger->AddLogger(log);
        const Settings& settings = Settings::Current(); // logs mistakes in the settings
        DebugCommand::Allow(settings.DeveloperMenu &&   // the login also checks the game server's address
                            (settings.PlatformAddress.empty() || IsThisMachine(settings.PlatformAddress)));
        PopupPrioritizer::isScripted = !_options.commands.empty();
        WebRequestSender::MakeHttpClient("Kelto-Game-Client");
        EntryPoint::InstallServices(*_engine);
        Telemetry::Install();
        auto& notifications = _engine->Part<engine::Notifications>(); // created here, now that their folder is known
        notifications.keeper = {ThisProgram()};
        if (LocalServers::UsesSamplePlayer) notifications.keeper.emplace_back("--sample-player");
        notifications.keeper.emplace_back("--notifications");
        notifications.launchData = std::exchange(_options.notification, {});
        if (std::exchange(_options.newPlayer, false)) login::LoginService::ForgetPlayer();
        _screen.SetBusy(true);
        _isStarting = true;
        (_options.shot.empty() ? PlayGame() : TakeShot()).Forget();
    }

    bool OpenScreen()
    {
        if (_options.size) _screen.SetSize(*_options.size);
        if (!_options.shot.empty()) return true;
        _engine->Part<engine::AppLinks>().Listen(Settings::Current().DataFolder);
        try
        {
            _screen.OpenWindow("Kelto", _options.half);
            _engine->Part<engine::Audio>().SetSpeaker(Make<engine::Loudspeaker>());
            return true;
        }
        catch (const std::exception& error)
        {
            std::cerr << "No window can be opened here (" << error.what() << "). Try --shot FILE.\n";
            return false;
        }
    }

    void ShowFrame()
    {
        // Counts a picture's time from when it was due, so that a late one doesn't delay the next.
        const double now = Clock::Seconds();
        if (!_screen.IsPainting()) _pictureStart = std::clamp(_nextPicture, now - 0.002, now);
        const bool hadShown = _screen.HasShown();
        _engine->Frame();
        if (!hadShown && _screen.HasShown()) LogTime("First picture");
        if (_isStarting && !IsAsked()) return MainLoop::Sleep(0.001); // no frame rate limit while the game loads
        if (_screen.IsPainting()) return;
        // Showing a picture may wait for the display: sleeping until the last moment would make the next one late.
        _nextPicture = _pictureStart + FrameTime();
        const double wait = _nextPicture - Clock::Seconds();
        if (wait > 0.001) MainLoop::Sleep(wait);
    }

    // Whether the start waits for the player, who has to answer a dialog or an overlay.
    static bool IsAsked()
    {
        const auto* director = ServicesManager::Get<ScreenDirector>();
        const auto* overlays = ServicesManager::Get<OverlayManager>();
        return (director && director->GetCurrentDialog()) || (overlays && overlays->TellsWhyNot());
    }

    double FrameTime() const
    {
        const double shortest = 1.0 / _engine->Part<engine::Quality>().targetFrameRate;
        const auto* director = ServicesManager::Get<ScreenDirector>();
        const auto* screen = director ? director->GetCurrentScreen() : nullptr;
        const bool movesLittle = screen && screen->Idles() && !director->IsLoadingScreenOrDialog();
        const bool idles =
            (movesLittle || _screen.SecondsUnchanged() > 1) && _engine->Part<engine::Input>().SecondsAtRest() > 3;
        return idles ? std::max(shortest, 1.0 / 30) : shortest;
    }

    static void LogTime(const char* what)
    {
        Logger::Info(what, Owner::Tag10, {{"ms", std::to_string(static_cast<int>(Clock::Seconds() * 1000))}});
    }

    // Starts the game. Returns false if the player can't enter it; by then they have been told why.
    Task<bool> StartGame()
    {
        const bool isThere = co_await EntryPoint::Boot() && co_await login::LoginScreen::EnterGame();
        if (isThere) The<OverlayManager>().RequestHideLoadingOverlay();
        if (isThere) LogTime("Home");
        co_return isThere;
    }

    // Waits until the player is in the game, or has to choose an account. Returns false if neither is possible.
    Task<bool> AwaitPlayersTurn()
    {
        const auto start = StartGame();
        while (start.IsRunning() && !login::LoginScreen::IsWaitingForPlayer()) co_await NextFrame();
        _isStarting = false;
        _screen.SetBusy(false);
        co_return start.IsRunning() || start.Get();
    }

    Task<> PlayGame()
    {
        if (co_await AwaitPlayersTurn()) co_await RunCommands();
        PopupPrioritizer::isScripted = false;
    }

    // Waits until nothing is being loaded any more, and animations have had time to settle.
    static Task<> AwaitView()
    {
        const auto isCovered = [] {
            const auto& overlays = The<OverlayManager>();
            return The<ScreenDirector>().IsLoadingScreenOrDialog() ||
                   (overlays.IsShowingLoadingOverlay() && !overlays.TellsWhyNot()); // why nothing more is loaded
        };
        while (isCovered()) co_await NextFrame();
        co_await Delay(0.5);
    }

    // Runs the given commands. After one that restarts the game, the new game continues with the next.
    Task<> RunCommands()
    {
        if (!_options.commands.empty()) co_await AwaitView(); // the splash screen would take the taps
        while (!_options.commands.empty() && !EntryPoint::IsRestartAskedFor())
        {
            const std::string line = _options.commands.front();
            _options.commands.erase(_options.commands.begin());
            const auto command = DebugCommand::RunLine(line);
            co_await WhenAny(command); // a refused request ends it without a result
            const auto result = command.IsDone() ? command.Get() : DebugResult{false, "It was refused"};
            if (!result) continue;
            std::cout << line << ": " << result->text << "\n";
            _hasFailed |= !result->success;
        }
    }

    // Takes a picture of what the player sees after the start and the given commands, even if the start has failed.
    Task<> TakeShot()
    {
        const auto turn = AwaitPlayersTurn();
        co_await WhenAny(turn, Delay(30));
        const bool isThere = turn.IsDone() && turn.Get();
        if (isThere) co_await RunCommands();
        if (EntryPoint::IsRestartAskedFor()) co_return;
        co_await (isThere ? AwaitView() : Delay(0.5));
        try
        {
            _screen.TakePicture().SavePng(_options.shot);
            std::cout << "Drawn to " << _options.shot << "\n";
        }
        catch (const std::exception& error)
        {
            std::cerr << error.what() << "\n";
            _hasFailed = true;
        }
        _exitCode = isThere && !_hasFailed ? 0 : 1;
        EntryPoint::QuitApplication();
    }

    Options _options;
    const std::vector<std::shared_ptr<ILogger>> _logs = OpenLogs(Settings::Current().DataFolder, _options);
    const Owned<LastingEvents> _events = Make<LastingEvents>();
    Owned<engine::Engine> _engine = Make<engine::Engine>();
    engine::Screen& _screen = _engine->Part<engine::Screen>();
    double _pictureStart = 0, _nextPicture = 0;
    bool _isStarting = false;
    bool _hasFailed = false; // whether a command has failed
    int _exitCode = 0;
};

// Parses the arguments. Returns nullopt if they can't be understood.
std::optional<Options> ReadOptions(int count, char** arguments)
{
    Options options;
    for (int i = 1; i < count; i += 2)
    {
        const std::string_view name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
        bool* alone = name == "--sample-player" ? &options.samplePlayer
                      : name == "--new-player"  ? &options.newPlayer
                      : name == "--log"         ? &options.showsLog
                                                : nullptr;
        Vec2 size;
        if (alone)
        {
            *alone = true;
            i--; // it has no value
        }
        else if (name == "--rich-player")
        {
            options.samplePlayer = true;
            options.commands.insert(options.commands.begin(),
                                    {"Set Campaign Progress: chapter_1_normal 4", "Add Currency: hard_currency 5000",
                                     "Add random tomes to inventory.: 20"});
            i--;
        }
        else if (name == "--shot" && !value.empty())
            options.shot = value;
        else if (name == "--do" && !value.empty())
            options.commands.emplace_back(value);
        else if (name == "--link" && !value.empty())
            options.link = value;
        else if (name == "--notification" && i + 1 < count)
            options.notification = value;
        else if (name == "--notifications" && !value.empty())
            options.notifications = value;
        else if (name == "--half" && (value == "0" || value == "1"))
            options.half = value == "1";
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
        ShowNotifications(*options);
        return 0;
    }
    std::signal(SIGINT, AskToQuit);
    std::signal(SIGTERM, AskToQuit);
    if (std::signal(SIGHUP, AskToQuit) == SIG_IGN) std::signal(SIGHUP, SIG_IGN); // started by nohup

    const Settings& settings = ReadSettings();
    if (!options->link.empty() && engine::AppLinks::HandOver(settings.DataFolder, options->link)) return 0;
    if (std::error_code reason; std::filesystem::directory_iterator(settings.AssetFolder, reason), reason)
    {
        std::cerr << "The setting AssetFolder names no folder that can be read: " << settings.AssetFolder << "\n";
        return 1;
    }
    const auto program = Make<Program>(*options);
    return program->Run();
}
