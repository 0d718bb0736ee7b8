#pragma once
// The services that show a battle. Whoever runs it makes them when the level's root is there, and deletes them at its
// end:
//
//     BattleVisuals::Make(*levelRoot, level.IsPvp());
//     BattleVisuals::Delete();
//
// These are ProjectileService, GridRangeViewService, CombatFloatyService, GameplayCameraService, EntityPickingService,
// and those that announce waves and show what players send each other.
namespace engine
{
class SceneObject;
}

namespace battle::BattleVisuals
{
void Make(engine::SceneObject& levelRoot, bool isPvp);
void Delete(); // those that are there
} // namespace battle::BattleVisuals
