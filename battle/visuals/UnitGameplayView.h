#pragma once
// Base class of the views of heroes and enemies. A view shows its unit as the frames describe it, and others read the
// unit's state from it:
//
//     if (unit->State().IsStunned) ...
#include "SimUpdateDataTypes/ClientRecords.h"
#include "ZorvikCore/Event.h"
#include "battle/visuals/IEntityView.h"
#include "engine/scene/SceneObject.h"
#include <memory>
#include <optional>

namespace battle
{
struct Figure; // battle/visuals/Figure.h
class EntityMaterialController;
class TargetingInfo; // battle/client/Positions.h

// The latest state of a unit, from the frames.
struct UnitState
{
    data::ElementSystemTypes Element{};
    std::string ViewKey; // the address of the view's template
    std::string HitsplatColor;
    Vec3 HpBarScale{1, 1, 1};
    float HpBarYOffset = 0; // how high its bar and texts are
    int CurHp = 0;
    int MaxHp = 0;
    bool IsDead = false;
    bool IsStunned = false;
};

// What a view needs to know of its unit.
struct UnitViewBindingData
{
    std::string TemplateAddress;
    std::string HitSplatColor;
    Vec3 HpBarScale{1, 1, 1};
    float HpBarYOffset = 0;
    data::ElementSystemTypes Element{};
    bool IsHero = false; // heroes have other animations than enemies
};

class UnitGameplayView : public engine::Component, public IEntityView
{
  public:
    UnitGameplayView();
    ~UnitGameplayView() override;

    virtual const UnitState& State() const = 0;

    // Returns whether a bar is shown over the unit now.
    virtual bool ShouldShowHealthBar() const = 0;
    float GetOverheadUIOffset() const { return State().HpBarYOffset; }
    TargetingInfo Overhead(Vec3 offset = {}) const; // the place of the unit's bar and texts
    float GetPercentHealth() const;                 // from 0 to 1

    engine::SceneObject* GetSceneObject() const override { return Host(); }
    sim::EntityHandle EntityHandle() const override { return _entity; }
    sim::TimeStreamHandle TimestreamHandle() const override { return _timeStream; }
    bool IsInPlay() const override { return _isInPlay; }
    const TransformMarker& GetTransformMarker(data::EntityMarkers marker) const override;
    Vec3 GetPosition() const override;
    Quat GetRotation() const override; // rotation of the figure
    void Dispose() override;

    // --- called by the GameplayEntityViewFactory
    void Init(); // once, from the template's UnitViewDataConfig
    void SetInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream);

    // --- called by the EntityViewManager: updates from frames, and events
    void UpdateInPlayUnit(const frames::ClientCoreUnitStateT& data);
    void OnInvisChanged(bool isInvisible);
    void OnUnitDeath(const frames::UnitDestroyedEventDataT& death);
    void OnRestart();
    void OnSimEnd() { _hasSimEnded = true; }
    virtual void OnTick(float /*seconds*/) {} // while it is in play
    void Animate(float seconds);
    void UpdateLook(float seconds); // fades, dissolves and flashes

    EntityMaterialController& MaterialController();
    void StartBack(Vec3 way);             // a recoil: only the figure moves, and only for a moment
    void SetAnimMorphSpeed(float factor); // the pace of the figure's movements
    const Figure& GetFigure() const { return *_figure; }

  protected:
    virtual UnitState& ChangedState() = 0;
    virtual void OnUnitDeathInternal(const frames::UnitDestroyedEventDataT&) {}
    virtual void OnRestartInternal() {}

    void BindNewUnitView(const UnitViewBindingData& binding);
    void RemoveFromPlay();
    void Turn(const Quat& rotation);

  private:
    void ToggleStunVfx(bool isOn);
    void PlayDeathVfx();
    void HideView();
    void SetParticlesActive(bool isActive);

    std::unique_ptr<Figure> _figure;
    sim::EntityHandle _entity;
    sim::TimeStreamHandle _timeStream;
    bool _isInPlay = false;
    bool _hasSimEnded = false; // no more frames will come
    std::optional<std::uint32_t> _stunVfxId, _invisVfxId;
    Vec3 _startedBack; // the figure's current recoil, relative to its place
};

// A unit was stunned, or can act again.
struct ClientUnitStunStatusChanged : Event<ClientUnitStunStatusChanged, UnitGameplayView&>
{
};
} // namespace battle
