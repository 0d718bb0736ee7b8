#include "toolkit/ui/SafeSpace.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Canvas.h"
#include "toolkit/DevicePerformanceCapabilities.h"
#include "toolkit/screens/ScreenController.h"

using namespace engine;

REFLECT(FitsSafeSpace, Component)
REFLECT(IgnoreSafeSpace, FitsSafeSpace)

Edges FitsSafeSpace::Insets() const
{
    auto* device = ServicesManager::Get<DevicePerformanceCapabilities>();
    const auto* canvas = Host()->GetInParents<Canvas>();
    if (!device || !canvas) return {};
    const Vec2 screen = Engine::Current()->Part<Screen>().Size();
    const Rect safe = device->GetScreenSafeArea();
    return Edges{safe.x, screen.y - safe.Top(), screen.x - safe.Right(), safe.y} * (1 / canvas->ScaleFactor());
}

void FitsSafeSpace::OnFrame()
{
    const Edges insets = Insets();
    if (insets == _insets) return;
    _insets = insets;
    Host()->SetOffsets({insets.left, insets.bottom}, {-insets.right, -insets.top});
}

Edges IgnoreSafeSpace::Insets() const
{
    const auto* screen = Host()->GetInParents<ScreenController>();
    return screen && screen->ResizesToSafeSpace() ? FitsSafeSpace::Insets() * -1 : Edges{};
}
