#include "toolkit/screens/ScreenCache.h"
#include "ZorvikCore/Logger.h"
#include "toolkit/screens/ScreenDirector.h"

using namespace engine;

static constexpr const char* group = "screens";

namespace
{
// Marks an address as being loaded, for as long as this guard lives.
struct LoadingAddress
{
    std::set<std::string>& all;
    const std::string& address;
    const Change& loaded;

    LoadingAddress(std::set<std::string>& known, const std::string& added, const Change& change)
        : all(known), address(added), loaded(change)
    {
        all.insert(address);
    }
    LoadingAddress(const LoadingAddress&) = delete;
    ~LoadingAddress()
    {
        all.erase(address);
        loaded.Tell();
    }
};
} // namespace

ScreenController* ScreenCache::MakeScreen(const Template& loaded, SceneObject* parent)
{
    SceneObject* screen = Copy(*loaded->Root(), parent);
    screen->SetActive(true);
    return screen->Get<ScreenController>();
}

Task<> ScreenCache::Cache(std::string address, ScreenKind kind)
{
    if (Holds(address)) co_return;
    const Template loaded = co_await Load(address, kind);
    if (!loaded) co_return;
    auto* controller = ControllerOf(*loaded->Root(), address, kind);
    co_await controller->Preload({});
    if (!controller->CacheScreen()) controller->RemoveResources(); // the assets stay loaded until the next UnloadUnused
}

Task<ScreenCache::Template> ScreenCache::Load(std::string address, ScreenKind kind)
{
    while (_loading.contains(address)) co_await _loaded.Next();
    if (const auto known = _cache.find(address); known != _cache.end())
        co_return ControllerOf(*known->second->Root(), address, kind) ? known->second : nullptr;

    const LoadingAddress loading(_loading, address, _loaded);
    const Template loaded = co_await LoadToGroup<engine::Template>(address, group);
    if (!loaded) Logger::Error("A screen can't be loaded", Owner::Tag10, {{"screenAddress", address}});
    const auto* controller = loaded ? ControllerOf(*loaded->Root(), address, kind) : nullptr;
    if (!controller) co_return nullptr;
    if (controller->CacheScreen()) _cache.emplace(address, loaded);
    co_return loaded;
}

ScreenController* ScreenCache::ControllerOf(const SceneObject& root, const std::string& address, ScreenKind kind)
{
    ScreenController* controller =
        kind == ScreenKind::Dialog ? root.Get<ScreenDialogController>() : root.Get<ScreenController>();
    if (!controller)
        Logger::Error("Couldn't get component on screen", Owner::Tag10,
                      {{"screenAddress", address},
                       {"componentType", kind == ScreenKind::Dialog ? "ScreenDialogController" : "ScreenController"}});
    return controller;
}

void ScreenCache::OnDestroyScreen(const ScreenController& screen)
{
    auto* resources = ServicesManager::Get<ResourceCache>();
    if (resources && !screen.CacheScreen()) resources->RemoveAssetFromGroup(screen.GetScreenConst(), group);
}

void ScreenCache::Clear()
{
    auto& resources = The<ResourceCache>();
    const auto& director = The<ScreenDirector>();
    std::erase_if(_cache, [&](const auto& entry) {
        if (director.IsScreenOrDialogInStack(entry.first)) return false;
        resources.RemoveAssetFromGroup(entry.first, group);
        entry.second->Root()->template Get<ScreenController>()->RemoveResources();
        return true;
    });
}
