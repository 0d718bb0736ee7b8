#include "engine/input/WindowInput.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include <SDL.h>
#include <algorithm>

namespace engine
{
namespace
{
// Turns shares of the window's size, from its upper left, into pixels.
Vec2 ToPixels(float x, float y)
{
    const Vec2 size = Engine::Current()->Part<Screen>().Size();
    return {x * size.x, (1 - y) * size.y};
}

Vec2 MousePosition(std::uint32_t windowId, int x, int y)
{
    int width = 1, height = 1;
    if (SDL_Window* window = SDL_GetWindowFromID(windowId)) SDL_GetWindowSize(window, &width, &height);
    return ToPixels(static_cast<float>(x) / static_cast<float>(width),
                    static_cast<float>(y) / static_cast<float>(height));
}

// Returns which key of a text field this is, or 0.
char TextKeyOf(SDL_Keycode code)
{
    switch (code)
    {
    case SDLK_HOME: return TextKey::Home;
    case SDLK_LEFT: return TextKey::Left;
    case SDLK_END: return TextKey::End;
    case SDLK_RIGHT: return TextKey::Right;
    case SDLK_BACKSPACE: return TextKey::Backspace;
    case SDLK_RETURN:
    case SDLK_KP_ENTER: return TextKey::Return;
    case SDLK_DELETE: return TextKey::Delete;
    default: return 0;
    }
}

Key KeyOf(const SDL_Keysym& key)
{
    // Shortcuts are Latin letters. A keyboard that has others, such as a Greek one, has them in the same places.
    if (key.sym > 127 && (key.sym & SDLK_SCANCODE_MASK) == 0)
        return key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z
                   ? static_cast<Key>('a' + key.scancode - SDL_SCANCODE_A)
                   : Key{};
    switch (key.sym)
    {
    case SDLK_AC_BACK: return Key::Back;
    case SDLK_UP: return Key::Up;
    case SDLK_DOWN: return Key::Down;
    case SDLK_RIGHT: return Key::Right;
    case SDLK_LEFT: return Key::Left;
    case SDLK_LSHIFT:
    case SDLK_RSHIFT: return Key::Shift;
    case SDLK_LCTRL:
    case SDLK_RCTRL: return Key::Control;
    default: return static_cast<Key>(key.sym);
    }
}

// Whether the key's letter isn't meant as text. Control and Alt together are how some keyboards write "@".
bool IsShortcut(const SDL_Keysym& key)
{
    return (key.sym & SDLK_SCANCODE_MASK) == 0 && (key.mod & KMOD_CTRL) && !(key.mod & (KMOD_ALT | KMOD_MODE));
}
} // namespace

WindowInput::WindowInput()
{
    float dots = 0;
    if (SDL_GetDisplayDPI(0, &dots, nullptr, nullptr) == 0) Engine::Current()->Part<Input>().SetDotsPerInch(dots);
}

void WindowInput::OnStep(Step step)
{
    if (step != Step::DeviceEvents) return;
    // Screen has fetched them. Fetching more could give the window a size that this frame doesn't know.
    for (SDL_Event event; SDL_PeepEvents(&event, 1, SDL_GETEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) > 0;) Take(event);
}

void WindowInput::Take(const SDL_Event& event)
{
    Input& input = Engine::Current()->Part<Input>();
    const auto touch = [&](TouchPhase phase) {
        const SDL_TouchFingerEvent& finger = event.tfinger;
        input.Touch(static_cast<int>(finger.fingerId), phase, ToPixels(finger.x, finger.y), finger.pressure);
    };
    switch (event.type)
    {
    case SDL_QUIT: QuitRequested::Fire(); break;
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) FocusChanged::Fire(true);
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) FocusChanged::Fire(false);
        if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) PauseChanged::Fire(true);
        if (event.window.event == SDL_WINDOWEVENT_RESTORED) PauseChanged::Fire(false);
        if (event.window.event == SDL_WINDOWEVENT_EXPOSED) Engine::Current()->Part<Screen>().ShowAgain();
        break;
    case SDL_APP_LOWMEMORY: MemoryIsLow::Fire(); break;
    case SDL_FINGERDOWN: touch(TouchPhase::Began); break;
    case SDL_FINGERMOTION: touch(TouchPhase::Moved); break;
    case SDL_FINGERUP: touch(TouchPhase::Ended); break;
    case SDL_MOUSEMOTION:
        if (event.motion.which == SDL_TOUCH_MOUSEID) break; // a touch, which was already reported
        input.MoveMouse(MousePosition(event.motion.windowID, event.motion.x, event.motion.y));
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (event.button.which == SDL_TOUCH_MOUSEID) break;
        input.MoveMouse(MousePosition(event.button.windowID, event.button.x, event.button.y));
        // SDL numbers the middle button before the right one, Input after it.
        for (const auto& [theirs, button] :
             {std::pair(SDL_BUTTON_LEFT, 0), {SDL_BUTTON_RIGHT, 1}, {SDL_BUTTON_MIDDLE, 2}})
            if (event.button.button == theirs) input.SetButton(button, event.type == SDL_MOUSEBUTTONDOWN);
        break;
    case SDL_MOUSEWHEEL: input.TurnWheel({event.wheel.preciseX, event.wheel.preciseY}); break;
    case SDL_KEYDOWN:
        if (const char key = TextKeyOf(event.key.keysym.sym)) input.Type({&key, 1});
        input.SetKey(KeyOf(event.key.keysym), true);
        _isShortcut = IsShortcut(event.key.keysym);
        break;
    case SDL_KEYUP:
        input.SetKey(KeyOf(event.key.keysym), false);
        _isShortcut = false;
        break;
    case SDL_TEXTINPUT:
        if (!std::exchange(_isShortcut, false)) input.Type(event.text.text);
        break;
    default: break;
    }
}
} // namespace engine
