#pragma once
// Tags for elements of the interface, by which tutorials and hints find them. They are set in the templates; lists add
// a key for each cell:
//
//     { "type": "TaggedButton", "Tag": "Home_Summon" }                    // beside a ZorvikButton; Tagger for the rest
//     cell->Get<Tagger>()->SetTagInfo(Tag::LevelSelect_Node, levelId);
//     if (Tagger* shop = The<TagRegistry>().Find(Tag::Home_Shop)) ...
//
// Any object may hide an element for a while. The element is visible when nothing hides it:
//
//     TagDisableRequest::Fire({Tag::Level_Sidebar}, this, TagRequest::NewHideRequest);   // later CancelRequest
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Services.h"
#include "engine/scene/SceneObject.h"
#include <map>

class ZorvikButton;

enum class Tag : std::int32_t
{
    None = -1,
    Level_Pause = 0,
    Level_Speed = 1,
    Level_Settings = 2,
    Level_HeroLimit = 3,
    Level_HeroInfo = 4,
    Level_DeploymentContainer = 5,
    Level_Sidebar = 6,
    Level_BaseHealth = 7,
    Level_EnemyCounter = 8,
    Level_SummonRotationUI_Cancel = 9,
    Level_AbilityMenu_Sell = 10,
    Level_AbilityMenu_Ability = 11,
    Level_HeroInfo_StatBlock = 12,
    Level_HeroInfo_Stats = 13,
    Level_HeroInfo_Element = 14,
    Level_HeroBuildButton = 15,
    Level_SummonRotationUI = 16,
    Level_AbilityMenu = 17,
    Level_HeroInfo_Sell = 18,
    Level_HeroBuildButton_DeploymentCost = 19,
    Level_WaveStartsIn = 20,
    Level_Header = 21,
    Level_Chat = 22,
    Level_AbilityMenu_Boost = 23,
    Level_TutorialHeroesLocked = 24,
    Level_SidebarBuild = 25,
    Level_EnemyInfo_Attacks = 30,
    Level_RuneInfo = 40,
    Level_DeploymentContainer_Tooltip = 50,
    Level_BaseHealth_Tooltip = 51,
    Level_EnemyCounter_Tooltip = 52,
    Level_SidebarBuild_Tooltip = 53,
    Level_Pvp_Round = 70,
    Level_Pvp_SendMore = 71,
    Level_AbilityMenu_Ability_Tooltip = 72,
    Level_AbilityMenu_Boost_Tooltip = 73,
    Level_AbilityMenu_Sell_Tooltip = 74,
    Level_Gameplay_Debug = 75,
    Main_LevelSelect = 100,
    Main_HeroViewer = 101,
    Main_Summon = 102,
    Main_Barracks = 103,
    Main_Debug = 104,
    Main_Home = 105,
    TeamSelect_StartButton = 200,
    TeamSelect_BackButton = 201,
    TeamSelect_TeamButton = 202,
    TeamSelect_AllHeroesButton = 203,
    TeamSelect_Currency = 204,
    TeamSelect_HeroSelected = 205,
    TeamSelect_Hero = 206,
    TeamSelect_QuickSelect = 207,
    TeamSelect_HeroEmpty = 208,
    HeroSelect_Hero = 250,
    HeroSelect_Cancel = 251,
    HeroSelect_Done = 252,
    HeroSelect_SelectedHero = 253,
    Victory_Home = 300,
    Victory_Retry = 301,
    Victory_Next = 302,
    Victory_Map = 303,
    Victory_HeroPreview_Back = 320,
    Victory_HeroPreview_Collect = 321,
    Victory_RetryAuto = 322,
    PvpGameOver_Home = 350,
    PvpGameOver_PvpHome = 351,
    PvpGameOver_NewMatch = 352,
    PvpGameOver_Retry = 353,
    PvpGameOver_Map = 354,
    Defeat_Home = 400,
    Defeat_Map = 401,
    Defeat_Retry = 402,
    LevelSelect_BackButton = 500,
    LevelSelect_Node = 501,
    LevelSelect_BattleButton = 502,
    LevelSelect_Currency = 503,
    LevelSelect_AutoBattle = 504,
    Home_BackButton = 600,
    Navigation_BackButton = 600,
    Home_Summon = 601,
    Home_BattleButton = 602,
    Home_HeroesButton = 603,
    Home_BarracksBuilding = 605,
    Home_Shop = 606,
    Home_Quests = 607,
    Home_Calendar = 608,
    Home_OnboardingQuests = 610,
    Home_BountyBoards = 611,
    Home_QuestChain = 612,
    Navigation_Options = 651,
    Navigation_Home = 652,
    Navigation_Battle = 653,
    Navigation_Heroes = 654,
    Navigation_Shop = 655,
    Navigation_Summon = 656,
    Navigation_Quests = 658,
    Navigation_QuickBattleButton = 659,
    Summon_BackButton = 700,
    Summon_One = 701,
    Summon_Ten = 702,
    Summon_Currency = 704,
    Summon_Tome = 705,
    SummonTen_Ten = 750,
    BattleMode_BackButton = 800,
    BattleMode_Campaign = 801,
    BattleMode_Dungeons = 802,
    BattleMode_Pvp = 803,
    BattleMode_QuickBattle = 804,
    BattleMode_EquipmentDungeons = 805,
    ChapterSelect_Node = 900,
    ChapterSelect_BackButton = 901,
    Barracks_BackButton = 1000,
    Barracks_Hero = 1001,
    Hero_BackButton = 1200,
    Hero_LevelUpButton = 1201,
    Hero_RankPreview = 1202,
    Hero_RankUp = 1203,
    LevelUp_BackButton = 1300,
    LevelUp_LevelUpButton = 1301,
    Shop_BackButton = 1400,
    Shop_Offer = 1401,
    Shop_Tab = 1402,
    ShopOfferDetail_Claim = 1450,
    Confirm_CancelButton = 1500,
    Confirm_ConfirmButton = 1501,
    Confirm_CloseButtton = 1502,
    SummonResult_CloseButton = 1600,
    SummonResult_Hero = 1601,
    SummonResult_Skip = 1602,
    SummonResult_Collect = 1603,
    SummonResult_Tome = 1604,
    HeroTabs_Info = 1700,
    HeroTabs_Skills = 1701,
    HeroTabs_LevelUp = 1702,
    HeroTabs_Evolution = 1703,
    HeroTabs_Ascension = 1704,
    HeroTabs_Equipment = 1705,
    Calendar_7Day = 1800,
    Calendar_14Day = 1801,
    Calendar_Reward = 1802,
    Calendars = 1803,
    Calendar_Claim = 1804,
    Calendar_CloseButton = 1805,
    Quest_CellButton = 1900,
    Quest_Tab = 1901,
    OnboardingQuest_Close = 1910,
    OnboardingQuest_FinalReward = 1911,
    Codex_BackButton = 2000,
    Codex_Hero = 2001,
    HeroSkillCost = 2100,
    HeroCard_Select_Hero = 2101,
    HeroCard_Select_SelectedHero = 2102,
    PvpHome_Battle = 2200,
    PvpHome_IntroductionBattle = 2201,
    PvpHome_Shop = 2202,
    PvpHome_Leaderboards = 2203,
    PvpHome_Enemies = 2204,
    PvpHome_Description = 2205,
    PvpHome_Rollover = 2206,
    PvpHome_Quests = 2207,
    PvpHome_RankTrophies = 2208,
    PvpHome_RankRewards = 2209,
    BountyBoard_Listing = 2300,
    BountyBoard_ListingDispatch = 2301,
    BountyBoard_ListingCollect = 2302,
    BountyBoard_Select_Reward = 2303,
    BountyBoard_Select_Requirement = 2304,
    BountyBoard_Select_Dispatch = 2305,
    BountyBoard_Close = 2306,
};

