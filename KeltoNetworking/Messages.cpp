#include "KeltoNetworking/RegisterMessages.h"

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
