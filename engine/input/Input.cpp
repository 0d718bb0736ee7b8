#include "engine/input/Input.h"
#include "ZorvikCore/Clock.h"
#include <algorithm>

namespace engine
{
// --- reports from the device

bool Input::WaitsForNextFrame(bool undoesNews, std::function<void()> telling)
{
    if (!undoesNews && !_isRead && _waiting.empty()) return false;
    _waiting.push_back(std::move(telling));
    return true;
}

static bool IsNews(const TouchSlot& slot)
{
    return slot.phase == TouchPhase::Began || slot.phase == TouchPhase::Ended || slot.phase == TouchPhase::Canceled;
}

// Whether a further change would hide an event of this frame: a press, a release, or a drag that would end unseen.
static bool WouldHide(const TouchSlot& slot, bool isDownThen)
{
    const bool isNewDrag = slot.IsDown() && slot.movement != Vec2{} && !slot.wasMoved;
    return IsNews(slot) || (isNewDrag && !isDownThen);
}

static void BeginFrame(TouchSlot& slot)
{
    slot.wasMoved = slot.phase != TouchPhase::Began && (slot.wasMoved || slot.movement != Vec2{});
    slot.phase = slot.IsDown() ? TouchPhase::Stationary : TouchPhase::None;
    slot.movement = {};
}

void Input::Touch(int id, TouchPhase phase, Vec2 position, float pressure)
{
    const auto slot = std::find_if(_touches.begin(), _touches.end(), [id](const TouchSlot& t) { return t.id == id; });
    const bool isThere = slot != _touches.end();
    TouchSlot told{id, phase, position, {}, pressure};
    const bool hides = isThere && WouldHide(*slot, told.IsDown());
    if (WaitsForNextFrame(hides, [=, this] { Touch(id, phase, position, pressure); })) return;

    _hasTouchScreen = true;
    if (isThere)
    {
        told.wasMoved = slot->wasMoved;
        told.movement = slot->movement + position - slot->position;
        *slot = told;
    }
    else if (told.IsDown())
        _touches.push_back(told);
    _pointer = _touches.empty() ? position : _touches.front().position;
}

void Input::MoveMouse(Vec2 position)
{
    if (WaitsForNextFrame(IsNews(_mouse), [=, this] { MoveMouse(position); })) return;
    _mouse.movement += position - _mouse.position;
    _mouse.position = _pointer = position;
    if (_mouse.IsDown()) _mouse.phase = TouchPhase::Moved;
}

void Input::SetButton(int button, bool isDown)
{
    if (button != 0) return Set(_buttons, button, isDown);
    if (WaitsForNextFrame(WouldHide(_mouse, isDown), [=, this] { SetButton(button, isDown); })) return;
    if (isDown != _mouse.IsDown()) _mouse.phase = isDown ? TouchPhase::Began : TouchPhase::Ended;
}

void Input::TurnWheel(Vec2 notches)
{
    if (!WaitsForNextFrame(false, [=, this] { TurnWheel(notches); })) _wheel += notches;
}

void Input::SetKey(Key key, bool isDown)
{
    Set(_keys, static_cast<int>(key), isDown);
}

void Input::Set(Switches& switches, int code, bool isHeld)
{
    const Switch* known = Find(switches, code);
    const bool isRepeat = known && known->isHeld == isHeld;
    // A release of Control right after a letter was pressed waits a frame, so that this one sees both held.
    const auto isUndone = [code](const Switch& s) { return s.isNews && (s.isHeld || s.code == code); };
    // Shift and Control don't apply to what was typed before they changed, or to a tab key pressed before.
    const bool isModifier = code == static_cast<int>(Key::Shift) || code == static_cast<int>(Key::Control);
    const bool changesTyped = isModifier && (!_typed.empty() || IsKeyDown(Key::Tab));
    const bool undoesNews = !isRepeat && (changesTyped || (known && std::ranges::any_of(switches, isUndone)));
    if (WaitsForNextFrame(undoesNews, [=, this, &switches] { Set(switches, code, isHeld); }) || isRepeat) return;
    if (known)
        switches[static_cast<std::size_t>(known - switches.data())] = {code, isHeld, true};
    else if (isHeld)
        switches.push_back({code, true, true});
}

void Input::Type(std::string_view text)
{
    // What follows the return or tab key may be meant for another field, or for the next message. Only a return key that
    // repeats doesn't wait: it can be faster than the frames, and would hold up all later input.
    const bool endsField = _typed.ends_with(TextKey::Return) && !text.starts_with(TextKey::Return);
    if (!WaitsForNextFrame(endsField || IsKeyDown(Key::Tab), [this, later = std::string(text)] { Type(later); }))
        _typed += text;
}

// --- queries

template <class F>
bool Input::AnySlot(F&& fits) const
{
    return fits(_mouse) || std::any_of(_touches.begin(), _touches.end(), fits);
}

const Input::Switch* Input::Find(const Switches& switches, int code)
{
    const auto found =
        std::find_if(switches.begin(), switches.end(), [code](const Switch& s) { return s.code == code; });
    return found == switches.end() ? nullptr : &*found;
}

bool Input::IsButtonHeld(int button) const
{
    const Switch* found = Find(_buttons, button);
    return button == 0 ? AnySlot([](const TouchSlot& slot) { return slot.IsDown(); }) : found && found->isHeld;
}

bool Input::IsButtonDown(int button) const
{
    const Switch* found = Find(_buttons, button);
    return button == 0 ? AnySlot([](const TouchSlot& slot) { return slot.phase == TouchPhase::Began; })
                       : found && found->isNews && found->isHeld;
}

bool Input::IsButtonUp(int button) const
{
    const Switch* found = Find(_buttons, button);
    return button == 0 ? AnySlot([](const TouchSlot& slot) { return IsNews(slot) && !slot.IsDown(); })
                       : found && found->isNews && !found->isHeld;
}

bool Input::IsKeyHeld(Key key) const
{
    const Switch* found = Find(_keys, static_cast<int>(key));
    return found && found->isHeld;
}

bool Input::IsKeyDown(Key key) const
{
    const Switch* found = Find(_keys, static_cast<int>(key));
    return found && found->isHeld && found->isNews;
}

double Input::SecondsAtRest() const
{
    return Clock::Seconds() - _lastUse;
}

float Input::Axis(std::string_view name) const
{
    const float unitsPerPixel = 0.05f;
    if (name == "Mouse X") return _mouse.movement.x * unitsPerPixel;
    if (name == "Mouse Y") return _mouse.movement.y * unitsPerPixel;
    return 0;
}

// Ends the frame's input, in the frame's last step: what was pressed in this frame counts as held from now on.
void Input::OnStep(Step step)
{
    if (step == Step::Pointer) _isRead = true;
    if (step != Step::Drawing) return;
    _isRead = false;
    const bool isAtRest = _touches.empty() && _buttons.empty() && _keys.empty() && _typed.empty() && _wheel == Vec2{} &&
                          _mouse.phase == TouchPhase::None && _mouse.movement == Vec2{};
    if (!isAtRest) _lastUse = Clock::Seconds();
    std::erase_if(_touches, [](const TouchSlot& slot) { return !slot.IsDown(); });
    for (TouchSlot& slot : _touches) BeginFrame(slot);
    BeginFrame(_mouse);
    for (Switches* switches : {&_buttons, &_keys})
    {
        std::erase_if(*switches, [](const Switch& s) { return !s.isHeld; });
        for (Switch& s : *switches) s.isNews = false;
    }
    _typed.clear();
    _wheel = {};
    for (const auto& telling : std::exchange(_waiting, {})) telling();
}
} // namespace engine
