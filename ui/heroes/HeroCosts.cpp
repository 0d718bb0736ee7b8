#include "ui/heroes/HeroCosts.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "ZorvikCore/Format.h"
#include "services/wallet/Currency.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/Tagger.h"
#include "widgets/InformationDialogs.h"
#include "widgets/Rewards.h"
#include "widgets/TooltipManager.h"

namespace heroes
{
REFLECT(CostViewModel, ViewModel, Prop(Icon), Prop(Amount), Prop(IsFreePlace), Method(OnTapped))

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
        ShowTooltip(); // doesn't open a second dialog above this one
    else
        MaterialInfoDialog::Show(_cost->Id).Forget();
}

void CostViewModel::ShowTooltip()
{
    const auto* currency = Currency::GetData(_cost->Id);
    The<TooltipManager>().ShowDescriptiveTooltip(Host(), Translate(currency->TitleId), RewardLook::OwnedText(_cost->Id),
                                                 Translate(currency->DescId));
}
} // namespace heroes