struct TagInfo
{
    Tag tag = Tag::None;
    std::string key; // of one cell; empty: all elements with the tag
};

enum class TagRequest
{
    NewHideRequest,    // the element keeps its place
    NewDisableRequest, // the element is deactivated
    CancelRequest
};

struct TagSetVisibility : Event<TagSetVisibility, const TagInfo&, bool>
{
};

struct TagDisableRequest : Event<TagDisableRequest, const TagInfo&, const Object* /*requester*/, TagRequest>
{
};

class Tagger;

// Fired when an element can be found by its tag, and when it no longer can.
struct TagEnableStateChanged : Event<TagEnableStateChanged, Tagger&, bool>
{
};

struct AwaitedPress;

class Tagger : public engine::Component
{
    REFLECTED(Tagger)
  public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    Tag GetTag() const { return _tag; }
    const std::string& Key() const { return _tagAdditional; }
    void SetTagInfo(Tag tag, std::string key = {});
    void SetAdditionalTagInfo(std::string key) { SetTagInfo(_tag, std::move(key)); }
    bool Matches(const TagInfo& wanted) const;

    // Returns the object that hints point at: the element itself, unless its template names a part of it.
    engine::SceneObject* Pivot() const;

    // Implemented by elements that can be pressed; see ZorvikButton.h.
    virtual bool HasButton() const { return false; }
    virtual bool CanBePressed() const { return false; }
    virtual void Await(AwaitedPress&) {} // repeated calls do nothing
    virtual Task<> SimulatePress() { return DoneTask(); }
    virtual void SetInteractable(bool) {}

