#pragma once
// Fits canvases to the screen and draws what is below them: depth first, within masks, as opaque as the faders let it.
#include "engine/draw/Screen.h"
#include "engine/ui/Canvas.h"

namespace engine
{
struct DrawContext;

class CanvasRenderer : public EnginePart, public IDrawn
{
  public:
    CanvasRenderer();

    void Add(Canvas& canvas); // one that was switched on

    // Those that nothing is above, from the lowest to the topmost.
    const std::vector<Ref<Canvas>>& Canvases();

    void Draw(DrawList& list) override;
    void OnStep(Step step) override;

    static void DrawObject(const SceneObject& object, DrawContext context, const Matrix& worldToPixels);

  private:
    std::vector<Ref<Canvas>> _canvases, _topmost;
};
} // namespace engine
