#pragma once
// Says briefly why something can't be done: a text rises above the tapped element, and fades. A new message replaces
// the previous one.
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
    // Shows a message on the widget's screen. The text is a localization key, or plain text.
    static void Show(engine::SceneObject* widget, std::string text, engine::SceneObject* above = nullptr);
};
