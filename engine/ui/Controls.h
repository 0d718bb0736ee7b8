#pragma once
// Buttons, toggles and sliders. A value set by code is reported like one set by the player, if it really changes; the
// silent setters only show it.
//
//     _sound->changed.Add<&Options::OnVolume>(this);
//     _sound->SetValueSilently(AudioVolume());
//
// The pointer ignores a control that isn't enabled; one that isn't interactable takes presses without effect.
#include "engine/ui/Image.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Signal.h"

namespace engine
{
// Receives the pointer but draws nothing: the background of a list, the part of a button beside its picture.
class TouchArea : public Graphic
{
    REFLECTED(TouchArea)
  public:
    void Draw(const DrawContext&) const override {}
};

// The sprites that a control's picture shows in each state. If one is missing, the picture shows its own.
struct StateSprites
{
    RECORD(StateSprites)
    Share<Sprite> highlighted, pressed, selected, disabled;
};

// Base class of all controls: they can be made non-interactable, and look different in each state.
class Control : public Component,
                public IPointerDown,
                public IPointerUp,
                public IPointerEnter,
                public IPointerExit,
                public ISelection
{
    REFLECTED(Control)
  public:
    enum class State
    {
        Normal,
        Highlighted,
        Pressed,
        Selected,
        Disabled
    };

    virtual bool Interactable() const { return _interactable; }
    virtual void SetInteractable(bool interactable);
    State GetState() const;

    Image* Picture() const { return _picture.Get(); }
    void SetPicture(Image* picture); // if null, states aren't shown
    void SetStateSprites(StateSprites sprites);

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;
    void OnEnabled() override;
    void OnDisabled() override;

  protected:
    virtual void ShowState();

  private:
    void Set(bool& flag, bool value);

    bool _interactable = true;
    Ref<Image> _picture;
    StateSprites _stateSprites;
    bool _isPressed = false, _isUnderPointer = false, _isSelected = false;
};

class Button : public Control, public IPointerClick
{
    REFLECTED(Button)
  public:
    Signal<> clicked;

    void OnPointerClick(PointerEvent& event) override;
};

class Toggle : public Control, public IPointerClick
{
    REFLECTED(Toggle)
  public:
    Signal<bool> changed;

    bool On() const { return _on; }
    void SetOn(bool on);
    void SetOnSilently(bool on);

    void OnCreated() override { SetOnSilently(_on); }
    void OnPointerClick(PointerEvent& event) override;

  private:
    bool _on = false;
    bool _staysOn = false;     // when it is tapped again, as a tab does
    Ref<SceneObject> _graphic; // visible while the toggle is on
};

// A slider from left to right. If it isn't interactable, it only shows its value, and drags pass to the list around it.
class Slider : public Control, public IPotentialDrag, public IDrag
{
    REFLECTED(Slider)
  public:
    Signal<float> changed;

    float Minimum() const { return _minimum; }
    void SetMinimum(float minimum);
    float Maximum() const { return _maximum; }
    void SetMaximum(float maximum);
    float Value() const { return _value; } // between minimum and maximum
    void SetValue(float value);
    void SetValueSilently(float value);

    void OnCreated() override { SetValueSilently(_value); }
    void OnPointerDown(PointerEvent& event) override;
    void OnInitializePotentialDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

  private:
    void MoveTo(const PointerEvent& event);

    float _minimum = 0, _maximum = 1, _value = 0;
    Ref<SceneObject> _fill;   // reaches from the left to the value, within its parent
    Ref<SceneObject> _handle; // placed at the value
};
} // namespace engine
