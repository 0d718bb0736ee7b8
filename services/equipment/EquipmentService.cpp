#include "services/equipment/EquipmentService.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "KeltoRules/Equipment.h"
#include "KeltoRules/HeroMessages.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include <algorithm>
#include <cmath>

using namespace gamemsg;

REFLECT_ENUM(EquipmentSwapResult, Success, ErrorMissingEquipment, ErrorMissingEquipmentData, ErrorEquipmentNotEquipped,
             ErrorNotEnoughCurrency, ErrorMissingVarno, ErrorMissingVarnoData, ErrorEquipmentAlreadyEquipped,
             ErrorVarnoAlreadyEquipped, ErrorRequirementsNotMet, ErrorTimedOutWhileUnequipping,
             ErrorTimedOutWhileEquipping, ErrorUnknown)

static constexpr int maxLevel = 15; // the last level from which a piece can be improved

static net::ServerCommunicator& Server()
{
    return The<net::ServerCommunicator>();
}

EquipmentService::EquipmentService()
{
    EquipmentUpdated::RegisterListener<&EquipmentService::OnEquipmentUpdated>(this);
    EquipmentRemoved::RegisterListener<&EquipmentService::OnEquipmentRemoved>(this);
    NftLockChanged::RegisterListener<&EquipmentService::OnEquipmentLockChanged>(this);
    HeroUpdated::RegisterListener<&EquipmentService::OnHeroUpdated>(this);
    HeroesRemoved::RegisterListener<&EquipmentService::OnHeroesRemoved>(this);
    net::SessionExpired::RegisterListener<&EquipmentService::OnSessionExpired>(this);
}

static const MadeForPlayer<EquipmentService> made;

// --- The player's gear

EquipmentRecord EquipmentService::GetEquipment(const std::string& id) const
{
    return _equipment.Get(id);
}

EquipmentRecords EquipmentService::GetEquipment(const EquipmentIds& ids) const
{
    EquipmentRecords pieces;
    for (const std::string& id : ids)
        if (EquipmentRecord piece = GetEquipment(id)) pieces.push_back(std::move(piece));
    return pieces;
}

template <class Pieces, class Passes>
static EquipmentRecords Filter(const Pieces& all, Passes passes)
{
    EquipmentRecords pieces;
    for (const auto& [id, piece] : all)
        if (passes(*piece)) pieces.push_back(piece);
    return pieces;
}

EquipmentRecords EquipmentService::GetAllEquipment() const
{
    return Filter(_equipment, [](const EquipmentInstance&) { return true; });
}

EquipmentRecords EquipmentService::GetAllEquipmentForSlot(data::EquipmentSlot slot) const
{
    return Filter(_equipment, [&](const EquipmentInstance& piece) { return piece.Slot == slot; });
}

EquipmentRecords EquipmentService::GetAllEquipmentForSet(std::string_view setId) const
{
    return Filter(_equipment, [&](const EquipmentInstance& piece) {
        const auto* row = Row<SO_Equipment>(piece.Type);
        return row && row->SetId.Str() == setId;
    });
}

EquipmentIds EquipmentService::GetAllUnequippedEquipment() const
{
    EquipmentIds ids;
    for (const auto& [id, piece] : _equipment)
        if (!IsEquipped(id)) ids.push_back(id);
    return ids;
}

HeroUniqueId EquipmentService::GetWearer(const std::string& id) const
{
    const auto wearer = _equippedEquipment.find(id);
    return wearer == _equippedEquipment.end() ? HeroUniqueId() : wearer->second;
}

void EquipmentService::OnEquipmentUpdated(const EquipmentRecord& piece)
{
    _equipment.Set(piece->Id, piece);
}

void EquipmentService::OnEquipmentRemoved(const std::string& id)
{
    _equippedEquipment.erase(id);
    _equipment.Remove(id);
}

void EquipmentService::OnEquipmentLockChanged(const std::string& nftId, bool locked)
{
    EquipmentRecord* piece = _equipment.Find(nftId);
    if (!piece) return;
    EquipmentInstance changed = **piece;
    changed.Locked = locked;
    *piece = std::make_shared<const EquipmentInstance>(std::move(changed));
}

