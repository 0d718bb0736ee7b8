#pragma once
// Owns the interface: the stack of screens, the dialogs above the top screen, and the parts that all of them share.
// Screens are opened by address:
//
//     auto& director = The<ScreenDirector>();
//     co_await director.PushScreenWithAddress("ui-screen-heroes", heroId);
//     director.PushDialogWithAddress("ui-screen-settings").Forget();
//
// These operations run one at a time, in the order in which they were requested; their tasks end when the screen is
// open or gone. So a screen's own steps never await an operation, they only start it. If an operation fails, the next
// one runs, and touches work again.
//
// A dialog uses GoOnAfter to await an operation that closes it.
#include "ZorvikCore/Change.h"
#include "engine/ui/Canvas.h"
#include "toolkit/screens/ScreenCache.h"

class Dimmer;
class LoadingSpinnerDelay;
class ScreenNavigation;
class ZorvikButton;

namespace engine
{
class Animator;
class Image;
} // namespace engine

// Component at the root of the template "screen_director", which names the parts of the interface. Only a canvas and
// the ScreenStackRoot are required.
class ScreenDirectorComponents : public engine::Component
{
    REFLECTED(ScreenDirectorComponents)
  public:
    Ref<engine::SceneObject> StagingArea;           // holds screens until they are shown
    Ref<engine::SceneObject> ScreenStackRoot;       // holds all screens and dialogs
    Ref<engine::SceneObject> SafeSpaceAgnosticRoot; // reaches to the edges of the display
    Ref<engine::SceneObject> OverlayRoot;           // above everything
    Ref<engine::SceneObject> InputBlocker;          // swallows touches
    Ref<engine::SceneObject> TouchIndicator;        // a mark that flashes where a touch begins, played by an animator
    Ref<engine::Image> Divider;                     // darkens everything below the top dialog
    Ref<ZorvikButton> DividerButton;
    Ref<LoadingSpinnerDelay> LoadingSpinnerScreen;
};

class ScreenDirector : public Service
{
  public:
    ScreenDirector();
    ~ScreenDirector() override;
    void OnDestroy() override;

    // Builds the interface. If its template can't be loaded, logs that and returns false.
    Task<bool> Load();

    // Returns the address of a screen: "ui-screen-home" for "Home".
    static std::string AddressOf(const std::string& screenKey);

    // --- screens and dialogs
    Task<> PushScreenWithAddress(std::string address, Any userData = {});
    Task<> ReplaceCurrentScreenWithAddress(std::string address, Any userData = {});
    Task<> ReplaceRootScreenWithAddress(std::string address, Any userData = {}); // closes all others
    Task<> PushDialogWithAddress(std::string address, bool isReplacement = false, Any userData = {});
    Task<> PushDialogUnblockedWithAddress(std::string address, Any userData = {}); // without darkening the screen
    // Ends when the dialog has been closed, by whatever means, or can't be loaded.
    Task<> ShowDialogUntilGone(std::string address, Any userData = {});
    static Task<> AwaitEnd(Ref<Object> shown); // waits until the screen or overlay has gone
    Task<> PopScreen();                        // closes the current one, unless it has gone by the time this runs
    Task<> PopAllScreens();
    // If the dialog has already gone, this only tells the top dialog or screen again that it has the focus.
    Task<> PopDialog(Ref<ScreenDialogController> dialog, bool playOutAnimation = true, bool isReplacement = false);
    Task<> PopDialog(std::string address, bool playOutAnimation = true, bool isReplacement = false); // the latest one
    Task<> PopAllDialogs(bool playOutAnimations);

    // Pops all screens at once, and abandons the running operation and those in the queue. For a restart, when an
    // operation may be waiting for something that never comes.
    Task<> GiveUpAllScreens();

    // These load a screen or dialog ahead of use.
    Task<> CacheScreen(std::string address) { return _cache->Cache(LoadedAddress(address), ScreenKind::Screen); }
    Task<> CacheDialog(std::string address) { return _cache->Cache(LoadedAddress(address), ScreenKind::Dialog); }
    void ClearCache() { _cache->Clear(); }

