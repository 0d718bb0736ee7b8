#pragma once
// The shelves of the shop: a tab for each aisle, and the offers of the selected one. The shop's screen has a
// ShopController, and so does ShopInlineDialog, which only has the offers that contain one currency.
//
//     _shop->OnBeginScreen("", Delegate<void(const std::vector<Text>&)>::To<&ShopScreen::ResetCurrencyWidgets>(this));
//     _shop->TryOpenAisle("tomes");
#include "KeltoGameDataTypes/Enums.h"
#include "engine/assets/Template.h"
#include "engine/ui/Signal.h"
#include "toolkit/ui/ObservableList.h"
#include "ui/store/ShopOfferCell.h"
#include "widgets/Tabs.h"

namespace data
{
struct StoreAislesDataT;
}

class ListBinding;

namespace store
{
class ShopTabWidget : public TabWidget
{
    REFLECTED(ShopTabWidget)
  public:
    void SetAisle(const data::StoreAislesDataT& aisle);
    void ShowDot(bool hasDot);

  private:
    Task<> SetImage(Ref<engine::Image> image, std::string address, const char* face);

    Ref<engine::Image> _onImage, _offImage;
    Ref<engine::SceneObject> _redDot;
};

struct OfferSizeTemplate
{
    RECORD(OfferSizeTemplate)
    data::ShopOfferSize size{};
    engine::Share<engine::Template> offer;
};

class ShopController : public ViewModel, public IOfferHost
{
    REFLECTED(ShopController)
  public:
    using CurrencyWidgets = Delegate<void(const std::vector<Text>& /*currencies*/)>;

    // If `forcedAisle` names a currency, there is only one aisle, with the offers that contain it.
    void OnBeginScreen(std::string forcedAisle, CurrencyWidgets setCurrencyWidgets = {});
    bool TryOpenAisle(std::string_view aisleId); // case-insensitive
    void EndScreen();                            // tells the server which new offers were seen

    void OnOfferPressed(OfferRow offer) override;
    void OnOfferChanged() override;
    bool HasDot(OfferRow offer) const override;

    void OnEnabled() override;

    engine::Signal<> purchaseEnded; // also fired after a failed purchase; rewards have been shown by then

    LIST_PROPERTY(OfferRow, Offers)

  private:
    struct Aisle
    {
        std::string id;
        const data::StoreAislesDataT* row = nullptr;
        std::vector<OfferRow> offers;
        Ref<ShopTabWidget> tab;
    };

    void CreateStoreAisles();
    void Refresh();
    void AddOfferToAisle(OfferRow offer);
    void SelectAisle(const Aisle& aisle);
    void ShowOffers(const Aisle& aisle);
    Aisle* FindAisle(std::string_view id);
    void OnAisleTabClicked(int, const std::string& aisleId) { TryOpenAisle(aisleId); }
    void OnStoreOffersUpdated();
    Task<> AskAgain();
    Task<> Buy(OfferRow offer);
    const engine::SceneObject* TemplateOf(const Any& offer) const;

    std::vector<OfferSizeTemplate> _offerSizeTemplates;
    engine::Share<engine::Template> _tabTemplate;
    Ref<engine::SceneObject> _tabContainer;
    Ref<ListBinding> _scrollViewContent;

    std::vector<Aisle> _aisles; // in the order of their tabs
    std::string _forcedAisle, _currentAisleId;
    CurrencyWidgets _setCurrencyWidgets;
    std::set<std::string> _dots;                      // shown offers that the player sees for the first time today
    std::set<std::string> _updateNotifiedStoreOffers; // new offers that the player has seen, for the server
};
} // namespace store
