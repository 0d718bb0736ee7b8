#include "ui/store/ShopScreen.h"
#include "shell/OverlayManager.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/CurrencyWidget.h"

namespace store
{
REFLECT(ShopScreen, ScreenController, Field(_shopController), Field(_currencyWidgets))

static const Route route{"ui-screen-shop", &ShopScreen::Show};

Task<> ShopScreen::Show(Instruction instruction)
{
    auto* director = ServicesManager::Get<ScreenDirector>();
    return director ? director->PushScreenWithAddress("ui-screen-shop", std::move(instruction)) : DoneTask();
}

Task<> ShopScreen::OnBeginScreen(Any userData)
{
    for (const auto& widget : _currencyWidgets) _defaultCurrencyWidgetIds.push_back(widget.Get()->CurrencyId());
    const Instruction way = ExtractNavigationInstruction(userData);
    _shopController.Get()->OnBeginScreen(
        "", ShopController::CurrencyWidgets::To<&ShopScreen::ResetCurrencyWidgets>(this), way ? way->Peek() : "");
    FollowInstruction(this, std::move(userData)).Forget();
    if (auto* overlays = ServicesManager::Get<OverlayManager>()) overlays->RequestHideLoadingOverlay();
    return DoneTask();
}

void ShopScreen::EndScreen()
{
    _shopController.Get()->EndScreen();
}

Task<bool> ShopScreen::TryNavigate(std::string key, Instruction)
{
    return DoneTask(_shopController.Get()->TryOpenAisle(key));
}

// Those of the aisle come first; the rest is as always.
void ShopScreen::ResetCurrencyWidgets(const std::vector<Text>& currencies)
{
    for (std::size_t i = 0; i < _currencyWidgets.size(); i++)
    {
        const std::string wanted = i < currencies.size() ? currencies[i].Str() : _defaultCurrencyWidgetIds[i];
        if (_currencyWidgets[i].Get()->CurrencyId() != wanted) _currencyWidgets[i].Get()->ResetTargetCurrency(wanted);
    }
}
} // namespace store
