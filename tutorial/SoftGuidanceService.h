#pragma once
// A frame around the button that the player may want next. It blocks nothing, and waits for nobody.
//
// SO_SoftGuidanceData says for each screen which buttons that can be, and when. The one with the highest priority shows,
// as long as no tutorial plays.
#include "services/GameService.h"
#include "toolkit/ui/Tagger.h"
#include "tutorial/TutorialRun.h"
#include <map>

namespace data
{
struct SoftGuidanceDataT;
}

namespace engine
{
class Image;
}

namespace tutorial
{
class SoftGuidanceService : public GameService
{
  public:
    SoftGuidanceService();

    // For the screen that is seen now, with the conditions as they are.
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

    std::vector<Row> _rows;                         // of the screen, whose conditions hold
    std::map<const TaggedButton*, Effect> _markers; // nothing while one is on its way
    Row _shown = nullptr;
    bool _refreshNextFrame = false, _isTutorialRunning = false;
};

// For templates that mark something themselves.
// No template has it so far.
class SoftGuidanceOverlay : public engine::Component
{
    REFLECTED(SoftGuidanceOverlay)
  public:
    void Set(bool enabled);
    void SetAnchors(Vec2 anchorMin, Vec2 anchorMax);

  private:
    Ref<engine::Image> _image;
};
} // namespace tutorial
