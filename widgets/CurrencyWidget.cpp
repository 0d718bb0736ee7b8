#include "widgets/CurrencyWidget.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "engine/ui/Image.h"
#include "services/GameDefs.h"
#include "services/above/IShopDialogs.h"
#include "services/account/AccountService.h"
#include "services/store/StoreService.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Resources.h"
#include "widgets/NavigationController.h"

using namespace engine;

REFLECT(CurrencyWidget, Component, Field(_text), Field(_currencyId), Method(TriggerTooltip), Method(OnAdd),
        Field(_offset), Field(_icon))

namespace
{
// Currencies that regenerate over time.
struct Energy
{
    const char* id;
    bool (AccountService::*untilNext)(TimeSpan& left) const;
    int (*cap)(); // -1 while it isn't known
};

int EnergyCap()
{
    const auto* level = The<AccountService>().GetAccountLevelData();
    return level ? level->EnergyCap : -1;
}

const Energy energies[] = {
    {"energy", &AccountService::GetNextEnergyRegenTime, &EnergyCap},
    {"pvp_energy", &AccountService::GetNextPvpEnergyRegenTime, [] { return Constants().PvPMaxEnergy(); }},
    {"equip_energy", &AccountService::GetNextEquipEnergyRegenTime, [] { return Constants().MaxEquipEnergy(); }},
};

const Energy* FindEnergy(const std::string& currencyId)
{
    for (const Energy& energy : energies)
        if (currencyId == energy.id) return &energy;
    return nullptr;
}
} // namespace

void CurrencyWidget::OnEnabled()
{
    HearWhileEnabled<CurrencyChanged, &CurrencyWidget::OnCurrencyChanged>();
    if (!_currencyId.empty()) ResetTargetCurrency(_currencyId);
}

void CurrencyWidget::ResetTargetCurrency(std::string newCurrency)
{
    _currencyId = std::move(newCurrency);
    Host()->SetActive(!_currencyId.empty());
    if (_currencyId.empty()) return;
    OnCurrencyChanged(_currencyId, The<WalletService>().GetCurrency(_currencyId));
    if (_icon && _shownIcon != _currencyId) ShowIcon().Forget();
}

void CurrencyWidget::OnCurrencyChanged(const std::string& currencyId, int balance)
{
    if (currencyId != _currencyId) return;
    if (const Energy* energy = FindEnergy(currencyId))
    {
        const int cap = energy->cap();
        if (cap < 0) return;
        _text->SetText(Currency::PrettifyQuantity(balance, true) + " / " + Currency::PrettifyQuantity(cap, true));
        return;
    }
    std::int64_t amount = balance;
    const auto& wallet = The<WalletService>();
    if (currencyId == "summoning_scroll")
        for (const std::string& other : SO_GameDefs::Current().OVERRIDING_SUMMON_CURRENCIES)
            amount += wallet.GetCurrency(other);
    _text->SetText(Currency::PrettifyQuantity(currencyId, amount));
}

Task<> CurrencyWidget::ShowIcon()
{
    const std::string wanted = _shownIcon = _currencyId;
    const auto* row = Currency::GetData(wanted);
    if (!row) co_return;
    const auto icon = co_await LoadForWidget<Sprite>(Host(), row->WidgetIcon.Str(), "ui_menus");
    if (icon && _icon && wanted == _currencyId) _icon->SetSprite(icon);
}

// --- the tooltip

std::string CurrencyWidget::TooltipText() const
{
    const Energy* energy = FindEnergy(_currencyId);
    if (!energy)
    {
        const auto* row = Currency::GetData(_currencyId);
        return row && !row->TooltipId.Str().empty() ? Translate(row->TooltipId) : "";
    }
    TimeSpan left;
    const bool isComing = (The<AccountService>().*energy->untilNext)(left);
    if (!isComing || left < TimeSpan()) left = {}; // a unit that is due comes with the server's reply
    return Translate(isComing ? "label_currency_regen" : "label_energy_full", static_cast<int>(left.TotalMinutes()),
                     left.Seconds());
}

void CurrencyWidget::TriggerTooltip()
{
    const std::string text = TooltipText();
    if (text.empty()) return;
    The<TooltipManager>().ShowGenericTooltipWithOffset(
        Host(), _offset, text, {}, true, TooltipManager::Update::To<&CurrencyWidget::UpdateToolTip>(this));
}

void CurrencyWidget::UpdateToolTip(TooltipContainer& tooltip) const
{
    if (!FindEnergy(_currencyId)) return;
    const std::string text = TooltipText();
    if (!text.empty()) tooltip.SetText(text, {});
}

// --- getting more of the currency

void CurrencyWidget::OnAdd()
{
    auto* shop = ServicesManager::Get<IShopDialogs>();
    const auto* row = Currency::GetData(_currencyId);
    if (shop && The<StoreService>().ContextualAisleExistsForCurrency(_currencyId))
    {
        if (Route::LetsIn("ui-screen-shop", Route::Elsewhere)) shop->ShowInlineShop(_currencyId).Forget();
    }
    else if (row && !row->GoToLocations.empty())
        NavigationController::DirectNavigationCheck(row->GoToLocations.front().Str()).Forget();
}
