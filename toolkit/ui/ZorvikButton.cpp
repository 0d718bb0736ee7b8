#include "toolkit/ui/ZorvikButton.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/draw/Material.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Rectangles.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/AudioEvents.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ThemeService.h"
#include "toolkit/ui/ZorvikText.h"
#include <algorithm>

using namespace engine;

REFLECT(OverlayRoot, Component)
using ActionType = ZorvikButton::ActionType;
REFLECT_ENUM(ActionType, OnPress, OnClick)
REFLECT(ZorvikButton, Button, Field(_actionType, "ActionType"), Field(_colliderMask, "ColliderMask"),
        Field(_alphaHitTestMinimumThreshold, "AlphaHitTestMinimumThreshold"), Field(_sound, "Sound"), Field(_action),
        Method(DoAction))
REFLECT(ThemedZorvikButton, ZorvikButton, Field(_themeName, "ThemeName"))
REFLECT(ThemedZorvikTextButton, ThemedZorvikButton, Field(_text, "Text"), Field(_localizationKey, "LocalizationKey"))
REFLECT(ZorvikUndeadImageButton, Component, Field(_normalButton, "NormalButton"),
        Field(_disableButton, "DisableButton"))
REFLECT(ZorvikUndeadButton, ZorvikUndeadImageButton)

namespace
{
// The buttons whose actions are running: one, and perhaps some on overlays. A destroyed button no longer counts.
struct RunningActions : EnginePart
{
    std::vector<Ref<SceneObject>> buttons;
    void OnStep(Step) override {}

    static RunningActions* Get()
    {
        Engine* engine = Engine::Current();
        return engine ? &engine->Part<RunningActions>() : nullptr;
    }
};

// Guard that marks a button's action as running until it ends, however it ends.
class ActionClaim
{
  public:
    explicit ActionClaim(SceneObject* button) : _button(button)
    {
        auto* running = RunningActions::Get();
        if (!running) return;
        const auto* overlay = button->GetInParents<OverlayRoot>();
        for (const auto& other : running->buttons)
            if (other && (!overlay || other->IsBelow(*overlay->Host()))) return;
        running->buttons.push_back(_button);
        _isHeld = true;
    }

    ActionClaim(const ActionClaim&) = delete;

    ~ActionClaim()
    {
        if (auto* running = _isHeld ? RunningActions::Get() : nullptr) std::erase(running->buttons, _button);
    }

    bool IsHeld() const { return _isHeld; }

  private:
    const Ref<SceneObject> _button;
    bool _isHeld = false;
};
} // namespace

// --- any button

static Task<> RunBoth(ButtonAction first, ButtonAction further)
{
    const Task<> a = first(), b = further();
    co_await a;
    co_await b;
}

ButtonAction ZorvikButton::ActionCallback() const
{
    if (_actionCallback || _action.empty()) return _actionCallback;
    for (const SceneObject* at = Host(); at; at = at->Parent())
        for (const auto& component : at->Components())
        {
            const Any member = ReadMember(component->Reflect(), _action);
            const auto* method = member.Get<BoundMethod>();
            if (method && method->start)
                return {component.get(), [method = *method] { return method.start(method.object); }};
        }
    return {};
}

void ZorvikButton::AddActionCallback(ButtonAction further)
{
    if (const ButtonAction first = ActionCallback())
        _actionCallback = [first, further = std::move(further)] { return RunBoth(first, further); };
    else
        _actionCallback = std::move(further);
}

bool ZorvikButton::IsPerformingAction()
{
    const auto* running = RunningActions::Get();
    return running && std::ranges::any_of(running->buttons, [](const auto& button) { return !!button; });
}

Task<> ZorvikButton::DoAction()
{
    if (Interactable()) co_await Perform(&ZorvikButton::OnActionRequested);
}

Task<> ZorvikButton::SimulatePress()
{
    do co_await NextFrame(); // the button's own press may have called this, and has to end first
    while (IsPerformingAction());
    co_await Perform(&ZorvikButton::DoPressCallbacks);
}

