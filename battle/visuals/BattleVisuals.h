#pragma once
// The services that show a battle. Make them once the level's root exists, and delete them at the battle's end:
//
//     BattleVisuals::Make(*levelRoot, level.IsPvp());
//     BattleVisuals::Delete();
//
// These are ProjectileService, GridRangeViewService, CombatFloatyService, GameplayCameraService, EntityPickingService,
// and the services of WaveVisuals.h.
namespace engine
{
class SceneObject;
}

namespace battle::BattleVisuals
{
void Make(engine::SceneObject& levelRoot, bool isPvp);
void Delete(); // works even if some of them were never made
} // namespace battle::BattleVisuals
