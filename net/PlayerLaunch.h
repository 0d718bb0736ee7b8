#pragma once
// The platform's account service, by JSON. At the boot it says where everything is:
//
//     PlayerLaunch::SetAddress("https://accounts.example.com");
//     const int status = co_await PlayerLaunch::SendConfigRequest();      // 451: not in this region; 423: maintenance
//     if (const ClientVars* vars = PlayerLaunch::GetClientVars()) Open(vars->marketplace_android_default_url);
//
// Everything else is for the login (login/LoginService.h). There is no failed reply: where none came, it is empty, and
// says so in Succeeded(). Nothing is asked twice here. Neither token nor password reach the log.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Reflect.h"

namespace net
{
// A way to sign in, or several of them.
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

// The service's settings, by the names that it gives them.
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

    // Scheme and host. An address that doesn't keep secrets is refused; without an address, all answers are empty.
    static void SetAddress(std::string address);
    static const std::string& Address();

    static Task<int> SendConfigRequest();     // the reply's status; 0 without a reply
    static const ClientVars* GetClientVars(); // of the last reply; nothing before
    static std::string GetCdnUrl();           // where downloads are; empty if it isn't known

    static Task<LoginResponse> TryLogin(LoginRequest request);
    static Task<SaltResponse> TrySalt(std::string username);  // for the hash of the player's password
    static Task<LoginResponse> TryRecover(std::string email); // sends the player a code
    static Task<LoginResponse> TryReset(std::string username, std::string code);
    static Task<LoginResponse> TryPassword(ChangePasswordRequest request);
    static Task<LoginResponse> TryTwoFactor(std::string code);
    static Task<LoginResponse> TryStatusCheck();                   // whether the player's e-mail is confirmed
    static Task<LoginResponse> TryAdoptAccount(std::string token); // of two accounts, this one stays

    // Links each of the providers; the reply is the last one's.
    static Task<LoginResponse> LinkSsoRequest(CreateSingleSignOnRequest request, LoginProviderType providers);
    static Task<GenericResponse> SendUnlinkRequest(LoginProviderType provider); // of a single provider

    static Task<PlayerSummaryResponse> TryAccountSummary(std::string token); // asks the game server
};
} // namespace net
