#include "ui/store/ShopController.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/Words.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "net/ServerCommunicator.h"
#include "services/GameDefs.h"
#include "services/above/IShopDialogs.h"
#include "services/above/ITutorials.h"
#include "services/store/StoreService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ListBinding.h"
#include "toolkit/ui/Tagger.h"
#include "widgets/URLHelper.h"
#include <algorithm>

using namespace engine;

namespace store
{
REFLECT(ShopTabWidget, TabWidget, Field(_onImage), Field(_offImage), Field(_redDot))
REFLECT(OfferSizeTemplate, void, Field(size), Field(offer))
REFLECT(ShopController, ViewModel, Read(Offers), Field(_offerSizeTemplates), Field(_tabTemplate), Field(_tabContainer),
        Field(_scrollViewContent))

static StoreService& Store()
{
    return The<StoreService>();
}

static bool IsSame(std::string_view a, std::string_view b)
{
    return ToLower(a) == ToLower(b);
}

// --- tabs

void ShopTabWidget::SetAisle(const data::StoreAislesDataT& aisle)
{
    SetText(Translate(aisle.AisleDisplayId));
    SetImage(_offImage, aisle.DisplayImageOff, "DisplayImageOff").Forget();
    SetImage(_onImage, aisle.DisplayImageOn, "DisplayImageOn").Forget();
    for (auto* tagger : Host()->GetInChildren<Tagger>(Inactive::Include)) tagger->SetTagInfo(Tag::Shop_Tab, aisle.Id);
}

Task<> ShopTabWidget::SetImage(Ref<Image> image, std::string address, const char* face)
{
    if (!image || address.empty()) co_return;
    const auto sprite = co_await LoadToGroup<Sprite>(address, "ui_shop");
    if (!sprite)
        Logger::Error("missing shop image", Owner::Default, {{"aisle", TabId()}, {"image", address}, {"face", face}});
    else if (image)
        image->SetSprite(sprite);
}

void ShopTabWidget::ShowDot(bool hasDot)
{
    _redDot->SetActive(hasDot);
}

// --- opening and closing

void ShopController::OnBeginScreen(std::string forcedAisle, CurrencyWidgets setCurrencyWidgets)
{
    _forcedAisle = std::move(forcedAisle);
    _currentAisleId = _forcedAisle.empty() ? "featured" : _forcedAisle;
    _setCurrencyWidgets = std::move(setCurrencyWidgets);
    _scrollViewContent->SetTemplateChooser(ListBinding::TemplateChooser::To<&ShopController::TemplateOf>(this));

    CreateStoreAisles();
    Refresh();
}

void ShopController::EndScreen()
{
    const auto seen = std::exchange(_updateNotifiedStoreOffers, {});
    if (!seen.empty())
        The<net::ServerCommunicator>().UpdateNotifiedStoreOffers({seen.begin(), seen.end()},
                                                                 SO_GameDefs::Current().STORE_NOTIFY_INTERVAL_MINUTES);
}

void ShopController::OnEnabled()
{
    HearWhileEnabled<StoreOffersWereUpdated, &ShopController::OnStoreOffersUpdated>();
}

// Refreshes the offers, but not before the tutorial that points at them has been played.
void ShopController::OnStoreOffersUpdated()
{
    const std::string& tutorial = SO_GameDefs::Current().STORE_IGNORES_LIVE_REFRESHES_UNTIL_TUTORIAL;
    const auto* tutorials = ServicesManager::Get<ITutorials>();
    if (tutorial.empty() || !tutorials || !tutorials->IsTutorialNotComplete(tutorial)) Refresh();
}

// --- aisles

void ShopController::CreateStoreAisles()
{
    if (!_forcedAisle.empty())
    {
        _aisles.push_back({.id = _forcedAisle});
        return;
    }
    const auto* rows = AllRows<SO_StoreAislesData>();
    const auto& checker = The<ConditionsChecker>();
    if (!rows || !_tabTemplate) return;
    for (const std::string_view id : rows->GetKeys())
    {
        const auto* row = rows->GetItem(id);
        if (checker.IsShown(*row)) _aisles.push_back({.id = row->Id, .row = row});
    }
    StableSort(_aisles, [](const Aisle& a, const Aisle& b) { return a.row->Priority < b.row->Priority; });
    for (Aisle& aisle : _aisles)
    {
        aisle.tab = Copy(*_tabTemplate->Root(), _tabContainer.Get())->Get<ShopTabWidget>();
        aisle.tab->SetTabInfo(-1, aisle.id);
        aisle.tab->SetClickActions([](int, const std::string&) {},
                                   TabWidget::Click::To<&ShopController::OnAisleTabClicked>(this));
        aisle.tab->SetAisle(*aisle.row);
    }
}

ShopController::Aisle* ShopController::FindAisle(std::string_view id)
{
    const auto found = std::ranges::find_if(_aisles, [&](const Aisle& aisle) { return IsSame(aisle.id, id); });
    return found == _aisles.end() ? nullptr : &*found;
}

void ShopController::AddOfferToAisle(OfferRow offer)
{
    if (offer->Aisle.Str().empty()) return;
    Aisle* aisle = FindAisle(offer->Aisle.Str());
    if (!aisle) aisle = FindAisle(offer->ContextualStoreAisle.Str());
    if (aisle) return aisle->offers.push_back(offer);
    std::string loaded;
    for (const Aisle& each : _aisles) loaded += (loaded.empty() ? "" : ", ") + each.id;
    Logger::Warning("Cannot find offer data in aisle", Owner::Default,
                    {{"offer", offer->Id},
                     {"aisle", offer->Aisle},
                     {"contextualAisle", offer->ContextualStoreAisle},
                     {"loadedAisles", loaded}},
                    ReportingMethod::LocalOnly);
}

void ShopController::Refresh()
{
    using enum StoreOfferState;
    const auto& gameData = The<AbGameDataService>();
    if (_aisles.empty()) return;
    for (Aisle& aisle : _aisles) aisle.offers.clear();
    for (const auto& [id, purchases] : Store().GetActiveShopOfferIds())
    {
        OfferRow offer = gameData.GetItem<SO_StoreOfferData>(id, false);
        const StoreOfferState state = Store().GetOfferState(offer);
        if (state == Inactive || state == OutOfTimespan || state == SoldOut ||
            (!_forcedAisle.empty() && !IsSame(offer->ContextualStoreAisle, _forcedAisle)))
            continue;
        AddOfferToAisle(offer);
    }
    for (Aisle& aisle : _aisles)
    {
        StableSort(aisle.offers, [](OfferRow a, OfferRow b) { return a->DisplayPriority < b->DisplayPriority; });
        if (!aisle.tab) continue; // a single aisle has no tab
        aisle.tab->Host()->SetActive(!aisle.offers.empty());
        aisle.tab->ShowDot(Store().GetBadgedAisles().contains(aisle.id) && !Store().HasAisleBeenSeenToday(aisle.id));
    }

    const Aisle* shown = FindAisle(_currentAisleId);
    if (!shown || shown->offers.empty())
    {
        const auto filled = std::ranges::find_if(_aisles, [](const Aisle& aisle) { return !aisle.offers.empty(); });
        if (filled != _aisles.end()) shown = &*filled;
    }
    if (shown) SelectAisle(*shown);
}

bool ShopController::TryOpenAisle(std::string_view aisleId)
{
    const Aisle* aisle = FindAisle(aisleId);
    if (aisle && !IsSame(aisle->id, _currentAisleId)) SelectAisle(*aisle);
    return aisle != nullptr;
}

void ShopController::SelectAisle(const Aisle& aisle)
{
    if (aisle.row && _setCurrencyWidgets) _setCurrencyWidgets(aisle.row->CurrencyOverrides);
    for (const Aisle& each : _aisles)
        if (each.tab) each.tab->SetTabState(&each == &aisle);
    ShowOffers(aisle);
}

void ShopController::ShowOffers(const Aisle& aisle)
{
    auto* scroll = _scrollViewContent->Host()->GetInParents<ScrollView>();
    if (!IsSame(std::exchange(_currentAisleId, aisle.id), aisle.id) && scroll) scroll->SetNormalizedPosition({0, 1});
    _dots.clear();
    for (const OfferRow offer : aisle.offers)
    {
        if (!Store().GetBadgedOffers().contains(offer->Id)) continue;
        _updateNotifiedStoreOffers.insert(offer->Id);
        if (!Store().HasAisleBeenSeenToday(offer->Aisle)) _dots.insert(offer->Id);
    }
    Store().SetAisleAsSeenToday(aisle.id);
    Offers()->Assign(aisle.offers);
}

const SceneObject* ShopController::TemplateOf(const Any& offer) const
{
    const data::ShopOfferSize size = (*offer.Get<OfferRow>())->ShopOfferSize;
    const auto found = std::ranges::find(_offerSizeTemplates, size, &OfferSizeTemplate::size);
    if (found != _offerSizeTemplates.end() && found->offer) return found->offer->Root();
    Logger::Warning("Offers of this size have no template", Owner::Default, {{"size", ToText(size)}});
    return nullptr;
}

// --- offers

bool ShopController::HasDot(OfferRow offer) const
{
    return _dots.contains(offer->Id);
}

// Called when an offer's countdown has ended. Only the server knows the offer's new state.
void ShopController::OnOfferChanged()
{
    AskAgain().Forget();
}

Task<> ShopController::AskAgain()
{
    co_await Store().RefreshActiveOfferIds(true);
    OnStoreOffersUpdated();
}

void ShopController::OnOfferPressed(OfferRow offer)
{
    if (!offer->ConfirmDialog && offer->Aisle.Str() == "marketplace")
        URLHelper::OpenWithOTP(URLType::NftMarketplaceDefault);
    else
        Buy(offer).Forget();
}

Task<> ShopController::Buy(OfferRow offer)
{
    if (offer->ConfirmDialog)
        co_await The<IShopDialogs>().ShowOfferDetail(offer->Id).bought;
    else
        co_await Store().TryPurchase(offer->Id, The<ScreenDirector>().GetCurrentScreenKey());
    Refresh();
    purchaseEnded.Fire();
}
} // namespace store
