#include "widgets/InteractionAreaWidget.h"

REFLECT(InteractionAreaWidget, engine::TouchArea)
