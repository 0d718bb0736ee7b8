#include "ui/heroes/HeroViewer.h"
#include "toolkit/screens/ScreenDirector.h"

namespace heroes
{
REFLECT(HeroViewer, ScreenController, Field(_worldHierarchy))

Task<> HeroViewer::Show()
{
    return The<ScreenDirector>().PushScreenWithAddress("ui-screen-hero_viewer");
}

Task<> HeroViewer::OnBeginScreen(Any userData)
{
    if (const auto* onBegin = userData.Get<Delegate<void()>>()) (*onBegin)();
    return DoneTask();
}

void HeroViewer::ScreenDidAppear(bool)
{
    if (!_world && _worldHierarchy) _world = Copy(*_worldHierarchy->Root());
}

void HeroViewer::ScreenWillDisappear()
{
    if (_world) Destroy(_world.Get());
}
} // namespace heroes
