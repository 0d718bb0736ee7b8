#pragma once
// Toggles in the look of a button's theme: the normal one while they are on, the disabled one while they are off.
//
//     { "type": "ThemedZorvikTextToggle", "ThemeName": "tab", "staysOn": true, "LocalizationKey": "tab_skills" }
//
//     _skills->SetOnTabClickedAction(Delegate<void(bool)>::To<&HeroScreen::OnSkills>(this));
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikButton.h"

class ThemedZorvikToggle : public engine::Toggle
{
    REFLECTED(ThemedZorvikToggle)
  public:
    engine::Signal<bool> ToggleChanged;

    const std::string& GetThemeName() const { return _themeName; }
    virtual Task<> SetTheme(std::string themeName, bool force = false);

    // The action hears each change, and the toggle's first state.
    void SetOnTabClickedAction(Delegate<void(bool)> tabAction);

    // For tutorials: presses the toggle, or takes the next press that switches it on.
    void PlayNaturalCallback(const Delegate<void()>& additional);
    void OverrideOnToggleAction(Delegate<void()> action);
    bool IsOverridden() const { return _isOverridden && _tutorialOverriddenAction; }

    void OnCreated() override;
    void OnStarted() override;

  protected:
    virtual void OnToggled(bool toggledOn);
    void ShowState() override {} // its theme's sprites show the state

  private:
    void OnChanged(bool on);
    void ShowSprite(bool on);
    void CallTabActions(bool on) const;

    std::string _themeName;
    Ref<engine::SceneObject> _vfx; // seen while it is on
    engine::Share<ThemeData> _theme;
    engine::Share<engine::Sprite> _onSprite, _offSprite;
    std::vector<Delegate<void(bool)>> _tabActions;
    Delegate<void()> _tutorialOverriddenAction;
    bool _isOverridden = false;
};

class ThemedZorvikTextToggle : public ThemedZorvikToggle
{
    REFLECTED(ThemedZorvikTextToggle)
  public:
    Task<> SetTheme(std::string themeName, bool force = false) override;
    void SetText(std::string text);
    void SetLocalizedString(std::string key);

    void OnCreated() override;

  private:
    Ref<ZorvikText> _caption;
    std::string _text, _localizationKey; // until there is a caption
};

class ThemedZorvikIconTextToggle : public ThemedZorvikTextToggle
{
    REFLECTED(ThemedZorvikIconTextToggle)
  public:
    void SetSprite(engine::Share<engine::Sprite> sprite);
    void OnCreated() override;

  private:
    Ref<engine::Image> _icon;
    engine::Share<engine::Sprite> _sprite; // until there is an icon
};

class ThemedZorvikIconTextButton : public ThemedZorvikTextButton
{
    REFLECTED(ThemedZorvikIconTextButton)
  public:
    void SetSprite(engine::Share<engine::Sprite> sprite);
    void OnCreated() override;

  private:
    Ref<engine::Image> _icon;
    engine::Share<engine::Sprite> _sprite; // until there is an icon
};

// Beside a toggle, whose press can be awaited.
class TaggedToggle : public Tagger
{
    REFLECTED(TaggedToggle)
  public:
    ThemedZorvikToggle* Toggle() const;

    bool HasButton() const override { return Toggle(); }
    bool CanBePressed() const override;
    void Await(AwaitedPress& press) override;
    Task<> SimulatePress() override;
    void SetInteractable(bool interactable) override;
};
