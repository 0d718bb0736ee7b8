#include "ui/store/ShopScreen.h"
#include "services/account/FeatureUnlocks.h"
#include "services/store/StoreService.h"
#include "shell/OverlayManager.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/CurrencyWidget.h"

namespace store
{
REFLECT(ShopScreen, ScreenController, Field(_shopController), Field(_currencyWidgets))

static bool HasOffers()
{
    return FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Store) && !The<StoreService>().GetBadgedAisles().empty();
}

static bool HasNewOffers()
{
    return HasOffers() && The<StoreService>().HaveAnyBadgedAislesNotBeenSeenToday();
}

// The menu keeps its dot after a visit.
static const Route route{"ui-screen-shop",
                         {.needs = {data::SystemId::Store, "shop_unlock_title", "shop_unlock_desc"},
                          .hasDot = &HasNewOffers,
                          .hasMenuDot = &HasOffers}};

Task<> ShopScreen::OnBeginScreen(Any userData)
{
    for (const auto& widget : _currencyWidgets) _defaultCurrencyWidgetIds.push_back(widget->CurrencyId());
    _shopController->OnBeginScreen("", ShopController::CurrencyWidgets::To<&ShopScreen::ResetCurrencyWidgets>(this));
    FollowInstruction(this, std::move(userData)).Forget();
    The<OverlayManager>().RequestHideLoadingOverlay();
    return DoneTask();
}

void ShopScreen::EndScreen()
{
    _shopController->EndScreen();
}

Task<bool> ShopScreen::TryNavigate(std::string key, Instruction)
{
    return DoneTask(_shopController->TryOpenAisle(key));
}

// Shows the balances of the aisle's own currencies first, then those of the usual ones.
void ShopScreen::ResetCurrencyWidgets(const std::vector<Text>& currencies)
{
    for (std::size_t i = 0; i < _currencyWidgets.size(); i++)
    {
        const std::string wanted = i < currencies.size() ? currencies[i].Str() : _defaultCurrencyWidgetIds[i];
        if (_currencyWidgets[i]->CurrencyId() != wanted) _currencyWidgets[i]->ResetTargetCurrency(wanted);
    }
}
} // namespace store
