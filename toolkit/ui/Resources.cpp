#include "toolkit/ui/Resources.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

std::string ResourceGroupOf(const engine::SceneObject* widget, std::string otherwise)
{
    const auto* owner = widget ? widget->GetInParents<IResourceGroup>() : nullptr;
    return owner ? owner->GetResourceGroup() : std::move(otherwise);
}

void ShowWithPictures()
{
    if (auto* cache = ServicesManager::Get<ResourceCache>())
        engine::Engine::Current()->Part<engine::Screen>().WaitWhile(
            Delegate<bool()>::To<&ResourceCache::IsLoadingPictures>(cache));
}

void ShowWithPictures(const engine::SceneObject& changed)
{
    const auto* canvas = changed.GetInParents<engine::Canvas>();
    if (canvas && canvas->IsActiveAndEnabled()) ShowWithPictures();
}

void HideUntilLoaded(engine::Image& image)
{
    if (!image.GetSprite()) image.SetEnabled(false);
}

void ShowFromTheme(engine::Image& image, engine::Share<engine::Sprite> sprite, bool isSliced)
{
    image.SetEnabled(true);
    if (!sprite) return;
    image.SetSprite(std::move(sprite));
    image.SetKind(isSliced ? engine::ImageKind::Sliced : engine::ImageKind::Simple);
}
