#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "net/ServerCommunicator.h"
#include "services/above/CollectibleEvents.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "tests/support/SampleGameTest.h"

using namespace gamemsg;

namespace
{
struct Gear : SampleGame
{
    EquipmentService& service = *ServicesManager::Get<EquipmentService>();
    HeroService& heroes = *ServicesManager::Get<HeroService>();
    net::ServerCommunicator& server = *ServicesManager::Get<net::ServerCommunicator>();
    HeroUniqueId hero = heroes.GetAllOwnedHeroUniqueIds().front();

    // The server knows it by the same id: it counts its collectibles, and the ten heroes were the first.
    std::string Find(const char* type)
    {
        EXPECT_TRUE(Finish(server.DebugGiveReward("equipment " + std::string(type)))->Success);
        const std::string id = std::to_string(++_last);
        Tell({.Id = id, .Slot = SlotOf(id), .Type = type, .Rarity = "common"});
        return id;
    }

    // It was drawn. A hero who puts it on can only take it off there.
    data::EquipmentSlot SlotOf(const std::string& id)
    {
        Finish(server.DebugGiveCurrency("soft_currency", 50)); // which that costs
        Finish(server.EquipEquipment(id, hero));
        for (const auto slot : data::EnumValuesEquipmentSlot())
            if (Finish(server.UnequipEquipment(hero, slot))->Result == EquipmentUnequipResult::Success) return slot;
        ADD_FAILURE();
        return {};
    }

    static void Tell(EquipmentInstance piece)
    {
        EquipmentUpdated::Fire(std::make_shared<const EquipmentInstance>(std::move(piece)));
    }

    // As the collectible service does after a reply.
    void TellHeroWears(const HeroUniqueId& id, std::vector<std::string> pieces)
    {
        HeroInstance changed = *heroes.GetHero(id);
        changed.EquipmentIds = std::move(pieces);
        HeroUpdated::Fire(std::make_shared<const HeroInstance>(std::move(changed)));
    }

  private:
    int _last = 10;
};
} // namespace

TEST_F(Gear, IsPutOnTakenOffAndForgottenWithItsWearer)
{
    using enum EquipmentEquipResult;
    const std::string piece = Find("gear_vigor"), other = "other";
    Tell({.Id = other, .Slot = service.GetEquipment(piece)->Slot, .Type = "gear_wind"});
    EXPECT_EQ(service.CanEquip("nothing", hero), ErrorMissingEquipment);
    EXPECT_EQ(service.CanEquip(piece, HeroUniqueId("99")), ErrorMissingVarno);
    EXPECT_EQ(Finish(service.EquipEquipment(piece, hero)), Success);
    TellHeroWears(hero, {piece});
    EXPECT_EQ(service.CanEquip(piece, hero), ErrorEquipmentAlreadyEquipped);
    EXPECT_EQ(service.CanEquip(other, hero), ErrorEquipmentAlreadyEquipped); // the same slot
    EXPECT_EQ(Hero::ConvertHeroInstanceToSnapshot(*heroes.GetHero(hero)).EquipmentInfos.at(0).set, "set_vigor");

    EXPECT_EQ(Finish(service.UnequipEquipment(piece)), EquipmentUnequipResult::ErrorNotEnoughCurrency);
    Finish(server.DebugGiveCurrency("soft_currency", 100'000));
    EXPECT_EQ(Finish(service.UnequipEquipment(piece)), EquipmentUnequipResult::Success);
    EXPECT_TRUE(heroes.GetHero(hero)->EquipmentIds.empty());
    EXPECT_FALSE(service.IsEquipped(piece));

    TellHeroWears(hero, {piece});
    HeroesRemoved::Fire({hero}); // consumed
    EXPECT_EQ(service.GetAllUnequippedEquipment(), (EquipmentIds{piece, other}));
}

TEST_F(Gear, GrowsByWhatItUsesUp)
{
    using enum EquipmentLevelUpResult;
    const std::string piece = Find("gear_vigor");
    EquipmentIds fodder;
    for (int i = 0; i < 3; i++) fodder.push_back(Find("gear_vigor"));
    EXPECT_EQ(service.CanLevelUp(piece, {}), ErrorMissingEquipment);
    Tell({.Id = "best", .Level = 16});
    EXPECT_EQ(service.CanLevelUp("best", fodder), ErrorMaxLevel);
    EXPECT_EQ(service.CanLevelUp(piece, fodder), ErrorNotEnoughCurrency);
    Finish(server.DebugGiveCurrency("soft_currency", 1000));
    EXPECT_EQ(Finish(service.LevelUpEquipment(piece, fodder)), Success);
    EXPECT_FALSE(service.GetEquipment(fodder[0])); // it doesn't stay in the list

    EquipmentInstance locked = *service.GetEquipment(piece);
    locked.Locked = true;
    Tell(locked);
    EXPECT_EQ(Finish(service.BurnEquipment(piece)), EquipmentBurnResult::ErrorEquipmentIsLocked);
    NftLockChanged::Fire(piece, false);
    EXPECT_EQ(Finish(service.BurnEquipment(piece)), EquipmentBurnResult::Success);
    EXPECT_FALSE(service.GetEquipment(piece));
}

TEST(Equipment, IsKnownToBattlesByItsUnlockedStats)
{
    using enum data::StatTypes;
    const auto info = EquipmentUtil::ToEquipmentInfo({.Rarity = "Rare",
                                                      .SecondaryStats = {Armor, Block, CritChance},
                                                      .UnlockedStats = 2,
                                                      .StatUpgrades = {1, 1, 0}});
    EXPECT_EQ(info.subStats, (std::vector<sim::SubStatInfo>{{Armor, 1}, {Block, 2}}));
    EXPECT_EQ(info.quality, data::LootQuality::Rare);
    EXPECT_EQ(EquipmentUtil::ParseStatTypes({"armor", "nonsense"}), std::vector{Armor});
    EXPECT_EQ(TestLog::Lines("Failed to convert a statTypeString into a known stat type").size(), 1u);
}