Task<> ZorvikButton::Perform(Task<> (ZorvikButton::*action)())
{
    const ActionClaim claim(Host());
    if (!claim.IsHeld()) co_return;
    try
    {
        co_await (this->*action)();
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Exception while performing button action", Owner::Tag10,
                          {{"button", Host()->Name()}});
    }
}

Task<> ZorvikButton::OnActionRequested()
{
    if (!_sound.empty()) UiAudioEvents::SoundOnButtonPressed::Fire(_sound, 1, 1);
    return DoPressCallbacks();
}

Task<> ZorvikButton::DoPressCallbacks()
{
    const Ref<AwaitedPress> awaited = IsAwaited() ? std::exchange(_awaited, {}) : nullptr;
    Task<> acting = DoneTask();
    if (!awaited || awaited->actsToo)
    {
        clicked.Fire();
        if (const ButtonAction action = ActionCallback())
            acting = action();
        else if (!_action.empty())
            Logger::Error("Nobody answers a button", Owner::Tag10, {{"button", Host()->Name()}, {"action", _action}});
    }
    if (awaited) awaited->pressed.Set();
    co_await acting;
}

void ZorvikButton::OnPointerClick(PointerEvent&)
{
    if (_actionType == ActionType::OnClick) DoAction().Forget();
}

void ZorvikButton::OnPointerDown(PointerEvent& event)
{
    Button::OnPointerDown(event);
    event.useDragThreshold = true;
    if (_actionType == ActionType::OnPress) DoAction().Forget();
}

bool ZorvikButton::IsRaycastLocationValid(Vec2 screenPoint) const
{
    const Image* mask = _colliderMask.Get();
    if (!mask || _alphaHitTestMinimumThreshold <= 0) return true;
    if (_alphaHitTestMinimumThreshold > 1) return false;
    const auto point = ScreenToLocal(*mask->Host(), screenPoint);
    return point && mask->OpacityAt(*point) >= _alphaHitTestMinimumThreshold;
}

// --- themed buttons

void ThemedZorvikButton::OnCreated()
{
    SetPicture(Host()->GetOrAdd<Image>());
    ThemedZorvikButton::SetTheme(_themeName, true);
}

void ThemedZorvikButton::SetTheme(std::string themeName, bool force)
{
    if (themeName == _themeName && !force) return;
    _themeName = std::move(themeName);
    if (!Picture() || _themeName.empty()) return;
    HideUntilLoaded(*Picture());
    ApplyTheme(_themeName).Forget();
}

Task<> ThemedZorvikButton::ApplyTheme(std::string themeName)
{
    const Ref<ThemeService> themes = co_await GetThemeService();
    const auto theme = co_await themes->GetTheme(themeName);
    if (!themes || themeName != _themeName) co_return;
    if (!theme && Picture()) Picture()->SetEnabled(true);
    if (!theme) co_return;
    _theme = theme;

    // All assets are loaded in parallel. If the theme has changed meanwhile, they aren't shown.
    const ZorvikButtonData& look = theme->ButtonData;
    const auto normal = themes->LoadSprite(themeName, look.Normal);
    const auto pressed = themes->LoadSprite(themeName, look.Pressed);
    const auto highlight = themes->LoadSprite(themeName, look.Highlight);
    const auto disabled = themes->LoadSprite(themeName, look.Disabled);
    const auto overlay = themes->LoadMaterial(themeName, look.VfxMaterial);
    const auto press = themes->LoadAnimation(themeName, look.AnimationOnPress);
    const Share<Sprite> sprite = co_await normal;
    StateSprites states;
    states.highlighted = co_await highlight;
    states.pressed = co_await pressed;
    states.disabled = co_await disabled;
    const Share<Material> material = co_await overlay;
    co_await press;

    Image* picture = Picture();
    if (themeName != _themeName || !picture) co_return;
    ShowFromTheme(*picture, sprite, look.IsSpriteSliced);
    SetStateSprites(std::move(states));
    ShowOverlay(material);
}

