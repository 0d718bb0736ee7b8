#pragma once
#include "battle/client/ClientSimEvents.h"
#include "battle/visuals/PlayerView.h"
#include <memory>
#include <optional>

namespace battle
{
class DeltaTimeContainer;
class EnemyGameplayView;
class GadgetView;
class HeroGameplayView;
class IEntityView;
class RuneView;
class TransformMarker;
class UnitGameplayView;

// The views of all units in play. Any frame may remove a view: keep the handle, or a Ref.
//
// It listens to the clocks and to the events of units on behalf of all views, and notifies them.
class EntityViewManager : public Object
{
  public:
    EntityViewManager();
    ~EntityViewManager() override;

    IEntityView* TryGetEntityView(sim::EntityHandle handle) const; // a hero, enemy, gadget or rune
    HeroGameplayView* TryGetHeroView(sim::EntityHandle handle) const;
    EnemyGameplayView* TryGetEnemyView(sim::EntityHandle handle) const;
    GadgetView* TryGetGadgetView(sim::EntityHandle handle) const;
    RuneView* TryGetRuneView(sim::EntityHandle handle) const;

    const TransformMarker* TryGetEntityViewBone(sim::EntityHandle handle, data::EntityMarkers marker) const;
    std::optional<Vec3> TryGetEntityLastPos(sim::EntityHandle handle) const; // also of a unit that has left

    // --- for the SimViewService
    void SetupHeroViews(PlayerView& player);
    void ProcessUpdate(const UpdateState& update);
    void RestartLevel();
    void Dispose();

  private:
    struct Views;

    void AddSpawned(const frames::SimUpdateFrameT& frame);
    void AddEnemy(const frames::EnemySpawnInitDataT& spawned);
    void AddHero(const frames::HeroSpawnInitDataT& spawned);
    void RemoveMissingUnits(const frames::SimUpdateFrameT& frame);
    void UpdateHeroes(const UpdateState& update);

    template <class F>
    void EachUnit(F&& call) const;
    UnitGameplayView* FindUnit(sim::EntityHandle handle) const;

    void OnFrame();
    void OnTick(float seconds);
    void OnTimeStreams(const DeltaTimeContainer& times);
    void OnRestart(const frames::LevelRestartEventDataT&);
    void OnSimEnd(const frames::SimEndEventDataT&);
    void OnUnitDestroyed(const frames::UnitDestroyedEventDataT& death);
    void OnInvisChanged(const frames::UnitInvisChangedEventDataT& change);
    void OnActionPrep(const frames::ActionPrepEventDataT& action);
    void OnActionBuffered(const frames::ActionBufferedEventDataT& action);
    void OnActionWindup(const frames::ActionWindupEventDataT& action);
    void OnActionInterrupted(const frames::ActionInterruptedEventDataT& action);

    std::unique_ptr<Views> _views;
    bool _hasSimEnded = false;
};
} // namespace battle
