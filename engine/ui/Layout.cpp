#include "engine/ui/Layout.h"
#include "engine/scene/Engine.h"
#include "engine/ui/FlowLayout.h"
#include <algorithm>

namespace engine
{
REFLECT_ENUM(ChildAlignment, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft,
             LowerCenter, LowerRight)
REFLECT_ENUM(ChildSize, Own, Preferred, Fill)
REFLECT(LayoutElement, Component, Field(_minimum), Field(_preferred), Field(_flexible), Field(_maximum),
        Field(_ignoresLayout))
REFLECT(LayoutController, Component)
REFLECT(ContentSizeFitter, LayoutController, Field(_fitsWidth), Field(_fitsHeight))
REFLECT(LayoutGroup, LayoutController, Field(_padding), Field(_childAlignment))
REFLECT(LinearLayoutGroup, LayoutGroup, Field(_spacing), Field(_childWidth), Field(_childHeight), Field(_reversed))
REFLECT(HorizontalLayoutGroup, LinearLayoutGroup)
REFLECT(VerticalLayoutGroup, LinearLayoutGroup)
REFLECT(GridLayoutGroup, LayoutGroup, Field(_cellSize), Field(_spacing))
REFLECT(FlowLayoutGroup, LayoutGroup, Field(_spacing))

// --- the part of the engine that lays out what has changed, once per frame

class Layout : public EnginePart
{
  public:
    static Layout* Get()
    {
        Engine* engine = Engine::Current();
        return engine ? &engine->Part<Layout>() : nullptr;
    }

    void OnStep(Step step) override
    {
        if (step == Step::Layout) Update();
    }

    void Add(LayoutController& controller)
    {
        controller._laidOutFor.reset();
        const auto isSame = [&](const auto& known) { return known.Get() == &controller; };
        if (std::none_of(_controllers.begin(), _controllers.end(), isSame)) _controllers.emplace_back(&controller);
    }

    void Changed(SceneObject* object)
    {
        if (_changed.empty() || _changed.back().Get() != object) _changed.emplace_back(object);
    }

    void Update()
    {
        std::erase_if(_controllers, [](const auto& known) { return !known || !known->IsActiveAndEnabled(); });
        for (const auto& controller : _controllers)
            if (controller->_laidOutFor != controller->GivenSizes()) Changed(controller->Host());
        if (_changed.empty()) return;

        // Groups depend on each other's sizes, so the layout starts at the topmost group that a change can affect.
        for (auto& changed : _changed)
        {
            SceneObject* top = changed.Get();
            while (top && top->Parent() && IsLaidOut(*top->Parent())) top = top->Parent();
            changed = top && top->Active() && IsLaidOut(*top) ? top : nullptr;
        }
        for (std::size_t i = 0; i < _changed.size(); i++)
        {
            SceneObject* top = _changed[i].Get();
            const auto covers = [&](const auto& other) { return other && top->IsBelow(*other.Get()); };
            if (top && std::none_of(_changed.begin(), _changed.begin() + static_cast<long>(i), covers)) Rebuild(*top);
        }
        _changed.clear();
    }

    void Rebuild(const SceneObject& object)
    {
        _order.clear();
        ListControllers(object);
        for (const Axis axis : {Axis::X, Axis::Y})
        {
            std::for_each(_order.rbegin(), _order.rend(), [axis](auto* controller) { controller->Measure(axis); });
            for (LayoutController* controller : _order) controller->Arrange(axis);
        }
        for (LayoutController* controller : _order) controller->_laidOutFor = controller->GivenSizes();
    }

  private:
    static bool IsLaidOut(const SceneObject& object)
    {
        for (const auto& component : object.Components())
            if (component->Enabled() && Cast<const LayoutController>(component.get())) return true;
        return false;
    }

    // Lists the controllers in their order: parents first, and fitters before the groups on the same object.
    void ListControllers(const SceneObject& object)
    {
        for (const bool fits : {true, false})
            for (const auto& component : object.Components())
                if (auto* controller = Cast<LayoutController>(component.get());
                    controller && controller->Enabled() && fits == !!Cast<ContentSizeFitter>(controller))
                    _order.push_back(controller);
        for (std::size_t i = 0; i < object.ChildCount(); i++)
            if (object.Child(i)->ActiveSelf()) ListControllers(*object.Child(i));
    }

