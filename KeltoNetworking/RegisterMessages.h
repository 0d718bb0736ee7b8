#pragma once
// For the .cpp files beside the schemas, which give each message its id:
//
//     #include "KeltoNetworking/game/mail_tables.h"
//     #include "KeltoNetworking/RegisterMessages.h"
//
//     MESSAGE(gamemsg, 211, GetMailRequest)
//
// A number that is used twice doesn't link: "duplicate symbol gamemsg::MessageNumber211".
#include "KeltoNetworking/Messages.h"
#include <flatbuffers/flatbuffers.h>

template <class T>
inline constexpr std::int16_t messageId = 0;

// Returns whether a message is hostile: it refers to long texts so often that copying them would exhaust the memory.
bool GrowsWhenRead(std::span<const std::uint8_t> verified, const flatbuffers::TypeTable& type);

template <class T>
std::vector<std::uint8_t> Pack(const void* message)
{
    flatbuffers::FlatBufferBuilder builder;
    builder.Finish(T::TableType::Pack(builder, static_cast<const T*>(message)));
    const auto bytes = builder.GetBufferSpan();
    return {bytes.begin(), bytes.end()};
}

template <class T>
std::shared_ptr<void> Parse(std::span<const std::uint8_t> bytes)
{
    using Table = typename T::TableType;
    if (bytes.size() > maxMessageSize) return nullptr;

    // Numbers are read in place, so the bytes must be aligned. A message inside another may not be.
    std::vector<std::uint8_t> aligned;
    if (reinterpret_cast<std::uintptr_t>(bytes.data()) % alignof(std::uint64_t) != 0)
        bytes = aligned = {bytes.begin(), bytes.end()};
    if (!flatbuffers::Verifier(bytes.data(), bytes.size()).VerifyBuffer<Table>(nullptr)) return nullptr;
    if (GrowsWhenRead(bytes, *Table::MiniReflectTypeTable())) return nullptr;

    auto message = std::make_shared<T>();
    flatbuffers::GetRoot<Table>(bytes.data())->UnPackTo(message.get());
    return message;
}

template <class T>
const MessageType& MessageTypeOf()
{
    static constexpr std::string_view name = T::TableType::GetFullyQualifiedName();
    static constexpr MessageType type{messageId<T>, name.substr(name.find('.') + 1), &Pack<T>, &Parse<T>,
                                      &T::TableType::MiniReflectTypeTable};
    return type;
}

struct MessageEntry
{
    MessageEntry(MessageTypes& messages, const MessageType& type);
};

#define MESSAGE(Protocol, Id, Name)                                                                                    \
    template <>                                                                                                        \
    inline constexpr std::int16_t messageId<Protocol::Name##T> = Id;                                                   \
    template const MessageType& MessageTypeOf<Protocol::Name##T>();                                                    \
    static const MessageEntry Entry##Name(Protocol::Messages(), MessageTypeOf<Protocol::Name##T>());                   \
    namespace Protocol                                                                                                 \
    {                                                                                                                  \
    char MessageNumber##Id;                                                                                            \
    }
