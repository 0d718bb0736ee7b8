#pragma once
// The player's balance of a currency, kept up to date, with a plus button that leads to more of it:
//
//     { "template": "widget-amount", "components": [ { "type": "CurrencyWidget", "currencyId": "soft_currency" } ] }
//
// A tap explains the currency, or for an energy, says when the next unit comes.
#include "widgets/TooltipManager.h"

namespace engine
{
class Image;
}

class CurrencyWidget : public engine::Component, public ITooltipable
{
    REFLECTED(CurrencyWidget)
  public:
    const std::string& CurrencyId() const { return _currencyId; }
    void ResetTargetCurrency(std::string newCurrency); // hidden without one

    void TriggerTooltip() override;

    void OnEnabled() override;

  protected:
    virtual void OnCurrencyChanged(const std::string& currencyId, int balance);

    Ref<ZorvikText> _text;
    std::string _currencyId;

  private:
    void OnAdd();
    std::string TooltipText() const;
    void UpdateToolTip(TooltipContainer& tooltip) const;
    Task<> ShowIcon();

    Vec2 _offset; // of the tooltip
    Ref<engine::Image> _icon;
    std::string _shownIcon; // the currency whose icon is shown or loading
};
