#pragma once
// Which popups open by themselves on a screen, and in which order: as game data says, and not more often.
//
//     _popups.Init();
//     bool popupHappened = false;
//     std::string id = _popups.GetNextValidPopUp(data::PopupLocationFlags::HOME, false, true);
//     while (!id.empty())
//     {
//         popupHappened |= co_await TryToShow(id);
//         id = _popups.GetNextValidPopUp(data::PopupLocationFlags::HOME, popupHappened, false);
//     }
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
    // While a script plays, nothing comes between: only tutorials open by themselves.
    static inline bool isScripted = false;

    void Init(); // each time that the screen begins

    // The next popup's id; empty when there is none. `didLastTrigger`: a popup was shown, which is noted of the one before,
    // and only those with ForceShow follow. `freshScreen` begins with the first popup again.
    std::string GetNextValidPopUp(data::PopupLocationFlags screenType, bool didLastTrigger, bool freshScreen);

    // How often a popup was shown in its present window of time. Kept from one start to the next.
    struct TriggeredPopupData
    {
        RECORD(TriggeredPopupData)
        std::string popupId;
        std::string triggerTime; // when the window began, as file time
        int counter = 0;
    };

  private:
    using Row = data::PopupPriorityDataT;

    bool IsDue(const Row& row, DateTime now);
    void SaveTriggeredData(const Row& row, DateTime now);

    std::vector<const Row*> _priorityData; // in their order
    std::vector<TriggeredPopupData> _playerPopupData;
    std::size_t _currentIndex = 0; // of the next popup to look at
};
