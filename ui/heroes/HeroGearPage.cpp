#include "ui/heroes/HeroGearPage.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "KeltoRules/HeroMessages.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/Words.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/Hero.h"
#include "services/wallet/Currency.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/FloatingMessage.h"
#include <algorithm>
#include <tuple>

using namespace engine;
using data::EquipmentSlot;

namespace heroes
{
REFLECT(GearCell, ViewModel, Prop(Icon), Prop(Frame), Prop(Level), Prop(Stars), Prop(IsSelected), Prop(IsEmpty))
REFLECT(HeroGearPage, HeroPage, Prop(Title), Prop(Changes), Prop(Set), Prop(ButtonText), Prop(Guidance), Prop(HasPiece),
        Read(Places), Read(Bag), Field(_wear))

static constexpr EquipmentSlot places[] = {EquipmentSlot::Weapon, EquipmentSlot::Helmet, EquipmentSlot::Chest,
                                           EquipmentSlot::Boots};

static std::string Translate(const Text& key)
{
    return LocalizationService::Translate(key);
}

static const data::EquipmentT* RowOf(const EquipmentInstance& piece)
{
    return Row<SO_Equipment>(piece.Type);
}

// Its name and its picture.
static const data::EquipmentIconsT* LookOf(const EquipmentInstance& piece)
{
    const auto* row = RowOf(piece);
    return row ? Row<SO_EquipmentIcons>(ToLower(row->SetId.Str() + "_" + data::EnumNameEquipmentSlot(piece.Slot)))
               : nullptr;
}

// --- a tile

void GearCell::OnCreated()
{
    ViewModel::OnCreated();
    Host()->Get<ZorvikButton>()->SetAction<&GearCell::OnTapped>(this);
}

void GearCell::SetModel(const Any& tile)
{
    ViewModel::SetModel(tile);
    const auto* record = tile.Get<std::shared_ptr<const GearTile>>();
    if (!record) return;
    _tile = *record;
    const EquipmentRecord& piece = _tile->piece;
    const auto* look = piece ? LookOf(*piece) : nullptr;
    const auto* quality = piece ? Row<SO_EquipmentQuality>(piece->Rarity) : nullptr;
    SetIcon(look ? look->Icon.Str() : "icon-slot_" + ToLower(data::EnumNameEquipmentSlot(_tile->slot)));
    SetFrame(quality ? quality->RarityFrame.Str() : "inset");
    SetLevel(piece && piece->Level > 0 ? std::to_string(piece->Level) : "");
    SetStars(piece ? ::Hero::BuildStarsString(piece->Stars, piece->Ascension, true) : "");
    SetIsSelected(_tile->isSelected);
    SetIsEmpty(!piece);
}

void GearCell::OnTapped()
{
    if (auto* page = Host()->GetInParents<HeroGearPage>(); page && _tile) page->Select(GearTile(*_tile));
}

// --- his places, and the bag

static EquipmentRecord WornAt(const HeroInstance& hero, EquipmentSlot slot)
{
    const auto* gear = ServicesManager::Get<EquipmentService>();
    if (!gear) return nullptr;
    const EquipmentRecords worn = gear->GetEquipment(hero.EquipmentIds);
    const auto found = std::ranges::find(worn, slot, &EquipmentInstance::Slot);
    return found == worn.end() ? nullptr : *found;
}

// The pieces that nobody wears: by set, and then the best first.
static EquipmentRecords InBag(EquipmentSlot slot)
{
    const auto* gear = ServicesManager::Get<EquipmentService>();
    EquipmentRecords pieces = gear ? gear->GetAllEquipmentForSlot(slot) : EquipmentRecords();
    std::erase_if(pieces, [&](const EquipmentRecord& piece) { return gear->IsEquipped(piece->Id); });
    const auto rank = [](const EquipmentRecord& piece) {
        const auto* row = RowOf(*piece);
        return std::tuple(row ? row->SetId.Str() : "", -piece->Stars,
                          -static_cast<int>(sim::ParseLootQuality(piece->Rarity)), -piece->Level);
    };
    StableSort(pieces, [&](const EquipmentRecord& a, const EquipmentRecord& b) { return rank(a) < rank(b); });
    return pieces;
}

void HeroGearPage::OnCreated()
{
    HeroPage::OnCreated();
    _wear.Get()->SetAction<&HeroGearPage::OnWear>(this);
}

bool HeroGearPage::HasDot(const HeroInstance& hero) const
{
    const auto* gear = ServicesManager::Get<EquipmentService>();
    return gear && std::ranges::any_of(places, [&](EquipmentSlot slot) {
               return std::ranges::any_of(InBag(slot), [&](const EquipmentRecord& piece) {
                   return gear->CanEquip(piece->Id, hero.HeroUniqueId) == gamemsg::EquipmentEquipResult::Success;
               });
           });
}

void HeroGearPage::ShowHero(const HeroRecord& hero)
{
    if (!_hero || _hero->HeroUniqueId != hero->HeroUniqueId) _chosen.clear();
    _hero = hero;
    Refresh();
}

void HeroGearPage::Select(const GearTile& tile)
{
    _slot = tile.slot;
    _chosen = tile.piece ? tile.piece->Id : "";
    Refresh();
}

void HeroGearPage::Refresh()
{
    const auto* gear = ServicesManager::Get<EquipmentService>();
    if (!gear || !gear->GetEquipment(_chosen)) _chosen.clear();
    const EquipmentRecord worn = WornAt(*_hero, _slot);
    if (_chosen.empty() && worn) _chosen = worn->Id;

    std::vector<std::shared_ptr<const GearTile>> tiles;
    for (const EquipmentSlot slot : places)
        tiles.push_back(std::make_shared<const GearTile>(GearTile{slot, WornAt(*_hero, slot), slot == _slot}));
    Places()->Assign(std::move(tiles));
    tiles.clear();
    for (const EquipmentRecord& piece : InBag(_slot))
        tiles.push_back(std::make_shared<const GearTile>(GearTile{_slot, piece, piece->Id == _chosen}));
    SetGuidance(tiles.empty() ? Translate("hero_empty_bag_label") : "");
    Bag()->Assign(std::move(tiles));
    ShowPiece();
}

// --- the piece that is looked at

// "Health 700 -> 735": what becomes different when he wears these.
static std::string DescribeChanges(const HeroInstance& hero, const EquipmentRecords& now, const EquipmentRecords& then)
{
    using enum data::StatTypes;
    const auto gearNow = EquipmentUtil::ToEquipmentInfoList(now), gearThen = EquipmentUtil::ToEquipmentInfoList(then);
    std::string text;
    const auto add = [&](data::StatTypes label, auto stat) {
        const float before = ::Hero::GetStat(hero, stat, {.Equipment = &gearNow});
        const float after = ::Hero::GetStat(hero, stat, {.Equipment = &gearThen});
        const std::string from = ::Hero::GenerateStatDataString(label, before);
        const std::string to = ::Hero::GenerateStatDataString(label, after);
        if (from == to) return;
        text +=
            Format("{0}{1} {2} <sprite name=arrow_stats> <style={3}>{4}</style>", text.empty() ? "" : "\n",
                   Translate(Constants().GetCoreStatLabelStringId(label)), from, after > before ? "green" : "red", to);
    };
    add(MaxHealth, sim::CompositeStatTypes::TotalHealth);
    add(AttackDamage, sim::CompositeStatTypes::TotalAttackDamage);
    add(Armor, sim::CompositeStatTypes::TotalArmor);
    add(CritChance, sim::CompositeStatTypes::TotalCritChance);
    add(CritDamageMult, CritDamageMult);
    return text;
}

void HeroGearPage::ShowPiece()
{
    const auto* gear = ServicesManager::Get<EquipmentService>();
    const EquipmentRecord piece = gear ? gear->GetEquipment(_chosen) : nullptr;
    SetHasPiece(piece != nullptr);
    if (!piece) return;
    const EquipmentRecord worn = WornAt(*_hero, _slot);
    const bool isWorn = worn && worn->Id == piece->Id;
    const auto* look = LookOf(*piece);
    const auto* row = RowOf(*piece);
    const auto* set = row ? Row<SO_EquipmentSets>(row->SetId.Str()) : nullptr;
    SetTitle(look ? Translate(look->TitleId) : "");
    SetSet(set ? Translate(set->DescriptionId) : "");

    const EquipmentRecords now = gear->GetEquipment(_hero->EquipmentIds);
    EquipmentRecords without = now;
    std::erase_if(without, [&](const EquipmentRecord& other) { return other->Slot == _slot; });
    EquipmentRecords with = without;
    with.push_back(piece);
    SetChanges(DescribeChanges(*_hero, isWorn ? without : now, with));

    const auto cost = worn ? EquipmentService::CalculateUnequipCost(*worn) : CurrencyPairs();
    const std::string price = cost && !cost->empty()
                                  ? Currency::BuildCostString(*cost, &Currency::SpritedCurrencyCostBuilder, true, ", ")
                                  : "";
    SetButtonText(Format(Translate(isWorn ? "btn_unequip_cost" : worn ? "label_swap" : "btn_equip"), price));
    _wear.Get()->SetInteractable(!worn || gear->CanAffordToUnequip(worn->Id));
}

static Task<bool> Wear(EquipmentRecord piece, EquipmentRecord worn, HeroUniqueId hero)
{
    auto* gear = ServicesManager::Get<EquipmentService>();
    if (!worn) co_return co_await gear->EquipEquipment(piece->Id, hero) == gamemsg::EquipmentEquipResult::Success;
    if (worn->Id == piece->Id)
        co_return co_await gear->UnequipEquipment(piece->Id) == gamemsg::EquipmentUnequipResult::Success;
    co_return co_await gear->SwapEquipment(worn->Id, piece->Id, hero) == EquipmentSwapResult::Success;
}

Task<> HeroGearPage::OnWear()
{
    const auto* gear = ServicesManager::Get<EquipmentService>();
    const EquipmentRecord piece = gear ? gear->GetEquipment(_chosen) : nullptr;
    if (!piece) co_return;
    if (!co_await Owner()->Improve(Wear(piece, WornAt(*_hero, _slot), _hero->HeroUniqueId)))
        FloatingMessage::Show(_wear.Get()->Host(), Translate("hero_cant_wear_label"));
}
} // namespace heroes
