#pragma once
// The player's input in this frame: touches, mouse and keys. The window reports it from the device, a test makes it up:
//
//     auto& input = engine->Part<Input>();
//     input.Touch(1, TouchPhase::Began, {540, 200});
//     engine->Frame();                                  // everybody sees the touch begin
//
// Positions are pixels from the lower left. A press, the beginning of a drag and the release never fall into the same
// frame: a change that would undo another of this frame waits for the next, together with all later input.
#include "engine/scene/Engine.h"
#include <functional>

namespace engine
{
enum class TouchPhase
{
    None,
    Began,
    Moved,
    Ended,
    Canceled,
    Stationary
};

struct TouchSlot
{
    int id = 0;
    TouchPhase phase = TouchPhase::None;
    Vec2 position;
    Vec2 movement; // since the last frame
    float pressure = 1;
    bool wasMoved = false; // in an earlier frame, since it began

    bool IsDown() const
    {
        return phase == TouchPhase::Began || phase == TouchPhase::Moved || phase == TouchPhase::Stationary;
    }
};

// Letters and digits are their lower-case characters: Key('e'). They are also pressed while the player types a text.
enum class Key
{
    Tab = 9,
    Back = 27, // escape on a keyboard
    Up = 273,
    Down,
    Right,
    Left,
    Shift = 303, // either shift key
    Control = 305
};

// Keys that edit a text are typed like its letters, so that both come in order, and again when they repeat.
namespace TextKey
{
constexpr char Home = 1, Left = 2, End = 5, Right = 6, Backspace = '\b', Return = '\n', Delete = 127;
}

class Input : public EnginePart
{
  public:
    // --- for the window, or a test
    void Touch(int id, TouchPhase phase, Vec2 position, float pressure = 1);
    void MoveMouse(Vec2 position);
    void SetButton(int button, bool isDown); // of the mouse: 0 to 2
    void TurnWheel(Vec2 notches);            // of the mouse: up is positive, and so is right
    void SetKey(Key key, bool isDown);
    void Type(std::string_view text); // letters and text keys: "\b" is the backspace key
    void SetDotsPerInch(float dots) { _dotsPerInch = dots; }

    // --- touches, in the order in which they began; ended ones are there for one more frame
    const std::vector<TouchSlot>& Touches() const { return _touches; }
    bool HasTouchScreen() const { return _hasTouchScreen; } // only known after the first touch

    // The mouse as a touch, which lasts as long as button 0 is held. Otherwise it has no phase.
    static constexpr int mouseId = -1;
    const TouchSlot& Mouse() const { return _mouse; }
    Vec2 Wheel() const { return _wheel; } // how far it turned in this frame

    // --- touch or mouse: a touch counts as button 0, and of several fingers the first one points
    Vec2 PointerPosition() const { return _pointer; }
    bool IsButtonHeld(int button) const;
    bool IsButtonDown(int button) const; // went down in this frame
    bool IsButtonUp(int button) const;

    // --- keys
    bool IsKeyHeld(Key key) const;
    bool IsKeyDown(Key key) const;
    const std::string& Typed() const { return _typed; } // in this frame

    // Returns the mouse's movement along "Mouse X" or "Mouse Y". 1 is a quick movement.
    float Axis(std::string_view name) const;

    double SecondsAtRest() const; // since the player last did something

    float DotsPerInch() const { return _dotsPerInch; } // 0 if unknown

    void OnStep(Step step) override;

  private:
    struct Switch // a button or key
    {
        int code;
        bool isHeld;
        bool isNews;
    };

    using Switches = std::vector<Switch>;
    void Set(Switches& switches, int code, bool isHeld);
    static const Switch* Find(const Switches& switches, int code);
    template <class F>
    bool AnySlot(F&& fits) const;
    bool WaitsForNextFrame(bool undoesNews, std::function<void()> telling);

    std::vector<TouchSlot> _touches;
    TouchSlot _mouse{.id = mouseId};
    Switches _buttons, _keys; // held ones, and those released in this frame
    std::vector<std::function<void()>> _waiting;
    bool _isRead = false; // the frame has read its input: anything reported now belongs to the next frame
    Vec2 _pointer, _wheel;
    std::string _typed;
    float _dotsPerInch = 0;
    double _lastUse = 0;
    bool _hasTouchScreen = false;
};
} // namespace engine
