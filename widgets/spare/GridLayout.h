#pragma once
// Rows and columns that have a fixed size, fit their content, or share the remaining space:
//
//     { "type": "GridLayout", "rowDefinitions": [ { "type": "Auto" }, { "type": "Star" } ],
//       "columnDefinitions": [ { "type": "Absolute", "value": 200 }, { "type": "Star", "value": 2 } ] }
//
// Its children say where they are: { "type": "GridLayoutParams", "row": 1, "columnSpan": 2 }.
#include "engine/ui/Layout.h"

enum class GridUnitType
{
    Absolute,
    Auto,
    Star
};

enum class AlignmentOptions
{
    Start,
    Center,
    End
};

enum class SizingOptions
{
    Fill,    // all space of the cell; in an Auto row or column, all that is left
    Wrap,    // the child's preferred size
    Absolute // the requested size
};

// The height of a row, or the width of a column.
struct GridLength
{
    RECORD(GridLength)
    GridUnitType type = GridUnitType::Auto;
    float value = 1; // units if Absolute, the share if Star
};

struct LayoutOptions
{
    RECORD(LayoutOptions)
    AlignmentOptions alignment = AlignmentOptions::Center;
    SizingOptions sizing = SizingOptions::Fill;
};

class GridLayoutParams : public engine::Component
{
    REFLECTED(GridLayoutParams)
  public:
    int row = 0, column = 0, rowSpan = 1, columnSpan = 1;
    float widthRequest = 0, heightRequest = 0;
    engine::Edges margin; // within its cell
    LayoutOptions horizontalLayoutOptions, verticalLayoutOptions;
};

class GridLayout : public engine::LayoutGroup
{
    REFLECTED(GridLayout)
  public:
    void Measure(engine::Axis axis) override;
    void Arrange(engine::Axis axis) override;

  private:
    std::vector<float> Sizes(engine::Axis axis, float room) const;

    std::vector<GridLength> _rowDefinitions, _columnDefinitions;
    float _rowSpacing = 0, _columnSpacing = 0;
};
