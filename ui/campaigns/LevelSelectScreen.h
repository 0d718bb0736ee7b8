#pragma once
// The map of a campaign, with a panel about the level in focus.
//
//     co_await LevelSelectScreen::Show("chapter_1_normal", NavigationInstruction::From("level_1_2 | battle"));
//
// The instruction names a level and, optionally, what to open: "battle" for its team, or else its panel ("select").
#include "KeltoGameDataTypes/Enums.h"
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/campaigns/LevelMap.h"
#include "widgets/NavigationController.h"

class CurrencyWidget;

namespace data
{
struct CampaignDataT;
}

namespace campaigns
{
class DifficultyOptions;
class LevelInfoDialog;
class StarProgressionViewModel;

class LevelSelectScreen : public ScreenController,
                          public INavigatable,
                          public IHasNavigationController,
                          public ITutorialLoader
{
    REFLECTED(LevelSelectScreen)
  public:
    struct InitData
    {
        std::string campaignId;
        Instruction navigationInstruction;
    };

    static Task<> Show(std::string campaignId, Instruction instruction = nullptr);

    const std::string& LevelCampaignID() const { return _campaignId; }

    // Selects a level, or the previous one if the level is still locked. On an open screen, `opens` also shows the
    // panel of an unlocked level.
    Task<> PreselectLevel(std::string levelId, bool opens);

    Task<bool> TryNavigate(std::string key, Instruction instruction) override;
    Instruction ExtractNavigationInstruction(const Any& userData) const override;
    Tag GetBackButtonTag() const override { return Tag::LevelSelect_BackButton; }
    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::NonCombat; }

    Task<> OnPreloadScreen(Any userData) override;
    Task<> WillBeginScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    Task<> ScreenWillAppear(bool isFirstAppearance) override;
    void ScreenDidAppear(bool isFirstAppearance) override;

    void OnEnabled() override;
    void OnBackgroundTap(); // called by the template

  private:
    using Levels = std::vector<const data::LevelDataT*>;

    Task<> LoadLevelMap();
    void InitLoadedLevelMap();
    void InitTestLevels();
    void OnSessionResumed();
    Task<bool> CheckTutorial(TutorialChoice choice);

    void CalculateStartAndEndNodes();
    void WalkTo(int endNode);
    Task<> FinishAppearing(bool isFirstAppearance);
    LevelMapNode* NodeOf(const data::LevelDataT* level) const;
    Task<> ScrollToLevel(const data::LevelDataT* level, bool animate);
    Task<> OpenPanel(const data::LevelDataT* level, bool animate);
    void ClosePanel();
    Task<> OnNodeTapped(const data::LevelDataT& level, LevelMapNode&) { return OpenPanel(&level, true); }
    Task<> OnLockedNodeTapped(const data::LevelDataT& level, LevelMapNode& node);
    Task<> OnBattle(const data::LevelDataT& level) { return InitBattle(level, false); }
    Task<> OnAutobattle(const data::LevelDataT& level) { return InitBattle(level, true); }
    static Task<> InitBattle(const data::LevelDataT& level, bool isAuto);

    const data::CampaignDataT* GetAlternativeDifficultyCampaign(data::Difficulty difficulty) const;
    bool IsDifficultyUnlocked(data::Difficulty difficulty) const;
    void OnDifficultySelected(data::Difficulty difficulty);
    Task<> LeaveWhenClosed();
    Task<> GoBack();

    std::string _campaignId;
    data::LevelCategory _category{};
    data::Difficulty _difficulty{};
    Ref<LevelsMapContainer> _currentMapContainer;
    std::vector<Ref<LevelMapNode>> _nodes; // in the order of the levels
    int _startNode = 0, _endNode = 0;      // the hero walks from the node last shown to the newest
    int _nodeToFocusOn = -1;
    bool _isShown = false;
    bool _checkStorePopupUponScreenAppear = false;
    const data::LevelDataT* _battleToOpen = nullptr; // the level whose team the instruction opens

    std::string _lockedLevelText;
    Ref<ZorvikButton> _levelListButton;
    Ref<ZorvikText> _title;
    Ref<engine::SceneObject> _levelsMapParent, _scrollToTarget;
    Ref<engine::SceneObject> _raisedHeader; // covers levels that the panel has moved up
    Ref<LevelInfoDialog> _levelInfoPopup;
    Ref<CurrencyWidget> _energy;
    Ref<LevelSelectPanel> _levelSelectPanel;
    Ref<StarProgressionViewModel> _starProgressionViewModel;
    Ref<DifficultyOptions> _difficultyOptions;
};
} // namespace campaigns