void EquipmentService::OnHeroUpdated(const HeroRecord& hero)
{
    for (const std::string& id : hero->EquipmentIds) _equippedEquipment[id] = hero->HeroUniqueId;
}

// Heroes that are gone no longer wear anything.
void EquipmentService::OnHeroesRemoved(const std::vector<HeroUniqueId>& ids)
{
    std::erase_if(_equippedEquipment,
                  [&](const auto& worn) { return std::ranges::find(ids, worn.second) != ids.end(); });
}

void EquipmentService::OnSessionExpired()
{
    _equipment.Clear();
    _equippedEquipment.clear();
}

// --- Putting on and taking off

EquipmentEquipResult EquipmentService::MayWear(const EquipmentInstance& piece, const HeroInstance& hero)
{
    using enum EquipmentEquipResult;
    const auto* row = Row<SO_Equipment>(piece.Type);
    if (!row) return ErrorMissingEquipmentData;
    const auto allows = [](const std::vector<Text>& list, const std::string& name) {
        return list.empty() || std::ranges::find(list, Text(name)) != list.end();
    };
    if (!row->VarnoRoleIdRestrictions.empty())
    {
        const auto* heroRow = Row<SO_HeroData>(hero.HeroId);
        if (!heroRow) return ErrorMissingVarnoData;
        if (!allows(row->VarnoRoleIdRestrictions, ToLower(data::EnumNameRole(heroRow->Role))))
            return ErrorRequirementsNotMet;
    }
    return allows(row->VarnoIdRestrictions, hero.HeroId) ? Success : ErrorRequirementsNotMet;
}

EquipmentEquipResult EquipmentService::CanEquip(const std::string& id, const HeroUniqueId& heroId) const
{
    using enum EquipmentEquipResult;
    const EquipmentRecord piece = GetEquipment(id);
    if (!piece) return ErrorMissingEquipment;
    if (IsEquipped(id)) return ErrorEquipmentAlreadyEquipped;
    const HeroRecord hero = Hero::GetHeroInstance(heroId);
    if (!hero) return ErrorMissingVarno;
    for (const std::string& wornId : hero->EquipmentIds)
    {
        const EquipmentRecord worn = GetEquipment(wornId);
        if (!worn) return ErrorMissingEquipment;
        if (worn->Slot == piece->Slot) return ErrorEquipmentAlreadyEquipped;
    }
    return MayWear(*piece, *hero);
}

// On success, only stores who wears the piece: the reply's updates bring the hero's own record.
Task<EquipmentEquipResult> EquipmentService::EquipEquipment(std::string id, HeroUniqueId hero)
{
    using enum EquipmentEquipResult;
    if (const auto result = CanEquip(id, hero); result != Success) co_return result;
    const auto reply = co_await Server().EquipEquipment(id, hero);
    if (reply->Result == Success)
    {
        _equippedEquipment[id] = hero;
        EquipmentEquipped::Fire(id, hero);
    }
    co_return reply->Result;
}

static bool CanPay(const std::optional<CurrencyPairs>& cost)
{
    return cost && The<WalletService>().HasCurrencies(*cost);
}

bool EquipmentService::CanAffordToUnequip(const std::string& id) const
{
    const EquipmentRecord piece = GetEquipment(id);
    return piece && CanPay(CalculateUnequipCost(*piece));
}

static void TellThatHeLacks(const HeroUniqueId& heroId, const std::string& piece)
{
    const HeroRecord hero = Hero::GetHeroInstance(heroId);
    if (!hero) return;
    HeroInstance changed = *hero;
    std::erase(changed.EquipmentIds, piece);
    HeroUpdated::Fire(std::make_shared<const HeroInstance>(std::move(changed)));
}

