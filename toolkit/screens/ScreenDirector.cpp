#include "toolkit/screens/ScreenDirector.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "engine/device/Device.h"
#include "engine/draw/Screen.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Image.h"
#include "toolkit/DevicePerformanceCapabilities.h"
#include "toolkit/PersistentObject.h"
#include "toolkit/ZorvikInput.h"
#include "toolkit/screens/ScreenConstants.h"
#include "toolkit/screens/ScreenNavigation.h"
#include "toolkit/ui/Dimmer.h"
#include "toolkit/ui/ZorvikButton.h"
#include <algorithm>

using namespace engine;

REFLECT(ScreenDirectorComponents, Component, Field(StagingArea), Field(ScreenStackRoot), Field(SafeSpaceAgnosticRoot),
        Field(OverlayRoot), Field(InputBlocker), Field(TouchIndicator), Field(Divider), Field(DividerButton),
        Field(LoadingSpinnerScreen))

ScreenDirector::ScreenDirector() : _navigation(Make<ScreenNavigation>(*this))
{
    AppLoopEvents::OnUpdate::RegisterListener<&ScreenDirector::OnUpdate>(this);
}

ScreenDirector::~ScreenDirector() = default;

void ScreenDirector::OnDestroy()
{
    _navigation.reset();
    if (_dimmer) _dimmer->StopTask();
}

Task<bool> ScreenDirector::Load()
{
    const auto interface = co_await LoadToGroup<Template>("screen_director", "screen_director");
    if (!interface)
    {
        Logger::Error("The template of the interface can't be loaded", Owner::Tag10);
        co_return false;
    }
    SceneObject* root = Copy(*interface->Root());
    root->SetName("ScreenDirector");
    _parts = root->Get<ScreenDirectorComponents>();
    _canvas = root->Get<Canvas>();
    if (!_parts || !_canvas || !_parts->ScreenStackRoot)
    {
        Logger::Error("The template of the interface has no canvas for screens", Owner::Tag10);
        co_return false;
    }
    const ScreenDirectorComponents& parts = *_parts.Get();
    _initialRenderMode = _canvas->RenderMode();
    if (parts.Divider)
    {
        _dimmer = Make<Dimmer>(parts.Divider.Get());
        _dimmer->StartTransition(false, 0);
    }
    if (parts.DividerButton) parts.DividerButton->SetAction<&ScreenDirector::OnDialogDividerClicked>(this);
    for (const auto& hidden : {parts.InputBlocker, parts.TouchIndicator})
        if (hidden) hidden->SetActive(false);
    UpdateSpinner();
    PersistentObject::DontDestroy(root);
    co_return true;
}

std::string ScreenDirector::AddressOf(const std::string& screenKey)
{
    return "ui-screen-" + ToLower(screenKey);
}

std::string ScreenDirector::LoadedAddress(const std::string& address)
{
    return SCREEN_CONSTANTS::GetScreenAddressableId(address, DeviceType::Phone);
}

// --- screens and dialogs

using PushMode = ScreenNavigation::PushMode;

Task<> ScreenDirector::PushScreenWithAddress(std::string address, Any userData)
{
    return _navigation->PushScreen(std::move(address), std::move(userData), PushMode::Push);
}

Task<> ScreenDirector::ReplaceCurrentScreenWithAddress(std::string address, Any userData)
{
    return _navigation->PushScreen(std::move(address), std::move(userData), PushMode::ReplaceCurrent);
}

Task<> ScreenDirector::ReplaceRootScreenWithAddress(std::string address, Any userData)
{
    return _navigation->PushScreen(std::move(address), std::move(userData), PushMode::ReplaceAll);
}

Task<> ScreenDirector::PushDialogWithAddress(std::string address, bool isReplacement, Any userData)
{
    return _navigation->PushDialog(std::move(address), std::move(userData), ScreenNavigation::Divider::Show,
                                   isReplacement);
}

