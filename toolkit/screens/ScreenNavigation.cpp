#include "toolkit/screens/ScreenNavigation.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/motion/Cascade.h"
#include "engine/motion/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "toolkit/AppLoopEvents.h"
#include <algorithm>
#include <cmath>

using namespace engine;

// --- guards, which clean up however an operation ends

// An operation's place in the queue. A slow push shows the loading circle.
class ScreenNavigation::Turn
{
  public:
    enum class Kind
    {
        Push,
        Pop
    };

    Turn(ScreenNavigation& navigation, Kind kind)
        : _navigation(navigation), _kind(kind), _number(++navigation._lastTurn)
    {
        _navigation._line.push_back(_number);
        if (_kind == Kind::Push) _navigation._director.RequestLoadingCircle(true);
    }
    Turn(const Turn&) = delete;

    ~Turn()
    {
        std::erase(_navigation._line, _number);
        if (_kind == Kind::Push) _navigation._director.RequestLoadingCircle(false);
        _navigation._director._change.Tell();
    }

    bool IsWaiting() const { return _navigation._line.front() != _number; }

  private:
    ScreenNavigation& _navigation;
    const Kind _kind;
    const int _number;
};

namespace
{
struct BlockedInput
{
    ScreenDirector& director;

    BlockedInput(ScreenDirector& of, bool updateDividerPosition) : director(of)
    {
        director.EnableInputBlocker(true, updateDividerPosition);
    }
    BlockedInput(const BlockedInput&) = delete;
    ~BlockedInput() { director.EnableInputBlocker(false, true); }
};

struct LoadingPhase
{
    LoadingPhase() { AUPHelper::StartLoading(); }
    LoadingPhase(const LoadingPhase&) = delete;
    ~LoadingPhase() { AUPHelper::StopLoading(false); }
};

struct LoadingAddress
{
    std::string& shown;

    LoadingAddress(std::string& where, const std::string& address) : shown(where) { shown = address; }
    LoadingAddress(const LoadingAddress&) = delete;
    ~LoadingAddress() { shown.clear(); }
};
} // namespace

// Guard for a new screen: if that never reaches the stack, destroys it and returns the focus to what is on top.
class ScreenNavigation::Newcomer
{
  public:
    Newcomer(ScreenNavigation& navigation, Ref<ScreenController> screen)
        : _navigation(navigation), _screen(std::move(screen))
    {
    }
    Newcomer(const Newcomer&) = delete;

    ~Newcomer()
    {
        if (_hasArrived) return;
        if (_screen) _navigation.Discard(*_screen.Get());
        if (!_navigation.Alive()) return;
        Logger::Warning("A screen was given up before it was shown", Owner::Tag10, {{"screen", _key}});
        if (!_hasCovered) return;
        ScreenController* top = _navigation._director.GetCurrentDialog();
        if (!top && (top = _navigation._director.GetCurrentScreen())) top->DidHideDialogs();
        if (top) top->GainFocus();
    }

    ScreenController& Arrive()
    {
        if (!_screen) throw FlowCancelled{};
        _hasArrived = true;
        return *_screen.Get();
    }

    void Covers() { _hasCovered = true; } // call it when the screen or dialog on top has lost the focus

  private:
    ScreenNavigation& _navigation;
    const Ref<ScreenController> _screen;
    const std::string _key = _screen->ScreenKey();
    bool _hasArrived = false, _hasCovered = false;
};

// --- timing

struct ScreenNavigation::Stopwatch
{
    const double start = Clock::Seconds();
    const DateTime startTime = DateTime::UtcNow();
    double loaded = 0;

    void Log(const std::string& address) const
    {
        const double total = Clock::Seconds() - start;
        const bool wasInBackground =
            AppLoopEventSource::LastBackgroundTime && *AppLoopEventSource::LastBackgroundTime > startTime;
        const auto seconds = [](double value) {
            const long tenths = std::lround(value * 10);
            return Format("{0}.{1}", tenths / 10, tenths % 10);
        };
        Logger::Info("screen load time", Owner::Tag10,
                     {{"screen", address},
                      {"screenAssetLoadTime", seconds(loaded)},
                      {"totalTime", seconds(total)},
                      {"preloadTime", seconds(total - loaded)}},
                     total > 5 && !wasInBackground ? ReportingMethod::LocalAndRemote : ReportingMethod::LocalOnly);
    }
};

void ScreenNavigation::ReportSlowStep()
{
    if (!_step.name || Clock::Seconds() - _step.since < 5) return;
    Logger::Warning("A screen takes long, and nothing else can be shown", Owner::Tag10,
                    {{"screen", _step.screen}, {"step", _step.name}});
    _step.name = nullptr;
}

