#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/Words.h"
#include "sample/game_server/SamplePlayer.h"
#include <cmath>

using namespace gamemsg;

void SamplePlayer::AddGear(const std::string& id, const std::string& type, const GearGrade& grade)
{
    const auto* row = gameData.GetItem<SO_Equipment>(type);
    if (!row) return;
    const auto& slot = Choose(*gameData.GetItem<SO_LootTableData>(row->SlotLootTable), &data::LootTableDataT::Weighting)
                           .EquipmentSlotKey;
    gear[id] = {.type = type,
                .slot = FromText<data::EquipmentSlot>(slot.Str()).value_or(data::EquipmentSlot::Weapon),
                .quality = grade.quality,
                .stars = grade.stars};
    Changed(id);
}

namespace
{
struct Equipment
{
    SamplePlayer& player;

    using Gear = SamplePlayer::Gear;

    Gear* Find(const std::string& id)
    {
        const auto piece = player.gear.find(id);
        return piece == player.gear.end() ? nullptr : &piece->second;
    }

    // Removes a piece of gear, also from the hero that wears it.
    void Remove(const std::string& id)
    {
        const auto piece = player.gear.extract(id);
        if (!piece.empty() && !piece.mapped().wornBy.empty()) player.Changed(piece.mapped().wornBy);
    }

    // Returns the row of a level; null above the highest.
    const data::EquipmentLevelsT* LevelRow(const Gear& piece, int level) const
    {
        const auto& levels = *player.gameData.GetItem<SO_EquipmentLevels>(std::to_string(piece.stars));
        const auto row = std::ranges::find(levels, level, &data::EquipmentLevelsT::Level);
        return row == levels.end() ? nullptr : &*row;
    }

    const data::EquipmentBurnsT* Value(const Gear& piece) const
    {
        for (const auto& row : *player.gameData.GetItem<SO_EquipmentBurns>(std::to_string(piece.stars)))
            if (row.Quality == piece.quality && row.Level == piece.level) return &row;
        return nullptr;
    }

    static std::vector<Amount> ReadCost(const std::vector<Text>& cost)
    {
        std::string all;
        for (const std::string& part : cost) all += part + ",";
        return ReadAmounts(all);
    }

    // Prices and values may name a placeholder for the slot's own currency.
    std::string CurrencyFor(const Gear& piece, const std::string& id) const
    {
        const auto* slot = player.gameData.GetItem<SO_EquipmentSlots>(ToLower(data::EnumNameEquipmentSlot(piece.slot)));
        return slot && id == "equipment_slot_currency" ? slot->SlotCurrency.Str() : id;
    }

    bool MayWear(const data::HeroDataT& hero, const data::EquipmentT& row) const
    {
        const std::string role = ToLower(data::EnumNameRole(hero.Role));
        const auto allows = [](const std::vector<Text>& list, const std::string& id) {
            return list.empty() || Contains(list, id);
        };
        return allows(row.VarnoIdRestrictions, hero.Id) && allows(row.VarnoRoleIdRestrictions, role);
    }

    EquipmentEquipResponseT Answer(const EquipmentEquipRequestT& request)
    {
        using enum EquipmentEquipResult;
        Gear* piece = Find(request.EquipmentId);
        const HeroSnapshotT* hero = player.Hero(request.VarnoId);
        if (!piece) return {.Result = ErrorMissingEquipment};
        if (!hero) return {.Result = ErrorMissingVarno};
        if (!piece->wornBy.empty()) return {.Result = ErrorEquipmentAlreadyEquipped};
        if (WornAt(request.VarnoId, piece->slot)) return {.Result = ErrorVarnoAlreadyEquipped};
        if (!MayWear(*player.gameData.GetItem<SO_HeroData>(hero->Id),
                     *player.gameData.GetItem<SO_Equipment>(piece->type)))
            return {.Result = ErrorRequirementsNotMet};
        piece->wornBy = request.VarnoId;
        player.Count(data::QuestObjective::EquipmentAssignedToHero, piece->type);
        player.Changed(request.VarnoId);
        return {};
    }

    Gear* WornAt(const std::string& hero, data::EquipmentSlot slot)
    {
        for (auto& [id, piece] : player.gear)
            if (piece.wornBy == hero && piece.slot == slot) return &piece;
        return nullptr;
    }

