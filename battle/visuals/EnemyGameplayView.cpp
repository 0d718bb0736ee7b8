#include "battle/visuals/EnemyGameplayView.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "battle/client/GameEvents.h"
#include "battle/visuals/ActionCamHealthVisibility.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"

namespace battle
{
void EnemyGameplayView::BindEnemyView(const frames::EnemySpawnInitDataT& spawned, const data::EnemyDataT& enemy,
                                      const UnitViewBindingData& binding)
{
    _state = {};
    BindNewUnitView(binding);
    _state.EnemyData = &enemy;
    _state.EnemyId = enemy.Id.Str();
    _state.CreepBuffId1 = spawned.CreepBuffId1;
    _state.CreepBuffId2 = spawned.CreepBuffId2;
    _state.PathId = frames::Convert(spawned.PathId);
    _state.SpawnLevel = spawned.SpawnLevel;
    _state.UseStallAnim = spawned.UseStallAnim;
    Host()->SetLocalScale(Vec3{1, 1, 1} * enemy.ViewScale);
}

void EnemyGameplayView::OnUnitDeathInternal(const frames::UnitDestroyedEventDataT& death)
{
    if (death.DestroyType != frames::DestroyType::KilledInCombat) return;
    if (auto* hero = The<SimViewService>().GetEntityViewManager().TryGetHeroView(death.KillerEntityHandle))
        GameEvents::ClientHeroKilledCreepEvent::Fire(*hero, *this);
}

bool EnemyGameplayView::ShouldShowHealthBar() const
{
    if (!IsInPlay() || _state.IsDead) return false;
    const auto& camera = The<ActionCamHealthVisibilityTracker>();
    if (camera.IsActive()) return camera.ForceShowHealthBar(EntityHandle());
    return _state.CurHp < _state.MaxHp;
}
} // namespace battle
