#pragma once
// Signs the player in with the partner. The device's browser opens the partner's page, which calls the game back by a
// link with a code; the partner exchanges the code for a token, and the token for the player's identity.
//
//     auto& partner = The<login::DravoniPlayService>();
//     partner.Initialize(gameId, key);
//     const auto result = co_await partner.Login(DravoniPlayService::redirectUrl, state);   // `state` can't be guessed
//     if (result.Error.empty()) const auto me = co_await partner.Me();
//
// The key and the token are stored among the device's secrets.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Services.h"
#include <optional>

namespace login
{
// The parameters of a link that opens the game: "…/?code=123&state=abc".
struct Redirect
{
    std::string key, value; // `key` is a word, `value` has only digits
    std::string state;
};

// The results' Describe() leaves out their secrets.
struct LoginResult
{
    std::string Token, Error, State;
    std::string Describe() const;
};

struct DravoniPlayUser
{
    std::int64_t PortalUserId = 0;
    std::string Login, Token;
    std::string Describe() const;
};

struct UserResult
{
    std::optional<DravoniPlayUser> User;
    std::string Error;
    std::string Describe() const;
};

class DravoniPlayService : public Service
{
  public:
    DravoniPlayService();

    static constexpr const char* redirectUrl = "quendarilforgesdl://dravoniplay/";
    static std::optional<Redirect> TryGetRedirectKeyValue(const std::string& link);

    static bool IsAvailable(); // returns whether the partner's address is known
    static void Initialize(std::int64_t gameId, const std::string& privateKey);

    // A second login cancels the first.
    Task<LoginResult> Login(std::string redirect, std::string state);
    static Task<UserResult> Me();
    static void SignOut();

  private:
    void OnLink(const std::string& link);

    std::string _state;                             // the partner's link must return it
    std::unique_ptr<Completion<std::string>> _code; // from the partner's link; empty when the player has cancelled
};
} // namespace login