class ScreenNavigation::RunningStep
{
  public:
    RunningStep(ScreenNavigation& navigation, const char* name, const std::string& screen) : _navigation(navigation)
    {
        _navigation._step = {name, screen, Clock::Seconds()};
    }
    RunningStep(const RunningStep&) = delete;
    ~RunningStep() { _navigation._step.name = nullptr; }

  private:
    ScreenNavigation& _navigation;
};

// Runs a step of a screen. The task stores any exception of the step.
template <auto M, class... A>
Task<> ScreenNavigation::Step(Ref<ScreenController> screen, const char* name, A... arguments)
{
    if (!screen) throw FlowCancelled{};
    const RunningStep running(*this, name, screen->ScreenKey());
    co_await (screen.Get()->*M)(std::move(arguments)...);
}

// --- screens

Task<Ref<ScreenController>> ScreenNavigation::Load(std::string address, ScreenKind kind)
{
    const std::string loaded = _director.LoadedAddress(address);
    const RunningStep running(*this, "load", loaded);
    for (int attempt = 0; attempt < 2; attempt++)
    {
        const auto made = co_await _director._cache->Load(loaded, kind);
        if (!made) continue;
        const bool isStaged = kind == ScreenKind::Screen && _director._parts;
        co_return ScreenCache::MakeScreen(made, isStaged ? _director._parts->StagingArea.Get() : nullptr);
    }
    Logger::Error(kind == ScreenKind::Screen ? "Screen Load Failed" : "Dialog Load Failed", Owner::Tag10,
                  {{"screen_address", loaded}});
    _director.OnScreenLoadFailed(loaded);
    co_return nullptr;
}

// Replays the screen's entrance animations, which have already played unseen in the staging area.
static void ComeIn(SceneObject& screen)
{
    if (auto* player = screen.Get<ClipPlayer>()) player->OnEnabled();
    for (Cascade* parts : screen.GetInChildren<Cascade>()) parts->OnEnabled();
}

Task<> ScreenNavigation::PushScreen(std::string address, Any userData, PushMode mode)
{
    const Turn turn(*this, Turn::Kind::Push);
    while (turn.IsWaiting()) co_await _director.Changed();

    std::optional<BlockedInput> blocked;
    if (mode == PushMode::Push) blocked.emplace(_director, true);
    const LoadingPhase phase;
    const LoadingAddress loading(_director.CurrentlyLoadingScreenAddress, address);
    Stopwatch watch;
    const bool wasCached = _director._cache->Holds(_director.LoadedAddress(address));
    const Ref<ScreenController> screen = co_await Load(address, ScreenKind::Screen);
    if (!screen) co_return;
    watch.loaded = Clock::Seconds() - watch.start;

    Newcomer newcomer(*this, screen);
    if (dynamic_cast<ScreenDialogController*>(screen.Get()))
    {
        Logger::Error("Screen is a Dialog.  Use PushDialogWithAddress instead.", Owner::Tag3,
                      {{"screen_key", screen->ScreenKey()}});
        co_return;
    }
    if (!blocked) blocked.emplace(_director, true);
    co_await Step<&ScreenController::Preload>(screen, "preload", userData);
    const double ready = Clock::Seconds();
    Logger::Verbose("ScreenDirector._PushScreenInternal " + screen->ScreenKey(), Owner::Tag3);
    co_await Step<&ScreenController::WillBeginScreen>(screen, "will begin", userData);
    co_await Step<&ScreenController::ScreenWillAppear>(screen, "will appear", true);
    if (screen) // its images load while the previous screen is still shown, for half a second at most
        co_await WhenAny(The<ResourceCache>().AwaitGroup(screen->GetResourceGroup()), Delay(0.5));

    co_await MakeRoom(mode);
    ScreenController& shown = newcomer.Arrive();
    if (auto* below = _director.GetCurrentScreen(); below && mode == PushMode::Push)
    {
        below->LoseFocus();
        below->WillDisappear();
        below->Host()->SetActive(false);
    }
    _director._screens.emplace_back(&shown);
    Put(shown, _director._screens.size() - 1, 0);
    _director.UpdateRenderMode();
    _director.ConfigureDividerElements();
    shown.ScreenLayoutChanged();
    ComeIn(*shown.Host());

    ShowWithPictures();
    co_await Step<&ScreenController::Begin>(screen, "begin", userData);
    ShowWithPictures();
    blocked.reset();
    if (_director._parts && _director._parts->Divider) _director._parts->Divider->Host()->SetActive(false);
    co_await Step<&ScreenController::DidAppear>(screen, "did appear", true);
    if (!screen) co_return;
    screen->GainFocus();
    ScreenDirectorEvents::ScreenPushed::Fire(screen->ScreenKey(), wasCached,
                                             static_cast<std::int64_t>((ready - watch.start) * 1000));
    watch.Log(address);
}

