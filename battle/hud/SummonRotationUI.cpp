#include "battle/hud/SummonRotationUI.h"
#include "battle/hud/RunningBattle.h"
#include "battle/visuals/GridRangeViewService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointers.h"
#include "engine/world/Picking.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ZorvikButton.h"
#include <cmath>

namespace battle
{
using data::Facing;

REFLECT(SummonRotationUI, engine::Component, Field(_cancelButton), Field(_dirHighlightNorth), Field(_dirHighlightEast),
        Field(_dirHighlightSouth), Field(_dirHighlightWest), Field(_dragger), Field(_draggerActive),
        Field(_draggerInactive), Field(_dragArea), Field(_dragSnapArea), Method(CancelRotationSelection))

static void Show(const Ref<engine::SceneObject>& object, bool isShown)
{
    if (object) object->SetActive(isShown);
}

static void ShowRange(bool isShown)
{
    The<GridRangeViewService>().SetVisible(isShown);
}

void SummonRotationUI::OnCreated()
{
    InputEvents::OnTouchDown::RegisterListener<&SummonRotationUI::OnTouchDown>(this);
    InputEvents::OnTouchActive::RegisterListener<&SummonRotationUI::OnTouchActive>(this);
    InputEvents::OnTouchUp::RegisterListener<&SummonRotationUI::OnTouchUp>(this);
}

void SummonRotationUI::BeginRotationSelection(HeroGameplayView& hero, Result result)
{
    _heroBeingRotated = &hero;
    _resultCallback = std::move(result);
    hero.SetSpawnFacing(Facing::WEST);
    Host()->SetActive(true);
    AwaitInteraction();
    OnLateFrame();
}

void SummonRotationUI::OnLateFrame()
{
    if (_curState != InteractionStates::AwaitingInteraction || !_heroBeingRotated) return;
    const IEntityView& hero = *_heroBeingRotated;
    Battle::PlaceOver(*Host(), hero.GetPosition(), Host()->LocalRect().width / 2);
}

void SummonRotationUI::Disable()
{
    _curState = InteractionStates::Inactive;
    Host()->SetActive(false);
    _heroBeingRotated = nullptr;
    _resultCallback = {};
}

void SummonRotationUI::AwaitInteraction()
{
    _curState = InteractionStates::AwaitingInteraction;
    _dragger->SetAnchoredPosition({});
    ShowKnob(false);
    SetDirectionHighlight(Facing::NONE);
    ShowRange(false);
    _cancelButton->Host()->SetActive(true);
}

void SummonRotationUI::CancelRotationSelection()
{
    if (_curState != InteractionStates::Inactive) _resultCallback(Facing::NONE, false);
    _curState = InteractionStates::Inactive;
}

// --- the knob

Vec3 SummonRotationUI::ToWorld(Vec2 screen) const
{
    const auto* canvas = Host()->GetInParents<engine::Canvas>();
    return canvas ? canvas->Outermost().FromScreen(screen) : Vec3();
}

void SummonRotationUI::OnTouchDown(int id, Vec2 position)
{
    const Vec3 world = ToWorld(position);
    if (_curState != InteractionStates::AwaitingInteraction || !_dragArea->Contains(world)) return;
    std::vector<engine::SceneObject*> hits;
    engine::Pointers::HitTest(position, hits);
    const auto* screen = Host()->GetInParents<ScreenController>();
    if (hits.empty() || hits.front()->GetInParents<ScreenController>() != screen) return; // something covers the battle
    _curState = InteractionStates::InteractionActive;
    _activeDragTouchId = id;
    _initialTouchPosWorld = world;
    ShowKnob(true);
    SetDirectionHighlight(Facing::NONE);
    ShowRange(false);
    _cancelButton->Host()->SetActive(false);
}

void SummonRotationUI::OnTouchActive(int id, Vec2 position)
{
    if (_curState != InteractionStates::InteractionActive || id != _activeDragTouchId) return;
    const Vec3 wanted = Host()->Position() + ToWorld(position) - _initialTouchPosWorld;
    const Vec3 place = _dragArea->Closest(wanted);
    _dragger->SetPosition({place.x, place.y, _dragger->Position().z});
    if (IsKnobOut()) return TurnHero();
    SetDirectionHighlight(Facing::NONE);
    ShowRange(false);
}

void SummonRotationUI::OnTouchUp(int id, Vec2)
{
    if (_curState != InteractionStates::InteractionActive || id != _activeDragTouchId) return;
    _activeDragTouchId = -1;
    if (!IsKnobOut()) return AwaitInteraction();
    TurnHero();
    const Result result = _resultCallback; // the callback may close this
    if (result(GetRotation(), true))
        _curState = InteractionStates::Inactive;
    else
        AwaitInteraction();
}

bool SummonRotationUI::IsKnobOut() const
{
    return !_dragSnapArea->Contains(_dragger->Position());
}

void SummonRotationUI::TurnHero()
{
    const Facing facing = GetRotation();
    SetDirectionHighlight(facing);
    if (_heroBeingRotated) _heroBeingRotated->SetSpawnFacing(facing);
    ShowRange(true);
}

Facing SummonRotationUI::GetRotation() const
{
    const Vec3 way = _dragger->Position() - Host()->Position();
    if (std::abs(way.y) > std::abs(way.x)) return way.y >= 0 ? Facing::NORTH : Facing::SOUTH;
    return way.x >= 0 ? Facing::EAST : Facing::WEST;
}

void SummonRotationUI::SetDirectionHighlight(Facing facing)
{
    Show(_dirHighlightNorth, facing == Facing::NORTH);
    Show(_dirHighlightEast, facing == Facing::EAST);
    Show(_dirHighlightSouth, facing == Facing::SOUTH);
    Show(_dirHighlightWest, facing == Facing::WEST);
}

void SummonRotationUI::ShowKnob(bool isDragged)
{
    Show(_draggerActive, isDragged);
    Show(_draggerInactive, !isDragged);
}
} // namespace battle
