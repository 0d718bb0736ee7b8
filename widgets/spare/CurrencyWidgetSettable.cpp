#include "engine/ui/Image.h"
#include "services/wallet/Currency.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/CurrencyWidget.h"

// Shows a price or a requirement, as set by its owner.
class CurrencyWidgetSettable : public CurrencyWidget
{
    REFLECTED(CurrencyWidgetSettable)
  public:
    void Set(const std::string& currencyId, const std::string& text); // hidden without a currency
    void Clear() { _currencyId.clear(); }

    void OnEnabled() override;

  protected:
    void OnCurrencyChanged(const std::string&, int) override {}

  private:
    Task<> ShowCurrencyIcon();

    Ref<engine::Image> _image;
};

REFLECT(CurrencyWidgetSettable, CurrencyWidget, Field(_image))

void CurrencyWidgetSettable::Set(const std::string& currencyId, const std::string& text)
{
    Host()->SetActive(!currencyId.empty());
    if (currencyId.empty()) return;
    _currencyId.clear();
    OnDisabled();
    _currencyId = currencyId;
    _text->SetText(text);
    CurrencyWidgetSettable::OnEnabled();
}

void CurrencyWidgetSettable::OnEnabled()
{
    if (!Currency::IsValidCurrency(_currencyId)) return;
    CurrencyWidget::OnEnabled();
    if (_image) _image->SetEnabled(false);
    ShowCurrencyIcon().Forget();
}

Task<> CurrencyWidgetSettable::ShowCurrencyIcon()
{
    const std::string wanted = _currencyId;
    const auto icon = co_await Currency::LoadCurrencyIcon(Currency::GetData(wanted));
    if (!_image || wanted != _currencyId) co_return;
    if (icon) _image->SetSprite(icon);
    _image->SetEnabled(icon != nullptr);
}
