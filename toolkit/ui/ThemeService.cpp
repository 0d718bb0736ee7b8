#include "toolkit/ui/ThemeService.h"
#include "ZorvikCore/Change.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/draw/Material.h"
#include "engine/draw/Sprite.h"
#include "engine/motion/ClipPlayer.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikDialog.h"
#include "toolkit/ui/ZorvikText.h"
#include <algorithm>

using namespace engine;

static constexpr const char* group = "theme_service";

template <class T>
Task<Share<T>> ThemeService::Load(std::string address, const char* to, const char* complaint, const char* field,
                                  std::string themeName)
{
    if (address.empty()) co_return nullptr;
    const LogFields fields{{field, address}, {"theme", themeName}};
    try
    {
        const Share<T> asset = co_await LoadToGroup<T>(address, to);
        if (!asset) Logger::Error(complaint, Owner::Tag10, fields);
        co_return asset;
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), complaint, Owner::Tag10, fields);
        co_return nullptr;
    }
}

template <class T>
Task<Share<T>> ThemeService::LoadOnce(Loads<T>& loads, std::string address, const char* to, const char* complaint,
                                      const char* field, const std::string& themeName)
{
    const auto known = loads.find(address);
    if (known != loads.end()) return known->second;
    const auto load = Load<T>(address, to, complaint, field, themeName);
    loads.emplace(std::move(address), load);
    return load;
}

std::string ThemeService::GetLocalizedString(const std::string& key) const
{
    return GetLocalizedStringFunc ? GetLocalizedStringFunc(key) : key;
}

Task<ThemeService::Theme> ThemeService::GetTheme(std::string themeName)
{
    return LoadOnce(_themes, themeName.empty() ? themeName : "ui-theme-" + themeName, group, "Failed to get theme",
                    "address", themeName);
}

Task<Share<Sprite>> ThemeService::LoadSprite(std::string themeName, std::string sprite)
{
    return Load<Sprite>(std::move(sprite), group, "Theme sprite load error", "sprite", std::move(themeName));
}

Task<Share<Material>> ThemeService::LoadMaterial(std::string themeName, std::string material)
{
    return Load<Material>(std::move(material), group, "Theme material load error", "material", std::move(themeName));
}

Task<Share<Clip>> ThemeService::LoadAnimation(std::string themeName, std::string animation)
{
    return LoadOnce(_animations, std::move(animation), group, "ThemeService: Failed to load animation.", "animation",
                    themeName);
}

Task<ThemeFont> ThemeService::LoadFont(std::string themeName, std::string font, std::string material)
{
    ThemeFont loaded;
    loaded.Font = co_await LoadOnce(_fonts, font, group, "ThemeService Failed to load font", "id", themeName);
    loaded.Material =
        co_await LoadOnce(_fontMaterials, material, "ThemeService", "Failed to load font material", "id", themeName);
    co_return loaded;
}

Task<Share<InlineSprites>> ThemeService::LoadInlineSprites()
{
    return LoadOnce(_inlineSprites, "Assets/UI/inlineSprites/InlineSprites.asset", group,
                    "The inline sprites can't be loaded", "address", "");
}

Task<> ThemeService::PreloadThemeAssets(std::string themeName)
{
    const auto known = _preloads.find(themeName);
    if (known != _preloads.end()) return known->second;
    const auto preload = Preload(themeName);
    _preloads.emplace(std::move(themeName), preload);
    return preload;
}

Task<> ThemeService::PreloadThemesOf(SceneObject* object, std::vector<std::string> further)
{
    const auto collect = [&further](const auto& widgets) {
        for (const auto* widget : widgets)
            if (const auto& name = widget->GetThemeName();
                !name.empty() && std::ranges::find(further, name) == further.end())
                further.push_back(name);
    };
    collect(object->GetInChildren<ZorvikText>(Inactive::Include));
    collect(object->GetInChildren<ZorvikDialog>(Inactive::Include));
    collect(object->GetInChildren<ThemedZorvikButton>(Inactive::Include));

    std::vector<Task<>> loads;
    for (const auto& name : further) loads.push_back(PreloadThemeAssets(name));
    return WhenAll(std::move(loads));
}

Task<> ThemeService::Preload(std::string themeName)
{
    const double start = MainLoop::GameTime();
    const Theme theme = co_await GetTheme(themeName);
    if (!theme) co_return;

    std::set<std::string> sprites, animations;
    const auto& [forButtons, forText, forDialogs] = theme->DisplayCategoryData;
    if (forDialogs)
    {
        const ZorvikDialogData& dialog = theme->DialogData;
        sprites.insert(dialog.Background);
        animations.insert({dialog.AnimationOnOpen, dialog.AnimationOnClose});
    }
    if (forButtons)
    {
        const ZorvikButtonData& button = theme->ButtonData;
        sprites.insert({button.Normal, button.Pressed, button.Highlight, button.Disabled});
        animations.insert(button.AnimationOnPress);
    }

    // All assets are loaded in parallel.
    std::optional<Task<ThemeFont>> font;
    if (forText) font = LoadFont(theme->DisplayName, theme->TextData.Font, theme->TextData.FontMaterial);
    std::vector<Task<Share<Sprite>>> spriteLoads;
    std::vector<Task<Share<Clip>>> animationLoads;
    for (const auto& sprite : sprites) spriteLoads.push_back(LoadSprite(themeName, sprite));
    for (const auto& animation : animations) animationLoads.push_back(LoadAnimation(themeName, animation));
    if (font) co_await *font;
    for (const auto& load : spriteLoads) co_await load;
    for (const auto& load : animationLoads) co_await load;
    Logger::Info("Theme Preload time", Owner::Tag10,
                 {{"theme", themeName}, {"time", Format("{0}", MainLoop::GameTime() - start)}},
                 ReportingMethod::LocalOnly);
}

float ThemeService::GetCachedAnimationDelay(const std::string& animation) const
{
    const auto known = _animations.find(animation);
    const Share<Clip> clip = known != _animations.end() && known->second.IsDone() ? known->second.Get() : nullptr;
    return clip ? clip->Length() : 0;
}

Task<> ThemeService::PlayAnimationOnTarget(std::string animation, Ref<SceneObject> target, std::string themeName)
{
    const Share<Clip> clip = co_await LoadAnimation(themeName, animation);
    if (!clip || !target) co_return;
    const Ref<ClipPlayer> player = target->GetOrAdd<ClipPlayer>();
    player->Play(clip);
    while (player && player->IsPlaying()) co_await NextFrame();
}

static Change arrival;

ThemeService::ThemeService()
{
    arrival.Tell(); // waiting flows continue in the next frame, when the service is registered
}

Task<Ref<ThemeService>> GetThemeService()
{
    while (!ServicesManager::Has<ThemeService>()) co_await arrival.Next();
    co_return ServicesManager::Get<ThemeService>();
}
