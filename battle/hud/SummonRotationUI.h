#pragma once
// Where the hero who was just dropped on a tile shall look: the player drags a knob out of the middle, towards one of
// the four sides. If he drops it there, the hero comes; if he drops it in the middle, he can try again.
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
    // Answers whether the facing is taken. With NONE and `stillSummoning` false, the hero leaves the tile again.
    using Result = Delegate<bool(data::Facing, bool /*stillSummoning*/)>;

    void BeginRotationSelection(HeroGameplayView& hero, Result result);
    void Disable();

    void OnCreated() override;
    void OnLateFrame() override; // its place over the hero: the phone may be turned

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
