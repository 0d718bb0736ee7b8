#pragma once
// Decides from the game data which popups open by themselves on a screen, in which order, and how often:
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
    // Set while a script plays the game: then only tutorials open by themselves.
    static inline bool isScripted = false;

    void Init(); // call it each time the screen opens

    // Returns the next popup's id, or an empty text. `didLastTrigger`: a popup was shown, so the previous id is counted
    // as shown, and only popups with ForceShow follow. `freshScreen` starts again with the first popup.
    std::string GetNextValidPopUp(data::PopupLocationFlags screenType, bool didLastTrigger, bool freshScreen);

    // How often a popup was shown in its current time window. Persists across runs.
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

    std::vector<const Row*> _priorityData; // in order of priority
    std::vector<TriggeredPopupData> _playerPopupData;
    std::size_t _currentIndex = 0; // of the next popup to check
};