Task<> ScreenDirector::PushDialogUnblockedWithAddress(std::string address, Any userData)
{
    return _navigation->PushDialog(std::move(address), std::move(userData), ScreenNavigation::Divider::Leave, false);
}

Task<> ScreenDirector::ShowDialogUntilGone(std::string address, Any userData)
{
    const auto shown = std::make_shared<Ref<ScreenController>>();
    // The push may fail, which WhenAny doesn't rethrow.
    co_await WhenAny(_navigation->PushDialog(std::move(address), std::move(userData), ScreenNavigation::Divider::Show,
                                             false, shown));
    co_await AwaitEnd(shown->Get());
}

// Never returns by itself: the flow ends when the object dies.
static Task<> StayWith(Object&)
{
    const Completion<> never;
    co_await never.Get();
}

Task<> ScreenDirector::AwaitEnd(Ref<Object> shown)
{
    if (!shown) co_return;
    co_await WhenAny(StayWith(*shown));
    co_await NextFrame(); // the object is destroyed during this frame, and nothing can be opened until then
}

Task<> ScreenDirector::PopScreen()
{
    return _navigation->PopScreen();
}

Task<> ScreenDirector::PopAllScreens()
{
    return _navigation->PopAllScreens();
}

Task<> ScreenDirector::PopDialog(Ref<ScreenDialogController> dialog, bool playOutAnimation, bool isReplacement)
{
    return _navigation->PopDialog(std::move(dialog), playOutAnimation, isReplacement);
}

Task<> ScreenDirector::PopDialog(std::string address, bool playOutAnimation, bool isReplacement)
{
    return _navigation->PopDialog(std::move(address), playOutAnimation, isReplacement);
}

Task<> ScreenDirector::PopAllDialogs(bool playOutAnimations)
{
    return _navigation->PopAllDialogs(playOutAnimations);
}

Task<> ScreenDirector::GiveUpAllScreens()
{
    _navigation = Make<ScreenNavigation>(*this);
    _loadingSpinnerCount = 0;
    UpdateSpinner();
    return _navigation->PopAllScreens();
}

std::string ScreenDirector::GetCurrentScreenKey() const
{
    const auto* screen = GetCurrentScreen();
    return screen ? screen->ScreenKey() : "";
}

std::string ScreenDirector::GetCurrentDialogKey() const
{
    const auto* dialog = GetCurrentDialog();
    return dialog ? dialog->ScreenKey() : "";
}

ScreenDialogController* ScreenDirector::FindDialog(std::string_view address) const
{
    const auto found = std::find_if(_dialogs.rbegin(), _dialogs.rend(), [address](const auto& dialog) {
        return dialog && dialog->GetScreenConst() == address;
    });
    return found == _dialogs.rend() ? nullptr : found->Get();
}

bool ScreenDirector::IsScreenOrDialogInStack(const std::string& address) const
{
    const auto isIt = [&address](const auto& screen) { return screen && screen->GetScreenConst() == address; };
    return std::ranges::any_of(_screens, isIt) || std::ranges::any_of(_dialogs, isIt);
}

int ScreenDirector::IndexInAllStacks(const ScreenController* screen) const
{
    int index = 0;
    for (const auto& known : _screens)
        if (index++; known.Get() == screen) return index - 1;
    for (const auto& known : _dialogs)
        if (index++; known.Get() == screen) return index - 1;
    return -1;
}

bool ScreenDirector::IsLoadingScreenOrDialog() const
{
    return !CurrentlyLoadingScreenAddress.empty() || !CurrentlyLoadingDialogAddress.empty();
}

void ScreenDirector::UpdateRenderMode()
{
    const bool isOverlay = std::ranges::any_of(_screens, [](const auto& s) { return s && s->RequiresCanvasOverlay(); });
    if (_canvas) _canvas->SetRenderMode(isOverlay ? Canvas::Mode::Overlay : _initialRenderMode);
}

