#include "shell/PendingToast.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/ui/Canvas.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikText.h"
#include <algorithm>

REFLECT(PendingToast, engine::Component, Field(_canvasGroup, "CanvasGroup"), Field(_text, "Text"),
        Field(_pendingContainer, "PendingContainer"), Field(_finishedContainer, "FinishedContainer"))

static constexpr double updateInterval = 1, finishedDelay = 1; // seconds

void PendingToast::OnCreated()
{
    ScreenDirectorEvents::ScreenDidAppear::RegisterListener<&PendingToast::OnScreenDidAppear>(this);
    ScreenDirectorEvents::ScreenWillDisappear::RegisterListener<&PendingToast::OnScreenWillDisappear>(this);
}

void PendingToast::Init(VisibilityDelegate isPending, std::vector<std::string> forScreenKeys)
{
    _calculatePendingStatus = std::move(isPending);
    _forScreenKeys = std::move(forScreenKeys);
    ShowState();
}

void PendingToast::SetForContext(VisibilityDelegate isPending, const std::string& localizationKey,
                                 std::vector<std::string> forScreenKeys)
{
    _calculatePendingStatus = std::move(isPending);
    _forScreenKeys = std::move(forScreenKeys);
    _text->SetText(Translate(localizationKey));
}

bool PendingToast::IsFor(const std::string& address) const
{
    return std::ranges::any_of(_forScreenKeys,
                               [&](const std::string& key) { return ScreenDirector::AddressOf(key) == address; });
}

void PendingToast::OnScreenDidAppear(const std::string& address, bool)
{
    if (IsFor(address)) ShowState();
}

void PendingToast::OnScreenWillDisappear(const std::string& address)
{
    if (!IsFor(address)) return;
    _relevantToScreen = false;
    _canvasGroup->SetOpacity(0);
}

void PendingToast::ShowState()
{
    _relevantToScreen = true;
    _wasPending = _calculatePendingStatus();
    _timeSinceLastUpdate = _wasPending ? 1 : 0;
    ShowFace(_wasPending);
    _canvasGroup->SetOpacity(_wasPending ? 1 : 0);
}

void PendingToast::ShowFace(bool isPending)
{
    _pendingContainer->SetActive(isPending);
    _finishedContainer->SetActive(!isPending);
}

void PendingToast::OnFrame()
{
    if (!_relevantToScreen) return;
    _timeSinceLastUpdate += MainLoop::FrameTime();
    if (_timeSinceLastUpdate < (_wasPending ? updateInterval : finishedDelay)) return;
    const bool isPending = _calculatePendingStatus();
    if (_wasPending) _timeSinceLastUpdate = isPending ? _timeSinceLastUpdate - updateInterval : 0;
    if (isPending || !_wasPending) _canvasGroup->SetOpacity(isPending ? 1 : 0);
    _wasPending = isPending;
    ShowFace(isPending);
}
