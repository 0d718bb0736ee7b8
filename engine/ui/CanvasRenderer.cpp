#include "engine/ui/CanvasRenderer.h"
#include "engine/scene/Engine.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Graphic.h"
#include <algorithm>

namespace engine
{
Rect DrawContext::BoxInPixels(const Rect& rect) const
{
    Vec2 min = ToPixels(rect.Min()), max = min;
    for (const Vec2 corner : {Vec2{rect.Right(), rect.y}, Vec2{rect.Right(), rect.Top()}, Vec2{rect.x, rect.Top()}})
    {
        const Vec2 pixel = ToPixels(corner);
        min = {std::min(min.x, pixel.x), std::min(min.y, pixel.y)};
        max = {std::max(max.x, pixel.x), std::max(max.y, pixel.y)};
    }
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

bool DrawContext::IsHidden(const Rect& rect) const
{
    const Rect* clip = list.Clip();
    if (!clip) return false;
    const Rect pixels = BoxInPixels(rect);
    constexpr float rounding = 1;
    return pixels.x > clip->Right() + rounding || pixels.Right() < clip->x - rounding ||
           pixels.y > clip->Top() + rounding || pixels.Top() < clip->y - rounding;
}

CanvasRenderer::CanvasRenderer()
{
    Engine::Current()->Part<Screen>().Add(ScreenLayer::Interface, this);
}

void CanvasRenderer::Add(Canvas& canvas)
{
    const auto isSame = [&](const auto& known) { return known.Get() == &canvas; }; // true when it is enabled again
    if (std::none_of(_canvases.begin(), _canvases.end(), isSame)) _canvases.emplace_back(&canvas);
    canvas.Outermost().FitTo(Engine::Current()->Part<Screen>().Size());
}

const std::vector<Ref<Canvas>>& CanvasRenderer::Canvases()
{
    std::erase_if(_canvases, [](const auto& canvas) { return !canvas || !canvas->IsActiveAndEnabled(); });
    _topmost.clear();
    for (const auto& canvas : _canvases)
        if (&canvas->Outermost() == canvas.Get()) _topmost.push_back(canvas);
    const auto rank = [](const Ref<Canvas>& canvas) { return std::pair(canvas->RenderMode(), canvas->Order()); };
    // Insertion sort: canvases are few and mostly in order, and std::stable_sort would allocate memory.
    for (std::size_t i = 1; i < _topmost.size(); i++)
        for (std::size_t k = i; k > 0 && rank(_topmost[k]) < rank(_topmost[k - 1]); k--)
            std::swap(_topmost[k], _topmost[k - 1]);
    return _topmost;
}

void CanvasRenderer::OnStep(Step step)
{
    if (step != Step::Cameras) return; // before layout
    const Vec2 size = Engine::Current()->Part<Screen>().Size();
    for (const auto& canvas : Canvases()) canvas->FitTo(size);
}

void CanvasRenderer::Draw(DrawList& list)
{
    for (const auto& canvas : Canvases()) DrawObject(*canvas->Host(), {list, *canvas.Get()}, canvas->WorldToPixels());
}

void CanvasRenderer::DrawObject(const SceneObject& object, DrawContext context, const Matrix& worldToPixels)
{
    if (!object.Active()) return;
    context.toPixels = worldToPixels * object.WorldMatrix();
    bool isMasked = false;
    for (const auto& component : object.Components())
    {
        if (const auto* canvas = Cast<const Canvas>(component.get()))
        {
            if (!canvas->Enabled()) return;
        }
        else if (!component->Enabled())
            continue;
        else if (const auto* fader = Cast<const GroupFader>(component.get()))
            context.opacity *= fader->Opacity();
        else if (Cast<const RectMask>(component.get()))
            isMasked = true;
    }
    if (context.opacity <= 0) return;

    for (const auto& component : object.Components())
        if (const auto* drawn = Cast<const ICanvasDrawn>(component.get()); drawn && component->Enabled())
            drawn->Draw(context);

    if (isMasked) context.list.PushClip(context.BoxInPixels(object.LocalRect()));
    for (std::size_t i = 0; i < object.ChildCount(); i++) DrawObject(*object.Child(i), context, worldToPixels);
    if (isMasked) context.list.PopClip();
}
} // namespace engine