    ScreenController* GetCurrentScreen() const { return _screens.empty() ? nullptr : _screens.back().Get(); }
    ScreenDialogController* GetCurrentDialog() const { return _dialogs.empty() ? nullptr : _dialogs.back().Get(); }
    ScreenDialogController* FindDialog(std::string_view address) const; // the latest open one
    std::string GetCurrentScreenKey() const;                            // "home"; empty without one
    std::string GetCurrentDialogKey() const;
    bool IsScreenOrDialogInStack(const std::string& address) const;
    int IndexInAllStacks(const ScreenController* screen) const; // from the bottom; -1 if the screen isn't there
    bool IsLoadingScreenOrDialog() const;
    bool IsDialogAnimatingOut() const { return _dialogsAnimatingOut > 0; }

    // Ends when a screen or dialog has joined or left the stack, or touches are accepted again:
    //
    //     while (director.IsLoadingScreenOrDialog()) co_await director.Changed();
    Task<> Changed() { return _change.Next(); }

    std::string CurrentlyLoadingScreenAddress, CurrentlyLoadingDialogAddress;
    Delegate<void(const std::string& address)> OnScreenLoadFailed;

    // --- what screens share
    // The loading circle appears after a delay, and stays until every request has ended. Flows keep a local variable:
    //
    //     const auto circle = director->ShowLoadingCircle();
    [[nodiscard]] std::shared_ptr<void> ShowLoadingCircle(bool showImmediately = false);
    void RequestLoadingCircle(bool show, bool showImmediately = false);
    void AllowLoadingCircle(bool allow);
    // Hides the circle while the caller keeps the result, as when the player is asked something meanwhile.
    [[nodiscard]] std::shared_ptr<void> WithoutLoadingCircle();
    void SetLoadingCircleDelay(float seconds) { _loadingSpinnerDelay = seconds; } // for later requests

    // Touches reach screens and dialogs unless they have been disabled. SetRaycasterEnable overrides that until the
    // next change. The overlay always takes touches, since it has the offer to reconnect.
    void DisableInputSystem();
    void EnableInput();
    bool IsInputEnabled() const { return _inputLockCount == 0; }
    bool TakesTouches() const; // also false under the loading circle, and while a screen or dialog comes or goes
    void SetRaycasterEnable(bool enable);

    // The blocker stays until every EnableInputBlocker(true) has been undone.
    void EnableInputBlocker(bool enable, bool updateDividerPosition);

    void AddToOverlay(engine::SceneObject* object);           // above all screens and dialogs
    void AddToSafeSpaceAgnostic(engine::SceneObject* object); // under SafeSpaceAgnosticRoot; it stays where it is
    engine::Canvas* GetCanvas() const { return _canvas.Get(); }
    Vec2 GetCanvasSize() const;

    // Distances along the z axis: between dialogs, and between the top dialog and the divider.
    float DialogZMovementPerLayer = -1, DividerZOffset = 0.5f;

    bool TouchFeedbackEnabled = true; // shows a mark wherever a touch begins

  private:
    friend class ScreenNavigation;

    static std::string LoadedAddress(const std::string& address);
    void ConfigureDividerElements();
    void UpdateDividerPosition();
    Task<> OnDialogDividerClicked();
    bool ShowsLoadingCircle() const
    {
        return _allowLoadingSpinner && _withoutSpinnerCount == 0 && _loadingSpinnerCount > 0;
    }
    void UpdateSpinner();
    void UpdateRenderMode();

    void OnUpdate();
    void UpdateTouchIndicators();
    void AddTouchFeedback(Vec2 position);
    void UpdateScreenLayoutChanges();

    Owned<ScreenCache> _cache = Make<ScreenCache>();
    std::vector<Ref<ScreenController>> _screens;       // the last screen is the visible one
    std::vector<Ref<ScreenDialogController>> _dialogs; // the last dialog is on top

    Ref<ScreenDirectorComponents> _parts;
    Ref<engine::Canvas> _canvas;
    engine::Canvas::Mode _initialRenderMode{};
    Owned<Dimmer> _dimmer;
    std::vector<Ref<engine::Animator>> _touchIndicators;

    int _inputLockCount = 0, _inputBlockerCount = 0, _dialogsAnimatingOut = 0, _loadingSpinnerCount = 0,
        _withoutSpinnerCount = 0;
    Change _change;
    bool _allowLoadingSpinner = true;
    float _loadingSpinnerDelay = 1; // seconds

    struct Layout
    {
        int orientation = -1;
        Vec2 screen;
        engine::Rect safeArea;
        bool operator==(const Layout&) const = default;
    } _lastLayout;

    Owned<ScreenNavigation> _navigation; // declared last, so that it is destroyed first: its cleanup needs the rest
};
