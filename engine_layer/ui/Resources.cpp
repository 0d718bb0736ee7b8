#include "engine_layer/ui/Resources.h"

std::string ResourceGroupOf(const engine::SceneObject* widget, std::string otherwise)
{
    const auto* owner = widget ? widget->GetInParents<IResourceGroup>() : nullptr;
    return owner ? owner->GetResourceGroup() : std::move(otherwise);
}
