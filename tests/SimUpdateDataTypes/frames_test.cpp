#include "SimUpdateDataTypes/Frames.h"
#include "SimUpdateDataTypes/schema/update_generated.h"
#include "tests/support/Allocations.h"
#include "tests/support/FilledTable.h"
#include "tests/support/Support.h"

using namespace frames;

namespace
{
std::string AsText(Bytes bytes, const flatbuffers::TypeTable* type)
{
    return flatbuffers::FlatBufferToString(bytes.data(), type);
}

// Reads and writes a frame with every record that its kind can hold.
template <class Frame>
void ExpectToSurvive(const flatbuffers::TypeTable* type)
{
    const auto filled = FilledTable(*type);
    FrameWriter writer;
    Frame frame;
    ASSERT_TRUE(ReadFrame(filled, frame));
    Frame copy = frame;
    EXPECT_EQ(AsText(writer.Write(copy), type), AsText(filled, type));

    COUNT_ALLOCATIONS();
    Clear(copy);
    Clear(frame);
    const bool isRead = ReadFrame(filled, frame);
    copy = frame;
    writer.Write(copy);
    EXPECT_EQ(allocations, 0u);
    EXPECT_TRUE(isRead);
    EXPECT_EQ(AsText(writer.Write(copy), type), AsText(filled, type));

    const std::string fresh = AsText(writer.Write(Frame()), type);
    Clear(copy);
    EXPECT_EQ(AsText(writer.Write(copy), type), fresh);
    EXPECT_TRUE(ReadFrame(writer.Write(copy), frame));
    EXPECT_EQ(AsText(writer.Write(frame), type), fresh) << "the frame was read into one that was in use";
}
} // namespace

TEST(Frames, AllSurviveWritingCopyingAndReuse)
{
    ExpectToSurvive<SimInputFrameT>(SimInputFrameTypeTable());
    ExpectToSurvive<SimUpdateFrameT>(SimUpdateFrameTypeTable());
    ExpectToSurvive<SimUpdateFramesT>(SimUpdateFramesTypeTable());
}

// Fields are identified by position: one too many or too few shifts all that follow.
TEST(Frames, FieldsLieInTheirSlots)
{
    const struct
    {
        const flatbuffers::TypeTable* type;
        unsigned last;
        std::string_view name;
    } cases[] = {
        {SimUpdateFrameTypeTable(), 54, "VfxStopDataItems"},
        {SimInputFrameTypeTable(), 16, "UseHeroAbilInputItems"},
        {PlayerFrameStateTypeTable(), 7, "NextSendMoreChargePercent"},
        {EnemySpawnInitDataTypeTable(), 11, "IsKillSent"},
        {UnitDamagedEventDataTypeTable(), 7, "IsAbility"},
        {HeroOnlyStatsTypeTable(), 8, "TimerPercent"},
        {VfxStartDataTypeTable(), 7, "EntityBinding"},
        {PurchaseHeroInputTypeTable(), 4, "Facing"},
    };
    for (const auto& [type, last, name] : cases)
    {
        ASSERT_EQ(type->num_elems, last + 1) << "a new field goes after " << name << ", and takes its place here";
        EXPECT_EQ(type->names[last], name);
    }
}

TEST(Frames, GarbageIsRefused)
{
    const auto good = FilledTable(*SimUpdateFrameTypeTable());
    SimUpdateFrameT frame;
    EXPECT_FALSE(ReadFrame({}, frame));
    EXPECT_FALSE(ReadFrame(Bytes(good).first(good.size() / 2), frame));

    // A wrong byte may damage the frame, but nothing outside it is read.
    for (std::size_t i = 0; i < good.size(); i++)
    {
        auto bad = good;
        bad[i] = 0xff;
        ReadFrame(bad, frame);
    }

    flatbuffers::FlatBufferBuilder builder;
    builder.Finish(flatbuffers::Offset<void>(builder.EndTable(builder.StartTable())));
    const Bytes bare(builder.GetBufferPointer(), builder.GetSize());
    SimInputFrameT input;
    EXPECT_FALSE(ReadFrame(bare, frame)) << "no state of the game";
    EXPECT_FALSE(ReadFrame(bare, input)) << "nobody sent it";
}

TEST(Frames, AHeroThatNobodyOwnsSpoilsOnlyItsRecord)
{
    FrameWriter writer;
    SimInputFrameT input;
    input.SellHeroInputItems.Add().HeroUniqueId = HeroUniqueId("7");
    std::vector<std::uint8_t> bytes(writer.Write(input).begin(), writer.Write(input).end());
    ASSERT_TRUE(ReadFrame(bytes, input));
    EXPECT_EQ(input.SellHeroInputItems[0].HeroUniqueId, HeroUniqueId("7"));
    std::replace(bytes.begin(), bytes.end(), std::uint8_t('7'), std::uint8_t('_'));
    ASSERT_TRUE(ReadFrame(bytes, input));
    EXPECT_FALSE(input.SellHeroInputItems[0].HeroUniqueId.IsValid());
}

