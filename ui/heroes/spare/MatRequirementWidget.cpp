#include "KeltoGameDataTypes/runtime/Constants.h"
#include "ZorvikCore/Format.h"
#include "engine/ui/Image.h"
#include "services/heroes/HeroService.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/TooltipManager.h"

namespace heroes
{
// Shows how much of a requirement the player has: "3 / 10". A currency's balance is kept up to date.
class MatRequirementWidget : public engine::Component
{
    REFLECTED(MatRequirementWidget)
  public:
    enum class RequirementType
    {
        Currency,
        Level, // the highest level among the player's heroes of that id
        Evolution
    };

    using Callback = Delegate<void(MatRequirementWidget&)>;

    void Init(RequirementType type, std::string materialId, int amount, Callback onClicked);
    const std::string& MaterialId() const { return _materialId; }
    int AmountRequired() const { return _requiredAmount; }

    void OnEnabled() override;

  private:
    void SetUpCurrency();
    Task<> ShowIcon();
    void ShowAmount(int owned, const std::string& text);
    void OnCurrencyChanged(const std::string& id, int balance);
    void OnClicked();

    Ref<ZorvikText> _text;
    Ref<engine::Image> _icon;
    std::string _materialId, _tooltipName, _tooltipDesc;
    std::string _textFormat = "<color={0}>{1} / {2}</color>";
    int _requiredAmount = 0;
    Callback _onClicked;
};

REFLECT(MatRequirementWidget, engine::Component, Field(_text), Field(_icon), Method(OnClicked), Field(_materialId),
        Field(_tooltipDesc), Field(_textFormat), Field(_requiredAmount))

void MatRequirementWidget::OnEnabled()
{
    HearWhileEnabled<CurrencyChanged, &MatRequirementWidget::OnCurrencyChanged>();
    if (_materialId.empty()) return;
    _onClicked = {};
    SetUpCurrency();
}

void MatRequirementWidget::Init(RequirementType type, std::string materialId, int amount, Callback onClicked)
{
    _materialId = std::move(materialId);
    _requiredAmount = amount;
    _onClicked = std::move(onClicked);
    if (type == RequirementType::Currency) return SetUpCurrency();
    int level = 0;
    for (const HeroRecord& hero : The<HeroService>().GetHeroes(_materialId)) level = std::max(level, hero->Level);
    ShowAmount(level, std::to_string(level));
}

void MatRequirementWidget::SetUpCurrency()
{
    const auto* currency = Currency::GetData(_materialId);
    if (!currency) return;
    _tooltipName = Currency::GetName(*currency, _requiredAmount);
    ShowIcon().Forget();
    OnCurrencyChanged(_materialId, The<WalletService>().GetCurrency(_materialId));
}

Task<> MatRequirementWidget::ShowIcon()
{
    const auto icon = co_await Currency::LoadCurrencyIcon(Currency::GetData(_materialId));
    if (icon && _icon) _icon->SetSprite(icon);
}

void MatRequirementWidget::OnCurrencyChanged(const std::string& id, int balance)
{
    if (id == _materialId) ShowAmount(balance, Currency::PrettifyQuantity(balance, true));
}

void MatRequirementWidget::ShowAmount(int owned, const std::string& text)
{
    const std::string color =
        owned < _requiredAmount ? Constants().InvalidRequirementColor() : Constants().ValidRequirementColor();
    if (_text) _text->SetText(Format(_textFormat, color, text, Currency::PrettifyQuantity(_requiredAmount, true)));
}

void MatRequirementWidget::OnClicked()
{
    if (_onClicked) return _onClicked(*this);
    if (!_tooltipName.empty() && !_tooltipDesc.empty())
        The<TooltipManager>().ShowGenericTooltip(Host(), _tooltipName, _tooltipDesc);
}
} // namespace heroes
