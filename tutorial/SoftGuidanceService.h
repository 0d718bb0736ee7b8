#pragma once
// Marks the button that the player may want next with a frame, which neither blocks touches nor waits for a press.
//
// SO_SoftGuidanceData lists these buttons for each screen, and when to mark them. While no tutorial plays, the row with
// the highest priority is shown, together with the other rows that have its id.
#include "services/GameService.h"
#include "toolkit/ui/Tagger.h"
#include "tutorial/TutorialRun.h"
#include <map>

namespace data
{
struct SoftGuidanceDataT;
}

namespace tutorial
{
class SoftGuidanceService : public GameService
{
  public:
    SoftGuidanceService();

    // Finds the screen's rows whose conditions hold now.
    void OnScreenAppeared(const std::string& screenId, bool isFirstAppearance);
    void ShowHighestPriorityActive();

    static std::string GetKeyForTheme(const std::string& theme); // the frame's address

  private:
    using Row = const data::SoftGuidanceDataT*;

    void OnScreenHidDialog(const std::string& screenId) { OnScreenAppeared(screenId, false); }
    void OnTaggerChanged(Tagger&, bool) { _refreshNextFrame = true; }
    Task<> Watch();
    static std::vector<TaggedButton*> FindButtons(const data::SoftGuidanceDataT& row);
    Task<> ShowMarker(Ref<TaggedButton> button, std::string address, float secondsBefore);

    struct Marker
    {
        Row row;
        Effect effect; // empty while the marker's template loads
    };

    std::vector<Row> _rows; // rows of the current screen whose conditions hold
    std::map<TaggedButton*, Marker> _markers;
    bool _refreshNextFrame = false, _isTutorialRunning = false;
};
} // namespace tutorial
