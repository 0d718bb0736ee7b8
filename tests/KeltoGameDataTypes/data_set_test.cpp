#include "KeltoGameDataTypes/schema/heroes_tables.h"
#include "KeltoGameDataTypes/schema/strings_tables.h"
#include "tests/support/GameData.h"
#include "tests/support/Support.h"

using namespace data;

static std::string HeroFile()
{
    HeroDataT archer, mage;
    archer.Name = "Archer";
    archer.Role = static_cast<Role>(77);
    mage.HeroScalingIDs = {"a", "b"};
    mage.Element = ElementSystemTypes::Fire;
    return FileOf<HeroDataT>({{"hero_1", mage}, {"Hero_2", archer}});
}

TEST(DataSet, FindsRowsByExactKey)
{
    const SO_HeroData heroes(HeroFile());
    const HeroDataT* archer = heroes.GetItem("Hero_2");
    ASSERT_TRUE(archer);
    EXPECT_EQ(heroes.GetItem("Hero_2"), archer);
    EXPECT_EQ(heroes.GetItem("hero_2"), nullptr);
    EXPECT_EQ(heroes.GetItem(""), nullptr);
    EXPECT_EQ(heroes.GetKeys(), (std::vector<std::string_view>{"Hero_2", "hero_1"}));

    EXPECT_EQ(archer->Name, "Archer");
    EXPECT_FALSE(archer->Description) << "an absent text";
    EXPECT_EQ(archer->Role, static_cast<Role>(77)) << "a number without a name is kept";
    EXPECT_EQ(archer->Element, ElementSystemTypes::Neutral);
    EXPECT_EQ(heroes.GetItem("hero_1")->HeroScalingIDs, (std::vector<Text>{"a", "b"}));
}

TEST(DataSet, KeepsListsInTheirOrder)
{
    StringDataT english, french;
    english.Text = "Play";
    french.Text = "Jouer";
    const SO_StringData texts(FileOf<std::vector<StringDataT>>({{"none", {}}, {"play", {english, french}}}));

    ASSERT_EQ(texts.GetItem("play")->size(), 2u);
    EXPECT_EQ(texts.GetItem("play")->at(1).Text, "Jouer");
    ASSERT_TRUE(texts.GetItem("none"));
    EXPECT_TRUE(texts.GetItem("none")->empty());
    EXPECT_EQ(texts.GetItem("other"), nullptr);
}

TEST(DataSet, RefusesInvalidFiles)
{
    const std::string file = HeroFile();
    for (std::size_t length = 0; length + 4 <= file.size(); length++)
        EXPECT_THROW(SO_HeroData(file.substr(0, length)), std::runtime_error) << length;
    EXPECT_THROW(SO_HeroData("{ \"error\": \"not found\" }"), std::runtime_error);

    flatbuffers::FlatBufferBuilder builder;
    const auto keysWithoutRows = builder.CreateVectorOfStrings({"hero_1"}).o;
    builder.Finish(PackLists(builder, keysWithoutRows));
    EXPECT_THROW(SO_HeroData({reinterpret_cast<char*>(builder.GetBufferPointer()), builder.GetSize()}),
                 std::runtime_error);
}
