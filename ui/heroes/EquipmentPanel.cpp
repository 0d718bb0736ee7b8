#include "ui/heroes/EquipmentPanel.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "KeltoRules/HeroMessages.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/Words.h"
#include "engine/ui/ScrollView.h"
#include "services/collectibles/NftService.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/Hero.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/heroes/DismantleDialog.h"
#include "ui/heroes/EquipmentDialogs.h"
#include "widgets/GenericDialog.h"
#include "widgets/TooltipManager.h"
#include <algorithm>
#include <tuple>

using data::EquipmentSlot;
using data::StatTypes;
using sim::CompositeStatTypes;

namespace heroes
{
REFLECT(EquipmentCardViewModel, EquipmentExaminationViewModel, Prop(WearText), Field(_wear), Method(OnWear),
        Method(OnLevelUp), Method(OnDismantle), Method(OnLock))
REFLECT(SetBonusStatViewModel, ViewModel, Prop(Name), Prop(Description), Prop(SetIcon), Method(OnTapped))
REFLECT(EquipmentPanelViewModel, HeroPage, Prop(Title), Prop(InventoryCount), Prop(Guidance), Prop(WindowIsVisible),
        Prop(HasPrimary), Prop(HasSecondary), Prop(IsInventoryEmpty), Prop(HasBonusStats), Read(Places),
        Read(Inventory), Read(Stats), Read(BonusStats), Field(_cards), Field(_bag), Method(OnHideWindow))

static constexpr const char* inventoryScreen = "equipment_inventory"; // the bag counts as a screen of this name
static constexpr EquipmentSlot places[] = {EquipmentSlot::Weapon, EquipmentSlot::Helmet, EquipmentSlot::Chest,
                                           EquipmentSlot::Boots};

static const EquipmentService& Gear()
{
    return The<EquipmentService>();
}

// --- sets

void SetBonusStatViewModel::SetModel(const Any& bonus)
{
    ViewModel::SetModel(bonus);
    const auto* record = bonus.Get<SetBonusRecord>();
    const auto* set = record && *record ? Row<SO_EquipmentSets>((*record)->SetId) : nullptr;
    const std::string text = set ? Translate(set->DescriptionId) : "";
    SetName(set ? Translate(set->TitleId) : "");
    SetDescription(set && (*record)->IsPreview ? Format("<style=green>{0}</style>", text) : text);
    SetSetIcon(set ? set->Icon.Str() : "");
}

void SetBonusStatViewModel::OnTapped()
{
    The<TooltipManager>().ShowGenericTooltip(Host(), Name(), Description());
}

// --- the bag

// Returns the pieces that no hero wears, sorted by set, and within a set the best first.
static EquipmentRecords InBag(EquipmentSlot slot)
{
    EquipmentRecords pieces = Gear().GetAllEquipmentForSlot(slot);
    std::erase_if(pieces, [](const EquipmentRecord& piece) { return Gear().IsEquipped(piece->Id); });
    const auto rank = [](const EquipmentRecord& piece) {
        const auto* row = Row<SO_Equipment>(piece->Type);
        return std::tuple(row ? row->SetId.Str() : "", -piece->Stars,
                          -static_cast<int>(sim::ParseLootQuality(piece->Rarity)),
                          -EquipmentNumbers::PrimaryStat(*piece, piece->Level));
    };
    StableSort(pieces, [&](const EquipmentRecord& a, const EquipmentRecord& b) { return rank(a) < rank(b); });
    return pieces;
}

// --- the selected pieces

void EquipmentPanelViewModel::OnEnabled()
{
    ShowWindow(true);
    HeroPage::OnEnabled();
}

void EquipmentPanelViewModel::OnDisabled()
{
    HeroPage::OnDisabled();
    ShowWindow(false);
}

void EquipmentPanelViewModel::ShowWindow(bool isVisible)
{
    if (!SetWindowIsVisible(isVisible)) return;
    if (isVisible)
        ScreenDirectorEvents::ScreenGainedFocus::Fire(inventoryScreen);
    else
        ScreenDirectorEvents::ScreenLostFocus::Fire(inventoryScreen);
}

// Closes the bag, and shows the hero's stats with the worn gear. A tap on a place opens the bag again.
void EquipmentPanelViewModel::OnHideWindow()
{
    ShowWindow(false);
    _primary = _secondary = nullptr;
    Refresh();
}

EquipmentRecord EquipmentPanelViewModel::WornAt(EquipmentSlot slot) const
{
    const auto found = std::ranges::find_if(_hero->Equipment,
                                            [&](const EquipmentRecord& piece) { return piece && piece->Slot == slot; });
    return found == _hero->Equipment.end() ? nullptr : *found;
}

// Shows a hero. If it is the same one, selected pieces stay selected, with their current data; another starts with its
// own piece. Pieces are only compared with a worn one: once that is taken off, only the other is shown.
void EquipmentPanelViewModel::ShowHero(const HeroModel& hero)
{
    const bool isAnother = !_hero || _hero->HeroUniqueId != hero.HeroUniqueId;
    _hero = View()->Hero();
    const auto now = [](const EquipmentRecord& piece) { return piece ? Gear().GetEquipment(piece->Id) : nullptr; };
    _primary = isAnother ? nullptr : now(_primary);
    _secondary = isAnother ? nullptr : now(_secondary);
    if (isAnother) ShowWindow(true);
    if (!WindowIsVisible()) return Refresh();
    if (const EquipmentRecord worn = WornAt(_slot); !_primary || (_secondary && (!worn || worn->Id != _primary->Id)))
    {
        _primary = worn ? worn : _secondary;
        _secondary = nullptr;
    }
    Refresh();
}

void EquipmentPanelViewModel::OnItemTapped(EquipmentModelRecord item)
{
    const EquipmentRecord& piece = item->Piece;
    if (item->Slot != _slot || !piece || !_primary)
    {
        _primary = piece;
        _secondary = nullptr;
        const EquipmentRecord worn = WornAt(item->Slot);
        if (worn && piece && worn->Id != piece->Id) _primary = worn, _secondary = piece;
    }
    else if (piece->Id == _primary->Id)
        _secondary = nullptr;
    else if (Gear().IsEquipped(_primary->Id))
        _secondary = piece;
    else
        _primary = piece;
    if (std::exchange(_slot, item->Slot) != item->Slot) _bag->SetNormalizedPosition({0, 1});
    ShowWindow(true);
    Refresh();
}

void EquipmentPanelViewModel::Refresh()
{
    const auto isLookedAt = [&](const EquipmentRecord& piece) {
        return piece && piece == (_secondary ? _secondary : _primary);
    };
    const auto mayWear = [this](const EquipmentRecord& piece) { return MayWear(*piece); };
    EquipmentModels tiles;
    for (const EquipmentSlot slot : places)
    {
        const EquipmentRecord worn = WornAt(slot);
        tiles.push_back(std::make_shared<const EquipmentModel>(EquipmentModel{
            slot, worn, WindowIsVisible() && slot == _slot, !worn && std::ranges::any_of(InBag(slot), mayWear)}));
    }
    Places()->Assign(std::move(tiles));
    tiles.clear();
    for (const EquipmentRecord& piece : InBag(_slot))
        tiles.push_back(std::make_shared<const EquipmentModel>(EquipmentModel{_slot, piece, isLookedAt(piece)}));
    SetIsInventoryEmpty(tiles.empty());
    SetGuidance(!WindowIsVisible()            ? Translate("hero_choose_place_label")
                : !_primary && !tiles.empty() ? Translate("hero_choose_gear_label")
                                              : "");
    Inventory()->Assign(std::move(tiles));

    const std::string slot = data::EnumNameEquipmentSlot(_slot);
    if (const auto* row = Row<SO_EquipmentSlots>(ToLower(slot)))
        SetTitle(Translate(row->TitleId));
    else
        Logger::Warning("Title loc key was not found for the slot", ::Owner::Default, {{"slot", slot}},
                        ReportingMethod::LocalOnly);
    SetInventoryCount(Translate("label_progress_ratio", Gear().GetInventoryCount(), Gear().GetInventoryCap()));
    SetHasPrimary(_primary != nullptr);
    SetHasSecondary(_secondary != nullptr);
    ShowCard(*_cards.at(0), _primary);
    ShowCard(*_cards.at(1), _secondary);
    ShowStats();
}

void EquipmentPanelViewModel::ShowCard(EquipmentCardViewModel& card, const EquipmentRecord& piece)
{
    card.SetModel(piece);
    if (!piece) return;
    const EquipmentRecord worn = WornAt(_slot);
    const bool isWorn = worn && worn->Id == piece->Id;
    card.ShowButtons(isWorn, isWorn || MayWear(*piece));
}

bool EquipmentPanelViewModel::MayWear(const EquipmentInstance& piece) const
{
    return EquipmentService::MayWear(piece, *_hero->Instance) == gamemsg::EquipmentEquipResult::Success;
}

// Shows the hero's stats as they are, and as they would be with the selected piece.
void EquipmentPanelViewModel::ShowStats()
{
    EquipmentRecords then = _hero->Equipment;
    if (const EquipmentRecord& preview = _secondary ? _secondary : _primary; preview)
    {
        std::erase_if(then, [&](const EquipmentRecord& piece) { return piece && piece->Slot == preview->Slot; });
        then.push_back(preview);
    }
    const auto gearNow = EquipmentUtil::ToEquipmentInfoList(_hero->Equipment);
    const auto gearThen = EquipmentUtil::ToEquipmentInfoList(then);
    const auto compare = [&](StatTypes label, auto... stat) {
        return CompareGear(*_hero->Instance, label, stat..., gearNow, gearThen);
    };
    Stats()->Assign({compare(StatTypes::MaxHealth, CompositeStatTypes::TotalHealth),
                     compare(StatTypes::AttackDamage, CompositeStatTypes::TotalAttackDamage),
                     compare(StatTypes::Armor, CompositeStatTypes::TotalArmor),
                     compare(StatTypes::CritChance, CompositeStatTypes::TotalCritChance),
                     compare(StatTypes::CritDamageMult), compare(StatTypes::PercentArmorPierce),
                     compare(StatTypes::ManaRegenMult), compare(StatTypes::PercentEvasion)});

    const auto setsNow = EquipmentUtil::GetEquipSets(gearNow, true);
    std::vector<SetBonusRecord> bonuses;
    for (const sim::SetTypeResult& set : EquipmentUtil::GetEquipSets(gearThen, true))
    {
        const auto now = std::ranges::find(setsNow, set.setId, &sim::SetTypeResult::setId);
        const int complete = now == setsNow.end() ? 0 : now->setThresholdsMet;
        for (int i = 0; i < set.setThresholdsMet; i++)
            bonuses.push_back(std::make_shared<const EquipmentSetBonusStatModel>(
                EquipmentSetBonusStatModel{set.setId, i >= complete}));
    }
    SetHasBonusStats(!bonuses.empty());
    BonusStats()->Assign(std::move(bonuses));
}

// --- the cards' buttons

Task<> EquipmentPanelViewModel::Wear(EquipmentRecord piece)
{
    const EquipmentRecord worn = WornAt(_slot);
    if (!piece) co_return;
    const bool isWorn = worn && worn->Id == piece->Id;
    if (isWorn) co_return EquipmentUnequipDialog::Show(piece);
    if (worn) co_return EquipmentSwapDialog::Show(_hero, worn, piece);
    co_await View()->Improve(HasSucceeded(The<EquipmentService>().EquipEquipment(piece->Id, _hero->HeroUniqueId),
                                          "Failed to equip", _hero->HeroId));
}

void EquipmentCardViewModel::ShowButtons(bool isWorn, bool canWear)
{
    SetWearText(Translate(isWorn ? "btn_unequip" : "btn_equip"));
    _wear->SetInteractable(canWear);
}

Task<> EquipmentCardViewModel::OnWear()
{
    return Host()->GetInParents<EquipmentPanelViewModel>()->Wear(Piece());
}

void EquipmentCardViewModel::OnLevelUp()
{
    if (Piece()) EquipmentLevelUpDialog::Show(Piece());
}

void EquipmentCardViewModel::OnDismantle()
{
    if (!Piece()) return;
    if (Piece()->Locked)
        GenericDialog::Show("title_hero", "desc_cant_burn_locked_equipment");
    else
        NftDismantleItemDialog::Show(Piece());
}

Task<> EquipmentCardViewModel::OnLock()
{
    if (!Piece()) co_return;
    const auto circle = The<ScreenDirector>().ShowLoadingCircle();
    co_await The<NftService>().LockNft(Piece()->Id, !Piece()->Locked);
}
} // namespace heroes
