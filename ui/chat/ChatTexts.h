#pragma once
// Messages as texts with tags, where players' own texts are plain.
//
//     label->SetText(chat::MessageBuilder(*message));
#include "ui/chat/ChatModels.h"

namespace chat
{
bool MessageIsValid(const ChatMessageModel& message); // false for a broadcast of which the game knows nothing
std::string MessageBuilder(const ChatMessageModel& message);
std::string TimestampBuilder(std::int64_t timestamp); // "2 minutes ago"

// Fills in {{player}}, {{hero}}, {{stars}} and so on, in a text or a way. Only texts name heroes.
std::string ModifyBroadcastMessage(const ChatMessageModel& message, std::string_view pattern, bool localize);
std::string StarBuilder(int stars);
std::string StarBuilder(int stars, int ascension);

// Whether the link in the message led anywhere.
bool TryHandleLink(const std::string& linkId, const ChatMessageModel& message);
} // namespace chat
