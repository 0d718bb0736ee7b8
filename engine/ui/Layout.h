#pragma once
// Layout: groups place their children, and fitters size their own object. Sizes are measured from the leaves up and
// assigned from the root down, widths first, since the height of a text depends on its width.
//
//     { "name": "Reward", "components": [ { "type": "VerticalLayoutGroup", "spacing": 12, "padding": "24, 0, 24, 0",
//                                           "childWidth": "Fill", "childHeight": "Preferred" },
//                                         { "type": "ContentSizeFitter", "fitsHeight": true } ], "children": [ … ] }
//
// Objects that were copied or changed in a frame are laid out before it is drawn. To have the new sizes earlier, call
// RebuildLayout. Components whose preferred size changes call LayoutChanged; other changes are detected.
#include "engine/draw/Edges.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Graphic.h"

namespace engine
{
// Lays out all groups on the object and below it, immediately.
void RebuildLayout(SceneObject& object);

// Lays out all that has changed, immediately instead of at the end of the frame.
void UpdateLayout();

enum class ChildAlignment
{
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};

// How large a group makes its children along an axis.
enum class ChildSize
{
    Own,       // children keep their size
    Preferred, // children get their preferred size; the remaining room goes to flexible ones
    Fill       // likewise, but all get a share of the rest
};

// Overrides the sizes that an object's text or picture asks for; 0 keeps theirs.
class LayoutElement : public Component, public ILayoutElement
{
    REFLECTED(LayoutElement)
  public:
    Vec2 MinimumSize() const override { return _minimum; }
    void SetMinimumSize(Vec2 size) { SetWish(*this, _minimum, size); }
    Vec2 PreferredSize() const override { return _preferred; }
    void SetPreferredSize(Vec2 size) { SetWish(*this, _preferred, size); }
    Vec2 FlexibleSize() const override { return _flexible; }
    void SetFlexibleSize(Vec2 shares) { SetWish(*this, _flexible, shares); }
    Vec2 MaximumSize() const { return _maximum; }         // content beyond it is scrolled
    bool IgnoresLayout() const { return _ignoresLayout; } // the group above doesn't place or size the object
    void SetIgnoresLayout(bool ignores) { SetWish(*this, _ignoresLayout, ignores); }

    void OnEnabled() override { LayoutChanged(Host()); }
    void OnDisabled() override { LayoutChanged(Host()); }

  private:
    Vec2 _minimum, _preferred, _flexible, _maximum;
    bool _ignoresLayout = false;
};

enum class Axis
{
    X,
    Y
};

// Base class of groups and fitters. Children measure before their parents, parents arrange before their children.
class LayoutController : public Component, public IChildrenChanged, public IAnimated
{
    REFLECTED(LayoutController)
  public:
    virtual void Measure(Axis) {}
    virtual void Arrange(Axis axis) = 0;

    void OnEnabled() override;
    void OnDisabled() override { LayoutChanged(Host()); }
    void OnChildrenChanged() override { LayoutChanged(Host()); }
    void OnAnimated() override { LayoutChanged(Host()); }

  protected:
    // Returns sizes that the controller depends on but doesn't decide. When they change, it is laid out again.
    virtual Vec2 GivenSizes() const;

  private:
    friend class Layout;
    std::optional<Vec2> _laidOutFor; // the given sizes at the last layout
};

// Sizes its object to the preferred size of the group, text or picture on it.
class ContentSizeFitter : public LayoutController
{
    REFLECTED(ContentSizeFitter)
  public:
    bool Fits(Axis axis) const { return axis == Axis::X ? _fitsWidth : _fitsHeight; }
    void Arrange(Axis axis) override;

  private:
    bool _fitsWidth = false;
    bool _fitsHeight = false;
};

class LayoutGroup : public LayoutController, public ILayoutElement
{
    REFLECTED(LayoutGroup)
  public:
    const Edges& Padding() const { return _padding; }
    void SetPadding(const Edges& padding) { SetWish(*this, _padding, padding); }
    ChildAlignment GetChildAlignment() const { return _childAlignment; }
    void SetChildAlignment(ChildAlignment alignment) { SetWish(*this, _childAlignment, alignment); }

    Vec2 MinimumSize() const override { return _minimum; }
    Vec2 PreferredSize() const override { return _preferred; }
    Vec2 FlexibleSize() const override { return _flexible; }

  protected:
    // Calls `visit` with the children that take part in the layout, in order.
    template <class F>
    void EachChild(F&& visit) const;
    int ChildCount() const;
    float PaddingOn(Axis axis) const; // sum of both sides
    float RoomOn(Axis axis) const;    // between the paddings

    // Returns the distance from the upper left corner to where content of this size begins.
    float StartOfContent(Axis axis, float content) const;

    Edges _padding;
    ChildAlignment _childAlignment = ChildAlignment::UpperLeft;
    Vec2 _minimum, _preferred, _flexible; // as last measured
};

// Places its children one after the other along an axis. An empty group among them leaves no gap.
class LinearLayoutGroup : public LayoutGroup
{
    REFLECTED(LinearLayoutGroup)
  public:
    float Spacing() const { return _spacing; }
    void SetSpacing(float spacing) { SetWish(*this, _spacing, spacing); }
    bool IsReversed() const { return _reversed; } // the last child comes first
    void SetReversed(bool reversed) { SetWish(*this, _reversed, reversed); }

    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;

  protected:
    explicit LinearLayoutGroup(Axis along) : _along(along) {}
    Vec2 GivenSizes() const override;

  private:
    ChildSize SizeOn(Axis axis) const { return axis == Axis::X ? _childWidth : _childHeight; }
    void ArrangeAlong();
    void ArrangeAcross();

    Axis _along;
    float _spacing = 0;
    ChildSize _childWidth = ChildSize::Own, _childHeight = ChildSize::Own;
    bool _reversed = false;
};

class HorizontalLayoutGroup : public LinearLayoutGroup
{
    REFLECTED(HorizontalLayoutGroup)
  public:
    HorizontalLayoutGroup() : LinearLayoutGroup(Axis::X) {}
};

class VerticalLayoutGroup : public LinearLayoutGroup
{
    REFLECTED(VerticalLayoutGroup)
  public:
    VerticalLayoutGroup() : LinearLayoutGroup(Axis::Y) {}
};

// Places children in rows of equal cells, from the upper left. Each row has as many cells as fit.
class GridLayoutGroup : public LayoutGroup
{
    REFLECTED(GridLayoutGroup)
  public:
    Vec2 CellSize() const { return _cellSize; }
    void SetCellSize(Vec2 size) { SetWish(*this, _cellSize, size); }
    Vec2 Spacing() const { return _spacing; }
    void SetSpacing(Vec2 spacing) { SetWish(*this, _spacing, spacing); }

    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;

  private:
    int Columns() const;

    Vec2 _cellSize{100, 100};
    Vec2 _spacing;
};

// For groups in other files: a child's preferred size, and its place from the left or upper edge.
float PreferredSizeOf(const SceneObject& child, Axis axis);
void PlaceChild(SceneObject& child, Axis axis, float start, float size);

template <class F>
void LayoutGroup::EachChild(F&& visit) const
{
    for (std::size_t i = 0; i < Host()->ChildCount(); i++)
    {
        SceneObject& child = *Host()->Child(i);
        const auto* element = child.Get<LayoutElement>();
        if (child.ActiveSelf() && child.HasRect() && !(element && element->Enabled() && element->IgnoresLayout()))
            visit(child);
    }
}

} // namespace engine
