#pragma once
// Assets: loaded templates, sprites, sounds, clips and the like. Each has an address in the catalogue, and lives as
// long as somebody holds a share of it.
//
//     auto sprite = co_await assets.Load<Sprite>("icon-gold");        // null if it can't be loaded
//     if (!sprite) Logger::Warning("No picture", Owner::Tag10, {{"error", sprite.error}});
//
// The catalogue is made of the JSON files below a folder. "icons.sprites.json" holds sprites by address, and
// "ui-screen-home.template.json" is one template with the file's own name as its address. Addresses come from game data
// and servers: they are looked up there, never used as paths. Main thread only.
//
// Related assets can share one file, which may also add to an atlas or the like from another file:
//
//     { "sprites": { "icon-storm_caller": … },                                               storm_caller.assets.json
//       "atlases": { "atlas-hero_icons +": { "hero_storm_caller": "icon-storm_caller" } } }
//
// An address with a star is the fallback for all matching addresses without an asset of their own, such as art that is
// still missing: "model-hero_*".
#include "ZorvikCore/Reflect.h"
#include "engine/scene/EnginePart.h"
#include "engine/scene/SceneObject.h"
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <unordered_map>

namespace engine
{
class Asset
{
  public:
    virtual ~Asset() = default;
    const std::string& Address() const { return _address; }

    // Returns the part that "address[name]" names, if it is of this type. This asset owns it.
    virtual Asset* Part(const ValueType& /*type*/, const std::string& /*name*/) const { return nullptr; }

  private:
    friend class Assets;
    std::string _address;
};

template <class T>
using Share = std::shared_ptr<const T>;

template <class T>
struct Loaded
{
    Share<T> result;
    std::string error; // why there is no result

    explicit operator bool() const { return result != nullptr; }
    std::string_view Status() const { return result ? "Succeeded" : "Failed"; }
    const T* operator->() const { return result.get(); }
};

// The description that an asset is made from.
struct AssetSource
{
    const std::string& address;
    const nlohmann::json& json;
    class Assets& assets; // for the assets that it needs itself

    // Logs what is wrong with the asset. The rest of it is still used.
    void Report(const std::string& problem) const;

    // Returns the JSON as a record or another value, and loads the assets that it refers to.
    template <class T>
    T As() const
    {
        T value;
        Read(TypeOf<T>(), &value);
        return value;
    }

    void Read(const ValueType& type, void* value) const;

    // Makes objects of T's subclasses: [ { "type": "AnimationTrack", "name": "Stars" }, … ]. T has a list of members.
    template <class T>
    std::vector<Owned<T>> Objects(const nlohmann::json& list) const
    {
        std::vector<Owned<T>> objects;
        for (::Object* object : MakeObjects(list, T::StaticClass())) objects.emplace_back(dynamic_cast<T*>(object));
        return objects;
    }

  private:
    std::vector<::Object*> MakeObjects(const nlohmann::json& list, const ClassInfo& base) const;
};

class Assets : public EnginePart
{
  public:
    // Registers a kind of asset: its name in file names, and a function that makes one, or throws. T is an Asset.
    template <class T>
    static bool Register(std::string_view kind, std::function<std::shared_ptr<T>(const AssetSource&)> make)
    {
        AddKind({kind, &TypeOf<T>(), &TypeOf<Share<T>>(),
                 [make = std::move(make)](const AssetSource& source) -> std::shared_ptr<Asset> { return make(source); },
                 [](void* member, const std::shared_ptr<Asset>& asset) {
                     *static_cast<Share<T>*>(member) = std::static_pointer_cast<const T>(asset);
                 }});
        return true;
    }

    // Registers settings or other data as a kind of asset. T is an Asset with a list of members, and names its files:
    //
    //     struct SO_GameDefs : engine::Asset        // "game-defs.SO_GameDefs.json": { "firstLevelId": "meadow" }
    //     {
    //         RECORD(SO_GameDefs)
    //         std::string firstLevelId;
    //     };
    //
    //     static const bool registered = engine::Assets::RegisterRecord<SO_GameDefs>();
    template <class T>
    static bool RegisterRecord()
    {
        return Register<T>(NameOf<T>().brief,
                           [](const AssetSource& source) { return std::make_shared<T>(source.As<T>()); });
    }

    // Adds the assets of a folder. Addresses are unique across kinds: duplicates are logged, and the later asset wins.
    void AddFolder(const std::string& folder);

    // A folder whose files are read once for all engines, and must not change: for tests, which start many engines.
    static inline std::string sharedFolder;

    // Loads an asset, or shares the loaded one; never completes within the call. Load<Asset> takes any kind.
    template <class T>
    Task<Loaded<T>> Load(std::string address)
    {
        co_await NextFrameWait();
        co_return LoadNow<T>(address);
    }

    template <class T>
    Loaded<T> LoadNow(const std::string& address)
    {
        std::string error;
        const auto asset = LoadOfKind(TypeOf<T>(), address, error);
        return {std::static_pointer_cast<const T>(asset), std::move(error)};
    }

    // Loads the asset for a member that holds a share: "Icon": "icon-gold". False if the member isn't a share.
    bool ReadShare(const ValueType& type, void* member, const std::string& address);

    bool Exists(const std::string& address) const;

    // Returns all addresses of a kind, sorted.
    template <class T>
    std::vector<std::string> Addresses() const
    {
        return AddressesOfKind(TypeOf<T>());
    }

    void OnStep(Step) override {}

  private:
    struct Kind
    {
        std::string_view name;
        const ValueType* type;
        const ValueType* share;
        std::function<std::shared_ptr<Asset>(const AssetSource&)> make;
        void (*put)(void* member, const std::shared_ptr<Asset>& asset);
    };

    struct Place
    {
        const Kind* kind = nullptr;
        std::string file;
        std::string key; // JSON pointer into a file of many assets; empty if the asset is the whole file
    };

    using Places = std::map<std::string, Place, std::less<>>;

    struct Catalogue
    {
        Places places;
        std::map<std::string, std::vector<Place>, std::less<>> additions; // by the address that they add to
    };

    struct Made
    {
        std::weak_ptr<Asset> asset;
        bool isBeingMade = false;
    };

    static Task<> NextFrameWait();
    static std::vector<Kind>& Kinds();
    static void AddKind(Kind kind);
    void AddFileOfMany(const std::string& path, const std::string& kinds);
    void AddPlace(const std::string& address, const Kind& kind, const std::string& file, const std::string& key = {});
    std::shared_ptr<const nlohmann::json> ReadPlace(const std::string& address, const Place& place);
    Catalogue& ChangedCatalogue();
    Places::const_iterator FindPattern(const ValueType& type, const std::string& address);
    std::shared_ptr<Asset> LoadOfKind(const ValueType& type, const std::string& address, std::string& error);
    std::shared_ptr<Asset> LoadPart(const ValueType& type, const std::string& address, std::string& error);
    std::vector<std::string> AddressesOfKind(const ValueType& type) const;
    std::shared_ptr<const nlohmann::json> ReadFile(const std::string& path);

    static inline std::shared_ptr<const Catalogue> sharedCatalogue;

    std::shared_ptr<const Catalogue> _catalogue = std::make_shared<Catalogue>();
    std::unordered_map<std::string, Made> _made;                   // by address
    std::map<std::string, std::shared_ptr<nlohmann::json>> _files; // files that hold many assets
};
} // namespace engine
