#include "debug/TestScreens.h"
#include "engine/input/Input.h"
#include "engine/world/Picking.h"
#include "engine/world/WorldRenderer.h"
#include <algorithm>

using namespace engine;

namespace debug
{
REFLECT(TestScreen, ScreenController, Field(_stage))
REFLECT(CombatTestScreen, TestScreen)
REFLECT(SO_Path, void, Field(points))
REFLECT(PathEditorScreen, TestScreen, Field(_path), Field(_pointTemplate))
REFLECT(GridTest, Component, Field(_collisionPlane), Field(_worldCamera), Field(_moveableTemplates),
        Field(_tileHighlightTemplate))

static const bool registered = Assets::RegisterRecord<SO_Path>();

// --- the screens

Task<> TestScreen::OnPreloadScreen(Any)
{
    if (_stage) _shown = Copy(*_stage->Root()); // in the 3D world, not in the flat interface
    return DoneTask();
}

void TestScreen::EndScreen()
{
    Destroy(_shown.Get());
}

Task<> PathEditorScreen::OnPreloadScreen(Any userData)
{
    co_await TestScreen::OnPreloadScreen(userData);
    if (!_path || !_pointTemplate || !Stage()) co_return;
    const std::size_t last = _path->points.size() - 1;
    for (std::size_t i = 0; i <= last && !_path->points.empty(); i++)
    {
        SceneObject* point = Copy(*_pointTemplate->Root(), Stage());
        point->SetLocalPosition(_path->points[i]);
        const Color color = i == 0 ? Color{0, 1, 0} : i == last ? Color{1, 0, 0} : Color{0, 0, 1};
        for (WorldRenderer* renderer : point->GetInChildren<WorldRenderer>()) renderer->SetColor(color);
    }
}

// --- the grid

void GridTest::OnStarted()
{
    for (const auto& from : _moveableTemplates)
    {
        if (!from) continue;
        const int number = static_cast<int>(_gridPlacementObjects.size());
        _gridPlacementObjects.push_back(Place(*from, {number, number}));
    }
    if (!_tileHighlightTemplate) return;
    _tileHighlight = Place(*_tileHighlightTemplate, {0, 0});
    _tileHighlight.object->SetActive(false);
}

GridTest::GridPlacementObject GridTest::Place(const Template& from, Int2 cell)
{
    GridPlacementObject placed{Copy(*from.Root(), _collisionPlane.Get()), cell};
    UpdateGridPlacementPosition(_grid, placed);
    return placed;
}

void GridTest::UpdateGridPlacementPosition(const battle::Grid& grid, const GridPlacementObject& placed)
{
    const Vec2 center = grid.GetCenterForPosition(placed.gridPosition);
    SceneObject& object = *placed.object;
    object.SetPosition({center.x, object.Position().y, center.y});
}

int GridTest::FindTouched(const Ray& ray) const
{
    const Hit hit = Engine::Current()->Part<Picking>().Cast(ray);
    const auto isHit = [&](const GridPlacementObject& placed) {
        return hit.collider && placed.object.Get() == hit.collider->Host();
    };
    const auto found = std::ranges::find_if(_gridPlacementObjects, isHit);
    return found == _gridPlacementObjects.end() ? -1 : static_cast<int>(found - _gridPlacementObjects.begin());
}

void GridTest::Drag(const Ray& ray)
{
    const auto distance = Plane::Through(_collisionPlane->Position(), {0, 1, 0}).Hit(ray);
    if (!distance) return;
    const Vec3 point = ray.At(*distance);
    GridPlacementObject& dragged = _gridPlacementObjects[static_cast<std::size_t>(_selectedObjectIndex)];
    const Int2 cell = _grid.GetPositionForPoint({point.x, point.z});
    const bool isTaken = std::ranges::any_of(_gridPlacementObjects, [&](const GridPlacementObject& other) {
        return &other != &dragged && other.gridPosition == cell;
    });
    if (!isTaken) dragged.gridPosition = _tileHighlight.gridPosition = cell;
    UpdateGridPlacementPosition(_grid, _tileHighlight);
    dragged.object->SetPosition({point.x, dragged.object->Position().y, point.z});
}

void GridTest::OnFrame()
{
    const auto& input = Engine::Current()->Part<Input>();
    const Ray ray = _worldCamera->RayThrough(input.PointerPosition());
    if (input.IsButtonDown(0))
        if (const int touched = FindTouched(ray); touched >= 0)
        {
            _selectedObjectIndex = touched;
            _tileHighlight.gridPosition = _gridPlacementObjects[static_cast<std::size_t>(touched)].gridPosition;
            _tileHighlight.object->SetActive(true);
        }
    if (_selectedObjectIndex < 0) return;
    if (input.IsButtonHeld(0)) Drag(ray);
    if (!input.IsButtonUp(0)) return;
    UpdateGridPlacementPosition(_grid, _gridPlacementObjects[static_cast<std::size_t>(_selectedObjectIndex)]);
    _selectedObjectIndex = -1;
    _tileHighlight.object->SetActive(false);
}
} // namespace debug
