#include "widgets/ThemedZorvikToggle.h"
#include "toolkit/ui/AudioEvents.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/ThemeService.h"
#include "toolkit/ui/ZorvikText.h"

using namespace engine;

REFLECT(ThemedZorvikToggle, Toggle, Field(_themeName, "ThemeName"), Field(_vfx))
REFLECT(ThemedZorvikTextToggle, ThemedZorvikToggle, Field(_text, "Text"), Field(_localizationKey, "LocalizationKey"))
REFLECT(ThemedZorvikIconTextToggle, ThemedZorvikTextToggle, Field(_icon))
REFLECT(ThemedZorvikIconTextButton, ThemedZorvikTextButton, Field(_icon))
REFLECT(TaggedToggle, Tagger)

void ThemedZorvikToggle::OnCreated()
{
    Toggle::OnCreated();
    SetPicture(Host()->GetOrAdd<Image>());
    HideUntilLoaded(*Picture());
    changed.Add<&ThemedZorvikToggle::OnChanged>(this);
    SetTheme(_themeName, true).Forget();
}

void ThemedZorvikToggle::OnStarted()
{
    OnChanged(On()); // listeners hear the initial state
}

Task<> ThemedZorvikToggle::SetTheme(std::string themeName, bool force)
{
    if (themeName == _themeName && !force) co_return;
    _themeName = std::move(themeName);
    const std::string wanted = _themeName;
    const Ref<ThemeService> themes = co_await GetThemeService();
    const auto theme = co_await themes->GetTheme(wanted);
    if (!theme || !themes) co_return;
    const auto normal = themes->LoadSprite(wanted, theme->ButtonData.Normal);
    const auto disabled = themes->LoadSprite(wanted, theme->ButtonData.Disabled);
    Share<Sprite> onSprite = co_await normal, offSprite = co_await disabled;
    if (wanted != _themeName || !Picture()) co_return; // a newer theme was set
    _theme = theme;
    _onSprite = std::move(onSprite);
    _offSprite = std::move(offSprite);
    ShowSprite(On());
}

void ThemedZorvikToggle::ShowSprite(bool on)
{
    if (_theme && Picture()) ShowFromTheme(*Picture(), on ? _onSprite : _offSprite, _theme->ButtonData.IsSpriteSliced);
}

void ThemedZorvikToggle::OnToggled(bool toggledOn)
{
    ShowSprite(toggledOn);
    if (_vfx) _vfx->SetActive(toggledOn);
    ToggleChanged.Fire(toggledOn);
}

void ThemedZorvikToggle::SetOnTabClickedAction(Delegate<void(bool)> tabAction)
{
    _tabActions.push_back(std::move(tabAction));
}

void ThemedZorvikToggle::CallTabActions(bool on) const
{
    for (const auto& action : std::vector(_tabActions)) action(on);
}

void ThemedZorvikToggle::OnPointerClick(PointerEvent& event)
{
    if (!Interactable() || ZorvikButton::IsPerformingAction()) return;
    if (_theme)
        UiAudioEvents::SoundOnButtonPressedWithAssetReference::Fire(
            {_theme->ButtonData.SoundOnPress, _theme->DisplayName, "buttonOnPress"});
    Toggle::OnPointerClick(event);
    if (On()) std::exchange(_tutorialOverriddenAction, {})(); // also if it was on before
}

void ThemedZorvikToggle::OnChanged(bool on)
{
    OnToggled(on);
    CallTabActions(on);
}

void ThemedZorvikToggle::PlayNaturalCallback(const Delegate<void()>& additional)
{
    OnToggled(true);
    CallTabActions(true);
    _tutorialOverriddenAction = {};
    additional();
}

// --- with a caption

void ThemedZorvikTextToggle::OnCreated()
{
    ThemedZorvikToggle::OnCreated();
    bool wasCreated = false;
    _caption = FindOrCreateChildWithComponent<ZorvikText>(Host(), wasCreated);
    if (wasCreated) _caption->SetTheme(GetThemeName());
    if (!_text.empty())
        _caption->SetText(_text);
    else if (!_localizationKey.empty())
        _caption->SetLocalizedString(_localizationKey);
}

Task<> ThemedZorvikTextToggle::SetTheme(std::string themeName, bool force)
{
    if (_caption && _caption->GetThemeName() == GetThemeName()) _caption->SetTheme(themeName, force);
    return ThemedZorvikToggle::SetTheme(std::move(themeName), force);
}

void ThemedZorvikTextToggle::SetText(std::string text)
{
    _text = std::move(text);
    if (_caption) _caption->SetText(_text);
}

void ThemedZorvikTextToggle::SetLocalizedString(std::string key)
{
    _text.clear();
    _localizationKey = std::move(key);
    if (_caption) _caption->SetLocalizedString(_localizationKey);
}

// --- with an icon too

static void ShowIcon(const SceneObject& host, Ref<Image>& icon, const Share<Sprite>& sprite)
{
    for (std::size_t i = 0; !icon && i < host.ChildCount(); i++) icon = host.Child(i)->Get<Image>();
    if (!icon) return;
    if (sprite) icon->SetSprite(sprite);
    icon->SetEnabled(icon->GetSprite() != nullptr); // otherwise it is a white box
}

void ThemedZorvikIconTextToggle::OnCreated()
{
    ThemedZorvikTextToggle::OnCreated();
    ShowIcon(*Host(), _icon, _sprite);
}

void ThemedZorvikIconTextToggle::SetSprite(Share<Sprite> sprite)
{
    _sprite = std::move(sprite);
    ShowIcon(*Host(), _icon, _sprite);
}

void ThemedZorvikIconTextButton::OnCreated()
{
    ThemedZorvikTextButton::OnCreated();
    ShowIcon(*Host(), _icon, _sprite);
}

void ThemedZorvikIconTextButton::SetSprite(Share<Sprite> sprite)
{
    _sprite = std::move(sprite);
    ShowIcon(*Host(), _icon, _sprite);
}

ThemedZorvikToggle* TaggedToggle::Toggle() const
{
    return Host()->Get<ThemedZorvikToggle>();
}

bool TaggedToggle::CanBePressed() const
{
    const ThemedZorvikToggle* toggle = Toggle();
    return toggle && toggle->IsActiveAndEnabled() && toggle->Interactable();
}

void TaggedToggle::Await(AwaitedPress& press)
{
    if (ThemedZorvikToggle* toggle = Toggle(); toggle && !toggle->IsOverridden())
        toggle->OverrideOnToggleAction({&press, [&press] { press.pressed.Set(); }});
}

Task<> TaggedToggle::SimulatePress()
{
    co_await NextFrame();
    if (ThemedZorvikToggle* toggle = Toggle()) toggle->PlayNaturalCallback({});
}

void TaggedToggle::SetInteractable(bool interactable)
{
    if (Toggle()) Toggle()->SetInteractable(interactable);
}
