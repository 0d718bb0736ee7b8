#pragma once
// The map of a campaign: a template with a place for each level, which the level select screen fills, and a timeline
// that leads the player's hero along the road.
//
//     { "type": "LevelsMapContainer", "levelNodePositions": ["@…/Node1", …], "scrollHelper": "@", "timelineInterface": "@…" }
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

// The player has chosen a level; nothing when it is no longer chosen.
struct LevelInfoNodeSelected : Event<LevelInfoNodeSelected, const data::LevelDataT*>
{
};

namespace campaigns
{
// Plays the timeline up to a node, and stays there. Each node has a marker whose signal is "node", and later one that
// calls OnMapNodeLineEnd; then comes the way to the next node.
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
    double _nodeMarkLoopbackAmount = 2; // seconds that are played again and again at the last node
    std::vector<double> _nodeMarkerTimes;
    int _nodeIndex = 0, _startNode = 0, _endingNode = 0;
};

class LevelMapNode : public engine::Component
{
    REFLECTED(LevelMapNode)
  public:
    using Callback = Delegate<Task<>(const data::LevelDataT&, LevelMapNode&)>; // awaited by the button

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
    // Banners of the same place, of which one is seen.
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

    void Init();         // when the nodes that aren't needed are hidden
    void ShowOverview(); // a map that climbs goes back to where all of it is seen

  private:
    std::vector<Ref<LevelMapNode>> _levelNodePositions;
    Ref<ScrollRectHelpers> _scrollHelper;
    Ref<CampaingMapNodesTimelineInterface> _timelineInterface;
    Ref<engine::SceneObject> _overview; // in the middle when the whole map is seen
};

// The player's own hero, who runs along the road where the timeline leads him.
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
