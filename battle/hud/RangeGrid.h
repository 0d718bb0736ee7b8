#pragma once
// A small map of the tiles that a hero reaches, seen from where he stands. It follows a property of type RangeMarks:
//
//     { "type": "RangeGrid", "Property": "Range", "cellTemplate": "battle-range_cell" }  // with a GridLayoutGroup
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
  public:
    static constexpr int Width = 7; // tiles on each side

  protected:
    void OnValueChanged(const Any& previous, const Any& now) override;

  private:
    engine::Share<engine::Template> _cellTemplate;
    std::vector<Ref<HeroInfoRangeCell>> _cells;
};
} // namespace battle
