#pragma once
// The platform's account service, over JSON. During boot, it provides the addresses of everything else:
//
//     PlayerLaunch::SetAddress("https://accounts.example.com");
//     const int status = co_await PlayerLaunch::SendConfigRequest();      // 451: not in this region; 423: maintenance
//     if (const ClientVars* vars = PlayerLaunch::GetClientVars()) Open(vars->marketplace_android_default_url);
//
// Everything else is for the login (login/LoginService.h). Requests don't throw: without a reply, the result is empty,
// and Succeeded() is false. Nothing is retried here. Tokens and passwords are never logged.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Reflect.h"

namespace net
{
// Ways to sign in, as bit flags.
enum class LoginProviderType : std::int32_t
{
    None = 0,
    Reserved = 1,
    GooglePlay = 2, // the device's game services
    Apple = 4,
    Zorvik = 8, // e-mail and password
    DravoniPlay = 16,
    Any = 31
};

constexpr bool Contains(LoginProviderType flags, LoginProviderType contained)
{
    return (static_cast<int>(flags) & static_cast<int>(contained)) != 0;
}

// The settings that the service provides. Members have the service's names.
struct ClientVars
{
    RECORD(ClientVars)
    std::string gameServerUrl;      // ends with "/"
    std::string cdnUrl, baseCdnUrl; // GetCdnUrl chooses
    bool enable_screen_loading_telemetry = false;
    bool allow_pvp_preview = false;
    std::string gpg_client_id;
    std::string marketplace_android_default_url, marketplace_android_best_sellers_url,
        marketplace_android_for_varno_url;
    int current_terms_version = 0;
};

struct ChangePasswordRequest;
struct CreateSingleSignOnRequest;
struct GenericResponse;
struct LoginRequest;
struct LoginResponse;
struct PlayerSummaryResponse;
struct SaltResponse;

std::string UrlEncoded(std::string_view text);  // for any part of an address
std::string FormEncoded(std::string_view text); // for its query

class PlayerLaunch
{
  public:
    static std::string ClientVersion(); // "3.0.2.4355"

    // Takes scheme and host. An address that is neither encrypted nor on this machine is refused. Without an address,
    // SendConfigRequest returns 200, and all other replies are empty.
    static void SetAddress(std::string address);
    static const std::string& Address();

    static Task<int> SendConfigRequest();     // the reply's status; 0 without a reply
    static const ClientVars* GetClientVars(); // null unless the last SendConfigRequest succeeded
    static std::string GetCdnUrl();           // where downloads are; empty if it isn't known

    static Task<LoginResponse> TryLogin(LoginRequest request);
    static Task<SaltResponse> TrySalt(std::string username);  // for the hash of the player's password
    static Task<LoginResponse> TryRecover(std::string email); // sends the player a code
    static Task<LoginResponse> TryReset(std::string username, std::string code);
    static Task<LoginResponse> TryPassword(ChangePasswordRequest request);
    static Task<LoginResponse> TryTwoFactor(std::string code);
    static Task<LoginResponse> TryStatusCheck();                   // whether the player's e-mail is confirmed
    static Task<LoginResponse> TryAdoptAccount(std::string token); // keeps this one of two accounts

    // Links each of the providers; the reply is the last one's.
    static Task<LoginResponse> LinkSsoRequest(CreateSingleSignOnRequest request, LoginProviderType providers);
    static Task<GenericResponse> SendUnlinkRequest(LoginProviderType provider); // of a single provider

    static Task<PlayerSummaryResponse> TryAccountSummary(std::string token); // asks the game server
};
} // namespace net
