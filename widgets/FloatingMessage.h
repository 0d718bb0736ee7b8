#pragma once
// Says in passing why something can't be done: a text that rises above what was tapped, and fades. The next one takes
// its place.
//
//     FloatingMessage::Show(Host(), "difficulty_locked");               // in the middle of the screen
//     FloatingMessage::Show(Host(), "desc_level_locked", node->Host()); // above the node
#include "ZorvikCore/Flow.h"
#include <string>

namespace engine
{
class SceneObject;
}

class FloatingMessage
{
  public:
    // On the screen to which `widget` belongs. The text is a key of translated texts, or a plain one.
    static void Show(engine::SceneObject* widget, std::string text, engine::SceneObject* above = nullptr);
};
