#pragma once
// The tiles of the map, as targets for touches.
#include "ZorvikCore/Vectors.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace battle
{
class HeroGameplayView;
class LevelMapView;
class TileView;

struct GameLayers
{
    static int Placement() { return engine::Layers::Number("PlacementArea"); }
    static int PlacementMask() { return engine::Layers::Bit(Placement()); }
    static int TargetableMask() { return engine::Layers::Bit(engine::Layers::Number("Targetable")); }
    static int AbilityTargetMask() { return engine::Layers::Bit(engine::Layers::Number("AbilityTarget")); }
};

// One tile: a collider for touches, and a mark that lights up while the dragged hero can be placed there.
class PlacementArea : public engine::Component
{
    REFLECTED(PlacementArea)
  public:
    void Init(const LevelMapView& map, const TileView& tile);

    Int2 GetCoord() const;
    const TileView* GetTile() const { return _tile; }
    bool CanPlaceHero(const HeroGameplayView& hero) const; // the tile accepts the hero, and no tutorial forbids it
    void SetIncludedInRestriction(bool isIncluded) { _includedInRestriction = isIncluded; }
    bool MeetsRestrictions() const { return _includedInRestriction; }

    void SetLit(bool isLit);

  private:
    Ref<engine::SceneObject> _mark;
    const LevelMapView* _map = nullptr; // the map and its tiles live as long as the battle
    const TileView* _tile = nullptr;
    bool _includedInRestriction = true;
};
} // namespace battle
