#pragma once
// Touches, pointer and keys for game code. While this service exists, it fires the touch events of AppLoopEvents.h.
//
//     if (ZorvikInput::GetKeyDown(engine::Key('c'))) ...
//     const auto touch = ZorvikInput::TryGetTouchId(event.position);       // which finger is it?
#include "engine/input/Input.h"
#include "toolkit/AppLoopEvents.h"

class ZorvikInput : public Service
{
  public:
    ZorvikInput();

    static Vec2 PointerPosition(); // in pixels from the lower left; (0, 0) while there is no service
    static Vec3 MousePosition();
    static bool TouchSupported();

    // Returns the touch less than 0.4 inches from the position; if there are several, the one that began first.
    static std::optional<int> TryGetTouchId(Vec2 position);

    static float GetAxis(std::string_view name);
    static bool GetMouseButton(int button);
    static bool GetMouseButtonDown(int button);
    static bool GetKey(engine::Key key);
    static bool GetKeyDown(engine::Key key);

  private:
    struct Touch
    {
        int id;
        Vec2 position;
        bool isSeen; // whether the device has reported it in this frame
        bool isMouse = false;
    };

    void OnUpdate();
    void FollowTouch(int id, engine::TouchPhase phase, Vec2 position);
    void FollowMouse();
    Touch* Find(int id);
    void Track(int id, Vec2 position);
    void Forget(int id);

    std::vector<Touch> _touches; // in the order in which they began
};
