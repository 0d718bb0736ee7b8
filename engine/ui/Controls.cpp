#include "engine/ui/Controls.h"
#include "engine/ui/Rectangles.h"
#include <algorithm>

namespace engine
{
REFLECT(TouchArea, Graphic)
REFLECT(StateSprites, void, Field(highlighted), Field(pressed), Field(selected), Field(disabled))
REFLECT(Control, Component, Prop(Interactable, "interactable"), Field(_picture), Field(_stateSprites))
REFLECT(Button, Control, Field(clicked))
// The values come before the handlers, so that copying them calls no handler.
REFLECT(Toggle, Control, Prop(On, "on"), Field(_staysOn), Field(changed), Field(_graphic))
REFLECT(Slider, Control, Prop(Minimum, "minimum"), Prop(Maximum, "maximum"), Prop(Value, "value"), Field(changed),
        Field(_fill), Field(_handle))

// --- states

void Control::Set(bool& flag, bool value)
{
    const State before = GetState();
    flag = value;
    if (GetState() != before) ShowState();
}

void Control::SetInteractable(bool interactable)
{
    Set(_interactable, interactable);
}

Control::State Control::GetState() const
{
    if (!_interactable) return State::Disabled;
    if (_isPressed && _isUnderPointer) return State::Pressed;
    if (_isSelected) return State::Selected;
    return _isUnderPointer ? State::Highlighted : State::Normal;
}

void Control::SetPicture(Image* picture)
{
    _picture = picture;
    ShowState();
}

void Control::SetStateSprites(StateSprites sprites)
{
    _stateSprites = std::move(sprites);
    ShowState();
}

void Control::ShowState()
{
    if (!_picture) return;
    const Share<Sprite> none;
    const Share<Sprite>* const sprites[] = {&none, &_stateSprites.highlighted, &_stateSprites.pressed,
                                            &_stateSprites.selected, &_stateSprites.disabled};
    _picture->SetOverrideSprite(*sprites[static_cast<int>(GetState())]);
}

void Control::OnPointerDown(PointerEvent&)
{
    Set(_isPressed, true);
}

void Control::OnPointerUp(PointerEvent&)
{
    Set(_isPressed, false);
}

void Control::OnPointerEnter(PointerEvent&)
{
    Set(_isUnderPointer, true);
}

void Control::OnPointerExit(PointerEvent&)
{
    Set(_isUnderPointer, false);
}

void Control::OnSelect()
{
    Set(_isSelected, true);
}

void Control::OnDeselect()
{
    Set(_isSelected, false);
}

void Control::OnEnabled()
{
    ShowState();
}

void Control::OnDisabled()
{
    _isPressed = _isUnderPointer = _isSelected = false;
    ShowState();
}

// --- buttons and toggles

void Button::OnPointerClick(PointerEvent&)
{
    if (Interactable()) clicked.Fire();
}

void Toggle::OnPointerClick(PointerEvent&)
{
    if (Interactable()) SetOn(!_on || _staysOn);
}

void Toggle::SetOn(bool on)
{
    const bool isNew = on != _on;
    SetOnSilently(on);
    if (isNew) changed.Fire(on);
}

void Toggle::SetOnSilently(bool on)
{
    _on = on;
    if (_graphic) _graphic->SetActive(on);
}

// --- sliders

void Slider::SetMinimum(float minimum)
{
    _minimum = minimum;
    SetValue(_value);
}

void Slider::SetMaximum(float maximum)
{
    _maximum = maximum;
    SetValue(_value);
}

void Slider::SetValue(float value)
{
    const float before = _value;
    SetValueSilently(value);
    if (_value != before) changed.Fire(_value);
}

void Slider::SetValueSilently(float value)
{
    _value = std::max(_minimum, std::min(value, _maximum));
    const float share = _maximum > _minimum ? (_value - _minimum) / (_maximum - _minimum) : 0;
    if (SceneObject* fill = _fill.Get())
    {
        Anchoring place = fill->GetAnchoring();
        place.anchorMin.x = 0;
        place.anchorMax.x = share;
        fill->SetAnchoring(place);
    }
    if (SceneObject* handle = _handle.Get())
    {
        Anchoring place = handle->GetAnchoring();
        place.anchorMin.x = place.anchorMax.x = share;
        handle->SetAnchoring(place);
    }
}

void Slider::OnPointerDown(PointerEvent& event)
{
    Control::OnPointerDown(event);
    MoveTo(event);
}

void Slider::OnInitializePotentialDrag(PointerEvent& event)
{
    if (!Interactable()) return PassOn<&IPotentialDrag::OnInitializePotentialDrag>(*this, event);
    event.useDragThreshold = false;
}

void Slider::OnDrag(PointerEvent& event)
{
    if (!Interactable()) return PassOn<&IDrag::OnDrag>(*this, event);
    MoveTo(event);
}

void Slider::MoveTo(const PointerEvent& event)
{
    const SceneObject* track = _fill && _fill->Parent() ? _fill->Parent() : Host();
    const auto point = ScreenToLocal(*track, event.position);
    const Rect rect = track->LocalRect();
    if (!Interactable() || !point || rect.width <= 0) return;
    SetValue(_minimum + std::clamp((point->x - rect.x) / rect.width, 0.0f, 1.0f) * (_maximum - _minimum));
}
} // namespace engine
