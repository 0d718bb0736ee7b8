#pragma once
// Base class of pictures and texts in the interface.
#include "engine/draw/Color.h"
#include "engine/draw/DrawList.h"
#include "engine/scene/Component.h"
#include "engine/scene/Place.h"

namespace engine
{
class Canvas;

// What a graphic needs to draw itself: the list, its place on the screen, and the opacity of the groups above.
struct DrawContext
{
    DrawList& list;
    const Canvas& canvas;
    float opacity = 1;
    Matrix toPixels; // from the graphic's own space to the screen

    Vec2 ToPixels(Vec2 point) const
    {
        return {toPixels.x.x * point.x + toPixels.y.x * point.y + toPixels.origin.x,
                toPixels.x.y * point.x + toPixels.y.y * point.y + toPixels.origin.y};
    }
    Rect BoxInPixels(const Rect& rect) const;

    // Whether masks hide the whole rectangle, as when it is scrolled out of sight.
    bool IsHidden(const Rect& rect) const;
};

// Implemented by components that draw in the interface, at their object's place in the drawing order.
struct ICanvasDrawn
{
    virtual ~ICanvasDrawn() = default;
    virtual void Draw(const DrawContext& context) const = 0;
};

// Implemented by components that ask layout groups for a size.
struct ILayoutElement
{
    virtual ~ILayoutElement() = default;
    virtual Vec2 MinimumSize() const { return {}; }
    virtual Vec2 PreferredSize() const { return {-1, -1}; } // negative: none; a text's height depends on its width
    virtual Vec2 FlexibleSize() const { return {}; }        // shares of the remaining room
};

// Call it when the object needs another size: the groups around it are laid out again before the frame is drawn.
void LayoutChanged(SceneObject* object);

// Sets a member that affects the size that a component asks for. A new value causes a new layout.
template <class T>
void SetWish(Component& component, T& member, std::type_identity_t<T> value)
{
    if (member == value) return;
    member = std::move(value);
    LayoutChanged(component.Host());
}

class Graphic : public Component, public ILayoutElement, public ICanvasDrawn
{
    REFLECTED(Graphic)
  public:
    const Color& GetColor() const { return _color; }
    void SetColor(const Color& color) { _color = color; }
    void SetOpacity(float opacity) { _color.a = opacity; }

    bool ReceivesPointer() const { return _receivesPointer; }
    void SetReceivesPointer(bool receives) { _receivesPointer = receives; }

    // Whether the pointer hits the graphic at a point of its rectangle: a picture may be transparent there.
    virtual bool Accepts(Vec2 localPoint) const;

  protected:
    Color _color;
    bool _receivesPointer = true;
};
} // namespace engine
