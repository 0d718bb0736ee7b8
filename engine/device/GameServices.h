#pragma once
// The device's own game account, which identifies a player without a password.
//
//     auto& games = engine->Part<GameAccounts>();
//     if (co_await games.SignIn() == GameAccounts::success) Log(games.Email());
//
// A desktop has no such account: there the player "cancels", unless a test gives the answer.
#include "ZorvikCore/Flow.h"
#include "engine/scene/Engine.h"
#include <functional>

namespace engine
{
class GameAccounts : public EnginePart
{
  public:
    struct Answer
    {
        std::string status;               // one of the names below
        std::string identityToken, email; // of the signed-in player
    };

    static constexpr const char* success = "Success";
    static constexpr const char* canceled = "Canceled";
    static constexpr const char* developerError = "DeveloperError";

    Task<std::string> SignIn(); // returns the status
    void SignOut() { _present = {}; }

    bool IsSignedIn() const { return !_present.identityToken.empty(); }
    const std::string& IdentityToken() const { return _present.identityToken; }
    const std::string& Email() const { return _present.email; }

    // How the device answers; a test can replace it. The player's data may arrive shortly after the status.
    std::function<Answer()> answer = [] { return Answer{.status = canceled}; };
    void SetPresent(Answer present) { _present = std::move(present); }

    void OnStep(Step) override {}

  private:
    Answer _present;
};
} // namespace engine
