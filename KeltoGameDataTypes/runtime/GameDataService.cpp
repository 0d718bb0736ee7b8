#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Md5.h"
#include "ZorvikCore/Utf8.h"
#include <algorithm>
#include <fstream>
#include <map>

namespace fs = std::filesystem;
using Bytes = std::shared_ptr<std::string>;

fs::path GameDataFolders::BesideProgram()
{
    return fs::read_symlink("/proc/self/exe").parent_path() / "data";
}

static GameDataFolders& Folders()
{
    static GameDataFolders folders;
    return folders;
}

static bool IsInPackage(const fs::path& path)
{
    return path.string().find("jar:file") != std::string::npos;
}

static Bytes ReadFile(const fs::path& path)
{
    auto bytes = std::make_shared<std::string>(fs::file_size(path), '\0');
    std::ifstream file(path, std::ios::binary);
    if (!file.read(bytes->data(), static_cast<std::streamsize>(bytes->size())))
        throw std::runtime_error("The file can't be read to its end");
    return bytes;
}

// The file of a family: where it may be, and the work on it that runs in the thread pool.
struct DataFile
{
    const data::Family& family;
    GameDataCatalogEntry entry;
    fs::path builtIn;
    fs::path copy; // named by its hash; empty if no copies are cached

    DataFile(const data::Family& ofFamily, const GameDataCatalogEntry& inCatalog)
        : family(ofFamily), entry(inCatalog), builtIn(Folders().BuiltIn / entry.Name)
    {
        const bool isHash = entry.Hash.size() == 32 && std::all_of(entry.Hash.begin(), entry.Hash.end(), [](char c) {
                                return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'F');
                            });
        if (isHash && !Folders().Persistent.empty()) copy = Folders().Persistent / "gamedata" / (entry.Hash + ".bin");
    }

    LogFields Fields() const
    {
        return {{"file", builtIn.string()}, {"name", entry.Name}, {"entryHash", entry.Hash}, {"isBuiltIn", "true"}};
    }

    // Reads the cached copy. If it is damaged, deletes it.
    Bytes ReadCopy() const
    {
        std::error_code error;
        if (copy.empty() || !fs::exists(copy, error)) return nullptr;
        try
        {
            if (Bytes bytes = ReadFile(copy); Md5(*bytes) == entry.Hash) return bytes;
        }
        catch (const std::exception&)
        {
        }
        Logger::Warning("A copy of game data was damaged", Owner::Default,
                        {{"file", copy.string()}, {"name", entry.Name}});
        fs::remove(copy, error);
        return nullptr;
    }

    Bytes ReadBuiltIn() const
    {
        try
        {
            return ReadFile(builtIn);
        }
        catch (const std::exception&)
        {
            Logger::Exception(std::current_exception(), "Failed to load game data", Owner::Default, Fields());
            return nullptr;
        }
    }

    // Caches a copy of a package's reply. The copy appears completely or not at all.
    Bytes Keep(Bytes bytes) const
    {
        if (const std::string hash = Md5(*bytes); hash != entry.Hash)
        {
            LogFields fields = Fields();
            fields.emplace_back("hash", hash);
            Logger::Error("Failed to load game data", Owner::Default, fields);
            return nullptr;
        }
        if (copy.empty()) return bytes;
        std::error_code error;
        fs::create_directories(copy.parent_path(), error);
        const fs::path aside = copy.string() + ".new";
        std::ofstream file(aside, std::ios::binary);
        file << *bytes;
        file.close();
        if (file) fs::rename(aside, copy, error);
        if (!file || error) fs::remove(aside, error);
        return bytes;
    }

    std::shared_ptr<const void> Make(std::string& bytes) const
    {
        try
        {
            // Without this check, half of all damaged files would load, with wrong numbers.
            if (Md5(bytes) != entry.Hash) throw std::runtime_error("It isn't the file of the catalog");
            return family.load(std::move(bytes));
        }
        catch (const std::exception&)
        {
            std::string contents;
            for (std::string_view rest = std::string_view(bytes).substr(0, 100); !rest.empty();)
            {
                const std::string_view before = rest;
                const char32_t letter = TakeCodePoint(rest);
                contents += letter == '\n'        ? "<br>"
                            : letter == U'\uFFFD' ? "\uFFFD"
                                                  : before.substr(0, before.size() - rest.size());
            }
            Logger::Exception(std::current_exception(), "Failed to load game data", Owner::Default,
                              {{"path", builtIn.string()},
                               {"length", std::to_string(bytes.size())},
                               {"contents", contents},
                               {"name", entry.Name},
                               {"hash", Md5(bytes)},
                               {"entryHash", entry.Hash}});
            return nullptr;
        }
    }
};

