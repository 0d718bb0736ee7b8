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

// The group of assets that lives as long as a screen does. The nearest one above a widget keeps what the widget loads.
class IResourceGroup
{
  public:
    virtual ~IResourceGroup() = default;
    virtual std::string GetResourceGroup() const = 0;
};

std::string ResourceGroupOf(const engine::SceneObject* widget, std::string otherwise);

// Done at once when the asset is there already; nothing when it can't be loaded.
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

// Shows a new screen with its pictures: the window keeps its last frame until they are loaded, though not for long.
void ShowWithPictures();
void ShowWithPictures(const engine::SceneObject& changed); // if it is on a screen that can be seen

// An image without a sprite is a white box: it is switched off until its first sprite is there, or can't be loaded.
void HideUntilLoaded(engine::Image& image);

// Where a theme has no sprite, the image keeps its own.
void ShowFromTheme(engine::Image& image, engine::Share<engine::Sprite> sprite, bool isSliced);
