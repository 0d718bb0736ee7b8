#pragma once
// Events by which the login screen, its widgets and its dialogs follow the player's login, without knowing each other.
// AccessTokenUpdated is in net/ConnectionEvents.h, ExternalStartupTaskEvent in services/GameService.h.
#include "ZorvikCore/Event.h"
#include <string>

namespace net
{
enum class VerificationAttemptResult : std::int32_t;
}

namespace login::LoginEvents
{
// The player goes on as a guest, or with an account whose login is done.
struct ProceedOutOfLoginRequestedEvent : Event<ProceedOutOfLoginRequestedEvent>
{
};

struct HideLoginWidgetEvent : Event<HideLoginWidgetEvent>
{
};

// The player has typed the code that the platform sent, or wants another one.
struct InputVerificationCodeEvent : Event<InputVerificationCodeEvent, const std::string& /*code*/, bool /*reattempt*/>
{
};

struct VerificationAttemptResponseEvent : Event<VerificationAttemptResponseEvent, net::VerificationAttemptResult>
{
};

// A link has opened the game. Anybody can create such a link, so don't trust its values.
struct DeepLinkEvent
    : Event<DeepLinkEvent, const std::string& /*key*/, const std::string& /*value*/, const std::string& /*state*/>
{
};
} // namespace login::LoginEvents
