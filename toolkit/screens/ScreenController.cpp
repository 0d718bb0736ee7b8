#include "toolkit/screens/ScreenController.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/UniqueId.h"
#include "engine/draw/Screen.h"
#include "engine/scene/CallIn.h"
#include "engine/scene/Engine.h"
#include "engine/ui/PlaceByShape.h"
#include "toolkit/DevicePerformanceCapabilities.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ThemeService.h"
#include "toolkit/ui/ViewModel.h"
#include "toolkit/ui/ZorvikDialog.h"
#include <algorithm>
#include <cmath>

using namespace engine;

REFLECT(ScreenController, Component, Field(_screenKey, "ScreenKey"), Field(_cacheScreen, "CacheScreen"),
        Field(_idles, "Idles"), Field(_assetIdsToPreload, "AssetIdsToPreload"),
        Field(_themesToPreload, "ThemesToPreload"), Field(_onBeginScreenEvent, "onBeginScreenEvent"),
        Field(_resizeToSafeSpace, "ResizeToSafeSpace"), Field(_ignoreVerticalSafeSpace, "IgnoreVerticalSafeSpace"),
        Field(_resizeBackground, "ResizeBackground"), Field(_safeSpacePaddingTop, "SafeSpacePaddingTop"),
        Field(_safeSpacePaddingLeft, "SafeSpacePaddingLeft"), Field(_safeSpacePaddingBottom, "SafeSpacePaddingBottom"),
        Field(_safeSpacePaddingRight, "SafeSpacePaddingRight"))
REFLECT(ScreenDialogController, ScreenController, Field(onDialogConfirmed), Field(onDialogCancelled),
        Field(_cancelOnDialogDividerClick, "CancelOnDialogDividerClick"),
        Field(_dismissAutomatically, "DismissAutomatically"), Method(DialogDidCancel))

std::string ScreenController::GetScreenConst() const
{
    return ScreenDirector::AddressOf(_screenKey);
}

std::string ScreenController::GetResourceGroup() const
{
    if (_resourceGroupId.empty()) _resourceGroupId = _screenKey + "-resources-" + UniqueId::NewRandom();
    return _resourceGroupId;
}

bool ScreenController::IsRootScreen() const
{
    return The<ScreenDirector>().GetCurrentScreen() == this;
}

Task<bool> ScreenController::OnBackButtonClicked()
{
    if (IsRootScreen()) co_await GoOnAfter{The<ScreenDirector>().PopScreen()};
    co_return false;
}

// --- steps

Task<> ScreenController::Preload(Any userData)
{
    co_await WaitForThemeLoads();
    co_await WaitForAssetLoads();
    if (auto* model = Host()->Get<ViewModel>(); model && userData) CallIn(*this, [&] { model->SetModel(userData); });
    co_await OnPreloadScreen(std::move(userData));
}

// With their themes loaded, texts and buttons look right from the first frame.
Task<> ScreenController::WaitForThemeLoads()
{
    co_await The<ThemeService>().PreloadThemesOf(Host(), _themesToPreload);
}

Task<> ScreenController::WaitForAssetLoads()
{
    std::vector<Task<Share<Asset>>> loads;
    for (const auto& address : _assetIdsToPreload) loads.push_back(LoadToGroup<Asset>(address, GetResourceGroup()));
    co_await WhenAll(std::move(loads));
}

Task<> ScreenController::Begin(Any userData)
{
    co_await OnBeginScreen(std::move(userData));
    _onBeginScreenEvent.Fire();
}

std::vector<Ref<ZorvikDialog>> ScreenController::Frames() const
{
    const auto frames = Host()->GetInChildren<ZorvikDialog>();
    return {frames.begin(), frames.end()};
}

Task<> ScreenController::DidAppear(bool isFirstAppearance)
{
    if (isFirstAppearance)
        for (const auto& frame : Frames())
            if (frame) co_await frame->OnOpen();
    Logger::Verbose("ScreenController.__ScreenDidAppear " + Host()->Name(), Owner::Tag10);
    CallIn(*this, [&] { ScreenDidAppear(isFirstAppearance); });
    ScreenDirectorEvents::ScreenDidAppear::Fire(GetScreenConst(), isFirstAppearance);
}

