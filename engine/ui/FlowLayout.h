#pragma once
#include "engine/ui/Layout.h"

namespace engine
{
// Places children of any size in rows from the upper left, wrapped like the words of a text.
class FlowLayoutGroup : public LayoutGroup
{
    REFLECTED(FlowLayoutGroup)
  public:
    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;
    Vec2 Spacing() const { return _spacing; }

  private:
    // Calls `visit` with each child and its place from the content's upper left corner. Returns the height of all rows.
    template <class F>
    float Flow(F&& visit) const;

    Vec2 _spacing;
};
} // namespace engine
