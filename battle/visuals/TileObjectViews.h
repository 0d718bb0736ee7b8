#pragma once
// The views of runes and gadgets, which keep their tile for the whole battle.
#include "battle/visuals/IEntityView.h"
#include "engine/scene/SceneObject.h"
#include <memory>

namespace data
{
struct GadgetsDataT;
struct RunesDataT;
} // namespace data

namespace engine
{
class Animator;
}

namespace sim
{
struct ActionData;
}

namespace battle
{
class TileObjectView : public engine::Component, public IEntityView
{
  public:
    TileObjectView();
    ~TileObjectView() override;

    engine::SceneObject* GetSceneObject() const override { return Host(); }
    sim::EntityHandle EntityHandle() const override { return _entity; }
    sim::TimeStreamHandle TimestreamHandle() const override { return _timeStream; }
    bool IsInPlay() const override { return _isInPlay; }
    const TransformMarker& GetTransformMarker(data::EntityMarkers) const override { return *_marker; }
    Vec3 GetPosition() const override;
    Quat GetRotation() const override;
    bool CanBeSelected() const override { return true; }
    void Dispose() override;

    void OnCreated() override;

  protected:
    void StandOn(const TileView& tile);
    void SetInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream);

    const TileView* _tile = nullptr;
    std::unique_ptr<TransformMarker> _marker;
    sim::EntityHandle _entity;
    sim::TimeStreamHandle _timeStream;
    bool _isInPlay = false;
};

// The view of a rune: only its effect is visible.
class RuneView : public TileObjectView
{
  public:
    void InitNewRune(const TileView& tile, const data::RunesDataT& rune);
    void SetNewRuneInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream);

    const TileView* GetTile() const { return _tile; }
    const data::RunesDataT* RuneData() const { return _rune; }

    void Dispose() override;

  private:
    const data::RunesDataT* _rune = nullptr;
};

// The view of a gadget, a component of the gadget's template.
class GadgetView : public TileObjectView, public IGridViewTargetable
{
    REFLECTED(GadgetView)
  public:
    void InitNewGadget(const TileView& tile, const data::GadgetsDataT& gadget);
    void SetNewGadgetInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream);
    void UpdateGadget(sim::GadgetViewActionState actionState, float cooldownPercent);

    const data::GadgetsDataT* GadgetData() const { return _gadget; }
    const sim::ActionData* ActionData() const { return _actionData; }
    sim::GadgetViewActionState ActionState() const { return _actionState; }
    float ActionCooldownProgressPercent() const { return _cooldownPercent; } // 1: ready
    int CpCost() const { return _cpCost; }                                   // deployment points

    Vec3 GetPosition() const override { return TileObjectView::GetPosition(); }
    data::Facing GetSpawnedFacing() const override { return data::Facing::NORTH; }
    const std::string& GetIdentifier() const override;
    const sim::GridRange* GetGridCoords() const override { return _grid; }
    const TileView* GetTile() const override { return _tile; }
    bool IsHealer() const override { return false; }

  private:
    Ref<engine::Animator> _animator; // has the state "activate" and the flag "cd_ready"
    const data::GadgetsDataT* _gadget = nullptr;
    const sim::ActionData* _actionData = nullptr;
    const sim::GridRange* _grid = nullptr;
    sim::GadgetViewActionState _actionState{};
    float _cooldownPercent = 0;
    int _cpCost = 0;
};
} // namespace battle
