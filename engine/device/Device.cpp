#include "engine/device/Device.h"
#include "ZorvikCore/IPManager.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Md5.h"
#include "engine/device/Files.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include <SDL.h>
#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <memory>
#include <spawn.h>
#include <sstream>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

namespace engine
{
REFLECT_ENUM(Reachability, NotReachable, Mobile, Other)
REFLECT_ENUM(Orientation, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight)
REFLECT(GraphicsFacts, void, Field(version), Field(tier), Field(memoryMegabytes), Field(shaderLevel),
        Field(maxTextureSize), Field(maxCubemapSize), Field(hasTextureStreaming), Field(hasInstancing),
        Field(hasOwnThread))
REFLECT(DeviceFacts, void, Field(system), Field(model), Field(processor), Field(uniqueId), Field(processorCount),
        Field(memoryMegabytes), Field(graphics), Field(language), Field(timeZone), Field(packageId), Field(insetLeft),
        Field(insetRight), Field(insetTop), Field(insetBottom), Field(orientation), Field(reachability),
        Field(freeDiskMegabytes))

static std::string FirstLine(const char* file)
{
    std::string line;
    std::getline(std::ifstream(file), line);
    return line;
}

static std::string Variable(const char* name)
{
    const char* value = std::getenv(name);
    return value ? value : "";
}

DeviceFacts DeviceFacts::OfThisMachine()
{
    DeviceFacts facts;
    utsname names{};
    uname(&names);
    facts.system = std::string(names.sysname) + " " + names.release + " / API-34"; // passes for a current phone
    facts.processor = names.machine;
    facts.model = FirstLine("/sys/class/dmi/id/product_name");
    if (facts.model.empty()) facts.model = "desktop";
    // The machine's own id must not be shown to others, only a hash.
    const std::string machine = FirstLine("/etc/machine-id");
    facts.uniqueId = Md5((machine.empty() ? names.nodename : machine) + facts.packageId);
    facts.processorCount = SDL_GetCPUCount();
    facts.memoryMegabytes = SDL_GetSystemRAM();

    // The language is the beginning of a locale such as "fr_CA.UTF-8".
    const std::string language = Variable("LC_ALL").empty() ? Variable("LANG") : Variable("LC_ALL");
    if (language.size() >= 2 && language[0] >= 'a' && (language.size() == 2 || language[2] == '_'))
        facts.language = language.substr(0, 2);

    std::error_code error;
    const std::string zone = std::filesystem::read_symlink("/etc/localtime", error), folder = "/zoneinfo/";
    if (!Variable("TZ").empty())
        facts.timeZone = Variable("TZ");
    else if (const auto at = zone.find(folder); at != zone.npos)
        facts.timeZone = zone.substr(at + folder.size());
    return facts;
}

std::locale Device::UserCulture()
{
    try
    {
        return std::locale("");
    }
    catch (const std::runtime_error&)
    {
        return std::locale::classic(); // the system lacks the locale that is set
    }
}

Orientation Device::Orientation() const
{
    const Vec2 size = Engine::Current()->Part<Screen>().Size();
    return facts.orientation.value_or(size.x > size.y ? Orientation::LandscapeLeft : Orientation::Portrait);
}

Rect Device::SafeArea() const
{
    const Vec2 size = Engine::Current()->Part<Screen>().Size();
    return {facts.insetLeft, facts.insetBottom, std::max(size.x - facts.insetLeft - facts.insetRight, 0.0f),
            std::max(size.y - facts.insetBottom - facts.insetTop, 0.0f)};
}

Reachability Device::Reachability() const
{
    if (facts.reachability) return *facts.reachability;
    const bool hasAddress =
        !IPManager::GetIP(AddressFamily::IPv4).Str().empty() || !IPManager::GetIP(AddressFamily::IPv6).Str().empty();
    return hasAddress ? Reachability::Other : Reachability::NotReachable;
}

int Device::FreeDiskMegabytes() const
{
    if (facts.freeDiskMegabytes) return *facts.freeDiskMegabytes;
    const auto& writable = Engine::Current()->Part<Folders>().writable;
    std::error_code error;
    auto folder = std::filesystem::absolute(writable.empty() ? "." : writable, error);
    // Looks for the nearest folder that exists: this one may not exist yet, or not be accessible.
    while (folder.has_relative_path() && !std::filesystem::exists(folder, error)) folder = folder.parent_path();
    const auto space = std::filesystem::space(folder, error);
    return error ? 0 : static_cast<int>(std::min<std::uintmax_t>(space.available >> 20, 1 << 30));
}

bool Device::OpenStorePage() const
{
    return Launch({"xdg-open", "market://details?id=" + facts.packageId});
}

void Device::SetClipboard(const std::string& text)
{
    _clipboard = text;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

std::string Device::Clipboard() const
{
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return _clipboard;
    std::string text;
    // On Wayland, SDL gives the program that owns the text only 14 ms to send it.
    for (int i = 0; i < 10 && text.empty() && SDL_HasClipboardText(); i++)
    {
        const std::unique_ptr<char, decltype(&SDL_free)> received(SDL_GetClipboardText(), &SDL_free);
        if (received) text = received.get();
    }
    return text;
}

// Starts a program that inherits no open file: a browser would hold the game's connections long after the game has
// ended, and keep a reader of the game's output waiting.
static pid_t Spawn(std::vector<std::string> words, std::optional<int> output = {})
{
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    const auto silence = [&files](int stream) {
        posix_spawn_file_actions_addopen(&files, stream, "/dev/null", O_RDWR, 0);
    };
    if (output)
        posix_spawn_file_actions_adddup2(&files, *output, STDOUT_FILENO);
    else
        silence(STDOUT_FILENO);
    silence(STDIN_FILENO);
    silence(STDERR_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    pid_t process = 0;
    const int error = posix_spawnp(&process, arguments[0], &files, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    return error == 0 ? process : -1;
}

static bool IsInstalled(const std::string& program)
{
    if (program.find('/') != program.npos && access(program.c_str(), X_OK) == 0) return true;
    std::istringstream folders(Variable("PATH"));
    for (std::string folder; std::getline(folders, folder, ':');)
        if (access((folder + "/" + program).c_str(), X_OK) == 0) return true;
    Logger::Warning("A program isn't installed", Owner::Tag10, {{"program", program}});
    return false;
}

bool Launch(const std::vector<std::string>& command)
{
    if (!IsInstalled(command.at(0))) return false;
    // setsid forks again, so that nobody has to wait for the program to end.
    std::vector<std::string> words{"setsid", "--fork"};
    words.insert(words.end(), command.begin(), command.end());
    const pid_t process = Spawn(std::move(words));
    int status = 1;
    return process > 0 && waitpid(process, &status, 0) == process && status == 0;
}

// Runs a program. False if it fails. One that is still running after two seconds counts as a success.
static bool Works(std::vector<std::string> command)
{
    if (!IsInstalled(command.at(0))) return false;
    command.insert(command.begin(), {"setsid", "--fork", "--wait"});
    const pid_t waiter = Spawn(std::move(command));
    if (waiter < 0) return false;
    int status = 0;
    for (int i = 0; i < 40; i++, usleep(50'000))
        if (waitpid(waiter, &status, WNOHANG) == waiter) return status == 0;
    kill(waiter, SIGTERM); // the program has a session of its own, and goes on
    waitpid(waiter, &status, 0);
    return true;
}

Task<bool> Device::OpenBrowser(std::string address) const
{
    const auto startsWith = [&address](std::string_view scheme) {
        return SDL_strncasecmp(address.c_str(), scheme.data(), scheme.size()) == 0 && address.size() > scheme.size();
    };
    const bool isPlain = std::none_of(address.begin(), address.end(), [](unsigned char c) { return c <= ' '; });
    if (isPlain && (startsWith("http://") || startsWith("https://")))
        return RunOnPool([address] { return Works({"xdg-open", address}); });
    Logger::Warning("That is no address for the browser", Owner::Tag10); // without the address, which may hold a secret
    return DoneTask(false);
}

std::string OutputOf(const std::vector<std::string>& command)
{
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return {};
    const pid_t process = Spawn(command, ends[1]);
    close(ends[1]);
    std::string output;
    char part[256];
    for (ssize_t size = 0; (size = read(ends[0], part, sizeof part)) > 0;)
        output.append(part, static_cast<std::size_t>(size));
    close(ends[0]);
    if (process > 0) waitpid(process, nullptr, 0);
    return output;
}
} // namespace engine
