#include "widgets/FloatingMessage.h"

void FloatingMessage::Show(engine::SceneObject*, std::string, engine::SceneObject*) {}
