#pragma once
// Fits canvases to the screen and draws the objects below them: depth first, clipped by masks and faded by faders.
#include "engine/draw/Screen.h"
#include "engine/ui/Canvas.h"

namespace engine
{
struct DrawContext;

class CanvasRenderer : public EnginePart, public IDrawn
{
  public:
    CanvasRenderer();

    void Add(Canvas& canvas); // called when the canvas is enabled

    // Returns the outermost canvases, from the lowest to the topmost.
    const std::vector<Ref<Canvas>>& Canvases();

    void Draw(DrawList& list) override;
    void OnStep(Step step) override;

    static void DrawObject(const SceneObject& object, DrawContext context, const Matrix& worldToPixels);

  private:
    std::vector<Ref<Canvas>> _canvases, _topmost;
};
} // namespace engine
