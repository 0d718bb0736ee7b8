#pragma once
// Turns messages into rich text. Markup that players have typed is shown literally.
//
//     label->SetText(chat::MessageBuilder(*message));
#include "ui/chat/ChatModels.h"

namespace chat
{
bool MessageIsValid(const ChatMessageModel& message); // false if it would have no text
std::string MessageBuilder(const ChatMessageModel& message);
std::string TimestampBuilder(std::int64_t timestamp); // "2 minutes ago"

// Fills in {{player}}, {{hero}}, {{stars}} and so on. With `localize`, a hero is given by name, for texts; without it
// by id, for navigation paths.
std::string ModifyBroadcastMessage(const ChatMessageModel& message, std::string_view pattern, bool localize);
std::string StarBuilder(int stars);
std::string StarBuilder(int stars, int ascension);

// Follows a link in the message. Returns whether it led anywhere.
bool TryHandleLink(const std::string& linkId, const ChatMessageModel& message);
} // namespace chat
