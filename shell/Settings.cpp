#include "shell/Settings.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/WebRequestSender.h"
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <pwd.h>
#include <unistd.h>

REFLECT(Settings, void, Field(DataFolder), Field(KeyFolder), Field(AssetFolder), Field(PlatformAddress),
        Field(GameServerKey), Field(PartnerAddress), Field(PartnerKey), Field(ChatAddress), Field(RegionHost),
        Field(LogHost), Field(LogToken), Field(PartnerEventsAddress), Field(PartnerEventsToken),
        Field(ObjectStoreAddress), Field(DeveloperMenu), Field(Device))

static std::filesystem::path Home()
{
    if (const char* home = std::getenv("HOME"); home && *home) return home;
    const passwd* user = getpwuid(getuid());
    return user && *user->pw_dir ? user->pw_dir : ".";
}

// Returns the folder named by an environment variable, or else one in the user's home.
static std::filesystem::path UserFolder(const char* variable, const char* inHome)
{
    if (const char* folder = std::getenv(variable); folder && *folder) return folder;
    return Home() / inHome;
}

Settings Settings::Load()
{
    Settings settings;
    settings.DataFolder = UserFolder("XDG_DATA_HOME", ".local/share") / "kelto";
    settings.KeyFolder = UserFolder("XDG_CONFIG_HOME", ".config") / "kelto";
    // The program lies in build/PRESET/, two folders below the root.
    settings.AssetFolder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../../sample/assets";

    const char* named = std::getenv("KELTO_SETTINGS");
    const auto path =
        named ? std::filesystem::path(named) : UserFolder("XDG_CONFIG_HOME", ".config") / "kelto/settings.json";
    std::ifstream file(path);
    if (!file || std::filesystem::is_directory(path))
    {
        if (named) Logger::Warning("The settings file can't be read", Owner::Tag10, {{"path", path}});
        return settings;
    }
    const std::string text(std::istreambuf_iterator<char>(file), {});
    std::vector<std::string> problems;
    const Settings usual = settings;
    ReadJson(text, settings, &problems);
    // Otherwise players would be lost whenever the game is started in another folder.
    for (auto [name, folder] : {std::pair("DataFolder", &Settings::DataFolder), {"KeyFolder", &Settings::KeyFolder}})
        if (!std::filesystem::path(settings.*folder).is_absolute())
        {
            problems.push_back(name + std::string(": no path that begins with /"));
            settings.*folder = usual.*folder;
        }
    for (auto [name, address] : {std::pair("PartnerAddress", &Settings::PartnerAddress),
                                 {"ChatAddress", &Settings::ChatAddress},
                                 {"LogHost", &Settings::LogHost},
                                 {"ObjectStoreAddress", &Settings::ObjectStoreAddress}})
        if (!(settings.*address).empty() && !KeepsSecrets(settings.*address)) // those who use it ignore it
            problems.push_back(name + std::string(": no address that begins with https://"));
    for (const auto& problem : problems)
        Logger::Warning("A setting was skipped", Owner::Tag10, {{"path", path}, {"problem", problem}});
    return settings;
}

static std::optional<Settings>& Used()
{
    static std::optional<Settings> used;
    return used;
}

const Settings& Settings::Current()
{
    if (!Used()) Used() = Load();
    return *Used();
}

void Settings::Use(Settings settings)
{
    Used() = std::move(settings);
}
