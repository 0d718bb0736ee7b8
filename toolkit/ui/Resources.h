#pragma once
// How widgets load sprites and other assets.
//
//     auto sprite = co_await LoadForWidget<Sprite>(Host(), "icon-gold", "main_ui");
#include "toolkit/ResourceCache.h"

namespace engine
{
class Image;
class Sprite;
} // namespace engine

// A group of assets that lives as long as its screen. The nearest one above a widget keeps what the widget loads.
class IResourceGroup
{
  public:
    virtual ~IResourceGroup() = default;
    virtual std::string GetResourceGroup() const = 0;
};

std::string ResourceGroupOf(const engine::SceneObject* widget, std::string otherwise);

// Loads an asset, or returns null if it can't be loaded. Ends at once if it is already loaded.
template <class T>
Task<engine::Share<T>> LoadToGroup(std::string address, std::string group)
{
    return The<ResourceCache>().LoadAssetToGroup<T>(std::move(address), std::move(group));
}

template <class T>
Task<engine::Share<T>> LoadForWidget(const engine::SceneObject* widget, std::string address, std::string otherwise)
{
    return LoadToGroup<T>(std::move(address), ResourceGroupOf(widget, std::move(otherwise)));
}

// Shows a new screen with its images: the window keeps its last frame until they are loaded, but not for long.
void ShowWithPictures();
void ShowWithPictures(const engine::SceneObject& changed); // only if it is on an active canvas

// Disables an image until its first sprite is loaded or has failed to load: without one, it would be a white box.
void HideUntilLoaded(engine::Image& image);

// Shows the theme's sprite in an image. If the theme has none, the image keeps its own.
void ShowFromTheme(engine::Image& image, engine::Share<engine::Sprite> sprite, bool isSliced);