  protected:
    virtual void OnSetVisibilityRequest(const TagInfo& wanted, bool isVisible);
    virtual bool ShouldBeVisible() const { return _tagEnabled && _requests.empty(); }
    virtual bool ShouldBeEnabled() const;
    void RecalculateVisibility();

    bool _tagEnabled = true; // set by the last TagSetVisibility

  private:
    void Register(bool isListed);
    Task<> WarnIfShared(Ref<Tagger> old);
    void OnTagDisableRequest(const TagInfo& wanted, const Object* requester, TagRequest request);

    Tag _tag = Tag::None;
    std::string _tagAdditional;
    bool _listensThroughDisable = false;
    Ref<engine::SceneObject> _optionalPivotOverride;
    std::map<const Object*, std::pair<TagInfo, TagRequest>> _requests; // by requester
    bool _isSwitchedOff = false;                                       // set by a NewDisableRequest
};

// A tagged widget that also shows and hides itself.
class Taggable : public Tagger
{
    REFLECTED(Taggable)
  public:
    void OnCreated() override;

  protected:
    void InternalSetEnableRequest(bool isEnabled);
    bool ShouldBeVisible() const override
    {
        return Tagger::ShouldBeVisible() && _canvasGroupShouldBeEnabled && _isWanted;
    }
    bool ShouldBeEnabled() const override { return true; } // requests only hide it

  private:
    bool _canvasGroupShouldBeEnabled = true; // false: the widget is never visible
    bool _isWanted = true;                   // set by the widget itself
};

// The tag of a button whose press can be awaited. It is beside the button, or above a pair or the faces of a tab.
class TaggedButton : public Tagger
{
    REFLECTED(TaggedButton)
  public:
    ZorvikButton* Button() const; // the normal button of a pair, or the visible face of a tab

    bool HasButton() const override { return Button(); }
    bool CanBePressed() const override;
    void Await(AwaitedPress& press) override;
    Task<> SimulatePress() override;
    void SetInteractable(bool interactable) override;
};

// Finds elements by their tags. If several have the same tag, the latest one counts.
class TagRegistry : public Service
{
  public:
    Tagger* Find(Tag tag, const std::string& key = {}) const;
    std::vector<Tagger*> FindAll(const TagInfo& wanted) const; // without a key, elements with any key

    // Returns the name of an element: "LevelSelect_Node.level_1_1".
    static std::string NameOf(Tag tag, const std::string& key = {});

  private:
    friend class Tagger;
    std::map<std::string, Ref<Tagger>> _taggers;
};
