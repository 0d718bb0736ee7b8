#include "widgets/PopupPrioritizer.h"

void PopupPrioritizer::Init() {}

std::string PopupPrioritizer::GetNextValidPopUp(data::PopupLocationFlags, bool, bool)
{
    return {};
}
