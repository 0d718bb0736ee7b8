#pragma once
// The interface: everything below a canvas is drawn flat, depth first in the order of siblings, later ones on top.
//
// A canvas has its own units: its reference size fits into the screen, and the side with room to spare gets more units.
// If a tablet size is set, upright tablets use it to show everything larger, and landscape tablets show everything
// smaller: as wide as on 16:10.
#include "engine/scene/Component.h"
#include "engine/scene/Place.h"

namespace engine
{
class Canvas : public Component
{
    REFLECTED(Canvas)
  public:
    enum class Mode
    {
        Camera,
        Overlay // above everything that cameras draw
    };

    Mode RenderMode() const { return _renderMode; }
    void SetRenderMode(Mode mode) { _renderMode = mode; }
    // Always false: even markers of things in the world are on an ordinary canvas, placed through a camera.
    static constexpr bool IsInWorld() { return false; }
    int Order() const { return _order; } // canvases with a higher order are on top
    void SetOrder(int order) { _order = order; }
    void SetReferenceSize(Vec2 size) { _referenceSize = size; }

    void SetTabletSize(Vec2 size) { _tabletSize = size; }

    // Snaps the edges of pictures to whole pixels. They get sharper, but slow movements jerk.
    bool PixelPerfect() const { return Outermost()._pixelPerfect; }
    void SetPixelPerfect(bool perfect) { _pixelPerfect = perfect; }

    // Whether the pointer reaches the objects below the canvas.
    bool TakesPointer() const { return _takesPointer; }
    void SetTakesPointer(bool takes) { _takesPointer = takes; }

    // Returns the canvas that decides size and scale. One below another is only a part of it, which can be disabled.
    Canvas& Outermost() const;

    // The pixels per unit on the current screen. FitTo computes them, and fits the host's rectangle to the screen.
    float ScaleFactor() const { return Outermost()._scaleFactor; }
    void FitTo(Vec2 screenPixels);

    // Convert between world positions of interface objects and the screen, in pixels from the lower left.
    Vec2 ToScreen(Vec3 world) const;
    Vec3 FromScreen(Vec2 pixels) const;
    Matrix WorldToPixels() const;

    void OnEnabled() override;

  private:
    Mode _renderMode = Mode::Camera;
    int _order = 0;
    Vec2 _referenceSize{1080, 1920};
    Vec2 _tabletSize;
    bool _pixelPerfect = false;
    bool _takesPointer = true;
    float _scaleFactor = 1;
    Vec2 _screen;
};

// Makes everything below its object more transparent, or makes it ignore the pointer.
class GroupFader : public Component
{
    REFLECTED(GroupFader)
  public:
    float Opacity() const { return _isHidden ? 0 : _opacity; }
    void SetOpacity(float opacity) { _opacity = opacity; }
    bool TakesInput() const { return _takesInput && !_isHidden; } // otherwise buttons below it don't react
    void SetTakesInput(bool takes) { _takesInput = takes; }
    bool BlocksInput() const { return _blocksInput && !_isHidden; } // otherwise the pointer passes through it
    void SetBlocksInput(bool blocks) { _blocksInput = blocks; }

    // Makes everything below invisible and untouchable, whatever a clip does to the opacity in the meantime.
    void SetHidden(bool isHidden) { _isHidden = isHidden; }

  private:
    float _opacity = 1;
    bool _takesInput = true;
    bool _blocksInput = true;
    bool _isHidden = false;
};

// Clips everything below it to its object's rectangle, for drawing and for the pointer.
class RectMask : public Component
{
    REFLECTED(RectMask)
};
} // namespace engine
