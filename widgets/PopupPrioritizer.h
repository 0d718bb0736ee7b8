#pragma once
// What opens by itself on a screen, and in which order: as game data says, and not more often.
//
//     _popups.Init();
//     std::string id = _popups.GetNextValidPopUp(data::PopupLocationFlags::HOME, false, true);
//     while (!id.empty())
//         id = _popups.GetNextValidPopUp(data::PopupLocationFlags::HOME, co_await TryToShow(id), false);
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Reflect.h"
#include <string>
#include <vector>

namespace data
{
enum class PopupLocationFlags : int;
struct PopupPriorityDataT;
} // namespace data

class PopupPrioritizer
{
  public:
    void Init(); // each time that the screen begins

    // The next one's id; empty when there is none. `didLastTrigger`: the one before was really shown. `freshScreen`
    // begins with the first one again.
    std::string GetNextValidPopUp(data::PopupLocationFlags screenType, bool didLastTrigger, bool freshScreen);
};
