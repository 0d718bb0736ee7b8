#pragma once
// The heroes of the game data in a list, and a dialog about the one that is tapped.
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "toolkit/ui/lists/ScrollViewContentController.h"

namespace sample
{
struct HeroStat
{
    std::string icon, value;
};

// In a row of the list below.
class HeroStatViewModel : public ViewModel
{
    REFLECTED(HeroStatViewModel)
  public:
    void SetModel(const Any& stat) override;

    PROPERTY(std::string, Icon)
    PROPERTY(std::string, Value)
};

class HeroCard : public ViewModel
{
    REFLECTED(HeroCard)
  public:
    void SetModel(const Any& heroId) override;

    PROPERTY(std::string, HeroName)
    PROPERTY(std::string, Description)
    PROPERTY(std::string, Portrait)
    PROPERTY(std::string, Frame)
    PROPERTY(std::string, ElementIcon)
    PROPERTY(std::string, Stars)
    LIST_PROPERTY(std::shared_ptr<HeroStat>, Stats)
};

// Beside the list that it fills.
class HeroCardList : public engine::Component, public IScrollViewContentControllerDataSource
{
    REFLECTED(HeroCardList)
  public:
    void OnCreated() override;

    int NumberOfCellsInTable() const override { return static_cast<int>(_heroIds.size()); }
    void ConfigureCellForIndex(ScrollViewContentCell& cell, int index) override;
    void CellSelected(ScrollViewContentCell& cell, int index) override;

  private:
    const std::string& HeroId(int index) const { return _heroIds.at(static_cast<std::size_t>(index)); }

    std::vector<std::string> _heroIds; // the rarest first
};

class HeroesScreen : public ScreenController
{
    REFLECTED(HeroesScreen)
  public:
    Task<> OnBeginScreen(Any userData) override;

  private:
    Task<> GoBack();

    Ref<ZorvikButton> _back;
};

// About the hero whose id it is given.
class HeroCardDialog : public ScreenDialogController
{
    REFLECTED(HeroCardDialog)
  public:
    Task<> WillBeginScreen(Any heroId) override;

  private:
    Ref<ZorvikButton> _close;
};
} // namespace sample
