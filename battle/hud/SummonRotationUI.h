#pragma once
// Lets the player choose the facing of a hero just dropped on a tile, by dragging a knob from the middle towards one of
// the four sides. Releasing it there summons the hero; releasing it in the middle allows another try.
//
//     _rotation->BeginRotationSelection(hero, {this, [this](data::Facing facing, bool stillSummoning) { … }});
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Delegate.h"
#include "engine/scene/SceneObject.h"

class ZorvikButton;

namespace engine
{
class PolygonArea;
} // namespace engine

namespace battle
{
class HeroGameplayView;

class SummonRotationUI : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(SummonRotationUI)
  public:
    // Returns whether the facing is accepted. With NONE and `stillSummoning` false, the hero leaves the tile again.
    using Result = Delegate<bool(data::Facing, bool /*stillSummoning*/)>;

    void BeginRotationSelection(HeroGameplayView& hero, Result result);
    void Disable();

    void OnCreated() override;
    void OnLateFrame() override; // stays over the hero, even if the phone is turned

  private:
    enum class InteractionStates
    {
        Inactive,
        AwaitingInteraction,
        InteractionActive
    };

    void OnTouchDown(int id, Vec2 position);
    void OnTouchActive(int id, Vec2 position);
    void OnTouchUp(int id, Vec2 position);
    void CancelRotationSelection();

    void AwaitInteraction();
    void TurnHero();
    bool IsKnobOut() const;
    data::Facing GetRotation() const;
    void SetDirectionHighlight(data::Facing facing);
    void ShowKnob(bool isDragged);
    Vec3 ToWorld(Vec2 screen) const;

    Ref<ZorvikButton> _cancelButton;
    Ref<engine::SceneObject> _dirHighlightNorth, _dirHighlightEast, _dirHighlightSouth, _dirHighlightWest;
    Ref<engine::SceneObject> _dragger, _draggerActive, _draggerInactive;
    Ref<engine::PolygonArea> _dragArea;     // the knob stays in it
    Ref<engine::PolygonArea> _dragSnapArea; // in its middle the knob chooses nothing

    InteractionStates _curState{};
    int _activeDragTouchId = -1;
    Vec3 _initialTouchPosWorld;
    Ref<HeroGameplayView> _heroBeingRotated;
    Result _resultCallback;
};
} // namespace battle
