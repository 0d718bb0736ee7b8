#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "net/ServerCommunicator.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "tests/support/SampleGameTest.h"

using namespace gamemsg;

namespace
{
struct Gear : SampleGame
{
    EquipmentService& service = The<EquipmentService>();
    HeroService& heroes = The<HeroService>();
    net::ServerCommunicator& server = The<net::ServerCommunicator>();
    HeroUniqueId hero = heroes.GetAllOwnedHeroUniqueIds().front();

    std::string Find(const char* type)
    {
        EXPECT_TRUE(Finish(server.DebugGiveReward("equipment " + std::string(type)))->Success);
        return service.GetAllEquipment().back()->Id;
    }

    static void Tell(EquipmentInstance piece)
    {
        EquipmentUpdated::Fire(std::make_shared<const EquipmentInstance>(std::move(piece)));
    }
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
    EXPECT_EQ(heroes.GetHero(hero)->EquipmentIds, EquipmentIds{piece});
    EXPECT_EQ(service.CanEquip(piece, hero), ErrorEquipmentAlreadyEquipped);
    EXPECT_EQ(service.CanEquip(other, hero), ErrorEquipmentAlreadyEquipped); // the same slot
    EXPECT_EQ(Hero::ConvertHeroInstanceToSnapshot(*heroes.GetHero(hero)).EquipmentInfos.at(0).set, "set_vigor");

    EXPECT_EQ(Finish(service.UnequipEquipment(piece)), EquipmentUnequipResult::ErrorNotEnoughCurrency);
    Finish(server.DebugGiveCurrency("soft_currency", 100'000));
    EXPECT_EQ(Finish(service.UnequipEquipment(piece)), EquipmentUnequipResult::Success);
    EXPECT_TRUE(heroes.GetHero(hero)->EquipmentIds.empty());
    EXPECT_FALSE(service.IsEquipped(piece));

    EXPECT_EQ(Finish(service.EquipEquipment(piece, hero)), Success);
    HeroesRemoved::Fire({hero}); // consumed
    EXPECT_EQ(service.GetAllUnequippedEquipment(), (EquipmentIds{piece, other}));
}

TEST_F(Gear, LevelsUpWithFodder)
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
    EXPECT_FALSE(service.GetEquipment(fodder[0])); // fodder doesn't stay in the list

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
