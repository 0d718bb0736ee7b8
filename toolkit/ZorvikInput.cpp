#include "toolkit/ZorvikInput.h"
#include <algorithm>

using namespace engine;
using namespace InputEvents;

// Returns the engine's input, or an idle one if there is no engine.
static const Input& Device()
{
    static const Input none;
    auto* engine = Engine::Current();
    return engine ? engine->Part<Input>() : none;
}

ZorvikInput::ZorvikInput()
{
    AppLoopEvents::OnUpdate::RegisterListener<&ZorvikInput::OnUpdate>(this);
}

void ZorvikInput::OnUpdate()
{
    // On devices with both a touch screen and a mouse, whichever is in use counts.
    const bool isTouched = TouchSupported() && !(Device().Touches().empty() && _touches.empty());
    if (!isTouched || (Find(0) && Find(0)->isMouse)) return FollowMouse();
    for (Touch& touch : _touches) touch.isSeen = false;
    const auto slots = Device().Touches(); // a copy, since a listener may run the next frame
    for (const TouchSlot& slot : slots) FollowTouch(slot.id, slot.phase, slot.position);

    for (std::size_t i = _touches.size(); i-- > 0;)
    {
        if (i >= _touches.size() || _touches[i].isSeen) continue;
        const Touch lost = _touches[i];
        OnTouchUp::Fire(lost.id, lost.position);
        Forget(lost.id);
    }
}

void ZorvikInput::FollowTouch(int id, TouchPhase phase, Vec2 position)
{
    const bool isDown = phase == TouchPhase::Began || phase == TouchPhase::Moved || phase == TouchPhase::Stationary;
    if (!Find(id))
    {
        if (!isDown) return;
        OnTouchDown::Fire(id, position);
        Track(id, position);
    }
    if (!isDown)
    {
        OnTouchUp::Fire(id, position);
        return Forget(id);
    }
    if (phase != TouchPhase::Began) OnTouchActive::Fire(id, position);
    Track(id, position);
}

void ZorvikInput::FollowMouse()
{
    const Vec2 position = PointerPosition();
    if (GetMouseButton(0))
    {
        Track(0, position);
        Find(0)->isMouse = true;
        GetMouseButtonDown(0) ? OnTouchDown::Fire(0, position) : OnTouchActive::Fire(0, position);
    }
    else if (Device().IsButtonUp(0))
    {
        Forget(0);
        OnTouchUp::Fire(0, position);
    }
}

ZorvikInput::Touch* ZorvikInput::Find(int id)
{
    const auto found = std::ranges::find(_touches, id, &Touch::id);
    return found == _touches.end() ? nullptr : &*found;
}

void ZorvikInput::Track(int id, Vec2 position)
{
    if (Touch* touch = Find(id))
        *touch = {id, position, true, touch->isMouse};
    else
        _touches.push_back({id, position, true});
}

void ZorvikInput::Forget(int id)
{
    std::erase_if(_touches, [id](const Touch& touch) { return touch.id == id; });
}

Vec2 ZorvikInput::PointerPosition()
{
    return ServicesManager::Has<ZorvikInput>() ? Device().PointerPosition() : Vec2();
}

Vec3 ZorvikInput::MousePosition()
{
    const Vec2 pointer = PointerPosition();
    return {pointer.x, pointer.y, 0};
}

bool ZorvikInput::TouchSupported()
{
    return Device().HasTouchScreen();
}

std::optional<int> ZorvikInput::TryGetTouchId(Vec2 position)
{
    const float dots = Device().DotsPerInch() > 0 ? Device().DotsPerInch() : 120;
    for (const Touch& touch : The<ZorvikInput>()._touches)
        if (Length(touch.position - position) / dots < 0.4f) return touch.id;
    return {};
}

float ZorvikInput::GetAxis(std::string_view name)
{
    return Device().Axis(name);
}

bool ZorvikInput::GetMouseButton(int button)
{
    return Device().IsButtonHeld(button);
}

bool ZorvikInput::GetMouseButtonDown(int button)
{
    return Device().IsButtonDown(button);
}

bool ZorvikInput::GetKey(Key key)
{
    return Device().IsKeyHeld(key);
}

bool ZorvikInput::GetKeyDown(Key key)
{
    return Device().IsKeyDown(key);
}
