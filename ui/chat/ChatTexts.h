#pragma once
// Messages as texts with tags, in which nothing that players wrote is one.
//
//     label->SetText(chat::MessageBuilder(*message));
#include "ui/chat/ChatModels.h"

namespace chat
{
bool MessageIsValid(const ChatMessageModel& message); // a broadcast of which the game knows nothing isn't
std::string MessageBuilder(const ChatMessageModel& message);
std::string TimestampBuilder(std::int64_t timestamp); // "2 minutes ago"

// {{player}}, {{hero}}, {{stars}} and so on, of a text or of a way. Heroes are named only in texts.
std::string ModifyBroadcastMessage(const ChatMessageModel& message, std::string_view pattern, bool localize);
std::string StarBuilder(int stars);
std::string StarBuilder(int stars, int ascension);

// Whether the link in the message led anywhere.
bool TryHandleLink(const std::string& linkId, const ChatMessageModel& message);
} // namespace chat
