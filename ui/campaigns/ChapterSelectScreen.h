#pragma once
// Lists the chapters of the story, or the dungeons of one kind: one class for three screens.
//
//     co_await ChapterSelectScreen::Show("chapter_1_normal");      // opens the screen that has this campaign
#include "KeltoGameDataTypes/Enums.h"
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "widgets/NavigationController.h"

class ScrollRectHelpers;

namespace data
{
struct CampaignDataT;
}

namespace campaigns
{
class DifficultyOptions;
class StarProgressionViewModel;

class CampaignMapNode : public engine::Component
{
    REFLECTED(CampaignMapNode)
  public:
    using Callback = Delegate<Task<>(std::string /*campaign*/)>; // the button waits for the task

    void InitWithCampaignData(const data::CampaignDataT& campaign, Callback onLevelSelect, Callback onLockedSelect);
    std::string CampaignID() const;
    bool IsVisible() const; // whether the campaign is open now

    void OnEnabled() override;

  private:
    Task<> KeepFresh();
    Task<> RefreshView();
    void ShowSchedule();
    std::string GetTimespanInfoText() const;
    Task<> OnClick();

    const data::CampaignDataT* _campaign = nullptr;
    Callback _onClickAction, _onLockedSelected;
    Turns _refreshes;
    Task<> _refreshing = DoneTask();

    std::string _activeTheme, _inactiveTheme, _chapterStarStringId = "text_chapter_stars";
    Ref<ZorvikText> _chapterName, _description, _starCountText, _normalTimespanInfo, _paidTimespanInfo;
    Ref<engine::SceneObject> _normalTimespanContainer, _paidTimespanContainer;
    std::vector<Ref<engine::SceneObject>> _availableImages, _unavailableImages;
};

class ChapterSelectScreen : public ScreenController,
                            public INavigatable,
                            public IHasNavigationController,
                            public ITutorialLoader
{
    REFLECTED(ChapterSelectScreen)
  public:
    struct InitData
    {
        data::LevelCategory category{};
        Instruction navInstruction;
    };

    static Task<> ShowCampaign(Instruction instruction);
    static Task<> ShowDungeon(Instruction instruction);
    static Task<> ShowEquipmentDungeon(Instruction instruction);
    static Task<> Show(std::string campaignId, Instruction instruction = nullptr);

    Task<bool> TryNavigate(std::string key, Instruction instruction) override; // `key` is a campaign
    Instruction ExtractNavigationInstruction(const Any& userData) const override;
    Tag GetBackButtonTag() const override { return Tag::ChapterSelect_BackButton; }
    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::NonCombat; }

    Task<> OnPreloadScreen(Any userData) override;
    Task<> WillBeginScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;

  private:
    void UpdateChapterMap();
    Task<> FetchStarProgressionData();
    bool IsDifficultyUnlocked(data::Difficulty difficulty) const;
    void OnDifficultySelected(data::Difficulty difficulty);
    void OnDailyRollover();
    Task<> OnChapterSelected(std::string campaignId);
    Task<> LockedLevelSelected(std::string campaignId);
    void ScrollToChapter(const std::string& campaignId) const;
    CampaignMapNode* NodeOf(const std::string& campaignId) const;

    InitData _initData;
    data::Difficulty _selectedDifficulty{};

    std::string _lockedLevelText;
    Ref<engine::SceneObject> _chapterNodesParent, _scrollToTarget;
    Ref<ScrollRectHelpers> _scrollHelper;
    Ref<DifficultyOptions> _difficultyOptions;
    Ref<StarProgressionViewModel> _starProgressionViewModel;
};
} // namespace campaigns