void ThemedZorvikButton::ShowOverlay(Share<Material> material)
{
    if (!material)
    {
        if (_vfxImage) Destroy(_vfxImage->Host());
        _vfxImage = nullptr;
        return;
    }
    if (!_vfxImage)
    {
        SceneObject* overlay = Host()->AddChild(Make<SceneObject>("vfx"));
        overlay->SetAnchoring({{0, 0}, {1, 1}});
        _vfxImage = overlay->Add<Image>();
    }
    _vfxImage->SetMaterial(std::move(material));
    _vfxImage->Host()->SetActive(Interactable());
}

void ThemedZorvikButton::SetInteractable(bool interactable)
{
    ZorvikButton::SetInteractable(interactable);
    SetShown(_vfxImage, interactable);
}

Task<> ThemedZorvikButton::OnActionRequested()
{
    if (_theme)
    {
        const ZorvikButtonData& look = _theme->ButtonData;
        UiAudioEvents::SoundOnButtonPressedWithAssetReference::Fire(
            {look.SoundOnPress, _theme->DisplayName, "buttonOnPress"});
        co_await The<ThemeService>().PlayAnimationOnTarget(look.AnimationOnPress, Host(), _themeName);
    }
    // If the session has expired meanwhile, waits for its renewal: until then, it isn't known what the player owns.
    auto* director = ServicesManager::Get<ScreenDirector>();
    if (director && !Host()->GetInParents<OverlayRoot>())
        while (!director->IsInputEnabled()) co_await director->Changed();
    co_await DoPressCallbacks();
}

// --- buttons with a caption

void ThemedZorvikTextButton::OnCreated()
{
    bool isNew = false;
    _caption = FindOrCreateChildWithComponent<ZorvikText>(Host(), isNew);
    if (isNew)
    {
        SceneObject* caption = _caption->Host();
        caption->SetName("Button Text");
        caption->SetAnchoring({{0, 0}, {1, 1}});
    }
    if (_caption->GetThemeName().empty()) _caption->SetTheme(GetThemeName());
    if (!_text.empty())
        SetText(_text);
    else if (!_localizationKey.empty())
        SetLocalizedString(_localizationKey);
    ThemedZorvikButton::OnCreated();
}

void ThemedZorvikTextButton::SetText(std::string text)
{
    if (_caption) return _caption->SetText(std::move(text));
    _text = std::move(text);
    _localizationKey.clear();
}

void ThemedZorvikTextButton::SetLocalizedString(std::string localizationKey)
{
    if (_caption) return _caption->SetLocalizedString(std::move(localizationKey));
    _localizationKey = std::move(localizationKey);
    _text.clear();
}

void ThemedZorvikTextButton::SetTheme(std::string themeName, bool force)
{
    if (_caption && _caption->GetThemeName() == GetThemeName()) _caption->SetTheme(themeName, force);
    ThemedZorvikButton::SetTheme(std::move(themeName), force);
}

// --- undead buttons

void ZorvikUndeadImageButton::Show(bool show)
{
    _shouldShow = show;
    Refresh();
    if (show) return;
    SetShown(_normalButton, false);
    SetShown(_disableButton, false);
}

void ZorvikUndeadImageButton::Refresh()
{
    if (!_shouldShow) return;
    const bool isDisabled = IsDisabled();
    SetShown(_normalButton, !isDisabled);
    SetShown(_disableButton, isDisabled);
}

void ZorvikUndeadImageButton::SetNormalButtonAction(ButtonAction action)
{
    _normalButton->SetActionCallback(std::move(action));
}

void ZorvikUndeadImageButton::SetDisabledButtonAction(ButtonAction action)
{
    _disableButton->SetActionCallback(std::move(action));
}

ButtonAction ZorvikUndeadImageButton::GetActionCallback() const
{
    return _normalButton ? _normalButton->ActionCallback() : ButtonAction();
}

static void SetCaption(ZorvikButton* button, std::string text)
{
    if (auto* withText = dynamic_cast<ThemedZorvikTextButton*>(button)) withText->SetText(std::move(text));
}

void ZorvikUndeadButton::SetNormalButtonText(std::string text)
{
    SetCaption(NormalButton(), std::move(text));
}

void ZorvikUndeadButton::SetDisabledButtonText(std::string text)
{
    SetCaption(DisableButton(), std::move(text));
}
