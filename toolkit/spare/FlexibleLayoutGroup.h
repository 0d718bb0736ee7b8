#pragma once
// Rows and columns whose children get their flexible size as a share of the container: two columns with "flexible":
// "0.3, 1" and "0.7, 1" fill a row whatever its width. A child gets at least its preferred size, less its part of
// padding and spacing.
//
//     { "type": "FlexibleHorizontalLayoutGroup", "Padding": "24, 0, 24, 0", "Spacing": 14, "Alignment": "Middle" }
//
// Only children with a LayoutElement are placed.
#include "engine/ui/Layout.h"

// Start is the top or left, End the bottom or right.
enum class CellAlignment
{
    Start,
    Middle,
    End
};

class FlexibleLayoutGroup : public engine::LayoutController
{
    REFLECTED(FlexibleLayoutGroup)
  public:
    void Arrange(engine::Axis axis) override;

  protected:
    explicit FlexibleLayoutGroup(engine::Axis along) : _along(along) {}

  private:
    engine::Axis _along;
    engine::Edges _padding;
    float _spacing = 0;
    CellAlignment _alignment = CellAlignment::Start;
};

class FlexibleHorizontalLayoutGroup : public FlexibleLayoutGroup
{
    REFLECTED(FlexibleHorizontalLayoutGroup)
  public:
    FlexibleHorizontalLayoutGroup() : FlexibleLayoutGroup(engine::Axis::X) {}
};

class FlexibleVerticalLayoutGroup : public FlexibleLayoutGroup
{
    REFLECTED(FlexibleVerticalLayoutGroup)
  public:
    FlexibleVerticalLayoutGroup() : FlexibleLayoutGroup(engine::Axis::Y) {}
};
