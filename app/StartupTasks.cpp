#include "app/StartupTasks.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "ZorvikCore/IPManager.h"
#include "ZorvikCore/Loggly.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/UniqueId.h"
#include <filesystem>
#include <fstream>
#include <sys/utsname.h>

// The id of this installation, made at its first start.
static std::string ReadOrMakeInstallId(const std::filesystem::path& folder)
{
    std::filesystem::create_directories(folder);
    std::string id;
    if (std::ifstream(folder / "install_id") >> id) return id;
    id = UniqueId::NewRandom();
    std::ofstream file(folder / "install_id");
    file << id << std::flush;
    if (!file) throw std::runtime_error("nothing can be written there");
    return id;
}

Task<> PrepareDataFolder::Prepare()
{
    try
    {
        _installId = co_await RunOnPool([folder = _folder] { return ReadOrMakeInstallId(folder); });
        FinishSuccess();
    }
    catch (const std::exception& error)
    {
        FinishError(1, _folder + ": " + error.what());
    }
}

void StartRemoteLog::OnStart()
{
    // Without an address nothing is collected and no file written.
    if (!_settings.LogHost.empty() && !_settings.LogToken.empty())
    {
        utsname system{};
        uname(&system);
        Loggly::Init({.url = _settings.LogHost + "/bulk/" + _settings.LogToken + "/tag/kelto-client/",
                      .dataFolder = _settings.DataFolder,
                      .deviceModel = system.machine,
                      .deviceId = _folder->InstallId(),
                      .os = std::string(system.sysname) + " " + system.release,
                      .internetReachability = [] {
                          const bool reachable = !IPManager::GetIP(AddressFamily::IPv4).Str().empty();
                          return reachable ? "ReachableViaLocalAreaNetwork" : "NotReachable";
                      }});
        Loggly::Instance()->SetThrottleActive(true);
        Loggly::Instance()->SetExtraFields({{"install_id", _folder->InstallId()}});
        if (auto* logger = ServicesManager::Get<Logger>()) logger->AddLogger(std::make_shared<LogglyLogger>());
    }
    FinishSuccess();
}

Task<> LoadGameData::Load()
{
    auto* gameData = ServicesManager::Set<GameDataService>(Make<GameDataService>());
    std::vector<Task<bool>> loads; // side by side
    for (const data::Family* family : data::AllFamilies()) loads.push_back(gameData->LoadFamily(family, true));
    for (std::size_t i = 0; i < loads.size(); i++)
        if (!co_await loads[i])
        {
            FinishError(1, data::AllFamilies()[i]->name);
            co_return;
        }
    FinishSuccess();
}