void ScreenController::GainFocus()
{
    CallIn(*this, [this] { ScreenGainedFocus(); });
    ScreenDirectorEvents::ScreenGainedFocus::Fire(GetScreenConst());
}

void ScreenController::LoseFocus()
{
    CallIn(*this, [this] { ScreenLostFocus(); });
    ScreenDirectorEvents::ScreenLostFocus::Fire(GetScreenConst());
}

void ScreenController::DidHideDialogs()
{
    CallIn(*this, [this] { ScreenDidHideDialogs(); });
    ScreenDirectorEvents::ScreenDidHideDialogs::Fire(GetScreenConst());
}

void ScreenController::WillDisappear()
{
    Logger::Verbose("ScreenController.__ScreenWillDisappear " + Host()->Name(), Owner::Tag10);
    CallIn(*this, [this] { ScreenWillDisappear(); });
    ScreenDirectorEvents::ScreenWillDisappear::Fire(GetScreenConst());
}

Task<> ScreenController::EndWith(bool playOutAnimation)
{
    CallIn(*this, [this] { EndScreen(); });
    if (!playOutAnimation) co_return;
    for (const auto& frame : Frames())
        if (frame) co_await frame->OnClose();
}

void ScreenController::RemoveResources()
{
    if (!_resourceGroupId.empty()) The<ResourceCache>().RemoveGroup(_resourceGroupId);
}

// --- layout

void ScreenController::ScreenLayoutChanged()
{
    auto* device = ServicesManager::Get<DevicePerformanceCapabilities>();
    const auto* canvas = Host()->GetInParents<Canvas>();
    if (!_resizeToSafeSpace || !device || !canvas) return;
    if (!Host()->HasRect())
    {
        Logger::Error("Failed to apply safe space", Owner::Tag10, {{"screen", _screenKey}});
        _resizeToSafeSpace = false;
        return;
    }
    if (auto* place = Host()->Get<PlaceByShape>()) place->FitToScreen();
    Anchoring place = Host()->GetAnchoring();
    const float scale = Host()->LocalScale().x;
    const Vec2 filled = (place.anchorMax - place.anchorMin) * scale;
    if (std::abs(filled.x - 1) > 0.001f || std::abs(filled.y - 1) > 0.001f) return;
    const Vec2 screen = Engine::Current()->Part<Screen>().Size();
    const Rect safe = device->GetScreenSafeArea();
    const auto padded = [](float inset, float padding) { return inset > 0 ? inset + padding : 0; };
    Vec2 lower{padded(safe.x, std::max(_safeSpacePaddingLeft, 0.0f)),
               padded(safe.y, std::max(_safeSpacePaddingBottom, 0.0f))};
    Vec2 upper{padded(screen.x - safe.Right(), _safeSpacePaddingRight),
               padded(screen.y - safe.Top(), _safeSpacePaddingTop)};
    if (_ignoreVerticalSafeSpace) lower.y = upper.y = 0;

    const float unitsPerPixel = 1 / canvas->ScaleFactor();
    lower = lower * unitsPerPixel;
    upper = upper * unitsPerPixel;
    place.anchoredPosition = {lower.x + (-upper.x - lower.x) * place.pivot.x,
                              lower.y + (-upper.y - lower.y) * place.pivot.y};
    place.sizeDelta = (lower + upper) / -scale;
    Host()->SetAnchoring(place);
    if (_resizeBackground) _resizeBackground->SetOffsets(lower / -scale, upper / scale);
}

// --- dialogs

Task<> ScreenDialogController::PopDialog(bool playAnimations)
{
    return The<ScreenDirector>().PopDialog(this, playAnimations);
}

Task<> ScreenDialogController::DialogDidCancel()
{
    onDialogCancelled.Fire(this);
    if (_dismissAutomatically) co_await GoOnAfter{PopDialog(true)};
}

Task<bool> ScreenDialogController::OnBackButtonClicked()
{
    co_await GoOnAfter{DialogDidCancel()};
    co_return true;
}
