#include "battle/visuals/BattleVisuals.h"
#include "battle/client/TickManager.h"
#include "battle/visuals/ActionCamHealthVisibility.h"
#include "battle/visuals/CombatFloatyService.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/GridRangeViewService.h"
#include "battle/visuals/ProjectileService.h"
#include "battle/visuals/WaveVisuals.h"

namespace battle::BattleVisuals
{
template <class T, class... A>
static T* Set(A&&... arguments)
{
    return ServicesManager::Set<T>(::Make<T>(std::forward<A>(arguments)...));
}

void Make(engine::SceneObject& levelRoot, bool isPvp)
{
    Set<ActionCamHealthVisibilityTracker>();
    Set<ProjectileService>();
    Set<GridRangeViewService>(levelRoot);
    Set<CombatWaveVisualsService>();
    Set<CombatFloatyService>();
    if (isPvp) Set<CombatPvpVisualsService>();

    auto& ticks = The<TickManager>();
    ticks.Heed(TickManager::Preference::To<&GameplayCameraService::GetPreferredTickMode>(Set<GameplayCameraService>()));
    ticks.Heed(TickManager::Preference::To<&EntityPickingService::GetPreferredTickMode>(Set<EntityPickingService>()));
}

void Delete()
{
    ServicesManager::Delete<EntityPickingService>();
    ServicesManager::Delete<GameplayCameraService>();
    ServicesManager::Delete<CombatPvpVisualsService>();
    ServicesManager::Delete<CombatFloatyService>();
    ServicesManager::Delete<CombatWaveVisualsService>();
    ServicesManager::Delete<GridRangeViewService>();
    ServicesManager::Delete<ProjectileService>();
    ServicesManager::Delete<ActionCamHealthVisibilityTracker>();
}
} // namespace battle::BattleVisuals
