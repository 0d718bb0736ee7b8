#pragma once
// One hero at a time, on the stage of its faction, with pages to learn about the hero and to improve it.
//
//     HeroScreen::ShowBarracksView(sorted, index).Forget();            // the player's own heroes, with all pages
//     HeroScreen::ShowCodexView(sorted, index).Forget();               // any heroes, even unowned ones
//
// The template has a table of its tabs; a new one is a HeroPage and a row there:
//
//     { "type": "HeroScreen", "ScreenKey": "hero", "strip": "@Tabs", "tabs": [
//         { "name": "info", "icon": "atlas-icons[info]", "title": "title_hero", "page": "@Pages/Info" }, … ] }
//
// Dragging on the stage turns the hero.
#include "ZorvikCore/Logger.h"
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/heroes/HeroStages.h"
#include "ui/heroes/HeroTabs.h"
#include "ui/heroes/HeroViewModel.h"
#include "widgets/Navigation.h"

class InteractionAreaWidget;

namespace net
{
class ServerCommunicator;
}

namespace heroes
{
// Base class of pages about a hero. While visible, a page shows the hero of the nearest HeroViewModel above it.
class HeroPage : public ViewModel
{
    REFLECTED(HeroPage)
  public:
    virtual void ShowHero(const HeroModel& hero) = 0;
    virtual bool HasDot(const HeroInstance&) const { return false; } // whether something can be improved on this page

    void OnEnabled() override;
    void OnDisabled() override;

  protected:
    HeroViewModel* View() const;

    // Returns whether the server has granted a request for a hero. A refusal is only logged.
    template <class Result>
    static Task<bool> HasSucceeded(Task<Result> request, std::string error, std::string heroId)
    {
        const Result result = co_await request;
        if (result != Result::Success)
            Logger::Error(error, ::Owner::Default, {{"result", ToText(result)}, {"heroId", heroId}});
        co_return result == Result::Success;
    }

  private:
    void OnPropertyChanged(const PropertyChange& change);
};

struct TabConfig
{
    RECORD(TabConfig)
    std::string name; // used by instructions and tutorials
    std::string icon;
    std::string title;
    Tag tutorialTag = Tag::None;
    Ref<HeroPage> page;
};

class HeroScreen : public ScreenController, public INavigatable, public ITutorialLoader
{
    REFLECTED(HeroScreen)
  public:
    struct InitData
    {
        HeroRecords sortedHeroes;
        int selectedHeroIndex = 0;
        Instruction instruction; // "level_up" opens that page
    };

    static Task<> ShowBarracksView(HeroRecords heroes, int index, Instruction instruction = nullptr);
    static Task<> ShowCodexView(HeroRecords heroes, int index, Instruction instruction = nullptr);
    static Task<> ShowOne(const HeroRecord& hero); // shows a single hero after a long press on its tile

    void OnCreated() override;
    Task<> OnPreloadScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    void OnEnabled() override;
    void OnDisabled() override;

    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::NonCombat; }

    Instruction ExtractNavigationInstruction(const Any& userData) const override;
    Task<bool> TryNavigate(std::string key, Instruction instruction) override;

  private:
    bool IsCodex() const { return ScreenKey() == "codex_hero"; }
    HeroViewModel* View() const { return &Host()->Need<HeroViewModel>(); }
    void OnPropertyChanged(const PropertyChange& change);
    void AddTab(const TabConfig& config);
    bool HasDot(int tab) const;
    void OnTabActivated(int index);
    Task<> BeginTutorial(std::string tab);
    Task<> GoTo(int index);
    Task<> OnPrevious() { return GoTo(_index - 1); }
    Task<> OnNext() { return GoTo(_index + 1); }
    Task<> OnBack();
    void OnHeroesRemoved(const std::vector<HeroUniqueId>& ids);
    void OnNewSession(net::ServerCommunicator&);
    Task<> RemoveMissingHeroes();
    void OnLeveledUp();
    void OnEvolved() { ShowEvolved().Forget(); }
    Task<> ShowEvolved(); // the hero may look different now
    void OnAscended() { _stages->Celebrate("Ascension"); }
    void OnRankedUp() { _stages->Celebrate("RankUp"); }
    void OnStageTouched();
    void OnStageLeft();
    Task<> OnLock();
    void OnLockChanged(const std::string& id, bool isLocked);

    Ref<InteractionAreaWidget> _heroViewerInteraction;
    Ref<engine::SceneObject> _message; // floating messages appear here
    Ref<HeroTabs> _strip;
    std::vector<TabConfig> _tabs;

    HeroRecords _heroes;
    int _index = 0;
    Owned<HeroStages> _stages = Make<HeroStages>();
};
} // namespace heroes
