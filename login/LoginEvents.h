#pragma once
// How the login screen, its widgets and its dialogs tell each other how far the player is, without knowing each other.
// AccessTokenUpdated is in net/ConnectionEvents.h, ExternalStartupTaskEvent in services/GameService.h.
#include "ZorvikCore/Event.h"
#include <string>

namespace net
{
enum class VerificationAttemptResult : std::int32_t;
}

namespace login::LoginEvents
{
// The player has chosen who he is: the game goes on.
struct ProceedOutOfLoginRequestedEvent : Event<ProceedOutOfLoginRequestedEvent>
{
};

struct HideLoginWidgetEvent : Event<HideLoginWidgetEvent>
{
};

// The player has typed the code that the platform sent him, or wants another one.
struct InputVerificationCodeEvent : Event<InputVerificationCodeEvent, const std::string& /*code*/, bool /*reattempt*/>
{
};

struct VerificationAttemptResponseEvent : Event<VerificationAttemptResponseEvent, net::VerificationAttemptResult>
{
};

// A link has opened the game. Anybody can send one.
struct DeepLinkEvent
    : Event<DeepLinkEvent, const std::string& /*key*/, const std::string& /*value*/, const std::string& /*state*/>
{
};
} // namespace login::LoginEvents
