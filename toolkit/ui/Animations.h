#pragma once
// Plays a state of an animator and waits for it:
//
//     co_await PlayAndWaitForAnimation(_animator, "tome_open");             // to its end
//     co_await PlayAndWaitForAnimation(_animator, "panel_in", 50);          // half of it
//     co_await PlayAndWaitForAnimation(_animator, "panel_in", 100, false);  // backwards
//
// The wait ends at once if there is no such state, and as soon as another state replaces it or the animator is gone.
#include "engine/motion/Animator.h"

Task<> PlayAndWaitForAnimation(Ref<engine::Animator> animator, engine::NameHash state, float percentage = 100,
                               bool forwards = true);

// Waits for a state that is already playing, or will play.
Task<> WaitForAnimation(Ref<engine::Animator> animator, engine::NameHash state, float percentage = 100,
                        bool forwards = true);
