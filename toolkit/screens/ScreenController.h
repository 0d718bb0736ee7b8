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
// The ScreenDirector calls the steps below in their order. While the first three run, nobody sees the screen yet, and a
// dialog is asleep. A step may wait, but nothing else can be shown or closed meanwhile: never await an operation of the
// director in it, start it and go on. If a step throws before the screen is there, the screen is given up.
//
// The `userData` that a screen is opened with is the model of the view model beside it, from before the first step on,
// as in lists. A dialog that needs no step of its own is a "ScreenDialogController", and a view model with a SetModel.
//
// Assets that widgets load live as long as their screen. Themes that the template's widgets name are loaded before the
// steps; "AssetIdsToPreload" and "ThemesToPreload" name further ones.
#include "engine/ui/Signal.h"
#include "toolkit/ui/Resources.h"

// All events have the screen's address, but for the first.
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

class ZorvikButton; // screens name theirs
class ZorvikDialog;

class ScreenController : public engine::Component, public IResourceGroup
{
    REFLECTED(ScreenController)
  public:
    // --- its steps
    virtual Task<> OnPreloadScreen(Any /*userData*/) { return DoneTask(); }
    virtual Task<> WillBeginScreen(Any /*userData*/) { return DoneTask(); }
    virtual Task<> ScreenWillAppear(bool /*isFirstAppearance*/) { return DoneTask(); } // not called for dialogs
    virtual Task<> OnBeginScreen(Any /*userData*/) { return DoneTask(); }
    virtual void ScreenDidAppear(bool /*isFirstAppearance*/) {} // also when the screen that covered it has gone
    virtual void ScreenGainedFocus() {}
    virtual void ScreenLostFocus() {}
    virtual void ScreenDidHideDialogs() {} // the last dialog above the screen has gone
    virtual void ScreenWillDisappear() {}
    virtual void EndScreen() {}

    virtual Task<bool> OnBackButtonClicked(); // true if the screen has dealt with it
    virtual bool RequiresCanvasOverlay() const { return false; }

    const std::string& ScreenKey() const { return _screenKey; } // "heroes"
    std::string GetScreenConst() const;                         // its address
    std::string GetResourceGroup() const override;
    bool CacheScreen() const { return _cacheScreen; } // its template stays loaded
    bool IsRootScreen() const;                        // whether it is the top screen
    bool Idles() const { return _idles; }             // its movements need no more than half the frames
    bool ResizesToSafeSpace() const { return _resizeToSafeSpace; }

    // Fits the screen between the holes and round corners of the display, if it fills it.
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
    Ref<engine::SceneObject> _resizeBackground; // reaches to the edges of the display even so
    // In pixels, on sides that are inset.
    float _safeSpacePaddingTop = 0, _safeSpacePaddingLeft = 0, _safeSpacePaddingBottom = 0, _safeSpacePaddingRight = 0;
};

class ScreenDialogController : public ScreenController
{
    REFLECTED(ScreenDialogController)
  public:
    engine::Signal<ScreenDialogController*> onDialogConfirmed, onDialogCancelled;

    // Closes the dialog, which is dead when this ends: only `co_await GoOnAfter{PopDialog(true)}` goes on.
    Task<> PopDialog(bool playAnimations);

    // The player left the dialog without an answer.
    virtual Task<> DialogDidCancel();
    Task<bool> OnBackButtonClicked() override;

    bool CancelOnDialogDividerClick() const { return _cancelOnDialogDividerClick; }
    void SetCancelOnDialogDividerClick(bool cancels) { _cancelOnDialogDividerClick = cancels; }

  private:
    bool _cancelOnDialogDividerClick = true; // by a tap beside the dialog
    bool _dismissAutomatically = true;       // the dialog closes when it is cancelled
};