Task<EquipmentUnequipResult> EquipmentService::UnequipEquipment(std::string id)
{
    using enum EquipmentUnequipResult;
    const EquipmentRecord piece = GetEquipment(id);
    if (!piece) co_return ErrorMissingEquipment;
    if (!IsEquipped(id)) co_return ErrorEquipmentNotEquipped;
    const auto cost = CalculateUnequipCost(*piece);
    if (!cost) co_return ErrorMissingEquipmentData;
    if (!CanPay(cost)) co_return ErrorNotEnoughCurrency;

    const HeroUniqueId wearer = GetWearer(id);
    const auto reply = co_await Server().UnequipEquipment(wearer, piece->Slot);
    if (reply->Result == Success)
    {
        _equippedEquipment.erase(id);
        EquipmentUnequipped::Fire(id, wearer);
        TellThatHeLacks(wearer, id);
    }
    co_return reply->Result;
}

static EquipmentSwapResult ToSwapResult(EquipmentUnequipResult result)
{
    // The first results have the same numbers in both enumerations.
    return result == EquipmentUnequipResult::ErrorUnknown ? EquipmentSwapResult::ErrorUnknown
                                                          : static_cast<EquipmentSwapResult>(result);
}

static EquipmentSwapResult ToSwapResult(EquipmentEquipResult result)
{
    using enum EquipmentSwapResult;
    switch (result)
    {
    case EquipmentEquipResult::Success: return Success;
    case EquipmentEquipResult::ErrorMissingEquipment: return ErrorMissingEquipment;
    case EquipmentEquipResult::ErrorMissingVarno: return ErrorMissingVarno;
    case EquipmentEquipResult::ErrorMissingEquipmentData: return ErrorMissingEquipmentData;
    case EquipmentEquipResult::ErrorMissingVarnoData: return ErrorMissingVarnoData;
    case EquipmentEquipResult::ErrorEquipmentAlreadyEquipped: return ErrorEquipmentAlreadyEquipped;
    case EquipmentEquipResult::ErrorVarnoAlreadyEquipped: return ErrorVarnoAlreadyEquipped;
    case EquipmentEquipResult::ErrorRequirementsNotMet: return ErrorRequirementsNotMet;
    case EquipmentEquipResult::ErrorUnknown: break;
    }
    return ErrorUnknown;
}

// A request that takes too long isn't cancelled: its late reply still counts.
Task<EquipmentSwapResult> EquipmentService::SwapEquipment(std::string idToUnequip, std::string idToEquip,
                                                          HeroUniqueId hero, double timeoutInSeconds)
{
    using enum EquipmentSwapResult;
    if (!GetEquipment(idToUnequip) || !GetEquipment(idToEquip)) co_return ErrorMissingEquipment;
    if (!hero.IsValid()) co_return ErrorMissingVarno;

    const auto unequip = UnequipEquipment(idToUnequip);
    co_await WhenAny(unequip, Delay(timeoutInSeconds));
    if (!unequip.IsDone()) co_return ErrorTimedOutWhileUnequipping;
    if (const auto result = ToSwapResult(unequip.Get()); result != Success) co_return result;

    const auto equip = EquipEquipment(idToEquip, hero);
    co_await WhenAny(equip, Delay(timeoutInSeconds));
    co_return equip.IsDone() ? ToSwapResult(equip.Get()) : ErrorTimedOutWhileEquipping;
}

// --- Improving

static int QuantityOf(std::string_view currency, const CurrencyPairs& currencies)
{
    const auto pair = std::ranges::find(currencies, currency, &CurrencyPair::id);
    return pair == currencies.end() ? 0 : pair->quantity;
}

static constexpr std::string_view experience = "equip_xp_currency";
static constexpr std::string_view ofTheSlot = "equipment_slot_currency"; // stands for the slot's own currency