Task<> ScreenNavigation::MakeRoom(PushMode mode)
{
    co_await RemoveDialogs(mode == PushMode::Push);
    if (mode == PushMode::ReplaceCurrent) co_await RemoveScreen(false);
    while (mode == PushMode::ReplaceAll && !_director._screens.empty()) co_await RemoveScreen(false);
}

void ScreenNavigation::Put(ScreenController& screen, std::size_t siblingIndex, float z)
{
    if (!_director._parts) return;
    SceneObject& object = *screen.Host();
    object.SetParent(_director._parts->ScreenStackRoot.Get(), Keep::LocalPlace);
    object.SetLocalPosition({0, 0, z});
    object.SetSiblingIndex(siblingIndex);
}

void ScreenNavigation::Discard(ScreenController& screen)
{
    screen.RemoveResources();
    _director._cache->OnDestroyScreen(screen);
    Destroy(screen.Host());
    _director._change.Tell();
}

Task<> ScreenNavigation::PopScreen()
{
    const auto& screens = _director._screens;
    const Ref<ScreenController> left = _director.GetCurrentScreen();
    const bool isFirstOnItsWay = screens.empty();
    const Turn turn(*this, Turn::Kind::Pop);
    while (turn.IsWaiting()) co_await _director.Changed();
    if (isFirstOnItsWay || std::ranges::find(screens, left) != screens.end()) co_await RemoveScreen(true);
}

Task<> ScreenNavigation::PopAllScreens()
{
    const Turn turn(*this, Turn::Kind::Pop);
    while (turn.IsWaiting()) co_await _director.Changed();
    co_await RemoveDialogs(false); // they may be open without a screen
    while (!_director._screens.empty()) co_await RemoveScreen(false);
}

// Here and below, a step that fails doesn't stop the operation: WhenAny doesn't rethrow.
Task<> ScreenNavigation::RemoveScreen(bool showNext)
{
    if (_director._screens.empty()) co_return;
    co_await RemoveDialogs(false);
    const Ref<ScreenController> screen = _director._screens.back();
    if (screen)
    {
        screen->LoseFocus();
        screen->WillDisappear();
        co_await WhenAny(Step<&ScreenController::EndWith>(screen, "end", false));
    }
    std::erase(_director._screens, screen);
    if (screen)
    {
        Logger::Verbose("ScreenDirector._PopScreenInternal " + screen->Host()->Name(), Owner::Tag3);
        Discard(*screen.Get());
    }
    _director.UpdateRenderMode();

    const Ref<ScreenController> next = showNext ? _director.GetCurrentScreen() : nullptr;
    if (next) co_await WhenAny(Step<&ScreenController::ScreenWillAppear>(next, "will appear", false));
    if (next)
    {
        next->Host()->SetActive(true);
        co_await WhenAny(Step<&ScreenController::DidAppear>(next, "did appear", false));
    }
    if (next) next->GainFocus();
    _director.ConfigureDividerElements();
}

// --- dialogs

