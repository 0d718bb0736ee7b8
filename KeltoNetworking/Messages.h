#pragma once
// Packs and parses the messages of the servers, and looks them up by number or name.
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
// An absent text and an empty one are different. Lists are always sent, even empty ones; to leave one out, write the
// request with the schema's builder (`gamemsg::CreateGetTeamsRequest`). All of this works on any thread.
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
    std::shared_ptr<void> (*parse)(std::span<const std::uint8_t> bytes); // null if the bytes aren't such a message
    const flatbuffers::TypeTable* (*fields)();
};

// Longer messages are refused.
inline constexpr std::size_t maxMessageSize = 32 * 1024 * 1024;

// Returns the type of a message, by its C++ struct. Doesn't link for a table without a MESSAGE line, such as `QuestT`.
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
    const MessageType* Find(int id) const;                    // null for an id that is not in use
    std::string_view GetMessageName(int id) const;            // empty for such an id
    std::int16_t GetMessageType(std::string_view name) const; // also by its struct's name; 0 for any other name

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
