#pragma once
#include "battle/client/ClientSimEvents.h"
#include "battle/client/PlayerView.h"
#include <memory>
#include <optional>

namespace battle
{
class EnemyGameplayView;
class GadgetView;
class HeroGameplayView;
class IEntityView;
class RuneView;
class TransformMarker;

// The views of all units in play. A view may go with any frame: keep the handle, or a Ref.
class EntityViewManager
{
  public:
    EntityViewManager();
    ~EntityViewManager();

    IEntityView* TryGetEntityView(sim::EntityHandle handle) const; // of any kind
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
    void RemoveWhoLeft(const frames::SimUpdateFrameT& frame);
    void UpdateHeroes(const UpdateState& update);

    std::unique_ptr<Views> _views;
};
} // namespace battle
