#pragma once
// The screen on which a book opens and reveals a hero that the player received, or an enemy that a tutorial presents.
//
//     co_await SummonResultsScreenController::Show("moss_book", reward);      // ends when the screen has opened
//
// The address of a book is that of its template: the TomePrefab of its row. Assets that can't be loaded are left out.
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

// A hero or enemy that comes out of a book.
struct Summonable
{
    std::shared_ptr<const gamemsg::RewardT> Reward; // a hero, with the UniqueId under which the player owns it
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
        Ref<SummonResultsView> before; // the view that already shows the book, if any
    };

    static Task<> Show(std::string tomeAssetAddress, std::shared_ptr<const gamemsg::RewardT> reward,
                       SummonResultsView* before = nullptr);
    static Task<> Show(std::string tomeAssetAddress, Summonable summonable, SummonResultsView* before = nullptr);
    static Task<> ShowForUnit(std::string tomeAssetAddress, Summonable summonable); // "ui-screen-unit_summon_results"

    SummonResultsView* View() const; // the book's stage in the world; null while it loads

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
