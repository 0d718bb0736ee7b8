#include "battle/game/CancelDeployUI.h"
#include "engine/ui/Pointers.h"
#include <algorithm>

namespace battle
{
REFLECT(CancelDeployUI, engine::Component, Field(_blockingArea))

static Ref<engine::SceneObject> blockingArea; // a part of the battle's screen; null without one

void CancelDeployUI::OnStarted()
{
    blockingArea = _blockingArea;
    SetBlockingEnabled(false);
}

void CancelDeployUI::SetBlockingEnabled(bool isEnabled)
{
    if (blockingArea) blockingArea->SetActive(isEnabled);
}

bool CancelDeployUI::IsUnder(Vec2 screenPoint)
{
    if (!blockingArea) return false;
    std::vector<engine::SceneObject*> hits;
    engine::Pointers::HitTest(screenPoint, hits);
    return std::ranges::find(hits, blockingArea.Get()) != hits.end();
}
} // namespace battle
