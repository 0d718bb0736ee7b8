#pragma once
// Buttons. A tap runs one awaitable action, and while it runs, no other button does anything: a double tap can't start
// something twice.
//
//     { "type": "ThemedZorvikTextButton", "ThemeName": "button-green", "LocalizationKey": "btn_play", "action": "OnPlay" }
//
//     REFLECT(HomeScreen, ScreenController, Method(OnPlay))     // Task<> or void
//
// The action is a method of the nearest component that has it, from the button upwards. Code can set another one:
// `_play->SetAction<&HomeScreen::OnPlay>(this);`
//
// Never await the answer of a dialog in an action: the dialog's own buttons would do nothing. Listeners of `clicked`,
// including those in a template, run before the action. Buttons below an OverlayRoot work even while an action is
// running elsewhere.
#include "engine/ui/Controls.h"

namespace engine
{
class Material;
}

class ThemeData;
class ZorvikText;

using ButtonAction = Delegate<Task<>()>;

// Marks the root of windows above everything, such as the offer to reconnect when an action is stuck waiting.
class OverlayRoot : public engine::Component
{
    REFLECTED(OverlayRoot)
};

// Lets a flow wait for the next press of a button. Once this object has died, presses are ordinary ones again.
//
//     const auto awaited = Make<AwaitedPress>();
//     button->Await(*awaited);
//     co_await awaited->pressed.Get();
struct AwaitedPress : Object
{
    bool actsToo = true; // the press also runs the button's action
    Completion<> pressed;
};

class ZorvikButton : public engine::Button, public engine::IPotentialDrag, public engine::IPointerFilter
{
    REFLECTED(ZorvikButton)
  public:
    enum class ActionType
    {
        OnPress,
        OnClick
    };

    const std::string& Action() const { return _action; }
    ButtonAction ActionCallback() const; // null if no component has the action
    void SetActionCallback(ButtonAction action) { _actionCallback = std::move(action); }
    void AddActionCallback(ButtonAction further); // the button then runs both, and waits for both

    template <auto M, class T>
    void SetAction(T* object)
    {
        if constexpr (std::is_same_v<decltype((object->*M)()), void>)
            SetActionCallback(ButtonAction(object, [object] {
                (object->*M)();
                return DoneTask();
            }));
        else
            SetActionCallback(ButtonAction::To<M>(object));
    }

    static bool IsPerformingAction(); // whether any button's action is running

    Task<> DoAction(); // like a press by the player; does nothing while the button isn't interactable

    void Await(AwaitedPress& press) { _awaited = &press; }
    bool IsAwaited() const { return _awaited && !_awaited->pressed.IsSet(); }

    // Does the same as a press, even if the player can't press the button now. Waits until no action is running.
    Task<> SimulatePress();

    void OnPointerClick(engine::PointerEvent& event) override;
    void OnPointerDown(engine::PointerEvent& event) override;
    void OnInitializePotentialDrag(engine::PointerEvent& event) override { event.useDragThreshold = true; }
    bool IsRaycastLocationValid(Vec2 screenPoint) const override;

  protected:
    virtual Task<> OnActionRequested();
    Task<> DoPressCallbacks();

  private:
    Task<> Perform(Task<> (ZorvikButton::*action)());

    Ref<AwaitedPress> _awaited;
    ActionType _actionType = ActionType::OnClick;
    Ref<engine::Image> _colliderMask; // touches hit the button where this image is at least as opaque as the threshold
    float _alphaHitTestMinimumThreshold = 0;
    std::string _sound;  // for buttons without a theme, which has a sound of its own
    std::string _action; // from the template; an action set by code overrides it
    ButtonAction _actionCallback;
};

// A button with the look, sound and animation of a theme. An image is added if there is none.
class ThemedZorvikButton : public ZorvikButton
{
    REFLECTED(ThemedZorvikButton)
  public:
    virtual void SetTheme(std::string themeName, bool force = false);
    const std::string& GetThemeName() const { return _themeName; }

    void SetInteractable(bool interactable) override;
    void OnCreated() override;

  protected:
    Task<> OnActionRequested() override;

  private:
    Task<> ApplyTheme(std::string themeName);
    void ShowOverlay(engine::Share<engine::Material> material);

    std::string _themeName;
    engine::Share<ThemeData> _theme;
    Ref<engine::Image> _vfxImage;
};

// A button with a caption: the first text below it, or a new one that fills it.
class ThemedZorvikTextButton : public ThemedZorvikButton
{
    REFLECTED(ThemedZorvikTextButton)
  public:
    void SetText(std::string text);
    void SetLocalizedString(std::string localizationKey);
    void SetTheme(std::string themeName, bool force = false) override; // a caption with a theme of its own keeps it
    ZorvikText* Caption() const { return _caption.Get(); }

    void OnCreated() override;

  private:
    Ref<ZorvikText> _caption;
    std::string _text, _localizationKey; // kept until there is a caption
};

// Two buttons in one place: the normal one, and one that looks disabled and can say why.
//
//     _summon->SetIsButtonDisabledDelegate(Delegate<bool()>::To<&SummonScreen::IsTooPoor>(this));
//     _summon->Show(true);
class ZorvikUndeadImageButton : public engine::Component
{
    REFLECTED(ZorvikUndeadImageButton)
  public:
    void Show(bool show);
    void Refresh(); // asks again whether the normal button is disabled
    bool IsDisabled() const { return _isButtonDisabled(); }
    void SetIsButtonDisabledDelegate(Delegate<bool()> isDisabled) { _isButtonDisabled = std::move(isDisabled); }

    void SetNormalButtonAction(ButtonAction action);
    void SetDisabledButtonAction(ButtonAction action);
    ButtonAction GetActionCallback() const; // the normal button's

    ZorvikButton* NormalButton() const { return _normalButton.Get(); }
    ZorvikButton* DisableButton() const { return _disableButton.Get(); }

  private:
    Ref<ZorvikButton> _normalButton, _disableButton;
    Delegate<bool()> _isButtonDisabled;
    bool _shouldShow = false;
};

class ZorvikUndeadButton : public ZorvikUndeadImageButton
{
    REFLECTED(ZorvikUndeadButton)
  public:
    void SetNormalButtonText(std::string text);
    void SetDisabledButtonText(std::string text);
};
