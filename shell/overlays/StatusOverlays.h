#pragma once
// Overlays for startup, errors, and the wipe between two screens. OverlayManager shows them; these are the components
// of their templates.
#include "ZorvikCore/Delegate.h"
#include "engine/scene/Component.h"
#include "toolkit/ui/Easing.h"

class ThemedZorvikTextButton;
class ZorvikText;

namespace engine
{
class Animator;
class ClipPlayer;
} // namespace engine

// Fades the object with all below it, and destroys it.
Task<> FadeAway(Ref<engine::SceneObject> object, float seconds, Easing::Types easing = Easing::Types::EaseInCubic);

// The logo, shown from startup until there is something else to see.
class SplashOverlay : public engine::Component
{
    REFLECTED(SplashOverlay)
  public:
    void Setup();
    void Destroy(); // the logo stays until what is below it can be seen

  private:
    Task<> End();

    Ref<engine::SceneObject> _background, _logo;
    Ref<ZorvikText> _versionText;
    Ref<engine::Animator> _logoAnimator;
};

// Shows the startup log.
class StartupOverlay : public engine::Component
{
    REFLECTED(StartupOverlay)
  public:
    void OnStarted() override;
    void AddLine(const std::string& line);

  private:
    void OnTaskStarted(const std::string& name);
    void OnTaskFinished(const std::string& name, bool success);
    void OnLog(const std::string& text);

    Ref<ZorvikText> _lines;
    int _numberOfLines = 12;
    std::vector<std::string> _log;
};

// Shows any error, with one or two buttons.
class NetworkErrorOverlay : public engine::Component
{
    REFLECTED(NetworkErrorOverlay)
  public:
    using Action = Delegate<Task<>()>;

    void Setup(const std::string& title, const std::string& body, Action reset, Action retry,
               const std::string& resetText, const std::string& retryText);

  private:
    Ref<ZorvikText> _title, _body;
    Ref<ThemedZorvikTextButton> _resetButton, _retryButton;
};

class UpdateRequiredOverlay : public engine::Component
{
    REFLECTED(UpdateRequiredOverlay)
  public:
    void Setup(const std::string& title, const std::string& body, bool requiresClientUpdate);

  private:
    void OnUpdateButton();

    Ref<ZorvikText> _title, _body;
    Ref<ThemedZorvikTextButton> _updateButton;
    bool _requiresClientUpdate = false;
};

// Covers the screen, holds for a moment, and uncovers the next one.
class WipeTransitionOverlay : public engine::Component
{
    REFLECTED(WipeTransitionOverlay)
  public:
    void BeginWipe(Delegate<void()> onFullyBlack); // restarts a running one

  private:
    Task<> Wipe(Delegate<void()> onFullyBlack);

    float _wipeDuration = 0.5f, _holdDuration = 0.25f; // seconds
    Ref<engine::ClipPlayer> _anim;
    Task<> _wipe = DoneTask();
};
