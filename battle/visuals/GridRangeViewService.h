#pragma once
// Shows on the ground which tiles a hero or gadget reaches: the chosen unit, or the hero who is being placed.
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

    void SetVisible(bool isVisible); // hidden while the player chooses where a hero looks

  private:
    void Show(IGridViewTargetable* target, bool isPlaced);
    void OnSelectionChanged(ISelectable* selected);
    void OnGameStateChanged(GameState before, GameState now);

    Ref<GridRangeViewer> _viewer;
};
} // namespace battle
