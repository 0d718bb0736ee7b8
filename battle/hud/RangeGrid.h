#pragma once
// A small map of the tiles that a hero reaches, with the hero in the middle. It shows a property of type RangeMarks:
//
//     { "type": "RangeGrid", "Property": "Range", "cellTemplate": "battle-range_cell" }  // with a GridLayoutGroup
//
// Its cells have the size given by the template, or a smaller one if the range needs more of them.
#include "ZorvikCore/Vectors.h"
#include "engine/assets/Template.h"
#include "toolkit/ui/Bindings.h"

namespace engine
{
class Image;
}

namespace battle
{
struct RangeMarks
{
    std::vector<Int2> primary, secondary; // tiles to mark; each list has its own mark
    std::vector<Int2> compared;           // tiles of another map: both maps get the same scale

    bool operator==(const RangeMarks&) const = default;
};

class HeroInfoRangeCell : public engine::Component
{
    REFLECTED(HeroInfoRangeCell)
  public:
    void Set(bool primary, bool secondary, bool center);

  private:
    Ref<engine::Image> _primary, _secondary, _center;
};

class RangeGrid : public Binding
{
    REFLECTED(RangeGrid)
  protected:
    void OnValueChanged(const Any& previous, const Any& now) override;

  private:
    engine::Share<engine::Template> _cellTemplate;
    std::vector<Ref<HeroInfoRangeCell>> _cells;
    float _side = 0; // side length of the whole map
};
} // namespace battle
