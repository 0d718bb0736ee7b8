#pragma once
// Toggles styled by a button's theme: its normal sprite while they are on, its disabled one while they are off. They
// sound like the theme's buttons, and like them do nothing while a button's action is running.
//
//     { "type": "ThemedZorvikTextToggle", "ThemeName": "tab-hero", "staysOn": true, "LocalizationKey": "tab_skills" }
//
//     _skills->SetOnTabClickedAction(Delegate<void(bool)>::To<&Pages::OnSkills>(this));
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikButton.h"

class ThemedZorvikToggle : public engine::Toggle
{
    REFLECTED(ThemedZorvikToggle)
  public:
    engine::Signal<bool> ToggleChanged;

    const std::string& GetThemeName() const { return _themeName; }
    virtual Task<> SetTheme(std::string themeName, bool force = false);

    // Adds an action, which is called for the initial state and for each change.
    void SetOnTabClickedAction(Delegate<void(bool)> tabAction);

    // For tutorials: do what turning the toggle on does, or call `action` at the next press that leaves it on.
    void PlayNaturalCallback(const Delegate<void()>& additional);
    void OverrideOnToggleAction(Delegate<void()> action) { _tutorialOverriddenAction = std::move(action); }
    bool IsOverridden() const { return static_cast<bool>(_tutorialOverriddenAction); }

    void OnCreated() override;
    void OnStarted() override;
    void OnPointerClick(engine::PointerEvent& event) override;

  protected:
    virtual void OnToggled(bool toggledOn);
    void ShowState() override {} // its theme's sprites show the state

  private:
    void OnChanged(bool on);
    void ShowSprite(bool on);
    void CallTabActions(bool on) const;

    std::string _themeName;
    Ref<engine::SceneObject> _vfx; // shown while it is on
    engine::Share<ThemeData> _theme;
    engine::Share<engine::Sprite> _onSprite, _offSprite;
    std::vector<Delegate<void(bool)>> _tabActions;
    Delegate<void()> _tutorialOverriddenAction;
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
    std::string _text, _localizationKey; // kept until there is a caption
};

class ThemedZorvikIconTextToggle : public ThemedZorvikTextToggle
{
    REFLECTED(ThemedZorvikIconTextToggle)
  public:
    void SetSprite(engine::Share<engine::Sprite> sprite);
    void OnCreated() override;

  private:
    Ref<engine::Image> _icon;
    engine::Share<engine::Sprite> _sprite; // kept until there is an icon
};

class ThemedZorvikIconTextButton : public ThemedZorvikTextButton
{
    REFLECTED(ThemedZorvikIconTextButton)
  public:
    void SetSprite(engine::Share<engine::Sprite> sprite);
    void OnCreated() override;

  private:
    Ref<engine::Image> _icon;
    engine::Share<engine::Sprite> _sprite; // kept until there is an icon
};

// The tag of the toggle beside it, whose press can be awaited.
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
