#pragma once
// Two lists: the heroes of the player, and the codex with every hero that can be obtained, fully upgraded.
//
//     ShowRoute("ui-screen-barracks", NavigationInstruction::From("codex | hero_tide_guard")).Forget();
#include "toolkit/screens/ScreenController.h"
#include "ui/heroes/HeroCards.h"
#include "ui/heroes/HeroFiltersDialog.h"
#include "widgets/Navigation.h"
#include "widgets/Tabs.h"

enum class HeroesSortType : std::int32_t;

namespace engine
{
class DropDown;
}

namespace heroes
{
class BarracksScreen : public ScreenController, public INavigatable, public engine::ILateFrameStep
{
    REFLECTED(BarracksScreen)
  public:
    static bool HasSeenCodex(); // whether the player has opened the codex on this device

    Task<> WillBeginScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    void OnEnabled() override;
    void OnLateFrame() override;

    Task<bool> TryNavigate(std::string key, Instruction instruction) override;

  private:
    struct Tab
    {
        HeroRecords heroes; // all heroes, before filtering
        HeroesSortType sortType;
        bool descends = true;
    };

    Tab& Current() { return _isCodex ? _codex : _inventory; }
    void CollectHeroes();
    HeroRecords Filtered(const HeroFilters& filters);
    void ShowHeroes();
    void ShowFirstHeroes();
    void FillCell(const HeroRecord& hero, HeroThumbnailCell& cell);
    void SetTab(int index, const std::string& key);
    void SetSortOptions();
    void OnSortChosen(int option);
    void OnDirectionButton();
    void OnFilterButton();
    void OnFilters(const HeroFilters& filters, HeroFiltersDialog& dialog);
    Task<> OnHeroSelected(const HeroRecord& hero);
    Task<> OpenHero(HeroRecords heroes, const HeroRecord& hero, Instruction instruction);
    Task<> OnBack();
    void OnHeroesChanged() { _isStale = true; }

    std::vector<HeroesSortType> _sortOptionsOrder;
    Ref<engine::SceneObject> _descendingMark, _ascendingMark, _codexDot;
    Ref<engine::DropDown> _sorting;
    Ref<ThemedZorvikButton> _filter;
    Ref<HeroSelectGrid> _grid;
    std::vector<Ref<TabWidget>> _tabs; // for the player's heroes, and for the codex

    Tab _inventory, _codex;
    HeroFilters _filters; // shared by both tabs
    HeroRecords _shown;
    bool _isCodex = false, _isStale = false;
};
} // namespace heroes