void GameDataService::SetFolders(GameDataFolders folders)
{
    Folders() = std::move(folders);
}

Task<std::shared_ptr<const void>> FBGameDataLoader::Load(Catalog catalog, const data::Family* family)
{
    struct Kept
    {
        std::string hash;
        std::shared_ptr<const void> rows;
    };
    static std::map<const data::Family*, Kept> kept;

    const auto* entry = catalog ? catalog->GetCatalogEntry(*family) : nullptr;
    if (!entry) co_return nullptr;
    if (Folders().KeepsLoaded)
        if (const auto found = kept.find(family); found != kept.end() && found->second.hash == entry->Hash)
            co_return found->second.rows;
    const DataFile file(*family, *entry);
    const bool isInPackage = IsInPackage(file.builtIn);
    Bytes bytes = co_await RunOnPool([=] {
        const Bytes copy = file.ReadCopy();
        return copy || isInPackage ? copy : file.ReadBuiltIn();
    });
    if (!bytes && isInPackage)
    {
        const auto reply = co_await Folders().AskPackage(file.builtIn);
        if (!reply.error.empty())
        {
            LogFields fields = file.Fields();
            fields.emplace_back("error", reply.error);
            Logger::Error("Failed to load game data", Owner::Default, fields);
            co_return nullptr;
        }
        bytes = co_await RunOnPool([=] { return file.Keep(std::make_shared<std::string>(reply.bytes)); });
    }
    if (!bytes) co_return nullptr;
    const auto rows = co_await RunOnPool([=] { return file.Make(*bytes); });
    if (Folders().KeepsLoaded && rows) kept[family] = {file.entry.Hash, rows};
    co_return rows;
}

Task<GameDataService::Catalog> GameDataService::LoadLocalCatalog(std::string version, bool logOnError)
{
    const fs::path path = version.empty() ? Folders().BuiltIn / "client.catalog"
                                          : Folders().Persistent / "gamedata" / (version + ".catalog");
    const bool isInPackage = IsInPackage(path);
    LogFields fields{{"isStreamingAsset", isInPackage ? "true" : "false"}};
    try
    {
        std::string text;
        if (isInPackage)
        {
            auto reply = co_await Folders().AskPackage(path);
            if (!reply.error.empty())
            {
                fields.emplace_back("error", reply.error);
                if (logOnError) Logger::Error("Failed to load game data catalog", Owner::Default, fields);
                co_return nullptr;
            }
            text = std::move(reply.bytes);
        }
        else
            text = *co_await RunOnPool([=] { return ReadFile(path); });

        auto catalog = std::make_shared<GameDataCatalog>();
        if (!ReadJson(text, *catalog)) throw std::runtime_error("The file is no catalog");
        co_return catalog;
    }
    catch (const std::exception&)
    {
        if (logOnError)
            Logger::Exception(std::current_exception(), "Failed to load game data catalog", Owner::Default, fields);
        co_return nullptr;
    }
}

void GameDataService::ClearCache()
{
    std::error_code error;
    if (!Folders().Persistent.empty()) fs::remove_all(Folders().Persistent / "gamedata", error);
}

static LogFields TypeField(const data::Family& family)
{
    return {{"type", "SO_" + std::string(family.name)}};
}

Task<bool> GameDataService::LoadFamily(const data::Family* family, bool logError)
{
    if (_resources.contains(family)) co_return true;

    // All loads share one catalog. If loading it fails, the next load retries.
    if (!_gameDataCatalog) _gameDataCatalog = LoadLocalCatalog(_gameDataVersion, true);
    const auto catalog = co_await *_gameDataCatalog;
    if (!catalog) _gameDataCatalog.reset();
    if (!catalog || !catalog->GetCatalogEntry(*family)) co_return false;
    co_return Keep(*family, co_await FBGameDataLoader::Load(catalog, family), logError);
}

bool GameDataService::Keep(const data::Family& family, std::shared_ptr<const void> resource, bool logError)
{
    if (!resource && !_resources.contains(&family))
    {
        if (logError) Logger::Error("Failed to load resource", Owner::Default, TypeField(family));
        return false;
    }
    _resources.try_emplace(&family, std::move(resource)); // if loaded twice, the first stays: others hold its rows
    return true;
}

const void* GameDataService::Find(const data::Family& family, bool logError) const
{
    if (const auto found = _resources.find(&family); found != _resources.end()) return found->second.get();
    if (logError) Logger::Error("Trying to access game data before it's loaded", Owner::Default, TypeField(family));
    return nullptr;
}
