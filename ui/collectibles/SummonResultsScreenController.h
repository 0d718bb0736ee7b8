#pragma once
// A book opens, and somebody comes out of it: a hero whom the player was given, or an enemy whom a tutorial presents.
//
//     co_await SummonResultsScreenController::Show("moss_book", reward);      // ends when the screen is there
//
// The address of a book is that of its template, the TomePrefab of its row. What can't be loaded is left out.
#include "toolkit/screens/ScreenController.h"

namespace data
{
struct EnemyDataT;
}

namespace engine
{
class Template;
}

namespace gamemsg
{
struct RewardT;
}

namespace heroes
{
class HeroPreviewController;
}

namespace collectibles
{
class SummonResultsView;
class SummonResultsViewModel;

// One hero or enemy that a book has brought.
struct Summonable
{
    std::shared_ptr<const gamemsg::RewardT> Reward; // a hero, with the id by which the player owns him
    const data::EnemyDataT* EnemyData = nullptr;

    bool IsReward() const { return Reward != nullptr; }
};

class SummonResultsScreenController : public ScreenController
{
    REFLECTED(SummonResultsScreenController)
  public:
    struct InitData
    {
        Summonable summonable;
        std::string tomeAssetAddress;
        Ref<SummonResultsView> before; // where the player sees the book already
    };

    static Task<> Show(std::string tomeAssetAddress, std::shared_ptr<const gamemsg::RewardT> reward,
                       SummonResultsView* before = nullptr);
    static Task<> Show(std::string tomeAssetAddress, Summonable summonable, SummonResultsView* before = nullptr);
    static Task<> ShowForUnit(std::string tomeAssetAddress, Summonable summonable); // "ui-screen-unit_summon_results"

    SummonResultsView* View() const; // the book's place in the world; nothing while it loads

    Task<> OnPreloadScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

  private:
    SummonResultsViewModel& Model() const;
    void OnTomeTapped();
    void OnSkipTapped();
    void OnHeroShown();
    void OnHeroInfoStarted();
    void OnPortraitTapped();
    Task<> OnCollect();

    engine::Share<engine::Template> _stageTemplate;
    Ref<SummonResultsView> _stage;
    Ref<ZorvikButton> _heroPortrait;
    Ref<heroes::HeroPreviewController> _heroInfoDisplay;
    Vec2 _heroPortraitTooltipOffset;
};
} // namespace collectibles
