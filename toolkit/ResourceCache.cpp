#include "toolkit/ResourceCache.h"
#include "ZorvikCore/Logger.h"
#include "engine/assets/Template.h"
#include "engine/draw/Sprite.h"
#include "engine/world/Quality.h"
#include "toolkit/screens/ScreenDirector.h"
#include <algorithm>

using namespace engine;

namespace AUPHelper
{
struct Loadings : EnginePart
{
    int count = 0;
    void OnStep(Step) override {}
};

static void Add(int change, bool startsAnew = false)
{
    auto* engine = Engine::Current();
    if (!engine) return;
    int& count = engine->Part<Loadings>().count;
    count = startsAnew ? 0 : std::max(0, count + change);
    engine->Part<Quality>().uploadMilliseconds = count > 0 ? 5 : 2;
}

void StartLoading()
{
    Add(1);
}

void StopLoading(bool force)
{
    Add(-1, force);
}
} // namespace AUPHelper

engine::Assets* ResourceCache::AllAssets()
{
    auto* engine = engine::Engine::Current();
    return engine ? &engine->Part<engine::Assets>() : nullptr;
}

Task<bool> ResourceCache::Load(std::string address, std::string groupId, Loader loader)
{
    if (address.empty())
    {
        Logger::Error("An asset without an address was asked for", Owner::Tag10, {{"group", groupId}});
        co_return false;
    }
    auto& listed = _groups[groupId];
    if (std::ranges::find(listed, address) == listed.end()) listed.push_back(address);

    if (!_loading.contains(address) && !IsLoaded(address))
    {
        const Task<> load = LoadWhole(address, groupId, loader);
        if (load.IsRunning()) _loading.insert({address, {load, loader}});
    }
    if (const auto found = _loading.find(address); found != _loading.end()) co_await Task<>(found->second.load);
    if (!IsLoaded(address))
        RemoveAssetFromGroup(address, groupId);
    else if (Lists(groupId, address))
        _loaded[address].groups.insert(groupId);
    co_return IsLoaded(address);
}

// Loads an asset. An atlas is loaded with all its sprites.
Task<> ResourceCache::LoadWhole(std::string address, std::string groupId, Loader loader)
{
    struct Loading
    {
        std::map<std::string, UnderWay>& all;
        const std::string& address;
        ~Loading() { all.erase(address); }
    } const loading{_loading, address};

    const AnyLoaded loaded = co_await loader(address);
    if (!loaded)
    {
        ReportFailure(address, loaded);
        co_return;
    }
    Keep(address, loaded.result, groupId, address);
    if (dynamic_cast<const Atlas*>(loaded.result.get())) co_await LoadSpritesOf(address, groupId);
}

// The sprites of an atlas aren't listed in the group: they stay until they are removed one by one, or until UnloadAll.
Task<> ResourceCache::LoadSpritesOf(std::string atlas, std::string groupId)
{
    std::vector<std::string> keys;
    for (const auto& [name, sprite] : GetResource<Atlas>(atlas)->All())
        if (const auto key = atlas + "[" + name + "]"; !IsLoaded(key)) keys.push_back(key);
    std::vector<Task<AnyLoaded>> loads;
    for (const auto& key : keys) loads.push_back(LoadAs<Sprite>(key));
    co_await WhenAll(loads);
    for (std::size_t i = 0; i < keys.size(); i++)
        if (const auto loaded = loads[i].Get()) Keep(keys[i], loaded.result, groupId, atlas);
}

// Keeps a loaded asset. A group that was dropped during the load doesn't refer to it.
void ResourceCache::Keep(const std::string& address, Share<Asset> asset, const std::string& groupId,
                         const std::string& listedAddress)
{
    Cached& cached = _loaded[address];
    cached.asset = std::move(asset);
    if (Lists(groupId, listedAddress)) cached.groups.insert(groupId);
}

bool ResourceCache::Lists(const std::string& groupId, const std::string& address) const
{
    const auto group = _groups.find(groupId);
    return group != _groups.end() && std::ranges::find(group->second, address) != group->second.end();
}

const Task<>* ResourceCache::FindLoadOf(const std::string& groupId) const
{
    if (const auto group = _groups.find(groupId); group != _groups.end())
        for (const std::string& address : group->second)
            if (const auto load = _loading.find(address); load != _loading.end()) return &load->second.load;
    return nullptr;
}

bool ResourceCache::IsLoadingPictures() const
{
    return std::ranges::any_of(_loading, [](const auto& one) { return one.second.loader != &LoadAs<Template>; });
}

Task<> ResourceCache::AwaitGroup(std::string groupId)
{
    while (const Task<>* load = FindLoadOf(groupId)) co_await Task<>(*load);
}

void ResourceCache::RemoveAssetFromGroup(const std::string& address, const std::string& groupId)
{
    const auto group = _groups.find(groupId);
    if (group == _groups.end()) return;
    std::erase(group->second, address);
    if (const auto cached = _loaded.find(address); cached != _loaded.end()) cached->second.groups.erase(groupId);
    if (group->second.empty()) _groups.erase(group);
}

void ResourceCache::RemoveGroup(const std::string& groupId)
{
    const auto group = _groups.find(groupId);
    if (group == _groups.end()) return;
    for (const auto& address : group->second)
        if (const auto cached = _loaded.find(address); cached != _loaded.end()) cached->second.groups.erase(groupId);
    _groups.erase(group);
}

void ResourceCache::UnloadUnused()
{
    std::erase_if(_loaded, [this](const auto& entry) {
        return entry.second.groups.empty() && !_loading.contains(entry.first); // keeps atlases still loading sprites
    });
}

void ResourceCache::UnloadAll()
{
    _loaded.clear();
    _groups.clear();
}

void ResourceCache::ReportFailure(const std::string& address, const AnyLoaded& loaded)
{
    auto* engine = Engine::Current();
    const bool isThere = engine && engine->Part<Assets>().Exists(address);
    const auto* director = ServicesManager::Get<ScreenDirector>();
    Logger::Error("An asset can't be loaded", Owner::Tag10,
                  {{"address", address},
                   {"status", std::string(loaded.Status())},
                   {"loadingDialog", director ? director->CurrentlyLoadingDialogAddress : ""},
                   {"loadingScreen", director ? director->CurrentlyLoadingScreenAddress : ""},
                   {"screen", director ? director->GetCurrentScreenKey() : ""},
                   {"exception", loaded.error},
                   {"isDownloaded", isThere ? "true" : "false"}});
}

void ResourceCache::ThrowWrongType(const std::string& address, const TypeName& wanted)
{
    throw std::runtime_error("\"" + address + "\" is no " + std::string(wanted.brief));
}
