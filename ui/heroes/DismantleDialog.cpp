#include "ui/heroes/DismantleDialog.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/HeroService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/heroes/Equipment.h"
#include "ui/heroes/HeroCards.h"
#include "widgets/GenericDialog.h"
#include "widgets/ShowDialog.h"

namespace heroes
{
REFLECT(NftDismantleItemConfirmationViewModel, ViewModel, Prop(TitleText), Prop(DescriptionText), Prop(IsHero),
        Prop(PieceName), Read(CurrencyList))
REFLECT(NftDismantleItemDialog, ScreenDialogController, Method(OnBurn), Field(_heroTile), Field(_pieceTile))

static constexpr const char* address = "ui-screen-nft_dismantle_confirmation";

void NftDismantleItemDialog::Show(const HeroRecord& hero)
{
    ShowDialog(address, hero);
}

void NftDismantleItemDialog::Show(const EquipmentRecord& piece)
{
    ShowDialog(address, piece);
}

// Returns what dismantling a hero or a piece of gear gives; empty if the game data has no value for it. Some values are
// in the currency of the piece's own slot.
template <class Row>
static CostRecords DescribeValue(const Row* row, const EquipmentInstance* piece)
{
    CurrencyPairs value;
    for (std::size_t i = 0; row && i < std::min(row->BurnCurrency.size(), row->BurnCurrencyValues.size()); i++)
    {
        const std::string& id = row->BurnCurrency[i].Str();
        const bool isOfSlot = piece && id == "equipment_slot_currency";
        if (!id.empty())
            value.push_back(
                {isOfSlot ? EquipmentService::GetCurrencyForSlot(piece->Slot) : id, row->BurnCurrencyValues[i]});
    }
    CostRecords chips;
    for (const CostRecord& cost : DescribeCosts(value))
    {
        auto chip = std::make_shared<CostModel>(*cost);
        chip->QuantityOwned = std::exchange(chip->QuantityNeeded, 0);
        chips.push_back(std::move(chip));
    }
    return chips;
}

Task<> NftDismantleItemDialog::OnBeginScreen(Any userData)
{
    if (const auto* hero = userData.Get<HeroRecord>()) _hero = *hero;
    if (const auto* piece = userData.Get<EquipmentRecord>()) _piece = *piece;
    auto& view = Host()->Need<NftDismantleItemConfirmationViewModel>();
    view.SetTitleText(Translate(_hero ? "title_dismantle_varno" : "title_dismantle_item"));
    view.SetDescriptionText(Translate(_hero ? "desc_dismantle_varno" : "desc_dismantle_item"));
    view.SetIsHero(_hero != nullptr);
    _heroTile->InitWithHeroData(_hero, {}, {});
    if (_hero) view.CurrencyList()->Assign(DescribeValue(HeroService::GetBurnDataForHero(*_hero), nullptr));
    if (_piece)
    {
        _pieceTile->SetModel(std::make_shared<const EquipmentModel>(EquipmentModel{_piece->Slot, _piece}));
        view.SetPieceName(GetTitle(*_piece));
        view.CurrencyList()->Assign(DescribeValue(EquipmentService::GetEquipmentBurnData(*_piece), _piece.get()));
    }
    return DoneTask();
}

Task<> NftDismantleItemDialog::OnBurn()
{
    bool wearsSomething = false;
    {
        const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
        if (_hero)
            wearsSomething = co_await The<HeroService>().BurnVarno(_hero->HeroUniqueId) ==
                             gamemsg::BurnVarnoResult::ErrorVarnoIsEquipped;
        else if (_piece)
            co_await The<EquipmentService>().BurnEquipment(_piece->Id);
    }
    co_await GoOnAfter{PopDialog(true)};
    if (wearsSomething) GenericDialog::Show("title_hero", "desc_varno_burn_unequip");
}
} // namespace heroes
