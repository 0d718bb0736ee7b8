#include "ui/heroes/HeroCosts.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "ZorvikCore/Format.h"
#include "engine/ui/Image.h"
#include "services/heroes/HeroService.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/InformationDialogs.h"
#include "widgets/Rewards.h"
#include "widgets/TooltipManager.h"
#include <algorithm>

namespace heroes
{
REFLECT(CostViewModel, ViewModel, Prop(Icon), Prop(Amount), Prop(IsFreePlace), Method(OnTapped))
REFLECT(MatRequirementWidget, Component, Field(_text), Field(_icon), Method(OnClicked), Field(_materialId),
        Field(_tooltipDesc), Field(_textFormat), Field(_requiredAmount))

// --- chips

void CostViewModel::OnCreated()
{
    ViewModel::OnCreated();
}

void CostViewModel::SetModel(const Any& cost)
{
    ViewModel::SetModel(cost);
    const auto* record = cost.Get<CostRecord>();
    _cost = record ? *record : nullptr;
    if (!_cost) return;
    const std::string owned = Currency::PrettifyQuantity(_cost->QuantityOwned, true);
    const std::string needed = Currency::PrettifyQuantity(_cost->QuantityNeeded, true);
    const char* form = _cost->QuantityNeeded == 0 ? "{0}"
                       : _cost->ShowOwned         ? (_cost->IsCovered() ? "{0}/{1}" : "<style=red>{0}</style>/{1}")
                                                  : (_cost->IsCovered() ? "{1}" : "<style=red>{1}</style>");
    SetAmount(Format(form, owned, needed));
    SetIsFreePlace(_cost->Id.empty());
    SetIcon(_cost->Icon);
    if (auto* tagger = Host()->Get<Tagger>()) tagger->SetTagInfo(Tag::HeroSkillCost, _cost->Id);
}

void CostViewModel::OnTapped()
{
    if (!_cost) return;
    if (!Currency::IsValidCurrency(_cost->Id))
        CostItemTapped::Fire(_cost);
    else if (Host()->GetInParents<ScreenDialogController>())
        ShowTooltip(); // no second dialog above this one
    else
        MaterialInfoDialog::Show(_cost->Id).Forget();
}

void CostViewModel::ShowTooltip()
{
    const auto* currency = Currency::GetData(_cost->Id);
    The<TooltipManager>().ShowDescriptiveTooltip(Host(), Translate(currency->TitleId), RewardLook::OwnedText(_cost->Id),
                                                 Translate(currency->DescId));
}

bool ShowWhatIsMissing(const CostRecords& costs)
{
    const auto missing = std::ranges::find_if(
        costs, [](const CostRecord& cost) { return !cost->IsCovered() && Currency::IsValidCurrency(cost->Id); });
    if (missing == costs.end()) return false;
    MaterialInfoDialog::Show((*missing)->Id).Forget();
    return true;
}

// --- one requirement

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
