#include "engine/motion/Cascade.h"
#include "engine/motion/ClipPlayer.h"
#include "engine/scene/Engine.h"

namespace engine
{
REFLECT(Cascade, Component, Field(_clip), Field(_first), Field(_gap))

void Cascade::OnEnabled()
{
    Engine::Current()->Part<Motion>().Add(Motion::Turn::Animators, this);
}

bool Cascade::MoveOn(float)
{
    float wait = 0;
    for (auto i = static_cast<std::size_t>(_first); i < Host()->ChildCount(); i++, wait += _gap)
        Host()->Child(i)->GetOrAdd<ClipPlayer>()->Play(_clip, wait);
    return false;
}
} // namespace engine
