#pragma once
// Loads game data files, and returns their data sets by type.
//
//     GameDataService::SetFolders({.BuiltIn = folder});            // default: "data" beside the program
//     auto* gameData = ServicesManager::Set<GameDataService>(Make<GameDataService>());
//     if (!co_await gameData->LoadFBResource<SO_HeroData>()) ...
//     const data::HeroDataT* hero = gameData->GetResource<SO_HeroData>()->GetItem(id);
//
// Loaded data sets keep their addresses until the service is destroyed. Loads may run in parallel; files are read,
// hashed and verified on other threads. Each load returns whether the data set is available; failures are logged.
#include "KeltoGameDataTypes/runtime/GameDataCatalog.h"
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Services.h"
#include <filesystem>
#include <functional>

// Interface through which the rules and the simulation get their data sets.
class IGameDataProvider
{
  public:
    virtual ~IGameDataProvider() = default;

    // Returns a data set; null before it is loaded.
    template <class T>
    const T* GetResource(bool logError = true) const
    {
        return static_cast<const T*>(Find(FamilyOf(static_cast<const T*>(nullptr)), logError));
    }

    // Returns the row of a key, or the list of its rows; null if there is none.
    template <class T>
    const typename T::ItemType* GetItem(std::string_view id) const
    {
        const T* rows = GetResource<T>();
        return rows ? rows->GetItem(id) : nullptr;
    }

  protected:
    virtual const void* Find(const data::Family& family, bool logError) const = 0;
};

struct GameDataFolders
{
    // The folder that ships with the game: client.catalog and the files that it lists.
    std::filesystem::path BuiltIn = BesideProgram();
    // The game's own folder, in whose subfolder "gamedata" copies are cached. Without a path, nothing is cached.
    std::filesystem::path Persistent;
    // Keeps loaded data sets for the next service that needs the same files, for example after a restart.
    bool KeepsLoaded = false;

    static std::filesystem::path BesideProgram(); // the folder "data" beside the program

    struct PackageReply
    {
        std::string bytes;
        std::string error; // the error of the connection, if there was one
    };

    // Reads files if the built-in folder is inside an app's package ("jar:file:…"). The replies are checked against the
    // catalog, and cached.
    std::function<Task<PackageReply>(std::string path)> AskPackage;
};

class GameDataService : public Service, public IGameDataProvider
{
  public:
    using Catalog = std::shared_ptr<const GameDataCatalog>;

    explicit GameDataService(std::string gameDataVersion = {}) : _gameDataVersion(std::move(gameDataVersion)) {}

    template <class T>
    Task<bool> LoadFBResource(bool logError = true)
    {
        return LoadFamily(&FamilyOf(static_cast<const T*>(nullptr)), logError);
    }

    // To load all families: for (const data::Family* family : data::AllFamilies()) ...
    Task<bool> LoadFamily(const data::Family* family, bool logError);

    // Loads an engine asset that holds game settings. It is used like a data set, so its class has a `FamilyOf` too.
    template <class T>
    Task<bool> LoadSOResource(Task<std::shared_ptr<const T>> asset, bool logError = true)
    {
        const data::Family& family = FamilyOf(static_cast<const T*>(nullptr));
        co_return Keep(family, co_await asset, logError);
    }

    void OnDestroy() override { _resources.clear(); }

    static void SetFolders(GameDataFolders folders);
    static Task<Catalog> LoadBuiltInCatalog() { return LoadLocalCatalog("", true); }
    // Loads the catalog of a version of the data; without a version, the built-in one.
    static Task<Catalog> LoadLocalCatalog(std::string version, bool logOnError);
    static void ClearCache(); // deletes the cached copies

  private:
    const void* Find(const data::Family& family, bool logError) const override;
    bool Keep(const data::Family& family, std::shared_ptr<const void> resource, bool logError);

    std::unordered_map<const data::Family*, std::shared_ptr<const void>> _resources;
    std::string _gameDataVersion;
    std::optional<Task<Catalog>> _gameDataCatalog;
};

// Loads data sets without the service: before it exists, or in addition to its own.
//
//     auto texts = co_await FBGameDataLoader::Load<SO_StringData>(co_await GameDataService::LoadBuiltInCatalog());
struct FBGameDataLoader
{
    using Catalog = GameDataService::Catalog;

    template <class Set>
    static Task<std::shared_ptr<const Set>> Load(Catalog catalog)
    {
        co_return std::static_pointer_cast<const Set>(co_await Load(catalog, &FamilyOf(static_cast<Set*>(nullptr))));
    }

    static Task<std::shared_ptr<const void>> Load(Catalog catalog, const data::Family* family);
};
