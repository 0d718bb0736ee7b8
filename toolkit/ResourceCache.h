#pragma once
// Assets by address, kept in named groups for as long as somebody needs them.
//
//     auto icon = co_await cache->LoadAssetToGroup<engine::Sprite>("icon-gold", "main_ui");     // null on failure
//     cache->RemoveGroup("main_ui");
//     cache->UnloadUnused();                     // frees what no group refers to any more
//
// Requests for one address share one load, which ends at once if the asset is already loaded. A widget that shows an
// asset holds a share of it, so the asset can outlive its group.
#include "ZorvikCore/Event.h"
#include "engine/assets/Assets.h"
#include "engine/draw/Ahead.h"
#include <map>
#include <set>

// The progress of a download, in items.
struct DownloadProgress : Event<DownloadProgress, int /*completed*/, int /*total*/>
{
};

// Between these calls, each frame spends more time on uploads to the graphics card: Quality::uploadMilliseconds.
namespace AUPHelper
{
void StartLoading();
void StopLoading(bool force); // `force`: as if all loads had ended, not only one
} // namespace AUPHelper

class ResourceCache : public Service
{
  public:
    template <class T>
    Task<engine::Share<T>> LoadAssetToGroup(std::string address, std::string groupId)
    {
        if (!co_await Load(address, std::move(groupId), &LoadAs<T>)) co_return nullptr;
        co_return GetResource<T>(address);
    }

    // Returns the asset, or null if it isn't loaded. Throws if it is of another type.
    template <class T>
    engine::Share<T> GetResource(const std::string& address) const
    {
        const auto found = _loaded.find(address);
        if (found == _loaded.end()) return nullptr;
        auto asset = std::dynamic_pointer_cast<const T>(found->second.asset);
        if (!asset) ThrowWrongType(address, NameOf<T>());
        return asset;
    }

    bool IsLoaded(const std::string& address) const { return _loaded.contains(address); }
    bool IsLoadingPictures() const; // whether any asset except templates is loading
    bool IsGroupLoadingAssets(const std::string& groupId) const { return FindLoadOf(groupId); }
    Task<> AwaitGroup(std::string groupId); // including assets that are requested meanwhile

    // These two only drop references to assets; UnloadUnused frees them.
    void RemoveAssetFromGroup(const std::string& address, const std::string& groupId);
    void RemoveGroup(const std::string& groupId);

    void UnloadUnused();
    void UnloadAll();
    void OnDestroy() override { UnloadAll(); }

  private:
    using AnyLoaded = engine::Loaded<engine::Asset>;
    using Loader = Task<AnyLoaded> (*)(std::string address);

    struct Cached
    {
        engine::Share<engine::Asset> asset;
        std::set<std::string> groups; // the groups that refer to the asset
    };

    struct UnderWay
    {
        Task<> load;
        Loader loader;
    };

    static engine::Assets* AllAssets(); // null without an engine

    template <class T>
    static Task<AnyLoaded> LoadAs(std::string address)
    {
        auto* assets = AllAssets();
        if (!assets) co_return AnyLoaded{nullptr, "there is no engine"};
        auto loaded = co_await assets->Load<T>(std::move(address));
        co_await engine::DrawAhead(loaded.result);
        co_return AnyLoaded{std::move(loaded.result), std::move(loaded.error)};
    }

    Task<bool> Load(std::string address, std::string groupId, Loader loader);
    Task<> LoadWhole(std::string address, std::string groupId, Loader loader);
    Task<> LoadSpritesOf(std::string atlas, std::string groupId);
    void Keep(const std::string& address, engine::Share<engine::Asset> asset, const std::string& groupId,
              const std::string& listedAddress);
    const Task<>* FindLoadOf(const std::string& groupId) const; // any load in progress; null if there is none
    bool Lists(const std::string& groupId, const std::string& address) const;
    static void ReportFailure(const std::string& address, const AnyLoaded& loaded);
    [[noreturn]] static void ThrowWrongType(const std::string& address, const TypeName& wanted);

    std::map<std::string, Cached> _loaded;
    std::map<std::string, std::vector<std::string>> _groups; // addresses by group, in the order of the requests
    std::map<std::string, UnderWay> _loading;                // requests for the same address wait for it
};
