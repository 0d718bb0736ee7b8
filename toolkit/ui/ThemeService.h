#pragma once
// Loads themes and their assets once each, and keeps them for the run. Widgets with a preloaded theme never appear
// half-styled.
//
//     co_await themes->PreloadThemeAssets("button-green");
//     auto theme = co_await themes->GetTheme("button-green");       // null if there is none
//
// If an asset can't be loaded, this is logged, the result is null, and later requests don't try again, except for
// sprites and materials. `co_await GetThemeService()` waits until there is a service.
#include "ZorvikCore/Delegate.h"
#include "toolkit/ui/ThemeData.h"
#include <map>

namespace engine
{
class Clip;
class Material;
class Sprite;
} // namespace engine

struct ThemeFont
{
    engine::Share<engine::Font> Font;
    engine::Share<engine::FontMaterial> Material;
};

class ThemeService : public Service
{
  public:
    using Theme = engine::Share<ThemeData>;

    ThemeService();

    // Turns keys into texts; set when localization is ready.
    Delegate<std::string(const std::string&)> GetLocalizedStringFunc;
    std::string GetLocalizedString(const std::string& key) const; // the key itself until then
    bool IsLocalizationReady() const { return static_cast<bool>(GetLocalizedStringFunc); }

    Task<Theme> GetTheme(std::string themeName);
    Task<> PreloadThemeAssets(std::string themeName);
    // Loads the themes of all widgets below an object, and those named in `further`.
    Task<> PreloadThemesOf(engine::SceneObject* object, std::vector<std::string> further = {});

    // Load an asset of a theme. The theme's name is only needed for the log.
    Task<engine::Share<engine::Sprite>> LoadSprite(std::string themeName, std::string sprite);
    Task<engine::Share<engine::Material>> LoadMaterial(std::string themeName, std::string material);
    Task<ThemeFont> LoadFont(std::string themeName, std::string font, std::string material);
    Task<engine::Share<engine::Clip>> LoadAnimation(std::string themeName, std::string animation);

    // Returns the animation's length in seconds, or 0 if there is none or it isn't loaded.
    float GetCachedAnimationDelay(const std::string& animation) const;

    // Plays an animation and waits for its end. Returns at once if there is none or the target is gone.
    Task<> PlayAnimationOnTarget(std::string animation, Ref<engine::SceneObject> target, std::string themeName);

    // Loads the inline sprites, which all texts share.
    Task<engine::Share<engine::InlineSprites>> LoadInlineSprites();

    void OnDestroy() override { _themes.clear(); }

  private:
    template <class T>
    using Loads = std::map<std::string, Task<engine::Share<T>>>;

    // Requests for an asset that is being loaded share that load.
    template <class T>
    Task<engine::Share<T>> LoadOnce(Loads<T>& loads, std::string address, const char* group, const char* complaint,
                                    const char* field, const std::string& themeName);
    template <class T>
    Task<engine::Share<T>> Load(std::string address, const char* group, const char* complaint, const char* field,
                                std::string themeName);
    Task<> Preload(std::string themeName);

    Loads<ThemeData> _themes;
    Loads<engine::Clip> _animations;
    Loads<engine::Font> _fonts;
    Loads<engine::FontMaterial> _fontMaterials;
    Loads<engine::InlineSprites> _inlineSprites;
    std::map<std::string, Task<>> _preloads;
};

// Waits until there is a theme service.
Task<Ref<ThemeService>> GetThemeService();

// Returns the component of the first child that has one, or else of a new child, which is at the parent's place.
template <class T>
T* FindOrCreateChildWithComponent(engine::SceneObject* parent, bool& wasCreated)
{
    wasCreated = false;
    for (std::size_t i = 0; i < parent->ChildCount(); i++)
        if (T* found = parent->Child(i)->Get<T>()) return found;
    wasCreated = true;
    return parent->AddChild(Make<engine::SceneObject>())->Add<T>();
}
