#include "KeltoNetworking/game/herorecords_generated.h"
#include "KeltoNetworking/match/records_generated.h"
#include "KeltoRules/HeroMessages.h"
#include "KeltoRules/HeroUtility.h"
#include "tests/support/Support.h"

using namespace sim;
using data::StatTypes;

static const HeroSnapshot hero{
    .Id = "hero_a",
    .HeroUniqueId = HeroUniqueId("17"),
    .Level = 12,
    .Ascension = 3,
    .Evo = 2,
    .Skill = 4,
    .Randomization = {{"trait_a"}, "calm", nullptr, {StatTypes::Armor}, {0.5f}, 2, true},
    .EquipmentInfos = {{"7", "set", 4, 9, data::LootQuality::Epic, StatTypes::CritChance, {{StatTypes::Armor, 3}}}}};

TEST(HeroMessages, AHeroComesBackAsItWas)
{
    const auto message = BuildNetMessageFromHeroSnapshot<gamemsg::HeroSnapshotT>(hero);
    EXPECT_EQ(message->EquipmentInfos[0]->Quality, "Epic");
    EXPECT_EQ(BuildHeroSnapshotFromNetMessage(*message), hero);

    HeroSnapshot inMatch = hero;
    inMatch.Randomization.IsFoil = false; // match messages don't have it
    EXPECT_EQ(BuildHeroSnapshotFromNetMessage(*BuildNetMessageFromHeroSnapshot<matchmsg::HeroSnapshotT>(hero)),
              inMatch);
}

TEST(HeroMessages, FaultyHeroesAreRefusedAndFaultyNamesReplaced)
{
    std::vector<std::shared_ptr<gamemsg::HeroSnapshotT>> messages;
    for (int i = 0; i < 3; i++) messages.push_back(BuildNetMessageFromHeroSnapshot<gamemsg::HeroSnapshotT>(hero));
    messages[0]->HeroUniqueId = "hero_a";
    messages[1]->EquipmentInfos[0]->Quality = "legendary";
    messages[1]->EquipmentInfos[0]->PrimaryStat = "Luck";
    messages[2]->Randomization = nullptr;
    const auto heroes = BuildHeroSnapshotListFromNetMessage(messages);
    ASSERT_EQ(heroes.size(), 2u);
    EXPECT_EQ(heroes[0].EquipmentInfos[0].quality, data::LootQuality::Legendary);
    EXPECT_EQ(heroes[0].EquipmentInfos[0].primaryStat, StatTypes::None);
    EXPECT_EQ(heroes[1].Randomization, HeroRandomization());
    EXPECT_EQ(TestLog::Complaints(), "Hero refused\nFailed to parse primary stat in BuildHeroSnapshotFromNetMessage\n");
}

TEST(HeroMessages, HeroesOfTheComputerDiffer)
{
    const HeroSnapshot a = HeroUtility::CreateFake("hero_a", 1, 0, 1, 1),
                       b = HeroUtility::CreateFake("hero_a", 1, 0, 1, 1);
    EXPECT_TRUE(a.HeroUniqueId.IsValid());
    EXPECT_FALSE(a.HeroUniqueId == b.HeroUniqueId);
}
