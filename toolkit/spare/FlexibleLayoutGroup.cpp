#include "toolkit/spare/FlexibleLayoutGroup.h"
#include <algorithm>

using namespace engine;

REFLECT_ENUM(CellAlignment, Start, Middle, End)
REFLECT(FlexibleLayoutGroup, LayoutController, Field(_padding, "Padding"), Field(_spacing, "Spacing"),
        Field(_alignment, "Alignment"))
REFLECT(FlexibleHorizontalLayoutGroup, FlexibleLayoutGroup)
REFLECT(FlexibleVerticalLayoutGroup, FlexibleLayoutGroup)

static float On(Axis axis, Vec2 size)
{
    return axis == Axis::X ? size.x : size.y;
}

void FlexibleLayoutGroup::Arrange(Axis axis)
{
    std::vector<std::pair<SceneObject*, const LayoutElement*>> children;
    float count = 0; // including children that aren't placed
    for (std::size_t i = 0; i < Host()->ChildCount(); i++)
    {
        SceneObject* child = Host()->Child(i);
        if (!child->ActiveSelf() || !child->HasRect()) continue;
        count++;
        if (const auto* element = child->Get<LayoutElement>()) children.emplace_back(child, element);
    }

    const bool isAlong = axis == _along;
    const float whole = On(axis, Host()->LocalRect().Size());
    const float start = axis == Axis::X ? _padding.left : _padding.top;
    const float end = axis == Axis::X ? _padding.right : _padding.bottom;
    float place = start; // from the upper left
    for (const auto& [child, element] : children)
    {
        const float wish = std::max(On(axis, element->MinimumSize()), On(axis, element->PreferredSize()));
        const float share = std::max(wish / std::max(whole, 1.0f), On(axis, element->FlexibleSize()));
        const float size =
            isAlong ? (whole - _spacing * count) * share - (start + end) / count : whole * share - (start + end);
        if (!isAlong)
            place = _alignment == CellAlignment::Start    ? start
                    : _alignment == CellAlignment::Middle ? (whole - size) / 2
                                                          : whole - end - size;
        Anchoring a = child->GetAnchoring();
        if (axis == Axis::X)
        {
            a.anchorMin.x = a.anchorMax.x = a.pivot.x = 0;
            a.anchoredPosition.x = place;
            a.sizeDelta.x = size;
        }
        else
        {
            a.anchorMin.y = a.anchorMax.y = a.pivot.y = 1;
            a.anchoredPosition.y = -place;
            a.sizeDelta.y = size;
        }
        child->SetAnchoring(a);
        if (isAlong) place += size + _spacing;
    }
}
