#include "battle/visuals/GridRangeViewService.h"
#include "KeltoRules/GridRanges.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/GameEvents.h"
#include "battle/client/GameState.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "engine/assets/Template.h"
#include "engine/scene/Engine.h"
#include "engine/world/WorldRenderer.h"
#include "services/GameDefs.h"
#include <array>

namespace battle
{
// The cells around a unit, each over its tile.
class GridRangeViewer : public engine::Component, public engine::ILateFrameStep
{
  public:
    void OnCreated() override
    {
        const auto cell = engine::Engine::Current()->Part<engine::Assets>().LoadNow<engine::Template>(
            SO_GameDefs::Current().TARGETING_CELL_TEMPLATE);
        if (!cell) return;
        for (Cell& one : _cells)
        {
            engine::SceneObject* object = engine::Copy(*cell->Root(), Host());
            object->SetActive(false);
            one.renderer = object->Get<engine::WorldRenderer>();
        }
    }

    // If `target` is null, the cells are hidden.
    void SetViewTarget(IGridViewTargetable* target, bool isPlaced)
    {
        if (target && !target->GetGridCoords())
        {
            Logger::Error("Cannot get grid coords for target", Owner::Tag10,
                          {{"view_target_id", target->GetIdentifier()}});
            target = nullptr;
        }
        _viewTarget = target;
        _inPlacementMode = isPlaced;
        OnLateFrame();
    }

    IGridViewTargetable* GetViewTarget() const { return _viewTarget.Get(); }
    void SetVisible(bool isVisible) { _isVisible = isVisible; }

    // Follows the unit, which may move, turn or disappear, or get an attack without a range.
    void OnLateFrame() override
    {
        for (Cell& cell : _cells) cell.isWanted = false;
        if (IGridViewTargetable* target = _viewTarget.Get(); _isVisible && target && target->GetGridCoords())
            Reach(*target);
        for (Cell& cell : _cells)
            if (auto* renderer = cell.renderer.Get(); renderer && renderer->Host()->ActiveSelf() != cell.isWanted)
                renderer->Host()->SetActive(cell.isWanted);
    }

  private:
    static constexpr int HalfSize = 5, Size = 2 * HalfSize + 1;
    static constexpr float YOffset = 0.02f; // above the ground

    struct Cell
    {
        Ref<engine::WorldRenderer> renderer;
        bool isWanted = false;
        engine::Vec4 flags, worldData;
    };

    void Reach(const IGridViewTargetable& target)
    {
        const LevelMapView* map = The<SimViewService>().GetMapView();
        const engine::Vec4 worldData{map ? map->GetForegroundDepth() : 0, _inPlacementMode ? 1.0f : 0, 0, 0};
        const TileView* tile = target.GetTile();
        const Vec3 middle = target.GetPosition();
        const data::Facing facing =
            target.GetSpawnedFacing() == data::Facing::NONE ? data::Facing::WEST : target.GetSpawnedFacing();
        for (const Int2& offset : target.GetGridCoords()->GetCoordsSimple())
        {
            const Int2 at = sim::GridMath::ReorientOffset(offset, facing);
            if (std::abs(at.x) > HalfSize || std::abs(at.y) > HalfSize) continue;
            const TileView* below = tile && map ? map->GetNeighboringTile(tile->GetCoord(), at) : nullptr;
            const bool isCenter = at == Int2{};
            Show(_cells[static_cast<std::size_t>((at.x + HalfSize) * Size + at.y + HalfSize)],
                 {middle.x + static_cast<float>(at.x), (below ? below->GetWorldPosition().y : middle.y) + YOffset,
                  middle.z + static_cast<float>(at.y)},
                 {1, target.IsHealer() ? 1.0f : 0, isCenter ? 1.0f : 0, isCenter && tile ? 1.0f : 0}, worldData);
        }
    }

    // Sets only what has changed.
    void Show(Cell& cell, Vec3 place, const engine::Vec4& flags, const engine::Vec4& worldData)
    {
        auto* renderer = cell.renderer.Get();
        if (!renderer) return;
        cell.isWanted = true;
        if (renderer->Host()->Position() != place) renderer->Host()->SetPosition(place);
        if (cell.flags == flags && cell.worldData == worldData) return;
        cell.flags = flags;
        cell.worldData = worldData;
        engine::Values block;
        block.Set("_ViewFlags", flags);
        block.Set("_WorldData", worldData);
        renderer->SetBlock(block);
    }

    std::array<Cell, static_cast<std::size_t>(Size* Size)> _cells;
    Ref<IGridViewTargetable> _viewTarget;
    bool _inPlacementMode = false;
    bool _isVisible = true;
};

GridRangeViewService::GridRangeViewService(engine::SceneObject& viewRoot)
    : _viewer(viewRoot.AddChild(Make<engine::SceneObject>("Grid Range Viewer"))->Add<GridRangeViewer>())
{
    GameEvents::GameStateChanged::RegisterListener<&GridRangeViewService::OnGameStateChanged>(this);
    OnEntitySelectionChange::RegisterListener<&GridRangeViewService::OnSelectionChanged>(this);
}

void GridRangeViewService::SetVisible(bool isVisible)
{
    if (_viewer) _viewer->SetVisible(isVisible);
}

void GridRangeViewService::Show(IGridViewTargetable* target, bool isPlaced)
{
    if (!_viewer) return;
    _viewer->SetVisible(true);
    _viewer->SetViewTarget(target, isPlaced);
}

void GridRangeViewService::OnSelectionChanged(ISelectable* selected)
{
    const GameState state = The<IGame>().State();
    if (IsBuilding(state) || state == GameState::WaitingForBattleEnd || state == GameState::WaitingForBattleEndTutorial)
        return;
    Show(dynamic_cast<IGridViewTargetable*>(selected), false);
}

void GridRangeViewService::OnGameStateChanged(GameState before, GameState now)
{
    if (!_viewer) return;
    if (!IsBuilding(now))
    {
        if (IsBuilding(before)) Show(nullptr, false);
        return;
    }
    HeroGameplayView* placed = The<IGame>().SelectedPlayerEntity();
    IGridViewTargetable* shown = _viewer->GetViewTarget();
    const auto* shownHero = dynamic_cast<HeroGameplayView*>(shown);
    if (placed && (!shown || (shownHero && shownHero != placed))) Show(placed, true);
}
} // namespace battle
