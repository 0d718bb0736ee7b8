#pragma once
// Shows on the ground which tiles a hero or gadget reaches: the selected unit, or the hero being placed.
#include "ZorvikCore/Event.h"

namespace engine
{
class SceneObject;
}

namespace battle
{
class GridRangeViewer;
class IGridViewTargetable;
class ISelectable;
enum class GameState : std::int32_t;

class GridRangeViewService : public Service
{
  public:
    explicit GridRangeViewService(engine::SceneObject& viewRoot);

    void SetVisible(bool isVisible); // hidden from the drop of a hero until the player chooses its facing

  private:
    void Show(IGridViewTargetable* target, bool isPlaced);
    void OnSelectionChanged(ISelectable* selected);
    void OnGameStateChanged(GameState before, GameState now);

    Ref<GridRangeViewer> _viewer;
};
} // namespace battle
