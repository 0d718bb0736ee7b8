#include "KeltoGameDataTypes/Families.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/strings_generated.h"
#include "tests/support/Support.h"

using namespace flatbuffers;

// A table with one or two lists, which is what all files of families have for a root.
static uoffset_t TableOf(FlatBufferBuilder& builder, uoffset_t first, uoffset_t second = 0)
{
    const uoffset_t start = builder.StartTable();
    builder.AddOffset(4, Offset<void>(first));
    if (second) builder.AddOffset(6, Offset<void>(second));
    return builder.EndTable(start);
}

static uoffset_t ListOf(FlatBufferBuilder& builder, std::vector<Offset<void>> tables)
{
    return builder.CreateVector(tables).o;
}

static std::string FileOf(FlatBufferBuilder& builder, uoffset_t root)
{
    builder.Finish(Offset<void>(root));
    return {reinterpret_cast<const char*>(builder.GetBufferPointer()), builder.GetSize()};
}

static std::string HeroFile()
{
    FlatBufferBuilder builder;
    data::HeroDataT archer, mage;
    archer.Name = "Archer";
    archer.Role = static_cast<data::Role>(77);
    mage.HeroScalingIDs = {"a", "b"};
    mage.Element = data::ElementSystemTypes::Fire;
    const auto rows =
        ListOf(builder, {data::HeroData::Pack(builder, &archer).o, data::HeroData::Pack(builder, &mage).o});
    return FileOf(builder, TableOf(builder, builder.CreateVectorOfStrings({"Hero_2", "hero_1"}).o, rows));
}

TEST(DataSet, FindsRowsByExactKey)
{
    const SO_HeroData heroes(HeroFile());
    const data::HeroDataT* archer = heroes.GetItem("Hero_2");
    ASSERT_TRUE(archer);
    EXPECT_EQ(heroes.GetItem("Hero_2"), archer);
    EXPECT_EQ(heroes.GetItem("hero_2"), nullptr);
    EXPECT_EQ(heroes.GetItem(""), nullptr);
    EXPECT_EQ(heroes.GetKeys(), (std::vector<std::string_view>{"Hero_2", "hero_1"}));

    EXPECT_EQ(archer->Name, "Archer");
    EXPECT_FALSE(archer->Description) << "an absent text";
    EXPECT_EQ(archer->Role, static_cast<data::Role>(77)) << "a number without a name is kept";
    EXPECT_EQ(archer->Element, data::ElementSystemTypes::Neutral);
    EXPECT_EQ(heroes.GetItem("hero_1")->HeroScalingIDs, (std::vector<Text>{"a", "b"}));
}

TEST(DataSet, KeepsListsInTheirOrder)
{
    FlatBufferBuilder builder;
    data::StringDataT english, french;
    english.Text = "Play";
    french.Text = "Jouer";
    const auto both =
        ListOf(builder, {data::StringData::Pack(builder, &english).o, data::StringData::Pack(builder, &french).o});
    const auto lists = ListOf(builder, {TableOf(builder, ListOf(builder, {})), TableOf(builder, both)});
    const SO_StringData texts(
        FileOf(builder, TableOf(builder, builder.CreateVectorOfStrings({"none", "play"}).o, lists)));

    ASSERT_EQ(texts.GetItem("play")->size(), 2u);
    EXPECT_EQ(texts.GetItem("play")->at(1).Text, "Jouer");
    ASSERT_TRUE(texts.GetItem("none"));
    EXPECT_TRUE(texts.GetItem("none")->empty());
    EXPECT_EQ(texts.GetItem("other"), nullptr);
}

TEST(DataSet, RefusesOtherBytes)
{
    const std::string file = HeroFile();
    for (std::size_t length = 0; length + 4 <= file.size(); length++)
        EXPECT_THROW(SO_HeroData(file.substr(0, length)), std::runtime_error) << length;
    EXPECT_THROW(SO_HeroData("{ \"error\": \"not found\" }"), std::runtime_error);

    FlatBufferBuilder builder;
    const auto keysWithoutRows = builder.CreateVectorOfStrings({"hero_1"}).o;
    EXPECT_THROW(SO_HeroData(FileOf(builder, TableOf(builder, keysWithoutRows))), std::runtime_error);
}
