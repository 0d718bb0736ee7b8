#pragma once
// Waiting for an animator's state:
//
//     co_await PlayAndWaitForAnimation(_animator, "tome_open");             // to its end
//     co_await PlayAndWaitForAnimation(_animator, "panel_in", 50);          // half of it
//     co_await PlayAndWaitForAnimation(_animator, "panel_in", 100, false);  // backwards
//
// Ends at once where there is no such state, and when another state has taken its place or the animator is gone.
#include "engine/motion/Animator.h"

Task<> PlayAndWaitForAnimation(Ref<engine::Animator> animator, engine::NameHash state, float percentage = 100,
                               bool forwards = true);

// Waits for a state that plays already, or will.
Task<> WaitForAnimation(Ref<engine::Animator> animator, engine::NameHash state, float percentage = 100,
                        bool forwards = true);