    EquipmentUnequipResponseT Answer(const EquipmentUnequipRequestT& request)
    {
        using enum EquipmentUnequipResult;
        if (!player.Hero(request.VarnoId)) return {.Result = ErrorMissingVarno};
        Gear* piece = WornAt(request.VarnoId, request.Slot);
        if (!piece) return {.Result = ErrorEquipmentNotEquipped};
        if (!player.Pay(ReadCost(LevelRow(*piece, piece->level)->UnequipCost)))
            return {.Result = ErrorNotEnoughCurrency};
        piece->wornBy.clear();
        player.Changed(request.VarnoId);
        return {};
    }

    // Levels up a piece with the experience of the consumed ones. In the other currencies, the player pays the share of
    // the missing price that this experience covers. What isn't enough for a level stays with the piece.
    EquipmentLevelUpResponseT Answer(const EquipmentLevelUpRequestT& request)
    {
        using enum EquipmentLevelUpResult;
        Gear* piece = Find(request.EquipmentId);
        const std::set<std::string> fodder(request.FodderIds.begin(), request.FodderIds.end());
        if (!piece || fodder.empty() || fodder.contains(request.EquipmentId)) return {.Result = ErrorMissingEquipment};
        if (!LevelRow(*piece, piece->level + 1)) return {.Result = ErrorMaxLevel};
        int given = 0;
        for (const std::string& id : fodder)
        {
            const Gear* other = Find(id);
            if (!other) return {.Result = ErrorMissingEquipment};
            if (player.IsLocked(id)) return {.Result = ErrorUnknown};
            const auto* value = Value(*other);
            if (!value) return {.Result = ErrorMissingEquipmentData};
            for (const int amount : value->FusionCurrencyValues) given += amount;
        }

        constexpr const char* experience = "equip_xp_currency";
        int level = piece->level, xp = piece->storedXp + given;
        ById<int> cost, spent; // prices up to the level in progress, and those of the levels gained
        while (const auto* next = LevelRow(*piece, level + 1))
        {
            const auto prices = ReadCost(next->UpgradeCost);
            const auto needed = std::ranges::find(prices, experience, &Amount::id);
            const int neededXp = needed == prices.end() ? 0 : needed->count;
            for (const Amount& price : prices) cost[price.id] += price.count;
            if (neededXp > xp) break;
            for (const Amount& price : prices) spent[price.id] += price.count;
            xp -= neededXp;
            level++;
        }
        const int missing = cost[experience] - piece->storedXp;
        const float share = missing > 0 ? std::min(1.f, static_cast<float>(given) / static_cast<float>(missing)) : 1.f;
        std::vector<Amount> due;
        for (const auto& [id, count] : cost)
            if (const int left = count - piece->paid[id]; id != experience && left > 0)
                due.push_back({id, static_cast<int>(std::ceil(share * static_cast<float>(left)))});
        auto prices = due;
        for (Amount& price : prices) price.id = CurrencyFor(*piece, price.id);
        if (!player.Pay(prices)) return {.Result = ErrorNotEnoughCurrency};
        for (const Amount& price : due)
            piece->paid[price.id] = std::max(0, piece->paid[price.id] + price.count - spent[price.id]);
        player.Count(data::QuestObjective::EquipmentLevel, piece->type, level - piece->level);
        piece->level = level;
        piece->storedXp = xp;
        player.Changed(request.EquipmentId);
        if (!piece->wornBy.empty()) player.Changed(piece->wornBy); // the hero's score has grown
        for (const std::string& id : fodder) Remove(id);
        return {};
    }

    EquipmentBurnResponseT Answer(const EquipmentBurnRequestT& request)
    {
        using enum EquipmentBurnResult;
        const Gear* piece = Find(request.EquipmentId);
        if (!piece) return {.Result = ErrorMissingEquipment};
        if (player.IsLocked(request.EquipmentId)) return {.Result = ErrorEquipmentIsLocked};
        const auto* value = Value(*piece);
        if (!value) return {.Result = ErrorMissingEquipmentData};
        auto currencies = value->BurnCurrency;
        for (Text& currency : currencies) currency = CurrencyFor(*piece, currency);
        player.AddEach(currencies, value->BurnCurrencyValues);
        Remove(request.EquipmentId);
        return {};
    }
};
} // namespace

static void LearnEquipment(SamplePlayer& player)
{
    player.Learn<EquipmentEquipRequestT, EquipmentUnequipRequestT, EquipmentLevelUpRequestT, EquipmentBurnRequestT>(
        Equipment{player});
}

static const SampleFeature equipment(&LearnEquipment);
