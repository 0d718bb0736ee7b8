#pragma once
// One hero at a time, on a stage of his faction: who he is, and what makes him stronger.
//
//     HeroScreen::ShowBarracksView(sorted, index).Forget();            // his own, with all pages
//     HeroScreen::ShowCodexView(sorted, index).Forget();               // anybody
//
// The template names its pages; a new one is a HeroPage and a line there:
//
//     { "type": "HeroScreen", "ScreenKey": "hero", "tabs": ["@Tabs/Info", …], "pages": ["@Pages/Info", …] }
//
// Each page is told the hero when he is shown, and once in a frame when he, his gear or a balance has changed.
#include "services/Mark.h"
#include "services/heroes/HeroInstance.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ViewModel.h"
#include "widgets/Navigation.h"
#include "widgets/Tabs.h"
#include <map>

namespace home
{
class HomeStage;
}

namespace heroes
{
class HeroScreen;

class HeroPage : public ViewModel
{
    REFLECTED(HeroPage)
  public:
    virtual void ShowHero(const HeroRecord& hero) = 0;
    virtual bool HasDot(const HeroInstance&) const { return false; } // something can be done there

  protected:
    HeroScreen* Screen() const;
};

// What stands around the hero.
class HeroViewModel : public ViewModel
{
    REFLECTED(HeroViewModel)
  public:
    void ShowHero(const HeroInstance& hero, bool isOwned);

    PROPERTY(std::string, Name)
    PROPERTY(std::string, Stars)
    PROPERTY(std::string, Score)
    PROPERTY(bool, IsOwned)
    PROPERTY(bool, HasNeighbours) // others to go to
};

class HeroScreen : public ScreenController, public INavigatable, public engine::ILateFrameStep
{
    REFLECTED(HeroScreen)
  public:
    struct InitData
    {
        HeroRecords sortedHeroes;
        int selectedHeroIndex = 0;
        Instruction instruction; // "level_up": the page that is opened
    };

    static Task<> ShowBarracksView(HeroRecords heroes, int index, Instruction instruction = nullptr);
    static Task<> ShowCodexView(HeroRecords heroes, int index, Instruction instruction = nullptr);
    static Task<> ShowOne(const HeroRecord& hero); // for long presses on tiles

    // Asks for something that changes the hero. What is shown changes with the answer, in one moment: whether he got it.
    Task<bool> Improve(Task<bool> request);

    Task<> OnPreloadScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void OnLateFrame() override;

    Instruction ExtractNavigationInstruction(const Any& userData) const override;
    Task<bool> TryNavigate(std::string key, Instruction instruction) override;

  private:
    bool IsCodex() const { return ScreenKey() == "codex_hero"; }
    void Refresh();
    void SelectTab(int index);
    void OnTab(int index, const std::string& /*key*/) { SelectTab(index); }
    Task<> GoTo(int index);
    Task<> OnPrevious() { return GoTo(_index - 1); }
    Task<> OnNext() { return GoTo(_index + 1); }
    Task<> OnBack();
    Task<> ShowOnStage();

    void OnHeroUpdated(const HeroRecord&) { _isStale = true; }
    void OnHeroesRemoved(const std::vector<HeroUniqueId>& ids);
    void OnCurrencyChanged(const std::string&, int) { _isStale = true; }

    Ref<ZorvikButton> _back, _previous, _next;
    std::vector<Ref<TabWidget>> _tabs;
    std::vector<Ref<HeroPage>> _pages;
    std::vector<std::string> _tabKeys;

    HeroRecords _heroes;
    HeroRecord _hero; // the one that is shown, as he is now
    int _index = 0;
    bool _isStale = false, _isHeldBack = false;
    std::map<std::string, Ref<home::HomeStage>> _stages; // by backdrop
    Ref<home::HomeStage> _stage;
};
} // namespace heroes
