#pragma once
// The map of a campaign: a template with a place for each level, which the level select screen fills, and a timeline
// that moves the player's hero along the road.
//
//     { "type": "LevelsMapContainer", "levelNodePositions": ["@…/Node1", …], "scrollHelper": "@",
//       "timelineInterface": "@…" }
#include "engine/assets/Template.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikButton.h"

class ScrollRectHelpers;

namespace data
{
struct LevelDataT;
}

namespace engine
{
class Animator;
class TimelinePlayer;
} // namespace engine

// Fired when a level has been selected, or with null when none is selected any more.
struct LevelInfoNodeSelected : Event<LevelInfoNodeSelected, const data::LevelDataT*>
{
};

namespace campaigns
{
// Plays the timeline of the hero's path up to a node, and loops there. In the timeline, each node has a marker with the
// signal "node", and later one that calls OnMapNodeLineEnd; the path to the next node follows.
class CampaingMapNodesTimelineInterface : public engine::Component
{
    REFLECTED(CampaingMapNodesTimelineInterface)
  public:
    void InitTimeline();
    void GoToNode(int startingNode, int endingNode, bool playTimeline);
    void PlayToNode(int endingNode, bool playTimeline);
    void StartTimeline();
    void OnMapNodeLineEnd(); // called by the timeline

  private:
    void SetDirectorTime(double time, bool playAfterSettingTime);
    int Clamped(int node) const;

    Ref<engine::TimelinePlayer> _director;
    std::string _gotoMarker = "node";
    double _nodeMarkLoopbackAmount = 2; // minimum length of the loop at the last node, in seconds
    std::vector<double> _nodeMarkerTimes;
    int _nodeIndex = 0, _startNode = 0, _endingNode = 0;
};

class LevelMapNode : public engine::Component
{
    REFLECTED(LevelMapNode)
  public:
    using Callback = Delegate<Task<>(const data::LevelDataT&, LevelMapNode&)>; // the button waits for the task

    void InitWithLevelData(const data::LevelDataT* level, Callback onLevelSelect, Callback onLockedSelect);
    const data::LevelDataT* Level() const { return _level; }
    bool IsLevelLocked() const;
    void ActivateGlow(bool activate);

  private:
    void RefreshView();
    void ShowBanner(bool isTutorial, bool isLocked);
    Task<> ShowItem(bool isLocked);
    Task<> ShowStars(bool isLocked);
    Task<> OnClick();

    const data::LevelDataT* _level = nullptr;
    Callback _onClickAction, _onLockedSelected;
    Turns _refreshes;

    bool _isBossLevel = false;
    std::string _activeTheme, _inactiveTheme;
    Ref<ZorvikText> _levelName;
    Ref<ZorvikButton> _button;
    Ref<engine::SceneObject> _activeGlow, _currentFrame, _tutorialLabel, _lockedLabel, _levelItemNode;
    // Alternative banners, of which only one is visible.
    Ref<engine::SceneObject> _standardBanner, _standardBannerLocked, _tutorialBanner, _tutorialBannerLocked,
        _standardBossBanner, _standardBossBannerLocked, _tutorialBossBanner, _tutorialBossBannerLocked;
    std::vector<Ref<engine::SceneObject>> _starBases, _starImages;
    Ref<engine::Image> _bossIcon, _itemActiveFrame, _itemLockedFrame, _itemDisplayImage;
};

class LevelsMapContainer : public engine::Component
{
    REFLECTED(LevelsMapContainer)
  public:
    const std::vector<Ref<LevelMapNode>>& GetNodePositions() const { return _levelNodePositions; }
    ScrollRectHelpers* GetScrollHelper() const { return _scrollHelper.Get(); }
    CampaingMapNodesTimelineInterface* GetTimelineInterface() const { return _timelineInterface.Get(); }

    void Init();         // call it after hiding the unneeded nodes
    void ShowOverview(); // on a map with an `_overview`, scrolls back to show all of it

  private:
    std::vector<Ref<LevelMapNode>> _levelNodePositions;
    Ref<ScrollRectHelpers> _scrollHelper;
    Ref<CampaingMapNodesTimelineInterface> _timelineInterface;
    Ref<engine::SceneObject> _overview; // the object to centre so that the whole map is visible
};

// The player's avatar, which runs along the road as the timeline moves it.
class MapHero : public engine::Component, public engine::IFrameStep
{
    REFLECTED(MapHero)
  public:
    void OnStarted() override;
    void OnFrame() override;

  private:
    Task<> Show();

    Ref<engine::SceneObject> _place;
    Ref<engine::Animator> _hero;
    float _lastX = 0;
    bool _isRunning = false;
};

// --- levels for tests, in a plain list

class LevelSelectCell : public engine::Component
{
    REFLECTED(LevelSelectCell)
  public:
    void InitWithLevelData(const data::LevelDataT& level);

  private:
    Task<> OnClick();

    const data::LevelDataT* _level = nullptr;
    Ref<ZorvikText> _levelName, _levelDescription;
};

class LevelSelectPanel : public engine::Component
{
    REFLECTED(LevelSelectPanel)
  public:
    void InitWithLevelData(const std::vector<const data::LevelDataT*>& levels);
    void Show() { Host()->SetActive(true); }
    void Hide() { Host()->SetActive(false); }

  private:
    engine::Share<engine::Template> _cellTemplate;
    Ref<engine::SceneObject> _cellParent;
};
} // namespace campaigns