// --- what screens share

std::shared_ptr<void> ScreenDirector::ShowLoadingCircle(bool showImmediately)
{
    RequestLoadingCircle(true, showImmediately);
    // GiveUpAllScreens resets the count and replaces the navigation, so circles from before that must not lower it.
    return {nullptr,
            [director = Ref<ScreenDirector>(this), navigation = Ref<ScreenNavigation>(_navigation.get())](void*) {
                if (director && navigation) director->RequestLoadingCircle(false);
            }};
}

void ScreenDirector::RequestLoadingCircle(bool show, bool showImmediately)
{
    _loadingSpinnerCount += show ? 1 : -1;
    if (_loadingSpinnerCount < 0)
    {
        _loadingSpinnerCount = 0;
        Logger::Error("Mismatched loading circle showing", Owner::Tag10);
    }
    if (_parts && _parts->LoadingSpinnerScreen)
        _parts->LoadingSpinnerScreen->SetDelay(showImmediately ? 0 : _loadingSpinnerDelay);
    UpdateSpinner();
}

void ScreenDirector::AllowLoadingCircle(bool allow)
{
    _allowLoadingSpinner = allow;
    UpdateSpinner();
}

std::shared_ptr<void> ScreenDirector::WithoutLoadingCircle()
{
    const auto add = [director = Ref<ScreenDirector>(this)](int change) {
        if (!director) return;
        director->_withoutSpinnerCount += change;
        director->UpdateSpinner();
    };
    add(1);
    return {nullptr, [add](void*) { add(-1); }};
}

void ScreenDirector::UpdateSpinner()
{
    if (_parts && _parts->LoadingSpinnerScreen) _parts->LoadingSpinnerScreen->Host()->SetActive(ShowsLoadingCircle());
}

void ScreenDirector::DisableInputSystem()
{
    _inputLockCount++;
    SetRaycasterEnable(false);
}

void ScreenDirector::EnableInput()
{
    if (--_inputLockCount < 0)
    {
        _inputLockCount = 0;
        Logger::Error("You are trying to unlock the event system more times than you have locked it. preventing a "
                      "negitive lock, code is using this system wrong",
                      Owner::Tag10);
    }
    SetRaycasterEnable(IsInputEnabled());
    _change.Tell();
}

void ScreenDirector::SetRaycasterEnable(bool enable)
{
    if (!_parts) return;
    for (const auto& root : {_parts->ScreenStackRoot, _parts->SafeSpaceAgnosticRoot})
        if (root) root->GetOrAdd<GroupFader>()->SetBlocksInput(enable);
}

bool ScreenDirector::TakesTouches() const
{
    return IsInputEnabled() && _inputBlockerCount == 0 && !ShowsLoadingCircle();
}

void ScreenDirector::EnableInputBlocker(bool enable, bool updateDividerPosition)
{
    SceneObject* blocker = _parts ? _parts->InputBlocker.Get() : nullptr;
    if (!blocker) return;
    _inputBlockerCount = std::max(0, _inputBlockerCount + (enable ? 1 : -1));
    blocker->SetActive(_inputBlockerCount > 0);
    if (!enable) return;
    blocker->SetSiblingIndex(static_cast<std::size_t>(-1));
    if (updateDividerPosition) UpdateDividerPosition();
}

void ScreenDirector::ConfigureDividerElements()
{
    if (!_dimmer) return;
    _dimmer->StartTransition(!_dialogs.empty(), 0.2f);
    UpdateDividerPosition();
}

// Puts the divider directly below the top dialog. Without a dialog it is invisible anyway.
void ScreenDirector::UpdateDividerPosition()
{
    const auto* dialog = GetCurrentDialog();
    if (!_dimmer || !dialog || !_parts || !_parts->Divider) return;
    std::size_t index = dialog->Host()->SiblingIndex();
    if (_parts->Divider->Host()->SiblingIndex() < index) index--;
    _dimmer->SetSortingParameters(static_cast<float>(_dialogs.size()) * DialogZMovementPerLayer + DividerZOffset,
                                  index);
}