TEST(Frames, OneLongTextForThousandsOfRecordsIsRefused)
{
    flatbuffers::FlatBufferBuilder builder;
    const auto text = builder.CreateString(std::string(10'000, 'x'));
    const std::vector commands(10'000, CreateApplyStatusEffectInput(builder, {}, text));
    const auto list = builder.CreateVector(commands);
    const auto player = CreatePlayerInputInfo(builder, WidePlayerId(1));
    SimInputFrameBuilder root(builder);
    root.add_ApplyStatusEffectInputItems(list);
    root.add_PlayerInputInfoItem(player);
    builder.Finish(root.Finish());
    SimInputFrameT input;
    EXPECT_FALSE(ReadFrame({builder.GetBufferPointer(), builder.GetSize()}, input));
}

TEST(Frames, CanBeReadAtAnyOffset)
{
    auto bytes = FilledTable(*SimUpdateFrameTypeTable());
    bytes.insert(bytes.begin(), 1);
    SimUpdateFrameT frame;
    ASSERT_TRUE(ReadFrame(Bytes(bytes).subspan(1), frame));
    EXPECT_EQ(frame.FrameNumber, 1u);
}

TEST(Frames, HandlesTravelAsShortIds)
{
    FrameWriter writer;
    SimUpdateFrameT frame;
    frame.UnitDestroyedEventDataItems.Add() = {sim::EntityHandle(65'535)};
    ASSERT_TRUE(ReadFrame(writer.Write(frame), frame));
    EXPECT_EQ(frame.UnitDestroyedEventDataItems[0].DestroyedEntityHandle, sim::EntityHandle(65'535));
    EXPECT_FALSE(frame.UnitDestroyedEventDataItems[0].KillerEntityHandle.IsValid());
    EXPECT_EQ(TestLog::Complaints(), "") << "that nobody killed it is no mistake";

    frame.TargetQueryRpcResponseItems.Add().Entities = {sim::EntityHandle(65'536)};
    ASSERT_TRUE(ReadFrame(writer.Write(frame), frame));
    EXPECT_EQ(frame.TargetQueryRpcResponseItems[0].Entities[0], sim::EntityHandle(65'536)) << "a field of 32 bits";

    frame.UnitEvadeEventDataItems.Add() = {sim::EntityHandle(65'536)};
    EXPECT_THROW(writer.Write(frame), std::overflow_error);
    frame.UnitEvadeEventDataItems.Clear();
    EXPECT_TRUE(ReadFrame(writer.Write(frame), frame)) << "the writer goes on after a failure";
}

TEST(Frames, UnchangedValuesTakeNoSpace)
{
    FrameWriter writer;
    SimUpdateFrameT frame;
    frame.HeroStatsChangedEventDataItems.Add().HeroStats = {-1, -1, -1, -1, -1, -1, -1, -1, -1};
    frame.PlayerFrameStateItems.Add() = {{}, -1, -1, -1, -1, -1, -1, -1};
    frame.UndeployedHeroStateChangedEventDataItems.Add().State = {-1, -1, -1};
    frame.UnitStatsChangedEventDataItems.Add().UnitStats = {-1, 80};
    const Bytes bytes = writer.Write(frame);
    EXPECT_EQ(AsText(bytes, SimUpdateFrameTypeTable()).find("-1"), std::string::npos);
    ASSERT_TRUE(ReadFrame(bytes, frame));
    EXPECT_EQ(frame.UnitStatsChangedEventDataItems[0].UnitStats.CurHp, -1);
    EXPECT_EQ(frame.UnitStatsChangedEventDataItems[0].UnitStats.MaxHp, 80);
}

TEST(Frames, EventsAreForgottenAndStateStays)
{
    SimUpdateFrameT frame;
    ASSERT_TRUE(ReadFrame(FilledTable(*SimUpdateFrameTypeTable()), frame));
    RemoveAllTransient(frame);
    RemoveAllTransient(frame);

    FrameWriter writer;
    const auto* table = flatbuffers::GetRoot<SimUpdateFrame>(writer.Write(frame).data());
    std::string left;
    const auto* type = SimUpdateFrameTypeTable();
    for (unsigned i = 0; i < type->num_elems; i++)
        if (reinterpret_cast<const flatbuffers::Table*>(table)->CheckField(flatbuffers::FieldIndexToOffset(i)))
            left += std::string(type->names[i]) + " ";
    EXPECT_EQ(left, "FrameNumber GadgetFrameStateItems GameInfoItem GameTimeInfoItem PlayerFrameStateItems "
                    "ProjectileFrameStateItems ");
}