// If the fodder covers only part of the next level's experience, only that part of the other prices is due.
EquipmentLevelUpResult EquipmentService::CanLevelUp(const std::string& id, const EquipmentIds& fodderIds) const
{
    using enum EquipmentLevelUpResult;
    const EquipmentRecord piece = GetEquipment(id);
    if (!piece) return ErrorMissingEquipment;
    if (piece->Level > maxLevel) return ErrorMaxLevel;
    const EquipmentRecords fodder = GetEquipment(fodderIds);
    if (fodder.empty() || fodder.size() != fodderIds.size()) return ErrorMissingEquipment;

    const auto cost = GetNextLevelCurrencyCost(*piece), value = CalculateFusionValue(fodder);
    const int needed = cost ? QuantityOf(experience, *cost) : 0, given = value ? QuantityOf(experience, *value) : 0;
    if (needed == 0 || given == 0) return ErrorMissingEquipmentData;
    const float part = std::min(1.f, static_cast<float>(given) / static_cast<float>(needed));
    const auto& wallet = The<WalletService>();
    for (const CurrencyPair& price : *cost)
    {
        if (price.id == experience) continue;
        const int due = static_cast<int>(std::ceil(part * static_cast<float>(price.quantity))) -
                        QuantityOf(price.id, piece->StoredCurrency) - QuantityOf(price.id, *value);
        const std::string currency = price.id == ofTheSlot ? GetCurrencyForSlot(piece->Slot) : price.id;
        if (due > 0 && !wallet.HasCurrency(currency, due)) return ErrorNotEnoughCurrency;
    }
    return Success;
}

// The reply's updates bring the improved piece.
Task<EquipmentLevelUpResult> EquipmentService::LevelUpEquipment(std::string id, EquipmentIds fodderIds)
{
    using enum EquipmentLevelUpResult;
    if (const auto result = CanLevelUp(id, fodderIds); result != Success) co_return result;
    const auto reply = co_await Server().LevelUpEquipment(id, {fodderIds.begin(), fodderIds.end()});
    if (reply->Result == Success)
        for (const std::string& fodder : fodderIds) EquipmentRemoved::Fire(fodder);
    co_return reply->Result;
}

Task<EquipmentBurnResult> EquipmentService::BurnEquipment(std::string id)
{
    using enum EquipmentBurnResult;
    const EquipmentRecord piece = GetEquipment(id);
    if (!piece) co_return ErrorMissingEquipment;
    if (piece->Locked) co_return ErrorEquipmentIsLocked;
    if (!GetEquipmentBurnData(*piece)) co_return ErrorMissingEquipmentData;

    const HeroUniqueId wearer = GetWearer(id);
    const auto reply = co_await Server().BurnEquipment(id);
    if (reply->Result == Success)
    {
        if (wearer.IsValid()) EquipmentUnequipped::Fire(id, wearer);
        EquipmentRemoved::Fire(id);
    }
    co_return reply->Result;
}

// --- Game data for a piece

template <class Set, class Holds>
static const typename Set::ItemType::value_type* FindRow(const EquipmentInstance& piece, Holds holds)
{
    const auto* rows = Row<Set>(std::to_string(piece.Stars));
    if (!rows) return nullptr;
    const auto row = std::ranges::find_if(*rows, holds);
    return row == rows->end() ? nullptr : &*row;
}

const data::EquipmentLevelsT* EquipmentService::GetEquipmentLevelData(const EquipmentInstance& piece, int levelOffset)
{
    return FindRow<SO_EquipmentLevels>(piece, [&](const auto& row) { return row.Level == piece.Level + levelOffset; });
}

const data::EquipmentBurnsT* EquipmentService::GetEquipmentBurnData(const EquipmentInstance& piece)
{
    const auto quality = FromText<data::LootQuality>(piece.Rarity, Case::Ignored);
    return FindRow<SO_EquipmentBurns>(
        piece, [&](const auto& row) { return row.Level == piece.Level && row.Quality == quality; });
}

int EquipmentService::GetEquipmentMaxLevel(const EquipmentInstance& piece)
{
    int max = 0;
    if (const auto* rows = Row<SO_EquipmentLevels>(std::to_string(piece.Stars)))
        for (const auto& row : *rows) max = std::max(max, row.Level);
    return max;
}

