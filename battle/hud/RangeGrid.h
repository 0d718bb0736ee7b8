#pragma once
// A small map of the tiles that a hero reaches, seen from where he stands. It follows a property of type RangeMarks:
//
//     { "type": "RangeGrid", "Property": "Range", "cellTemplate": "battle-range_cell" }  // with a GridLayoutGroup
//
// Its cells have the size that the template gives them, or a smaller one where the range takes more of them.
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
    std::vector<Int2> primary, secondary; // an ability's, and an attack's
    std::vector<Int2> compared;           // another map's, which has the same scale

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
    float _side = 0; // of the whole map
};
} // namespace battle
