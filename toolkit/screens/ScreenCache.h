#pragma once
// Makes screens from their templates. Screens with "CacheScreen" are loaded once, and their templates kept.
#include "ZorvikCore/Change.h"
#include "engine/assets/Template.h"
#include "toolkit/screens/ScreenController.h"

enum class ScreenKind
{
    Screen,
    Dialog
};

class ScreenCache : public Object
{
  public:
    using Template = engine::Share<engine::Template>;

    // Returns the template of a screen. If it can't be loaded, logs that and returns null.
    Task<Template> Load(std::string address, ScreenKind kind);

    // Makes an active screen as a child of `parent`.
    static ScreenController* MakeScreen(const Template& loaded, engine::SceneObject* parent);

    // Loads and preloads the template without making a screen from it.
    Task<> Cache(std::string address, ScreenKind kind);

    bool Holds(const std::string& address) const { return _cache.contains(address); }
    void OnDestroyScreen(const ScreenController& screen);
    void Clear(); // shown screens stay as they are

  private:
    static ScreenController* ControllerOf(const engine::SceneObject& root, const std::string& address, ScreenKind kind);

    std::set<std::string> _loading;
    Change _loaded;
    std::map<std::string, Template> _cache;
};
