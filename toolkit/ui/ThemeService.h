#pragma once
// Loads themes and their assets, each once, and keeps them for the run. Widgets of a preloaded theme never show
// themselves half dressed: everything is there at once.
//
//     co_await themes->PreloadThemeAssets("button-green");
//     auto theme = co_await themes->GetTheme("button-green");       // nothing if there is none
//
// An asset that can't be loaded is logged, reads as nothing, and isn't tried again. `co_await GetThemeService()` waits
// until there is a service.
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
    // Loads the themes of all widgets below an object, and further ones.
    Task<> PreloadThemesOf(engine::SceneObject* object, std::vector<std::string> further = {});

    // The theme's name is for the log.
    Task<engine::Share<engine::Sprite>> LoadSprite(std::string themeName, std::string sprite);
    Task<engine::Share<engine::Material>> LoadMaterial(std::string themeName, std::string material);
    Task<ThemeFont> LoadFont(std::string themeName, std::string font, std::string material);
    Task<engine::Share<engine::Clip>> LoadAnimation(std::string themeName, std::string animation);

    // The animation's length in seconds; 0 without one, or when it isn't loaded.
    float GetCachedAnimationDelay(const std::string& animation) const;

    // Ends when the animation has, at once when there is none or the target is gone.
    Task<> PlayAnimationOnTarget(std::string animation, Ref<engine::SceneObject> target, std::string themeName);

    // The pictures within texts, shared by all.
    Task<engine::Share<engine::InlineSprites>> LoadInlineSprites();

    void OnDestroy() override { _themes.clear(); }

  private:
    template <class T>
    using Loads = std::map<std::string, Task<engine::Share<T>>>;

    // Requests for an asset that is being loaded wait for the same load.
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

// Ends as soon as there is a theme service.
Task<Ref<ThemeService>> GetThemeService();

// The component of the first child that has one, else of a new child that has the parent's place.
template <class T>
T* FindOrCreateChildWithComponent(engine::SceneObject* parent, bool& wasCreated)
{
    wasCreated = false;
    for (std::size_t i = 0; i < parent->ChildCount(); i++)
        if (T* found = parent->Child(i)->Get<T>()) return found;
    wasCreated = true;
    return parent->AddChild(Make<engine::SceneObject>())->Add<T>();
}
