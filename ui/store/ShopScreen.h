#pragma once
// The screen with the whole shop.
//
//     co_await ShowRoute("ui-screen-shop", NavigationInstruction::From("tomes"));        // with that aisle open
#include "toolkit/screens/ScreenController.h"
#include "ui/store/ShopController.h"
#include "widgets/NavigationController.h"

class CurrencyWidget;

namespace store
{
class ShopScreen : public ScreenController, public INavigatable, public IHasNavigationController
{
    REFLECTED(ShopScreen)
  public:
    static Task<> ShowTomesAisle() { return ShowUnlockedRoute("ui-screen-shop", NavigationInstruction::From("tomes")); }

    Task<bool> TryNavigate(std::string key, Instruction instruction) override; // `key` is an aisle
    Tag GetBackButtonTag() const override { return Tag::Shop_BackButton; }

    Task<> OnBeginScreen(Any userData) override;
    void EndScreen() override;

  private:
    void ResetCurrencyWidgets(const std::vector<Text>& currencies);

    Ref<ShopController> _shopController;
    std::vector<Ref<CurrencyWidget>> _currencyWidgets;
    std::vector<std::string> _defaultCurrencyWidgetIds;
};
} // namespace store
