#pragma once
// The place where a book opens, in the world behind the screen.
#include "engine/scene/SceneObject.h"

namespace battle
{
class HeroBarracksView;
}

namespace collectibles
{
class SummonResultsView : public engine::Component
{
    REFLECTED(SummonResultsView)
  public:
    void SetDirectorTime(float seconds); // of its timeline

    battle::HeroBarracksView* GetBarracksView() const; // of the one who comes
    engine::SceneObject* GetWorldHierarchy() const { return Host(); }
};
} // namespace collectibles
