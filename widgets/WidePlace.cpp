#include "widgets/WidePlace.h"
#include "engine/draw/Screen.h"

using namespace engine;

REFLECT(WidePlace, Component, Field(_anchor), Field(_position))

void WidePlace::FitToScreen()
{
    const Vec2 screen = Engine::Current()->Part<Screen>().Size();
    if ((screen.x > screen.y) == _highPlace.has_value()) return;
    const Anchoring now = Host()->GetAnchoring();
    Host()->SetAnchoring(_highPlace.value_or(Anchoring{_anchor, _anchor, _anchor, _position, now.sizeDelta}));
    _highPlace = _highPlace ? std::nullopt : std::optional(now);
}
