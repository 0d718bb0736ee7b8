#pragma once
// The bars over heroes and enemies. Each unit gets its own when it spawns, and loses it when it leaves.
//
//     ServicesManager::Set<UnitHUDService>(Make<UnitHUDService>(poolRoot));      // for one battle
#include "ZorvikCore/Places.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameEvents.h"
#include "battle/visuals/HitVfxDispatcher.h"
#include "engine/assets/Template.h"
#include "engine/scene/SceneObject.h"

namespace battle
{
class UnitOverheadUI;

class UnitHUDService : public Service
{
  public:
    explicit UnitHUDService(engine::SceneObject* poolRoot); // `poolRoot` holds unused bars
    ~UnitHUDService() override;
    void OnDestroy() override;

  private:
    struct Kind // one kind of bar
    {
        engine::Share<engine::Template> bar;
        std::vector<Ref<UnitOverheadUI>> unused;
    };

    struct Bar
    {
        Ref<UnitOverheadUI> ui;
        Kind* kind = nullptr;
        GamespaceUIEvents::Element element; // where the bar is placed
    };

    Task<> LoadTemplate(Kind* kind, std::string address);
    UnitOverheadUI* Make(const Kind& kind);
    UnitOverheadUI* Take(Kind& kind);
    void Return(sim::EntityHandle handle);
    UnitOverheadUI* Find(sim::EntityHandle handle) const;

    void HandleNewUnit(sim::EntityHandle handle);
    void ClearAndReturnAll();

    // --- events, for all bars
    void OnHeroSpawn(const frames::HeroSpawnInitDataT& hero) { HandleNewUnit(hero.EntityHandle); }
    void OnEnemySpawn(const frames::EnemySpawnInitDataT& enemy) { HandleNewUnit(enemy.EntityHandle); }
    void OnUnitDestroyed(const frames::UnitDestroyedEventDataT& unit) { Return(unit.DestroyedEntityHandle); }
    void OnLevelRestarted(const frames::LevelRestartEventDataT&) { ClearAndReturnAll(); }
    void OnSimEnd(const frames::SimEndEventDataT&) { ClearAndReturnAll(); }
    void OnLevelScreenBegin();
    void OnTick(float);
    void OnHealthChanged(UnitGameplayView& unit);
    void OnManaChanged(HeroGameplayView& hero);
    void OnHit(sim::EntityHandle unit, const HitVfxColorProfile& profile);
    void OnActionBuffered(const frames::ActionBufferedEventDataT& data);
    void OnActionInterrupted(const frames::ActionInterruptedEventDataT& data);

    Ref<engine::SceneObject> _poolRoot;
    Kind _heroes, _opponents, _enemies;
    PlaceMap<sim::EntityHandle, Bar> _bars;
    std::vector<sim::EntityHandle> _early; // units that spawned before the templates were loaded
};
} // namespace battle
