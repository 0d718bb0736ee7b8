#include "engine/ui/WidePlace.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"

namespace engine
{
REFLECT(WidePlace, Component, Field(_otherPlace), Field(_isWide))

void WidePlace::FitToScreen()
{
    const Vec2 screen = Engine::Current()->Part<Screen>().Size();
    if ((screen.x > screen.y) == _isWide) return;
    _isWide = !_isWide;
    const PlaceInParent now{Host()->GetAnchoring(), Host()->LocalScale()};
    Host()->SetAnchoring(_otherPlace.anchoring);
    Host()->SetLocalScale(_otherPlace.scale);
    _otherPlace = now;
}
} // namespace engine
