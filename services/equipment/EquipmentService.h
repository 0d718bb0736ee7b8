#pragma once
// The player's gear, and which heroes wear it.
//
//     auto& gear = The<EquipmentService>();
//     for (const EquipmentRecord& piece : gear.GetAllEquipmentForSlot(data::EquipmentSlot::Helmet)) ...
//     if (co_await gear.EquipEquipment(piece->Id, hero->HeroUniqueId) == gamemsg::EquipmentEquipResult::Success) ...
//
// Requests that would fail are refused without asking the server. While a session is renewed, no gear is known.
#include "KeltoRules/HeroSnapshot.h"
#include "ZorvikCore/OrderedDictionary.h"
#include "services/GameService.h"
#include "services/equipment/EquipmentInstance.h"
#include <map>
#include <optional>

struct HeroInstance;

namespace data
{
struct EquipmentBurnsT;
struct EquipmentLevelsT;
} // namespace data

namespace gamemsg
{
enum class EquipmentBurnResult : std::int8_t;
enum class EquipmentEquipResult : std::int8_t;
enum class EquipmentLevelUpResult : std::int8_t;
enum class EquipmentUnequipResult : std::int8_t;
} // namespace gamemsg

namespace sim
{
struct SetTypeResult;
}

struct EquipmentEquipped : Event<EquipmentEquipped, const std::string& /*piece*/, const HeroUniqueId&>
{
};

struct EquipmentUnequipped : Event<EquipmentUnequipped, const std::string& /*piece*/, const HeroUniqueId&>
{
};

enum class EquipmentSwapResult : std::int8_t
{
    Success,
    ErrorMissingEquipment,
    ErrorMissingEquipmentData,
    ErrorEquipmentNotEquipped,
    ErrorNotEnoughCurrency,
    ErrorMissingVarno,
    ErrorMissingVarnoData,
    ErrorEquipmentAlreadyEquipped,
    ErrorVarnoAlreadyEquipped,
    ErrorRequirementsNotMet,
    ErrorTimedOutWhileUnequipping,
    ErrorTimedOutWhileEquipping,
    ErrorUnknown
};

using EquipmentRecords = std::vector<EquipmentRecord>;
using EquipmentIds = std::vector<std::string>;

class EquipmentService : public GameService
{
  public:
    EquipmentService();

    static constexpr int inventoryCap = 100;
    int GetInventoryCap() const { return inventoryCap; }
    int GetInventoryCount() const { return static_cast<int>(_equipment.Count()); }
    bool IsAtInventoryCap() const { return GetInventoryCount() >= inventoryCap; }

    // Lists are in the order in which the pieces came.
    EquipmentRecord GetEquipment(const std::string& id) const;
    EquipmentRecords GetEquipment(const EquipmentIds& ids) const;
    EquipmentRecords GetAllEquipment() const;
    EquipmentRecords GetAllEquipmentForSlot(data::EquipmentSlot slot) const;
    EquipmentRecords GetAllEquipmentForSet(std::string_view setId) const;
    EquipmentIds GetAllUnequippedEquipment() const;
    bool IsEquipped(const std::string& id) const { return _equippedEquipment.contains(id); }
    HeroUniqueId GetWearer(const std::string& id) const; // invalid if no hero wears the piece

    // Checks whether the piece suits the hero, regardless of the gear already in its slot.
    static gamemsg::EquipmentEquipResult MayWear(const EquipmentInstance& piece, const HeroInstance& hero);
    gamemsg::EquipmentEquipResult CanEquip(const std::string& id, const HeroUniqueId& hero) const;
    bool CanAffordToUnequip(const std::string& id) const;
    gamemsg::EquipmentLevelUpResult CanLevelUp(const std::string& id, const EquipmentIds& fodderIds) const;

    Task<gamemsg::EquipmentEquipResult> EquipEquipment(std::string id, HeroUniqueId hero);
    Task<gamemsg::EquipmentUnequipResult> UnequipEquipment(std::string id);
    Task<EquipmentSwapResult> SwapEquipment(std::string idToUnequip, std::string idToEquip, HeroUniqueId hero,
                                            double timeoutInSeconds = 10); // for each of the two requests
    Task<gamemsg::EquipmentLevelUpResult> LevelUpEquipment(std::string id, EquipmentIds fodderIds);
    Task<gamemsg::EquipmentBurnResult> BurnEquipment(std::string id);

    // Game data for a piece; empty if there are none.
    static const data::EquipmentLevelsT* GetEquipmentLevelData(const EquipmentInstance& piece, int levelOffset = 0);
    static const data::EquipmentBurnsT* GetEquipmentBurnData(const EquipmentInstance& piece);
    static int GetEquipmentMaxLevel(const EquipmentInstance& piece);
    static std::optional<CurrencyPairs> GetNextLevelCurrencyCost(const EquipmentInstance& piece);
    static std::optional<CurrencyPairs> CalculateUnequipCost(const EquipmentInstance& piece);
    static std::optional<CurrencyPairs> CalculateFusionValue(const EquipmentInstance& piece); // its value as fodder
    static std::optional<CurrencyPairs> CalculateFusionValue(const EquipmentRecords& pieces);
    static std::string GetCurrencyForSlot(data::EquipmentSlot slot);

  private:
    void OnEquipmentUpdated(const EquipmentRecord& piece);
    void OnEquipmentRemoved(const std::string& id);
    void OnEquipmentLockChanged(const std::string& nftId, bool locked);
    void OnHeroUpdated(const std::shared_ptr<const HeroInstance>& hero);
    void OnHeroesRemoved(const std::vector<HeroUniqueId>& ids);
    void OnSessionExpired();

    OrderedDictionary<std::string, EquipmentRecord> _equipment;
    std::map<std::string, HeroUniqueId> _equippedEquipment; // the wearers, by piece
};

struct EquipmentUtil
{
    // Converts a piece to the form that battles and the rules of stats use.
    static sim::EquipmentInfo ToEquipmentInfo(const EquipmentInstance& piece);
    static std::vector<sim::EquipmentInfo> ToEquipmentInfoList(const EquipmentRecords& pieces);
    static std::vector<sim::SetTypeResult> GetEquipSets(const std::vector<sim::EquipmentInfo>& pieces,
                                                        bool trimUnfinishedSets);

    // Reads parts of a collectible's record. What can't be read is logged, and left out of lists.
    static data::StatTypes ParseStatType(std::string_view name);
    static std::vector<data::StatTypes> ParseStatTypes(const std::vector<std::string>& names);
    static CurrencyPairs GetStoredCurrencies(CurrencyPairs stored); // removes those without an id or an amount
};
