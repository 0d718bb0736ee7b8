#pragma once
// The partner's sign-in. The device's browser opens his page, which calls the game back by a link with a code; for the
// code he gives a token, and for the token he tells who the player is.
//
//     auto& partner = The<login::DravoniPlayService>();
//     partner.Initialize(gameId, key);
//     const auto result = co_await partner.Login(DravoniPlayService::redirectUrl, state);   // `state` can't be guessed
//     if (result.Error.empty()) const auto me = co_await partner.Me();
//
// Key and token are among the device's secrets.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Services.h"
#include <optional>

struct HttpRequest;

namespace login
{
// What a link to the game says: "…/?code=123&state=abc".
struct Redirect
{
    std::string key, value; // a word and digits
    std::string state;
};

// They describe themselves without what is secret.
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

    static bool IsAvailable(); // there is an address of his
    static void Initialize(std::int64_t gameId, const std::string& privateKey);

    // A second one takes the place of the first, which is cancelled.
    Task<LoginResult> Login(std::string redirect, std::string state);
    static Task<UserResult> Me();
    static void SignOut();

  private:
    void OnLink(const std::string& link);

    std::string _state;                             // that the player is expected back with; empty while nobody is
    std::unique_ptr<Completion<std::string>> _code; // empty when he has cancelled
};
} // namespace login