Task<> ScreenNavigation::PushDialog(std::string address, Any userData, Divider divider, bool isReplacement,
                                    std::shared_ptr<Ref<ScreenController>> shown)
{
    const Turn turn(*this, Turn::Kind::Push);
    while (turn.IsWaiting()) co_await _director.Changed();

    Stopwatch watch;
    const LoadingAddress loading(_director.CurrentlyLoadingDialogAddress, address);
    std::optional<BlockedInput> blocked;
    if (divider == Divider::Show) blocked.emplace(_director, !isReplacement);
    const Ref<ScreenController> dialog = co_await Load(address, ScreenKind::Dialog);
    if (!dialog) co_return;
    if (shown) *shown = dialog;
    watch.loaded = Clock::Seconds() - watch.start;

    Newcomer newcomer(*this, dialog);
    Logger::Verbose("ScreenDirector._PushDialogInternal " + dialog->ScreenKey(), Owner::Tag3);
    dialog->Host()->SetActive(false);
    co_await Step<&ScreenController::Preload>(dialog, "preload", userData);

    if (!dialog) co_return;
    newcomer.Covers();
    if (auto* below = _director.GetCurrentDialog())
    {
        below->LoseFocus();
        below->WillDisappear(); // called although the dialog stays visible
    }
    else
    {
        auto* screen = _director.GetCurrentScreen();
        if (screen) screen->LoseFocus();
        ScreenDirectorEvents::ScreenWillPresentDialog::Fire(screen ? screen->GetScreenConst() : "",
                                                            dialog->GetScreenConst());
    }
    co_await Step<&ScreenController::WillBeginScreen>(dialog, "will begin", userData);

    ScreenController& arrived = newcomer.Arrive();
    _director._dialogs.emplace_back(dynamic_cast<ScreenDialogController*>(&arrived));
    const auto layer = static_cast<float>(_director._dialogs.size());
    Put(arrived, static_cast<std::size_t>(-1), _director.DialogZMovementPerLayer * layer);
    arrived.ScreenLayoutChanged();
    arrived.Host()->SetActive(true);
    if (divider == Divider::Show) _director.ConfigureDividerElements();
    ShowWithPictures();
    try
    {
        co_await Step<&ScreenController::Begin>(dialog, "begin", userData);
    }
    catch (const std::exception&) // the player can still close the dialog
    {
        Logger::Exception(std::current_exception(), "Exception in OnBeginScreen for Dialog", Owner::Tag10,
                          {{"screen", address}});
    }
    ShowWithPictures();
    co_await Step<&ScreenController::DidAppear>(dialog, "did appear", true);
    if (dialog) dialog->GainFocus();
    watch.Log(address);
}

Task<> ScreenNavigation::PopDialog(Ref<ScreenDialogController> dialog, bool playOutAnimation, bool isReplacement)
{
    const Turn turn(*this, Turn::Kind::Pop);
    while (turn.IsWaiting()) co_await _director.Changed();
    if (dialog && std::ranges::find(_director._dialogs, dialog) != _director._dialogs.end())
        co_await RemoveDialog(dialog, playOutAnimation, isReplacement);
    else
        FocusTop();
}

Task<> ScreenNavigation::PopDialog(std::string address, bool playOutAnimation, bool isReplacement)
{
    const Turn turn(*this, Turn::Kind::Pop);
    while (turn.IsWaiting()) co_await _director.Changed();
    const std::string wanted = _director.LoadedAddress(address);
    const auto found = std::find_if(_director._dialogs.rbegin(), _director._dialogs.rend(),
                                    [&](const auto& dialog) { return dialog && dialog->GetScreenConst() == wanted; });
    if (found != _director._dialogs.rend())
        co_await RemoveDialog(*found, playOutAnimation, isReplacement);
    else
        FocusTop();
}

Task<> ScreenNavigation::PopAllDialogs(bool playOutAnimations)
{
    const Turn turn(*this, Turn::Kind::Pop);
    while (turn.IsWaiting()) co_await _director.Changed();
    co_await RemoveDialogs(playOutAnimations);
}

Task<> ScreenNavigation::RemoveDialogs(bool playOutAnimations)
{
    while (!_director._dialogs.empty()) co_await RemoveDialog(_director._dialogs.back(), playOutAnimations, false);
}

Task<> ScreenNavigation::RemoveDialog(Ref<ScreenDialogController> dialog, bool playOutAnimation, bool isReplacement)
{
    std::erase(_director._dialogs, dialog);
    {
        const BlockedInput blocked(_director, false);
        struct AnimatingOut
        {
            ScreenDirector& director;
            explicit AnimatingOut(ScreenDirector& of) : director(of) { ++director._dialogsAnimatingOut; }
            ~AnimatingOut()
            {
                --director._dialogsAnimatingOut;
                director._change.Tell();
            }
        } const animatingOut(_director);

        if (dialog)
        {
            Logger::Verbose("ScreenDirector._PopDialogInternal " + dialog->ScreenKey(), Owner::Tag3);
            dialog->LoseFocus();
            dialog->WillDisappear();
            co_await WhenAny(
                Step<&ScreenController::EndWith>(Ref<ScreenController>(dialog.Get()), "end", playOutAnimation));
        }
        if (dialog) Discard(*dialog.Get());

        const Ref<ScreenController> next = _director.GetCurrentDialog();
        if (next && !isReplacement)
            co_await WhenAny(Step<&ScreenController::DidAppear>(next, "did appear", false));
        else if (auto* screen = _director.GetCurrentScreen(); screen && !next)
            screen->DidHideDialogs();
    }
    _director.ConfigureDividerElements();
    FocusTop();
}

void ScreenNavigation::FocusTop()
{
    ScreenController* top = _director.GetCurrentDialog();
    if (!top) top = _director.GetCurrentScreen();
    if (top) top->GainFocus();
}
