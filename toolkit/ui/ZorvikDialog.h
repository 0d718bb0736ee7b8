#pragma once
// The frame of a dialog, styled by a theme: { "type": "ZorvikDialog", "ThemeName": "dialog" } on its root. The code
// that shows the dialog awaits OnOpen and OnClose.
#include "toolkit/ui/ThemeData.h"

class ZorvikDialog : public engine::Component
{
    REFLECTED(ZorvikDialog)
  public:
    void SetTheme(std::string themeName, bool force = false);
    const std::string& GetThemeName() const { return _themeName; }
    bool IsFullyLoaded() const { return _isFullyLoaded; } // the background and both animations

    // Play the theme's sound and animation, and end with the animation.
    Task<> OnOpen();
    Task<> OnClose(); // a theme that is still loading is no longer applied

    // Lengths of the animations in seconds; 0 until they are loaded.
    float GetOpenAnimationDelay() const;
    float GetCloseAnimationDelay() const;

    void OnCreated() override { SetTheme(_themeName, true); }

  private:
    Task<> ApplyTheme(std::string themeName);
    Task<> Play(std::string animation);

    std::string _themeName;
    engine::Share<ThemeData> _theme;
    Turns _themes;
    bool _isFullyLoaded = false;
};
