#include "toolkit/ui/Animations.h"
#include "ZorvikCore/MainLoop.h"
#include <cmath>

Task<> PlayAndWaitForAnimation(Ref<engine::Animator> animator, engine::NameHash state, float percentage, bool forwards)
{
    if (auto* player = animator.Get())
    {
        player->SetSpeed(forwards ? 1 : -1);
        player->Play(state, forwards ? 0 : 1);
    }
    return WaitForAnimation(std::move(animator), state, percentage, forwards);
}

Task<> WaitForAnimation(Ref<engine::Animator> animator, engine::NameHash state, float percentage, bool forwards)
{
    if (!animator || !animator->HasState(state)) co_return;
    const float goal = (forwards ? percentage : 100 - percentage) / 100;
    bool hasBegun = false;
    while (true)
    {
        co_await NextFrame();
        auto* player = animator.Get();
        if (!player) co_return;
        const bool isCurrent = player->CurrentState() == state;
        if (hasBegun && !isCurrent) co_return;
        hasBegun |= isCurrent;
        // The frame that reaches the goal is still shown.
        const float left = (goal - player->NormalizedTime()) * (forwards ? 1.0f : -1.0f);
        if (isCurrent && left < -0.00001f) co_return;
    }
}
