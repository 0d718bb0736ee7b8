#pragma once
// Test screens, which show nothing but a stage in the world:
//
//     ./play --sample-player --do "Try Navigation Command: ui-screen-combat_test"     pieces to drag over a grid
//     ./play --sample-player --do "Try Navigation Command: ui-screen-path_editor"     the points of a path
#include "battle/client/Grid.h"
#include "engine/assets/Assets.h"
#include "engine/assets/Template.h"
#include "engine/scene/CallIn.h"
#include "engine/world/Camera.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/Shown.h"

namespace debug
{
class TestScreen : public ScreenController
{
    REFLECTED(TestScreen)
  public:
    Task<> OnPreloadScreen(Any userData) override;
    void ScreenDidAppear(bool) override { SetShown(_shown, true); }
    void ScreenWillDisappear() override { SetShown(_shown, false); } // the next screen wouldn't cover the stage
    void EndScreen() override;

  protected:
    engine::SceneObject* Stage() const { return _shown.Get(); }

  private:
    engine::Share<engine::Template> _stage;
    Ref<engine::SceneObject> _shown;
};

class CombatTestScreen : public TestScreen
{
    REFLECTED(CombatTestScreen)
};

// A path, stored as an asset.
struct SO_Path : engine::Asset
{
    RECORD(SO_Path)
    std::vector<Vec3> points;
};

// Marks the points of a path: the first in green, the last in red, the others in blue.
class PathEditorScreen : public TestScreen
{
    REFLECTED(PathEditorScreen)
  public:
    Task<> OnPreloadScreen(Any userData) override;

  private:
    engine::Share<SO_Path> _path;
    engine::Share<engine::Template> _pointTemplate;
};

// Puts a copy of each template on a grid, where it can be dragged from cell to cell. A copy that is dropped on a taken
// cell moves to the last free cell that it was dragged over.
class GridTest : public engine::Component, public engine::IFrameStep
{
    REFLECTED(GridTest)
  public:
    void OnStarted() override;
    void OnFrame() override;

  private:
    struct GridPlacementObject
    {
        Ref<engine::SceneObject> object;
        Int2 gridPosition;
    };

    static void UpdateGridPlacementPosition(const battle::Grid& grid, const GridPlacementObject& placed);
    GridPlacementObject Place(const engine::Template& from, Int2 cell);
    int FindTouched(const engine::Ray& ray) const;
    void Drag(const engine::Ray& ray);

    Ref<engine::SceneObject> _collisionPlane; // the ground, and the parent of all copies
    Ref<engine::Camera> _worldCamera;
    std::vector<engine::Share<engine::Template>> _moveableTemplates;
    engine::Share<engine::Template> _tileHighlightTemplate;

    battle::Grid _grid;
    int _selectedObjectIndex = -1;
    std::vector<GridPlacementObject> _gridPlacementObjects;
    GridPlacementObject _tileHighlight;
};
} // namespace debug