std::optional<CurrencyPairs> EquipmentService::GetNextLevelCurrencyCost(const EquipmentInstance& piece)
{
    const auto* row = GetEquipmentLevelData(piece, 1);
    return row ? std::optional(Parsing::ParseCurrencyRequirements(row->UpgradeCost)) : std::nullopt;
}

std::optional<CurrencyPairs> EquipmentService::CalculateUnequipCost(const EquipmentInstance& piece)
{
    const auto* row = GetEquipmentLevelData(piece);
    return row ? std::optional(Parsing::ParseCurrencyRequirements(row->UnequipCost)) : std::nullopt;
}

std::optional<CurrencyPairs> EquipmentService::CalculateFusionValue(const EquipmentInstance& piece)
{
    const auto* row = GetEquipmentBurnData(piece);
    if (!row) return {};
    CurrencyPairs value;
    for (std::size_t i = 0; i < std::min(row->FusionCurrency.size(), row->FusionCurrencyValues.size()); i++)
        if (!row->FusionCurrency[i].Str().empty() && row->FusionCurrencyValues[i] > 0)
            value.push_back({row->FusionCurrency[i], row->FusionCurrencyValues[i]});
    return value;
}

std::optional<CurrencyPairs> EquipmentService::CalculateFusionValue(const EquipmentRecords& pieces)
{
    CurrencyPairs sum;
    for (const EquipmentRecord& piece : pieces)
    {
        const auto value = CalculateFusionValue(*piece);
        if (!value) return {};
        Currency::AddTo(sum, *value);
    }
    return sum;
}

std::string EquipmentService::GetCurrencyForSlot(data::EquipmentSlot slot)
{
    const auto* row = Row<SO_EquipmentSlots>(ToLower(data::EnumNameEquipmentSlot(slot)));
    return row ? row->SlotCurrency.Str() : "";
}

// --- For the battle, and for readers of records

sim::EquipmentInfo EquipmentUtil::ToEquipmentInfo(const EquipmentInstance& piece)
{
    const auto* row = Row<SO_Equipment>(piece.Type);
    sim::EquipmentInfo info{.id = piece.Id,
                            .set = row ? row->SetId : "",
                            .star = piece.Stars,
                            .level = piece.Level,
                            .quality = sim::ParseLootQuality(piece.Rarity),
                            .primaryStat = piece.PrimaryStat};
    for (int i = 0; i < std::min<int>(piece.UnlockedStats, std::ssize(piece.SecondaryStats)); i++)
        info.subStats.push_back({piece.SecondaryStats[i], static_cast<int>(std::ranges::count(piece.StatUpgrades, i))});
    return info;
}

std::vector<sim::EquipmentInfo> EquipmentUtil::ToEquipmentInfoList(const EquipmentRecords& pieces)
{
    std::vector<sim::EquipmentInfo> infos;
    for (const EquipmentRecord& piece : pieces) infos.push_back(ToEquipmentInfo(*piece));
    return infos;
}

std::vector<sim::SetTypeResult> EquipmentUtil::GetEquipSets(const std::vector<sim::EquipmentInfo>& pieces,
                                                            bool trimUnfinishedSets)
{
    return sim::EquipmentUtility::GetSetBonusDataList(pieces, Hero::Rules().gameData, trimUnfinishedSets);
}

data::StatTypes EquipmentUtil::ParseStatType(std::string_view name)
{
    return sim::ParseStatType(name, "Failed to convert a statTypeString into a known stat type");
}

std::vector<data::StatTypes> EquipmentUtil::ParseStatTypes(const std::vector<std::string>& names)
{
    std::vector<data::StatTypes> stats;
    for (const std::string& name : names)
        if (const auto stat = ParseStatType(name); stat != data::StatTypes::None) stats.push_back(stat);
    return stats;
}

CurrencyPairs EquipmentUtil::GetStoredCurrencies(CurrencyPairs stored)
{
    std::erase_if(stored, [](const CurrencyPair& pair) { return pair.quantity <= 0 || Trim(pair.id).empty(); });
    return stored;
}
