#pragma once
// Where a hero may stand. While he is dragged from his button, the handler follows that one touch and snaps him to the
// nearest tile that takes him. Let go there, he is turned next; let go elsewhere, he goes back.
//
//     auto* handler = ServicesManager::Share(placements->Add<GridPlacementHandler>());
//     handler->Init(levelMap, placementHelper);
//     handler->BeginPlacementInteraction(touchId);
#include "ZorvikCore/Services.h"
#include "battle/above/TutorialEvents.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"
#include <map>
#include <set>

namespace data
{
struct HeroDataT;
}

namespace engine
{
class Renderer;
}

namespace battle
{
class GadgetView;
class GamePlacementHelper;
class HeroGameplayView;
class LevelMapView;
class TileView;
class RuneView;

struct GameLayers
{
    static int Placement() { return engine::Layers::Number("PlacementArea"); }
    static int PlacementSecondary() { return engine::Layers::Number("PlacementAreaSecondary"); }
    static int PlacementMask() { return engine::Layers::Bit(Placement()); }
    static int PlacementSecondaryMask() { return engine::Layers::Bit(PlacementSecondary()); }
    static int TargetableMask() { return engine::Layers::Bit(engine::Layers::Number("Targetable")); }
    static int AbilityTargetMask() { return engine::Layers::Bit(engine::Layers::Number("AbilityTarget")); }
    static int NonDefaultMask() { return ~engine::Layers::Bit(engine::Layers::Number("Default")); }
    static int VisibleMask() { return ~(PlacementMask() | AbilityTargetMask()); }
};

// One tile. It lights up while the hero who is dragged may go there.
class PlacementArea : public engine::Component
{
    REFLECTED(PlacementArea)
  public:
    void Init(LevelMapView& map, const TileView& tile);

    Int2 GetCoord() const { return _coord; }
    const TileView* GetTile() const;
    RuneView* GetRune() const;
    GadgetView* GetGadget() const;
    bool CanPlaceHero(const HeroGameplayView& hero) const;
    bool PlacementTypeValid(const data::HeroDataT& hero) const;

  private:
    Int2 _coord;
};

class GridPlacementHandler : public engine::Component, public IService
{
    REFLECTED(GridPlacementHandler)
  public:
    void Init(LevelMapView& map, GamePlacementHelper& helper);

    void BeginPlacementInteraction(int touchId);
    void Disable();

    Vec3 SnapWorldPositionToGrid(Vec3 position) const; // the position itself, where no tile is
    PlacementArea* FindPlacementAreaFromWorldPos(Vec3 position) const;

    void OnDestroy() override {}
};
} // namespace battle
