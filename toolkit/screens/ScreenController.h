#pragma once
// Screens and dialogs: the component at the root of their templates. The template "ui-screen-heroes" has
//
//     { "type": "HeroesScreen", "ScreenKey": "heroes" }
//
//     class HeroesScreen : public ScreenController
//     {
//         REFLECTED(HeroesScreen)
//       public:
//         Task<> OnBeginScreen(Any userData) override;
//     };
//
// The ScreenDirector calls the steps below in order. During the first three, the screen isn't visible yet, and a dialog
// is inactive. A step may wait, but nothing else can be shown or closed meanwhile: never await an operation of the
// director in it, only start it. If a step throws before the screen is shown, the screen is discarded.
//
// The `userData` that a screen is opened with becomes the Model of the view model beside it before the first step, as
// in lists. A dialog without steps of its own is a "ScreenDialogController" and a view model with a SetModel.
//
// Assets loaded by widgets live as long as their screen. Themes named by the template's widgets are loaded before the
// steps; "AssetIdsToPreload" and "ThemesToPreload" name further assets and themes.
#include "engine/ui/Signal.h"
#include "toolkit/ui/Resources.h"

// All events but the first pass the screen's address.
namespace ScreenDirectorEvents
{
struct ScreenPushed
    : Event<ScreenPushed, const std::string& /*key*/, bool /*wasPreloaded*/, std::int64_t /*loadTimeMs*/>
{
};

struct ScreenDidAppear : Event<ScreenDidAppear, const std::string&, bool /*isFirstAppearance*/>
{
};

struct ScreenWillDisappear : Event<ScreenWillDisappear, const std::string&>
{
};

struct ScreenWillPresentDialog : Event<ScreenWillPresentDialog, const std::string&, const std::string& /*dialog*/>
{
};

struct ScreenDidHideDialogs : Event<ScreenDidHideDialogs, const std::string&>
{
};

struct ScreenLostFocus : Event<ScreenLostFocus, const std::string&>
{
};

struct ScreenGainedFocus : Event<ScreenGainedFocus, const std::string&>
{
};
} // namespace ScreenDirectorEvents

class ZorvikButton; // declared here for the headers of screens
class ZorvikDialog;

class ScreenController : public engine::Component, public IResourceGroup
{
    REFLECTED(ScreenController)
  public:
    // --- steps
    virtual Task<> OnPreloadScreen(Any /*userData*/) { return DoneTask(); }
    virtual Task<> WillBeginScreen(Any /*userData*/) { return DoneTask(); }
    virtual Task<> ScreenWillAppear(bool /*isFirstAppearance*/) { return DoneTask(); } // not called for dialogs
    virtual Task<> OnBeginScreen(Any /*userData*/) { return DoneTask(); }
    virtual void ScreenDidAppear(bool /*isFirstAppearance*/) {} // also called when the screen above it has gone
    virtual void ScreenGainedFocus() {}
    virtual void ScreenLostFocus() {}
    virtual void ScreenDidHideDialogs() {} // called when the last dialog above the screen has gone
    virtual void ScreenWillDisappear() {}
    virtual void EndScreen() {}

    virtual Task<bool> OnBackButtonClicked(); // true if the screen has handled it
    virtual bool RequiresCanvasOverlay() const { return false; }

    const std::string& ScreenKey() const { return _screenKey; } // "heroes"
    std::string GetScreenConst() const;                         // its address
    std::string GetResourceGroup() const override;
    bool CacheScreen() const { return _cacheScreen; } // whether its template stays loaded
    bool IsRootScreen() const;                        // whether it is the top screen
    bool Idles() const { return _idles; }             // whether 30 frames per second are enough for its animations
    bool ResizesToSafeSpace() const { return _resizeToSafeSpace; }

    // Fits the screen into the safe area, clear of cutouts and rounded corners, if it fills the display.
    void ScreenLayoutChanged();

    // --- for the director: these call the steps, and fire the events. Exceptions of void steps are only logged.
    Task<> Preload(Any userData);
    Task<> Begin(Any userData);
    Task<> DidAppear(bool isFirstAppearance);
    void GainFocus();
    void LoseFocus();
    void DidHideDialogs();
    void WillDisappear();
    Task<> EndWith(bool playOutAnimation);
    void RemoveResources();

  private:
    Task<> WaitForThemeLoads();
    Task<> WaitForAssetLoads();
    std::vector<Ref<ZorvikDialog>> Frames() const;

    std::string _screenKey;
    mutable std::string _resourceGroupId;
    bool _cacheScreen = false, _idles = false;
    std::vector<std::string> _assetIdsToPreload, _themesToPreload;
    engine::Signal<> _onBeginScreenEvent;

    bool _resizeToSafeSpace = true;
    bool _ignoreVerticalSafeSpace = false;
    Ref<engine::SceneObject> _resizeBackground; // still fills the whole display
    // Padding in pixels, added only on sides where the safe area ends before the display.
    float _safeSpacePaddingTop = 0, _safeSpacePaddingLeft = 0, _safeSpacePaddingBottom = 0, _safeSpacePaddingRight = 0;
};

class ScreenDialogController : public ScreenController
{
    REFLECTED(ScreenDialogController)
  public:
    engine::Signal<ScreenDialogController*> onDialogConfirmed, onDialogCancelled;

    // Closes and destroys the dialog, so its own code only continues after `co_await GoOnAfter{PopDialog(true)}`.
    Task<> PopDialog(bool playAnimations);

    // Called when the player closes the dialog without an answer.
    virtual Task<> DialogDidCancel();
    Task<bool> OnBackButtonClicked() override;

    bool CancelOnDialogDividerClick() const { return _cancelOnDialogDividerClick; }
    void SetCancelOnDialogDividerClick(bool cancels) { _cancelOnDialogDividerClick = cancels; }

  private:
    bool _cancelOnDialogDividerClick = true; // a tap outside the dialog cancels it
    bool _dismissAutomatically = true;       // the dialog closes when it is cancelled
};
