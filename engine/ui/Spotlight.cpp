#include "engine/ui/Spotlight.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasRenderer.h"

namespace engine
{
REFLECT(Spotlight, Component, Field(_target))

void Spotlight::Draw(const DrawContext& context) const
{
    if (_target) CanvasRenderer::DrawObject(*_target.Get(), context, context.canvas.WorldToPixels());
}
} // namespace engine
