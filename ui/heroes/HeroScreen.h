#pragma once
// One hero at a time, on a stage of his faction: who the hero is, and what makes him stronger.
//
//     HeroScreen::ShowBarracksView(sorted, index).Forget();            // the player's own, with all pages
//     HeroScreen::ShowCodexView(sorted, index).Forget();               // any heroes
//
// The template names its pages; a new one is a HeroPage and a line there:
//
//     { "type": "HeroScreen", "ScreenKey": "hero", "tabs": ["@Tabs/Info", …], "pages": ["@Pages/Info", …] }
//
// A finger on the stage turns the hero.
#include "ZorvikCore/Logger.h"
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/heroes/HeroStages.h"
#include "ui/heroes/HeroViewModel.h"
#include "widgets/Navigation.h"
#include "widgets/Tabs.h"

class InteractionAreaWidget;

namespace net
{
class ServerCommunicator;
}

namespace heroes
{
// A page follows the nearest HeroViewModel above it while it is seen.
class HeroPage : public ViewModel
{
    REFLECTED(HeroPage)
  public:
    virtual void ShowHero(const HeroModel& hero) = 0;
    virtual bool HasDot(const HeroInstance&) const { return false; } // something can be improved on this page

    void OnEnabled() override;
    void OnDisabled() override;

  protected:
    HeroViewModel* View() const;

    // Whether the server has granted a request for a hero. A refusal is only logged.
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
    static Task<> ShowOne(const HeroRecord& hero); // for long presses on tiles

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
    void ShowDots();
    void SelectTab(int index);
    Task<> BeginTutorial(std::string tab);
    void OnTab(int index, const std::string& /*key*/) { SelectTab(index); }
    Task<> GoTo(int index);
    Task<> OnPrevious() { return GoTo(_index - 1); }
    Task<> OnNext() { return GoTo(_index + 1); }
    Task<> OnBack();
    void OnHeroesRemoved(const std::vector<HeroUniqueId>& ids);
    void OnNewSession(net::ServerCommunicator&);
    Task<> LeaveOutWhoHasGone();
    void OnLeveledUp();
    void OnEvolved() { ShowEvolved().Forget(); }
    Task<> ShowEvolved(); // he may look another way now
    void OnAscended() { _stages->Celebrate("Ascension"); }
    void OnRankedUp() { _stages->Celebrate("RankUp"); }
    void OnStageTouched();
    void OnStageLeft();
    Task<> OnLock();
    void OnLockChanged(const std::string& id, bool isLocked);

    Ref<InteractionAreaWidget> _heroViewerInteraction;
    Ref<engine::SceneObject> _message; // where messages rise
    std::vector<Ref<TabWidget>> _tabs;
    std::vector<Ref<HeroPage>> _pages;
    std::vector<std::string> _tabKeys;

    HeroRecords _heroes;
    int _index = 0;
    Owned<HeroStages> _stages = Make<HeroStages>();
};
} // namespace heroes
