#pragma once
// The classic reveal of several heroes from one book. They appear one by one, duplicates with few stars can be skipped,
// and in the end all are shown side by side and can be viewed again. "ui-screen-summoned_heroes"
//
//     co_await SummonResultsScreen::Show(rewards, true);
#include "net/Records.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/collectibles/spare/HeroSummonTimeline.h"

class ThemedZorvikTextButton;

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
class SummonedHeroResultCell;

class SummonResultsScreen : public ScreenController
{
    REFLECTED(SummonResultsScreen)
  public:
    using Rewards = net::Records<gamemsg::RewardT>;

    struct InitData
    {
        Rewards rewards;
        bool multiPull = false;
    };

    static Task<> Show(Rewards rewards, bool isMultiPull);

    // Returns all heroes in random order, but each new one before its duplicates.
    static HeroResults ProcessRewards(const Rewards& rewards);

    Task<> OnPreloadScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

  private:
    Task<> LoadSummonData();
    void OnShowHeroEvent() { StartNextHeroReveal().Forget(); }
    Task<> StartNextHeroReveal();
    Task<> NextHeroRequestProcess();
    Task<> SetupHero();
    void ShowMultiSummonResults();
    void HideHero();
    void SkipDuplicates();
    bool IsSkippable() const; // whether the next hero may be skipped
    bool IsAtEnd() const { return _showIndex >= _summonResults.size(); }

    void OnBookTap();
    Task<> OnSkipButton();
    Task<> OnNextCollectButton();
    Task<> OnBackButton();
    void OnPostHeroSelected(int index);

    engine::Share<engine::Template> _stageTemplate, _cellTemplate;
    Ref<HeroSummonTimelineInterface> _summonTimeline;
    Ref<ZorvikButton> _skipButton, _bookButton;
    Ref<ThemedZorvikTextButton> _collectButton;
    Ref<heroes::HeroPreviewController> _heroInfoDisplay;
    Ref<engine::SceneObject> _newHeroContainer, _darkenScreenOverlay, _summonedHeroesContainer;
    float _summonInfoDelay = 0.5f; // seconds
    int _skipHeroStarThreshold = 5;

    HeroResults _summonResults;
    std::vector<Ref<SummonedHeroResultCell>> _summonedHeroCells;
    std::size_t _showIndex = 0; // the index of the next hero
    bool _multipleHeroes = false, _skipFeatureUnlocked = false, _skipWasPressed = false;
    bool _showingMultiPullResults = false, _showingPostHeroPreview = false, _disableCollectButton = false;
    Turns _reveals;
};
} // namespace collectibles
