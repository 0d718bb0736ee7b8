#include "KeltoNetworking/Gzip.h"
#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/game/battles_tables.h"
#include "KeltoNetworking/game/envelopes_tables.h"
#include "KeltoNetworking/game/heroes_tables.h"
#include "KeltoNetworking/game/players_tables.h"
#include "KeltoNetworking/game/session_tables.h"
#include "KeltoNetworking/game/store_tables.h"
#include "KeltoNetworking/match/messages_tables.h"
#include "tests/support/FilledTable.h"
#include "tests/support/Support.h"

namespace
{
using Bytes = std::vector<std::uint8_t>;

std::string AsText(const MessageType& type, const Bytes& bytes)
{
    return flatbuffers::FlatBufferToString(bytes.data(), type.fields());
}
} // namespace

TEST(Messages, AllSurviveTheWire)
{
    EXPECT_GE(std::distance(gamemsg::Messages().begin(), gamemsg::Messages().end()), 245);
    EXPECT_GE(std::distance(matchmsg::Messages().begin(), matchmsg::Messages().end()), 15);
    const Bytes empty = PackMessage(gamemsg::PingRequestT());
    for (const MessageTypes* protocol : {&gamemsg::Messages(), &matchmsg::Messages()})
        for (const auto& [id, type] : *protocol)
        {
            SCOPED_TRACE(type->name);
            const Bytes filled = FilledTable(*type->fields());
            const auto message = type->parse(filled);
            ASSERT_TRUE(message);
            EXPECT_EQ(AsText(*type, type->pack(message.get())), AsText(*type, filled));

            const auto fresh = type->parse(empty);
            ASSERT_TRUE(fresh);
            EXPECT_TRUE(type->parse(type->pack(fresh.get())));
        }
}

