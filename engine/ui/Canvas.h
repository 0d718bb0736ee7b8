#pragma once
// The interface: everything below a canvas is drawn flat, depth first in the order of siblings, later ones on top.
//
// A canvas measures in units: its reference size fits into the screen, and the longer side of the screen gets more
// units. With a tablet's size, upright tablets show all larger, as it says, and lying ones smaller: as wide as 16:10.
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
    // Always false: markers of things in the world lie on a canvas too, where a camera says.
    static constexpr bool IsInWorld() { return false; }
    int Order() const { return _order; } // canvases with a higher order are on top
    void SetOrder(int order) { _order = order; }
    void SetReferenceSize(Vec2 size) { _referenceSize = size; }

    void SetTabletSize(Vec2 size) { _tabletSize = size; }

    // Edges of pictures lie on whole pixels: sharper, but slow movements would jerk.
    bool PixelPerfect() const { return Outermost()._pixelPerfect; }
    void SetPixelPerfect(bool perfect) { _pixelPerfect = perfect; }

    // Whether the pointer reaches the objects below the canvas.
    bool TakesPointer() const { return _takesPointer; }
    void SetTakesPointer(bool takes) { _takesPointer = takes; }

    // A canvas below another one is a part of it that can be switched off: size and scale are those of the outermost.
    Canvas& Outermost() const;

    // Pixels for one unit on the present screen; fits the host's rectangle to it.
    float ScaleFactor() const { return Outermost()._scaleFactor; }
    void FitTo(Vec2 screenPixels);

    // Between a point in the world of interface objects and the screen, in pixels from the lower left, and back.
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

// Makes everything below its object more transparent, or deaf to the pointer.
class GroupFader : public Component
{
    REFLECTED(GroupFader)
  public:
    float Opacity() const { return _isHidden ? 0 : _opacity; }
    void SetOpacity(float opacity) { _opacity = opacity; }
    bool TakesInput() const { return _takesInput && !_isHidden; } // otherwise buttons below it don't react
    void SetTakesInput(bool takes) { _takesInput = takes; }
    bool BlocksInput() const { return _blocksInput && !_isHidden; } // otherwise the pointer goes through
    void SetBlocksInput(bool blocks) { _blocksInput = blocks; }

    // Neither seen nor felt, whatever a clip does to its opacity meanwhile.
    void SetHidden(bool isHidden) { _isHidden = isHidden; }

  private:
    float _opacity = 1;
    bool _takesInput = true;
    bool _blocksInput = true;
    bool _isHidden = false;
};

// Cuts everything below it to its object's rectangle, for the eye and for the pointer.
class RectMask : public Component
{
    REFLECTED(RectMask)
};
} // namespace engine
