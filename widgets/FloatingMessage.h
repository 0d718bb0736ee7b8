#pragma once
// Says in passing why something can't be done: a text that rises above the tapped element, and fades. The next message
// takes the place of the one before.
//
//     FloatingMessage::Show(Host(), "difficulty_locked");               // in the middle of the screen
//     FloatingMessage::Show(Host(), "desc_level_locked", node->Host()); // above the node
#include <string>

namespace engine
{
class SceneObject;
}

class FloatingMessage
{
  public:
    // Shows a message on the widget's screen. The text is a key of translated texts, or a plain one.
    static void Show(engine::SceneObject* widget, std::string text, engine::SceneObject* above = nullptr);
};
