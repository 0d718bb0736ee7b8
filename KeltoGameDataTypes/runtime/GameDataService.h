#pragma once
// Loads game data files and hands their data sets out by type.
//
//     GameDataService::SetFolders({.BuiltIn = folder});            // otherwise "data" beside the program
//     auto* gameData = ServicesManager::Set<GameDataService>(Make<GameDataService>());
//     if (!co_await gameData->LoadFBResource<SO_HeroData>()) ...
//     const data::HeroDataT* hero = gameData->GetResource<SO_HeroData>()->GetItem(id);
//
// Loaded data sets stay, at their address, until the service goes. Many loads run side by side; files are read, hashed
// and verified on other threads. Each load answers whether the data set is there; failures are logged.
#include "KeltoGameDataTypes/runtime/GameDataCatalog.h"
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Services.h"
#include <filesystem>
#include <functional>

// Where rules and simulation get their data sets.
class IGameDataProvider
{
  public:
    virtual ~IGameDataProvider() = default;

    // A data set; nothing before it is loaded.
    template <class T>
    const T* GetResource(bool logError = true) const
    {
        return static_cast<const T*>(Find(FamilyOf(static_cast<const T*>(nullptr)), logError));
    }

    // The row of a key, or the list of its rows. Nothing when there is none.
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
    // The folder that comes with the game: client.catalog and the files that it names.
    std::filesystem::path BuiltIn = BesideProgram();
    // The game's own folder. Copies are kept in its "gamedata"; without the folder none are.
    std::filesystem::path Persistent;
    // Keeps loaded data sets for the next service that wants the same files, as after a restart.
    bool KeepsLoaded = false;

    static std::filesystem::path BesideProgram(); // its folder "data"

    struct PackageReply
    {
        std::string bytes;
        std::string error; // of the connection
    };

    // A built-in folder inside an app's package ("jar:file:…") can only be asked for its files. The answers are
    // compared with the catalog, and kept.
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

    // An engine asset that holds game settings. It is handed out like a data set, so its class has a `FamilyOf` too.
    template <class T>
    Task<bool> LoadSOResource(Task<std::shared_ptr<const T>> asset, bool logError = true)
    {
        const data::Family& family = FamilyOf(static_cast<const T*>(nullptr));
        co_return Keep(family, co_await asset, logError);
    }

    void OnDestroy() override { _resources.clear(); }

    static void SetFolders(GameDataFolders folders);
    static Task<Catalog> LoadBuiltInCatalog() { return LoadLocalCatalog("", true); }
    // The catalog of a version of the data; without a version, the built-in one.
    static Task<Catalog> LoadLocalCatalog(std::string version, bool logOnError);
    static void ClearCache(); // deletes the kept copies

  private:
    const void* Find(const data::Family& family, bool logError) const override;
    bool Keep(const data::Family& family, std::shared_ptr<const void> resource, bool logError);

    std::unordered_map<const data::Family*, std::shared_ptr<const void>> _resources;
    std::string _gameDataVersion;
    std::optional<Task<Catalog>> _gameDataCatalog;
};

// Loads data sets that are needed before the service is there, or beside its own.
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
