#pragma once
// Plays a clip on its children, one after the other, whenever it becomes active: for opening lists or whole screens.
//
//     { "type": "Cascade", "clip": "part-in", "first": 1 }        the first child, the background, stays where it is
#include "engine/motion/Clip.h"
#include "engine/motion/Motion.h"

namespace engine
{
class Cascade : public Component, public Moving
{
    REFLECTED(Cascade)
  public:
    bool MoveOn(float seconds) override; // later in the frame, when the children exist
    void OnEnabled() override;

  private:
    Share<Clip> _clip;
    int _first = 0;
    float _gap = 0.03f; // seconds from one to the next
};
} // namespace engine
