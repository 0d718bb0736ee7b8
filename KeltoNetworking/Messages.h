#pragma once
// The messages of the servers: to bytes and back, by number and by name.
//
//     gamemsg::CompleteQuestRequestT request;                       // "KeltoNetworking/game/quests_generated.h"
//     request.QuestId = questId;
//     envelope.MessageType = MessageTypeOf<gamemsg::CompleteQuestRequestT>().id;
//     envelope.MessageData = PackMessage(request);
//
//     if (auto reply = ParseMessage<gamemsg::CompleteQuestResponseT>(bytes)) Show(reply->Rewards);
//     gamemsg::Messages().GetMessageName(46);                       // "CompleteQuestResponse"
//
// The game server and the lobby speak `gamemsg`, the match server `matchmsg`. Each feature has a schema, such as
// game/quests.fbs; a caller compiles only those that it uses. Records that several features share are in the schemas
// named *records. Messages hold them by std::shared_ptr, so that receivers may keep them.
//
// Texts keep apart whether they are absent or empty. Lists are always sent, even empty ones; a request that shall lack
// its list is written with the schema's builder (`gamemsg::CreateGetTeamsRequest`). From any thread.
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace flatbuffers
{
struct TypeTable;
}

struct MessageType
{
    std::int16_t id;
    std::string_view name; // "GetMailRequest"

    std::vector<std::uint8_t> (*pack)(const void* message);
    std::shared_ptr<void> (*parse)(std::span<const std::uint8_t> bytes); // nothing for bytes that are no such message
    const flatbuffers::TypeTable* (*fields)();
};

// Longer messages are not read.
inline constexpr std::size_t maxMessageSize = 32 * 1024 * 1024;

// The type of a message, by its object form. Doesn't link for a table without a MESSAGE line, such as `QuestT`.
template <class T>
const MessageType& MessageTypeOf();

template <class T>
std::vector<std::uint8_t> PackMessage(const T& message)
{
    return MessageTypeOf<T>().pack(&message);
}

template <class T>
std::shared_ptr<T> ParseMessage(std::span<const std::uint8_t> bytes)
{
    return std::static_pointer_cast<T>(MessageTypeOf<T>().parse(bytes));
}

// All messages of one protocol.
class MessageTypes
{
  public:
    const MessageType* Find(int id) const;                    // nothing for an id that is not in use
    std::string_view GetMessageName(int id) const;            // empty for such an id
    std::int16_t GetMessageType(std::string_view name) const; // also by the name of its object form; 0 for any other

    auto begin() const { return _byId.begin(); }
    auto end() const { return _byId.end(); }

  private:
    friend struct MessageEntry;
    std::map<int, const MessageType*> _byId;
};

namespace gamemsg
{
MessageTypes& Messages();
}

namespace matchmsg
{
MessageTypes& Messages();
}
