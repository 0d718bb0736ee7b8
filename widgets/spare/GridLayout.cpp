#include "widgets/spare/GridLayout.h"
#include <algorithm>

using namespace engine;

REFLECT_ENUM(GridUnitType, Absolute, Auto, Star)
REFLECT_ENUM(AlignmentOptions, Start, Center, End)
REFLECT_ENUM(SizingOptions, Fill, Wrap, Absolute)
REFLECT(GridLength, void, Field(type), Field(value))
REFLECT(LayoutOptions, void, Field(alignment), Field(sizing))
REFLECT(GridLayoutParams, Component, Field(row), Field(column), Field(rowSpan), Field(columnSpan), Field(widthRequest),
        Field(heightRequest), Field(margin), Field(horizontalLayoutOptions), Field(verticalLayoutOptions))
REFLECT(GridLayout, LayoutGroup, Field(_rowDefinitions), Field(_columnDefinitions), Field(_rowSpacing),
        Field(_columnSpacing))

namespace
{
// The cells of a child along one axis, and how it is placed in them.
struct Cells
{
    std::size_t first = 0, end = 1;
    LayoutOptions options;
    float request = 0, marginBefore = 0, marginAfter = 0;

    Cells(const SceneObject& child, Axis axis, std::size_t count)
    {
        static const GridLayoutParams none;
        const auto* own = child.Get<GridLayoutParams>();
        const GridLayoutParams& params = own ? *own : none;
        const bool isX = axis == Axis::X;
        // A child outside the grid goes into its last cell.
        first = static_cast<std::size_t>(std::clamp(isX ? params.column : params.row, 0, static_cast<int>(count) - 1));
        end = std::min(count, first + static_cast<std::size_t>(std::max(isX ? params.columnSpan : params.rowSpan, 1)));
        options = isX ? params.horizontalLayoutOptions : params.verticalLayoutOptions;
        request = isX ? params.widthRequest : params.heightRequest;
        marginBefore = isX ? params.margin.left : params.margin.top;
        marginAfter = isX ? params.margin.right : params.margin.bottom;
    }

    float SizeOf(const SceneObject& child, Axis axis, float room) const
    {
        const float whole = options.sizing == SizingOptions::Fill   ? room
                            : options.sizing == SizingOptions::Wrap ? PreferredSizeOf(child, axis)
                                                                    : request;
        return whole - marginBefore - marginAfter;
    }
};
} // namespace

// Rows or columns that are fixed or fit their content get their space first; the others share the rest.
std::vector<float> GridLayout::Sizes(Axis axis, float room) const
{
    static const std::vector<GridLength> one(1);
    const auto& given = axis == Axis::X ? _columnDefinitions : _rowDefinitions;
    const auto& lengths = given.empty() ? one : given;
    std::vector<float> sizes(lengths.size());
    float shares = 0;
    for (std::size_t i = 0; i < lengths.size(); i++)
    {
        if (lengths[i].type == GridUnitType::Absolute) sizes[i] = lengths[i].value;
        if (lengths[i].type == GridUnitType::Star) shares += std::max(1.0f, lengths[i].value);
        if (lengths[i].type == GridUnitType::Auto)
            EachChild([&](SceneObject& child) {
                const Cells cells(child, axis, lengths.size());
                if (cells.first == i) sizes[i] = std::max(sizes[i], cells.SizeOf(child, axis, room));
            });
        room -= sizes[i];
    }
    room -= (axis == Axis::X ? _columnSpacing : _rowSpacing) * static_cast<float>(lengths.size() - 1);
    for (std::size_t i = 0; i < lengths.size(); i++)
        if (lengths[i].type == GridUnitType::Star) sizes[i] = room * std::max(1.0f, lengths[i].value) / shares;
    return sizes;
}

// Excludes spacing and padding. Rows and columns that share the rest have no preferred size.
void GridLayout::Measure(Axis axis)
{
    float wish = 0;
    for (const float size : Sizes(axis, 0)) wish += std::max(size, 0.0f);
    (axis == Axis::X ? _preferred.x : _preferred.y) = wish;
    (axis == Axis::X ? _minimum.x : _minimum.y) = wish;
}

void GridLayout::Arrange(Axis axis)
{
    const auto sizes = Sizes(axis, RoomOn(axis));
    const float spacing = axis == Axis::X ? _columnSpacing : _rowSpacing;
    EachChild([&](SceneObject& child) {
        const Cells cells(child, axis, sizes.size());
        float start = axis == Axis::X ? _padding.left : _padding.top, room = 0;
        for (std::size_t i = 0; i < cells.first; i++) start += sizes[i] + spacing;
        for (std::size_t i = cells.first; i < cells.end; i++) room += sizes[i];
        const float size = cells.SizeOf(child, axis, room);
        const float shift = cells.options.alignment == AlignmentOptions::Start    ? 0
                            : cells.options.alignment == AlignmentOptions::Center ? (room - size) / 2
                                                                                  : room - size;
        PlaceChild(child, axis, start + cells.marginBefore + shift, size);
    });
}