TEST(Messages, AreKnownByNumberAndName)
{
    const MessageTypes& messages = gamemsg::Messages();
    EXPECT_EQ(MessageTypeOf<gamemsg::LevelUpHeroResponseT>().id, 14);
    EXPECT_EQ(messages.GetMessageType("FailedResponse"), 169);
    EXPECT_EQ(messages.GetMessageType("FailedResponseT"), 169);
    EXPECT_EQ(messages.GetMessageType("failedresponse"), 0);
    EXPECT_EQ(messages.GetMessageType("Quest"), 0) << "a record is no message";
    EXPECT_EQ(messages.GetMessageName(169), "FailedResponse");
    for (const int unused : {-1, 0, 11, 30'000}) EXPECT_FALSE(messages.Find(unused)) << unused;
    EXPECT_EQ(matchmsg::Messages().GetMessageName(2), "LoginResponse");
    EXPECT_EQ(MessageTypeOf<matchmsg::LoginResponseT>().id, 2);
    EXPECT_EQ(MessageTypeOf<gamemsg::LoginResponseT>().id, 74);
}

// Fields are identified by position: one too many or too few shifts all that follow.
TEST(Messages, FieldsLieInTheirSlots)
{
    const struct
    {
        const flatbuffers::TypeTable* type;
        unsigned last;
        std::string_view name;
    } cases[] = {
        {gamemsg::ResponseTypeTable(), 4, "ProcessingTime"},
        {gamemsg::UpdatesTypeTable(), 13, "NftUpdates"},
        {gamemsg::AccountDetailsTypeTable(), 24, "Flags"},
        {gamemsg::HeroSnapshotTypeTable(), 7, "EquipmentInfos"},
        {gamemsg::LoginRequestTypeTable(), 13, "Screenname"},
        {gamemsg::DeviceInfoTypeTable(), 9, "InstallId"},
        {gamemsg::TryPurchaseRequestTypeTable(), 8, "WasAutoRetry"},
        {gamemsg::EndBattleRequestTypeTable(), 8, "TookOverControl"},
        {gamemsg::BattlePerformanceInfoTypeTable(), 11, "DeployedHeroUniqueIds"},
        {gamemsg::SetAutoPlayLogRequestTypeTable(), 8, "RuneIds"},
        {gamemsg::GetLeaderboardDataResponseTypeTable(), 10, "RolloversReamiaing"},
        {matchmsg::HeroSnapshotTypeTable(), 7, "Randomization"},
        {matchmsg::PlayerLogDataTypeTable(), 12, "CpSpent"},
    };
    for (const auto& [type, last, name] : cases)
    {
        ASSERT_GT(type->num_elems, last) << name; // new fields may follow
        EXPECT_EQ(type->names[last], name);
    }
}

TEST(Messages, AbsentAndEmptyDifferOnTheWire)
{
    using gamemsg::SetTeamRequest;
    const auto has = [](const Bytes& bytes, flatbuffers::voffset_t field) {
        return flatbuffers::GetRoot<flatbuffers::Table>(bytes.data())->CheckField(field);
    };
    gamemsg::SetTeamRequestT request;
    request.TeamId = "";
    const Bytes bytes = PackMessage(request);
    EXPECT_TRUE(has(bytes, SetTeamRequest::VT_TEAMID));
    EXPECT_FALSE(has(bytes, SetTeamRequest::VT_NAME));
    EXPECT_TRUE(has(bytes, SetTeamRequest::VT_HEROUNIQUEIDS)) << "a list is always sent";
    const auto read = ParseMessage<gamemsg::SetTeamRequestT>(bytes);
    EXPECT_EQ(read->TeamId, "");
    EXPECT_FALSE(read->Name);
}

TEST(Messages, CanBeReadAtAnyOffset)
{
    gamemsg::CheckPlannedMaintenanceResponseT message;
    message.EndTime = 1'800'000'000;
    Bytes bytes = PackMessage(message);
    bytes.insert(bytes.begin(), 1);
    const auto read = ParseMessage<gamemsg::CheckPlannedMaintenanceResponseT>(std::span(bytes).subspan(1));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->EndTime, message.EndTime);
}

TEST(Messages, SmallOnesThatTakeAllMemoryAreRefused)
{
    flatbuffers::FlatBufferBuilder builder;
    const auto text = builder.CreateString(std::string(100'000, 'x'));
    const auto seen = builder.CreateVector(std::vector<flatbuffers::Offset<flatbuffers::String>>(10'000, text));
    gamemsg::UpdatesBuilder updates(builder);
    updates.add_UpdatedSeenEntities(seen);
    const auto all = updates.Finish();
    gamemsg::ResponseBuilder response(builder);
    response.add_Updates(all);
    builder.Finish(response.Finish());
    EXPECT_FALSE(ParseMessage<gamemsg::ResponseT>(builder.GetBufferSpan())); // a gigabyte in 140 KB

    gamemsg::ResponseT honest;
    honest.MessageData.resize(1'000'000);
    EXPECT_TRUE(ParseMessage<gamemsg::ResponseT>(PackMessage(honest)));
}

TEST(Messages, GarbageIsRefused)
{
    const MessageType& type = MessageTypeOf<gamemsg::ResponseT>();
    const Bytes good = FilledTable(*type.fields());
    EXPECT_FALSE(type.parse({}));
    EXPECT_FALSE(type.parse(Bytes{255, 0, 0, 0}));
    EXPECT_FALSE(type.parse(std::span(good).first(good.size() / 2)));

    // A wrong byte may damage the message, but nothing outside it is read.
    for (std::size_t i = 0; i < good.size(); i++)
    {
        Bytes bad = good;
        bad[i] = 0xff;
        type.parse(bad);
    }
}

TEST(Gzip, RefusesDamageAndFalseLengths)
{
    const Bytes bytes(100'000, 7);
    const Bytes packed = Gzip(bytes);
    EXPECT_LT(packed.size(), 1000u);
    EXPECT_EQ(Gunzip(packed), bytes);
    EXPECT_FALSE(Gunzip(bytes));
    EXPECT_FALSE(Gunzip({}));
    EXPECT_FALSE(Gunzip(std::span(packed).first(packed.size() - 1)));
    for (const int place : {8, 4}) // offsets from the end: the checksum, and the length
    {
        Bytes damaged = packed;
        damaged[damaged.size() - std::size_t(place)]++;
        EXPECT_FALSE(Gunzip(damaged)) << place;
    }
}
