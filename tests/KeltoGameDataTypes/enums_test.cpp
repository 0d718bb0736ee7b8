#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Reflect.h"
#include "tests/support/Support.h"

using namespace data;

// Tables, saved records and servers store the numbers; conditions and row keys use the names.
TEST(Enums, NamesAndNumbersStay)
{
    struct Case
    {
        const ValueType& type;
        const char* name;
        std::int64_t number;
    };
    const Case cases[] = {
        {TypeOf<ElementSystemTypes>(), "None", -1},
        {TypeOf<Language>(), "NumLanguages", 6},
        {TypeOf<EquipmentSlot>(), "Amulet", 7},
        {TypeOf<LootQuality>(), "Mythic", 5},
        {TypeOf<CreepAttackStyles>(), "AttackIfBlocked", 1},
        {TypeOf<StatTypes>(), "DeployCooldownFlatIncrease", 38},
        {TypeOf<QuestObjective>(), "MultiplayerMatchFinished", 95},
        {TypeOf<VirtualCameraTag>(), "Focus", -1},
        {TypeOf<VirtualCameraTag>(), "tutorial6", 8},
        {TypeOf<VirtualCameraTag>(), "Sigma", 24},
        {TypeOf<VirtualCameraTag>(), "Intro9", 108},
        {TypeOf<SystemId>(), "Store", 1},
        {TypeOf<SystemId>(), "ChallengeMode", 27},
        {TypeOf<PathEnum>(), "FlyingA", -1},
        {TypeOf<PathEnum>(), "GroundedJ", 10},
        {TypeOf<PathEnum>(), "PvpReceiveFlying2", -110},
        {TypeOf<QuestCategory>(), "OnboardingChain", 7},
        {TypeOf<QuestCategory>(), "CustomO", 115},
    };
    for (const auto& c : cases)
    {
        EXPECT_EQ(EnumFromText(c.type, c.name, false), c.number) << c.name;
        EXPECT_EQ(EnumText(c.type, c.number), c.name);
    }
}

TEST(Enums, SetsCombine)
{
    using Option = QuestObjectiveOption;
    const Option challenges = Option::Challenge01 | Option::Challenge02 | Option::Challenge03 | Option::Challenge04 |
                              Option::Challenge05 | Option::Challenge06 | Option::Challenge07;
    EXPECT_EQ(challenges, Option::Challenge);
    EXPECT_EQ(challenges | Option::Story | Option::Dungeon | Option::EquipmentDungeon, Option::PvE);
    EXPECT_EQ(Option::PvE & ~Option::Challenge & ~Option::Story, Option::Dungeon | Option::EquipmentDungeon);
    EXPECT_EQ(AirGroundTypes::Grounded | AirGroundTypes::Aerial, AirGroundTypes::Both);
}
