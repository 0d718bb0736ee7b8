#pragma once
// The player's books, by type. The selected one is shown on a stage, and can be opened.
//
//     co_await ShowRoute("ui-screen-summon");
#include "engine/draw/Color.h"
#include "engine/ui/Command.h"
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "ui/heroes/HeroCards.h"
#include "widgets/NavigationController.h"

namespace data
{
struct TomeDataT;
}

namespace engine
{
class Template;
}

namespace collectibles
{
class SummonResultsView;

struct TomeTypeModel
{
    std::string Id; // names its row in SO_TomeData
    const data::TomeDataT* Details = nullptr;
    std::vector<std::string> NftIds; // the player's books of this type; may be empty if it is always listed
};

using TomeType = std::shared_ptr<const TomeTypeModel>;

struct TomePressed : Event<TomePressed, const std::string& /*its type*/>
{
};

struct TomeSelected : Event<TomeSelected, const std::string& /*its type*/>
{
};

// Returns the types of books. Those that are always listed come first, then the others from the highest group down.
std::vector<TomeType> ListTomes();

class TomeTypeViewModel : public ViewModel
{
    REFLECTED(TomeTypeViewModel)
  public:
    void OnCreated() override;
    void SetModel(const Any& tome) override; // takes a TomeType

    PROPERTY(bool, IsSelected)
    PROPERTY(int, Quantity)
    PROPERTY(std::string, QuantityString)
    PROPERTY(std::string, Title)
    PROPERTY(std::string, Image)
    PROPERTY(std::string, ExpansionId) // the text on its ribbon
    PROPERTY(bool, ShouldShowExpansionRibbon)
    PROPERTY(std::string, RibbonColor)
    PROPERTY(std::shared_ptr<engine::Command>, TapCommand)

  private:
    Task<> OnTapCommand();
    void OnTomeSelected(const std::string& tomeId);

    TomeType _tome;
};

class SummonScreenViewModel : public ViewModel
{
    REFLECTED(SummonScreenViewModel)
  public:
    void OnCreated() override;

    void FetchTomeData();
    void RefreshScreen(); // keeps the selected type if it is still listed, otherwise selects the first
    void Update();        // does both when the player's books have changed

    LIST_PROPERTY(TomeType, TomeInventory)
    LIST_PROPERTY(heroes::HeroCardRecord, FeaturedVarnos)
    PROPERTY(TomeType, CurrentTomeType)
    PROPERTY(std::string, FeaturedTitle)
    PROPERTY(std::string, TomeTitle)
    PROPERTY(std::string, TomeDescription)
    PROPERTY(std::string, ExpansionTitle)
    PROPERTY(std::string, TomeImage)
    PROPERTY(bool, IsShopLocked)
    PROPERTY(std::shared_ptr<engine::Command>, SummonCommand)
    PROPERTY(std::shared_ptr<engine::Command>, ShowDropRatesCommand)

  private:
    void OnTomePressed(const std::string& tomeId);
    bool CanSummonVarno() const;
    Task<> OnSummonVarno();
    Task<> Summon();
    Task<> OnShowDropRates();

    bool _isSummoning = false;
    std::string _opened; // the last book, whose hero may not have arrived yet
};

class SummonScreenController : public ScreenController, public ITutorialLoader, public IHasNavigationController
{
    REFLECTED(SummonScreenController)
  public:
    SummonResultsView* Stage() const { return _stage.Get(); }

    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::NonCombat; }
    Tag GetBackButtonTag() const override { return Tag::Summon_BackButton; }

    Task<> OnPreloadScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

  private:
    SummonScreenViewModel& Model() const;
    void OnNftsUpdated();
    void OnTomeSelected(const std::string& tomeId);
    Task<> ShowTome(std::string prefab);
    void OnMarketplaceButton();
    Task<> OnShopButton();

    engine::Share<engine::Template> _stageTemplate;
    Ref<SummonResultsView> _stage;
    std::string _shownTome; // the template of the shown book
    Ref<ZorvikButton> _marketplaceButton;
};
} // namespace collectibles