    std::vector<Ref<LayoutController>> _controllers; // all enabled ones
    std::vector<Ref<SceneObject>> _changed;
    std::vector<LayoutController*> _order; // of the current rebuild
};

void LayoutChanged(SceneObject* object)
{
    if (Layout* layout = Layout::Get(); layout && object && object->Active()) layout->Changed(object);
}

void RebuildLayout(SceneObject& object)
{
    if (Layout* layout = Layout::Get()) layout->Rebuild(object);
}

void UpdateLayout()
{
    if (Layout* layout = Layout::Get()) layout->Update();
}

void LayoutController::OnEnabled()
{
    if (Layout* layout = Layout::Get()) layout->Add(*this);
}

// --- sizes along one axis

namespace
{
float On(Axis axis, const Vec2& size)
{
    return axis == Axis::X ? size.x : size.y;
}

float& On(Axis axis, Vec2& size)
{
    return axis == Axis::X ? size.x : size.y;
}

struct Wish
{
    float minimum = 0, preferred = 0, flexible = 0;
};

// Returns the sizes that an object's components ask for. If none does, and it isn't flexible, it keeps its size.
Wish WishOf(const SceneObject& object, Axis axis, float flexible = 0)
{
    Wish wish{0, 0, flexible};
    const LayoutElement* own = nullptr;
    bool isKnown = false;
    for (const auto& component : object.Components())
    {
        const auto* element = component->Enabled() ? Cast<const ILayoutElement>(component.get()) : nullptr;
        if (!element) continue;
        if (const auto* found = Cast<const LayoutElement>(element))
        {
            own = found;
            continue;
        }
        const float preferred = On(axis, element->PreferredSize());
        isKnown |= preferred >= 0;
        wish.minimum = std::max(wish.minimum, On(axis, element->MinimumSize()));
        wish.preferred = std::max(wish.preferred, preferred);
        wish.flexible = std::max(wish.flexible, On(axis, element->FlexibleSize()));
    }
    if (own)
    {
        const auto replace = [&](float& value, Vec2 by) {
            if (On(axis, by) <= 0) return;
            value = On(axis, by);
            isKnown = true;
        };
        replace(wish.minimum, own->MinimumSize());
        replace(wish.preferred, own->PreferredSize());
        replace(wish.flexible, own->FlexibleSize());
    }
    if (!isKnown && wish.flexible == 0) wish.minimum = wish.preferred = On(axis, object.LocalRect().Size());
    wish.preferred = std::max(wish.preferred, wish.minimum);
    if (const float maximum = own ? On(axis, own->MaximumSize()) : 0; maximum > 0)
    {
        wish.minimum = std::min(wish.minimum, maximum);
        wish.preferred = std::min(wish.preferred, maximum);
    }
    return wish;
}

// Returns the size that a child has if its group doesn't change it.
float OwnSize(const SceneObject& child, Axis axis)
{
    const auto* fitter = child.Get<ContentSizeFitter>();
    return fitter && fitter->Enabled() && fitter->Fits(axis) ? WishOf(child, axis).preferred
                                                             : On(axis, child.LocalRect().Size());
}

Wish WishOfChild(const SceneObject& child, Axis axis, ChildSize size)
{
    if (size == ChildSize::Own)
    {
        const float own = OwnSize(child, axis);
        return {own, own, 0};
    }
    return WishOf(child, axis, size == ChildSize::Fill ? 1 : 0);
}

bool IsEmptyGroup(const SceneObject& child, const Wish& wish)
{
    return wish.minimum == 0 && wish.preferred == 0 && wish.flexible == 0 && child.Get<LayoutGroup>();
}

// Places a child by its distance from the left or upper edge of its parent.
void Place(SceneObject& child, Axis axis, float start, float size)
{
    Anchoring anchoring = child.GetAnchoring();
    const float edge = axis == Axis::X ? 0 : 1;
    const float pivot = On(axis, anchoring.pivot);
    const float position = axis == Axis::X ? start + size * pivot : -start - size * (1 - pivot);
    const auto isThere = [&](const Anchoring& a) {
        return On(axis, a.anchorMin) == edge && On(axis, a.anchorMax) == edge && On(axis, a.sizeDelta) == size &&
               On(axis, a.anchoredPosition) == position;
    };
    if (isThere(anchoring)) return;
    On(axis, anchoring.anchorMin) = On(axis, anchoring.anchorMax) = edge;
    On(axis, anchoring.sizeDelta) = size;
    On(axis, anchoring.anchoredPosition) = position;
    child.SetAnchoring(anchoring);
}
} // namespace

float PreferredSizeOf(const SceneObject& child, Axis axis)
{
    return WishOf(child, axis).preferred;
}

void PlaceChild(SceneObject& child, Axis axis, float start, float size)
{
    Place(child, axis, start, size);
}

Vec2 LayoutController::GivenSizes() const
{
    return Host()->LocalRect().Size();
}

void ContentSizeFitter::Arrange(Axis axis)
{
    if (!Fits(axis)) return;
    Vec2 size = Host()->LocalRect().Size();
    const float wanted = WishOf(*Host(), axis).preferred;
    if (On(axis, size) == wanted) return;
    On(axis, size) = wanted;
    Host()->SetSize(size);
}

// --- groups

int LayoutGroup::ChildCount() const
{
    int count = 0;
    EachChild([&count](const SceneObject&) { count++; });
    return count;
}

float LayoutGroup::PaddingOn(Axis axis) const
{
    return axis == Axis::X ? _padding.left + _padding.right : _padding.top + _padding.bottom;
}

float LayoutGroup::RoomOn(Axis axis) const
{
    return On(axis, Host()->LocalRect().Size()) - PaddingOn(axis);
}

float LayoutGroup::StartOfContent(Axis axis, float content) const
{
    const int place = static_cast<int>(_childAlignment);
    const float share = static_cast<float>(axis == Axis::X ? place % 3 : place / 3) / 2;
    return (axis == Axis::X ? _padding.left : _padding.top) + (RoomOn(axis) - content) * share;
}

void LinearLayoutGroup::Measure(Axis axis)
{
    Wish sum, largest;
    int count = 0;
    EachChild([&](const SceneObject& child) {
        const Wish wish = WishOfChild(child, axis, SizeOn(axis));
        sum = {sum.minimum + wish.minimum, sum.preferred + wish.preferred, sum.flexible + wish.flexible};
        largest = {std::max(largest.minimum, wish.minimum), std::max(largest.preferred, wish.preferred),
                   std::max(largest.flexible, wish.flexible)};
        if (!IsEmptyGroup(child, wish)) count++;
    });
    const Wish& whole = axis == _along ? sum : largest;
    const float around = PaddingOn(axis) + (axis == _along ? _spacing * static_cast<float>(std::max(0, count - 1)) : 0);
    On(axis, _minimum) = whole.minimum + around;
    On(axis, _preferred) = whole.preferred + around;
    On(axis, _flexible) = whole.flexible;
}

void LinearLayoutGroup::Arrange(Axis axis)
{
    if (axis == _along)
        ArrangeAlong();
    else
        ArrangeAcross();
}

void LinearLayoutGroup::ArrangeAlong()
{
    // Below the preferred size, all children shrink alike, down to their minimum. Above it, flexible ones grow.
    const float room = On(_along, Host()->LocalRect().Size());
    const float minimum = On(_along, _minimum), preferred = On(_along, _preferred), flexible = On(_along, _flexible);
    const float share = preferred > minimum ? std::clamp((room - minimum) / (preferred - minimum), 0.0f, 1.0f) : 1;
    const float growth = flexible > 0 ? std::max(0.0f, room - preferred) / flexible : 0;
    const float content = minimum + (preferred - minimum) * share + growth * flexible - PaddingOn(_along);

    float start = StartOfContent(_along, content);
    if (_reversed) start += content;
    EachChild([&](SceneObject& child) {
        const Wish wish = WishOfChild(child, _along, SizeOn(_along));
        const float size = wish.minimum + (wish.preferred - wish.minimum) * share + growth * wish.flexible;
        if (_reversed) start -= size;
        Place(child, _along, start, size);
        const float gap = IsEmptyGroup(child, wish) ? 0 : _spacing;
        start += _reversed ? -gap : size + gap;
    });
}

void LinearLayoutGroup::ArrangeAcross()
{
    const Axis across = _along == Axis::X ? Axis::Y : Axis::X;
    const float room = RoomOn(across);
    EachChild([&](SceneObject& child) {
        const Wish wish = WishOfChild(child, across, SizeOn(across));
        const float size = wish.flexible > 0 ? room : std::clamp(room, wish.minimum, wish.preferred);
        Place(child, across, StartOfContent(across, size), size);
    });
}

// Includes the children's own sizes, with weights, so that even a swap of two children is detected.
Vec2 LinearLayoutGroup::GivenSizes() const
{
    Vec2 sizes = LayoutGroup::GivenSizes();
    float weight = 1;
    EachChild([&](const SceneObject& child) {
        const Vec2 own = child.LocalRect().Size() * (weight += 1);
        if (_childWidth == ChildSize::Own) sizes.x += own.x;
        if (_childHeight == ChildSize::Own) sizes.y += own.y;
    });
    return sizes;
}

int GridLayoutGroup::Columns() const
{
    const float step = _cellSize.x + _spacing.x;
    return step > 0 ? std::max(1, static_cast<int>((RoomOn(Axis::X) + _spacing.x + 0.001f) / step)) : 1;
}

void GridLayoutGroup::Measure(Axis axis)
{
    // A grid prefers a single row, but one column is enough.
    const auto length = [&](int cells) {
        return PaddingOn(axis) + On(axis, _cellSize) * static_cast<float>(cells) +
               On(axis, _spacing) * static_cast<float>(std::max(0, cells - 1));
    };
    const int count = ChildCount();
    const int rows = (count + Columns() - 1) / Columns();
    On(axis, _preferred) = length(axis == Axis::X ? count : rows);
    On(axis, _minimum) = length(axis == Axis::X ? std::min(count, 1) : rows);
}

void GridLayoutGroup::Arrange(Axis axis)
{
    const int count = ChildCount(), columns = std::min(Columns(), std::max(count, 1));
    const int cells = axis == Axis::X ? columns : (count + columns - 1) / columns;
    const float size = On(axis, _cellSize), step = size + On(axis, _spacing);
    const float start = StartOfContent(axis, step * static_cast<float>(cells) - On(axis, _spacing));
    int index = 0;
    EachChild([&](SceneObject& child) {
        const int cell = axis == Axis::X ? index % columns : index / columns;
        Place(child, axis, start + step * static_cast<float>(cell), size);
        index++;
    });
}

template <class F>
float FlowLayoutGroup::Flow(F&& visit) const
{
    const float room = RoomOn(Axis::X) + 0.001f;
    Vec2 at;
    float height = 0; // of the current row
    EachChild([&](SceneObject& child) {
        const Vec2 size = child.LocalRect().Size();
        if (at.x > 0 && at.x + size.x > room)
        {
            at = {0, at.y + height + _spacing.y};
            height = 0;
        }
        visit(child, at);
        at.x += size.x + _spacing.x;
        height = std::max(height, size.y);
    });
    return at.y + height;
}

void FlowLayoutGroup::Measure(Axis axis)
{
    float widest = 0;
    EachChild([&widest](const SceneObject& child) { widest = std::max(widest, child.LocalRect().width); });
    const float content = axis == Axis::X ? widest : Flow([](SceneObject&, Vec2) {});
    On(axis, _preferred) = On(axis, _minimum) = PaddingOn(axis) + content;
}

void FlowLayoutGroup::Arrange(Axis axis)
{
    float widest = 0; // the widest row decides where all begin
    const float high =
        Flow([&](const SceneObject& child, Vec2 at) { widest = std::max(widest, at.x + child.LocalRect().width); });
    const float start = StartOfContent(axis, axis == Axis::X ? widest : high);
    Flow([&](SceneObject& child, Vec2 at) {
        Place(child, axis, start + On(axis, at), On(axis, child.LocalRect().Size()));
    });
}
} // namespace engine
