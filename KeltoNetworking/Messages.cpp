#include "KeltoNetworking/RegisterMessages.h"
#include <flatbuffers/minireflect.h>

namespace
{
struct TooMuch
{
};

class Weight : public flatbuffers::IterationVisitor
{
  public:
    explicit Weight(std::size_t most) : _left(most) {}

    void StartSequence() override { Add(64); }
    void Element(std::size_t, flatbuffers::ElementaryType, const flatbuffers::TypeTable*, const std::uint8_t*) override
    {
        Add(1);
    }
    void String(const flatbuffers::String* text) override { Add(text->size()); }

  private:
    void Add(std::size_t weight)
    {
        if (weight > _left) throw TooMuch{};
        _left -= weight;
    }

    std::size_t _left;
};
} // namespace

bool GrowsWhenRead(std::span<const std::uint8_t> verified, const flatbuffers::TypeTable& type)
{
    constexpr std::size_t harmless = 4096; // bytes; a message this short is harmless, however often it refers to a text
    if (verified.size() <= harmless) return false;
    Weight weight(verified.size() * 16);
    try
    {
        flatbuffers::IterateFlatBuffer(verified.data(), &type, &weight);
        return false;
    }
    catch (const TooMuch&)
    {
        return true;
    }
}

const MessageType* MessageTypes::Find(int id) const
{
    const auto found = _byId.find(id);
    return found != _byId.end() ? found->second : nullptr;
}

std::string_view MessageTypes::GetMessageName(int id) const
{
    const MessageType* type = Find(id);
    return type ? type->name : std::string_view();
}

std::int16_t MessageTypes::GetMessageType(std::string_view name) const
{
    if (name.ends_with('T')) name.remove_suffix(1);
    for (const auto& [id, type] : _byId)
        if (name == type->name) return type->id;
    return 0;
}

MessageEntry::MessageEntry(MessageTypes& messages, const MessageType& type)
{
    messages._byId.emplace(type.id, &type);
}

MessageTypes& gamemsg::Messages()
{
    static MessageTypes messages;
    return messages;
}

MessageTypes& matchmsg::Messages()
{
    static MessageTypes messages;
    return messages;
}
