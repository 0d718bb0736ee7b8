#pragma once
// Finds the tile for a hero dragged from its button: follows that one touch, and snaps the hero to the nearest tile
// that accepts it. If the hero is dropped on a tile, the player then turns it; otherwise, it goes back.
//
//     auto* handler = ServicesManager::Share(placements->Add<GridPlacementHandler>());
//     handler->Init(levelMap, placementHelper);
//     handler->BeginPlacementInteraction(touchId);
#include "ZorvikCore/Services.h"
#include "battle/above/TutorialEvents.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/visuals/PlacementArea.h"

namespace engine
{
struct Ray;
} // namespace engine

namespace battle
{
class GamePlacementHelper;
class HeroGameplayView;
class LevelMapView;
class TileView;

class GridPlacementHandler : public engine::Component, public IService, public engine::IFrameStep
{
    REFLECTED(GridPlacementHandler)
  public:
    void Init(LevelMapView& map, GamePlacementHelper& helper);

    void BeginPlacementInteraction(int touchId);
    void Disable();

    Vec3 SnapWorldPositionToGrid(Vec3 position) const; // returns `position` if there is no tile
    PlacementArea* FindPlacementAreaFromWorldPos(Vec3 position) const;
    std::vector<PlacementArea*> GetRestrictedPlacementAreas() const; // the tiles that a tutorial lets heroes use

    void OnCreated() override;
    void OnFrame() override; // lights up the tiles that accept the hero
    void OnDestroy() override {}

  private:
    static constexpr int NoTouch = -1;
    static constexpr float FREE_DRAG_HEIGHT = 0.5f;

    void OnTouchActive(int id, Vec2 position);
    void OnTouchUp(int id, Vec2 position);
    bool SnapToTile(const engine::Ray& ray, HeroGameplayView& hero); // returns whether the hero stands on a tile now
    void FreeDrag(const engine::Ray& ray);

    Task<> MakeAreas();
    void LightTiles();
    void OnPlacementSelectionChanged(HeroGameplayView* hero);
    void OnRestrictPlacement(const std::vector<Int2>& tiles);
    void OnLevelRestarted(const frames::LevelRestartEventDataT&) { OnRestrictPlacement({}); }

    LevelMapView* _map = nullptr; // the map of the battle
    GamePlacementHelper* _helper = nullptr;
    std::vector<Ref<PlacementArea>> _areas;
    Ref<HeroGameplayView> _lightsFor; // the hero being dragged
    int _activeTouchId = NoTouch;
    Ref<PlacementArea> _lastMatch; // the tile where the dragged hero stands now
};
} // namespace battle