Task<> ScreenDirector::OnDialogDividerClicked()
{
    auto* dialog = GetCurrentDialog();
    if (dialog && dialog->CancelOnDialogDividerClick()) co_await dialog->DialogDidCancel();
}

void ScreenDirector::AddToOverlay(SceneObject* object)
{
    if (!_parts || !_parts->OverlayRoot) return;
    object->SetParent(_parts->OverlayRoot.Get(), Keep::LocalPlace);
    object->SetSiblingIndex(static_cast<std::size_t>(-1));
}

void ScreenDirector::AddToSafeSpaceAgnostic(SceneObject* object)
{
    if (_parts && _parts->SafeSpaceAgnosticRoot) object->SetParent(_parts->SafeSpaceAgnosticRoot.Get());
}

Vec2 ScreenDirector::GetCanvasSize() const
{
    return _canvas ? _canvas->Host()->LocalRect().Size() : Vec2();
}

// --- every frame

void ScreenDirector::OnUpdate()
{
    _navigation->ReportSlowStep();
    if (!_canvas) return;
    UpdateTouchIndicators();
    UpdateScreenLayoutChanges();
}

void ScreenDirector::UpdateTouchIndicators()
{
    for (const auto& indicator : _touchIndicators)
        if (indicator && indicator->Host()->ActiveSelf() && indicator->NormalizedTime() >= 1)
            indicator->Host()->SetActive(false);
    const auto& touches = Engine::Current()->Part<Input>().Touches();
    const bool isFirst = touches.empty() || touches.front().phase == TouchPhase::Began;
    if (TouchFeedbackEnabled && isFirst && ZorvikInput::GetMouseButtonDown(0))
        AddTouchFeedback(ZorvikInput::PointerPosition());
}

void ScreenDirector::AddTouchFeedback(Vec2 position)
{
    const SceneObject* model = _parts->TouchIndicator.Get();
    if (!model) return;
    const auto isFree = [](const auto& indicator) { return indicator && !indicator->Host()->ActiveSelf(); };
    const auto free = std::ranges::find_if(_touchIndicators, isFree);
    Ref<Animator> indicator = free == _touchIndicators.end() ? nullptr : *free;
    if (!indicator)
    {
        SceneObject* made = Copy(*model, _canvas->Host());
        indicator = made->Get<Animator>();
        if (!indicator)
        {
            Logger::Error("touch indicator missing animator", Owner::Tag10);
            return Destroy(made);
        }
        _touchIndicators.push_back(indicator);
    }
    SceneObject& object = *indicator->Host();
    object.SetPosition(_canvas->FromScreen(position));
    object.SetSiblingIndex(static_cast<std::size_t>(-1));
    object.SetActive(true);
}

void ScreenDirector::UpdateScreenLayoutChanges()
{
    auto* device = ServicesManager::Get<DevicePerformanceCapabilities>();
    if (!device) return;
    auto& engine = *Engine::Current();
    const Layout layout{static_cast<int>(engine.Part<Device>().Orientation()), engine.Part<Screen>().Size(),
                        device->GetScreenSafeArea()};
    const Rect& safe = layout.safeArea;
    if (layout == _lastLayout || layout.screen.x < 1 || layout.screen.y < 1 || safe.width <= 0 || safe.height <= 0)
        return;
    _lastLayout = layout;
    _canvas->FitTo(layout.screen); // now, since the canvas itself would only do it later
    const auto screens = _screens;
    const auto dialogs = _dialogs;
    for (auto screen = screens.rbegin(); screen != screens.rend(); ++screen)
        if (*screen) screen->Get()->ScreenLayoutChanged();
    for (const auto& dialog : dialogs)
        if (dialog) dialog->ScreenLayoutChanged();
}
