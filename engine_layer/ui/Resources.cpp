#include "engine_layer/ui/Resources.h"
#include "platform/ui/Image.h"

std::string ResourceGroupOf(const engine::SceneObject* widget, std::string otherwise)
{
    const auto* owner = widget ? widget->GetInParents<IResourceGroup>() : nullptr;
    return owner ? owner->GetResourceGroup() : std::move(otherwise);
}

void HideUntilLoaded(engine::Image& image)
{
    if (!image.GetSprite()) image.SetEnabled(false);
}
