#pragma once
// Lets the player choose an avatar among their heroes.
//
//     const std::string heroId = co_await GridSelectionAvatarModal::Ask();       // empty if cancelled
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/lists/ScrollViewContentController.h"

namespace data
{
struct HeroDataT;
}

namespace engine
{
class Image;
class Material;
} // namespace engine

namespace home
{
class AvatarSelect : public ScrollViewContentCell
{
    REFLECTED(AvatarSelect)
  public:
    void Init(const data::HeroDataT& hero, bool hasHero);
    void SetChosen(bool isChosen);
    Task<> OnContentCellSelected() override; // ignores heroes that the player doesn't own

  private:
    Task<> LoadPicture(std::string icon);

    Ref<engine::Image> _hero;
    Ref<engine::SceneObject> _chosen;
    engine::Share<engine::Material> _grayscaleMaterial;
    bool _hasHero = false;
    Turns _pictures;
};

// Base class of dialogs in which the player picks an item from a grid.
class GridSelectionModal : public ScreenDialogController, public IScrollViewContentControllerDataSource
{
    REFLECTED(GridSelectionModal)
  public:
    int NumberOfCellsInTable() const override { return 0; }
    void ConfigureCellForIndex(ScrollViewContentCell&, int) override {}

  protected:
    void RecreateCells();
    ScrollViewContentController* Grid() const { return _controller.Get(); }

  private:
    Ref<ScrollViewContentController> _controller;
};

class GridSelectionAvatarModal : public GridSelectionModal
{
    REFLECTED(GridSelectionAvatarModal)
  public:
    static Task<std::string> Ask();

    Task<> OnBeginScreen(Any userData) override;

    int NumberOfCellsInTable() const override { return static_cast<int>(_orderedHeroes.size()); }
    void ConfigureCellForIndex(ScrollViewContentCell& cell, int index) override;
    void CellSelected(ScrollViewContentCell& cell, int index) override;

  private:
    Task<> ConfirmPressed();
    Task<> ShowCurrentHero();

    struct Choice
    {
        const data::HeroDataT* row;
        std::string id;
        bool isOwned;
    };

    Ref<engine::Image> _currentHero;
    std::vector<Choice> _orderedHeroes; // the player's own first, then sorted by stars
    std::string _selectedHeroId;
    std::shared_ptr<std::string> _answer;
    Turns _pictures;
};
} // namespace home
