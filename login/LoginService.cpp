#include "login/LoginService.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "engine/device/Application.h"
#include "engine/device/CredentialStore.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "login/DravoniPlay.h"
#include "login/GPGService.h"
#include "login/Languages.h"
#include "login/LoginEvents.h"
#include "net/ConnectionEvents.h"
#include "services/Condition.h"
#include "services/account/AccountService.h"
#include "shell/EntryPoint.h"
#include "toolkit/StartupManager.h"
#include <crypt.h>

using engine::Engine, net::Contains, net::PlayerLaunch;
using enum net::LoginProviderType;

namespace login
{
static constexpr const char *emailKey = "zorvik_sso_email", *usernameKey = "zorvik_sso_username",
                            *hashKey = "zorvik_sso_hash"; // among the device's secrets

static engine::Preferences& Stored()
{
    return Engine::Current()->Part<engine::Preferences>();
}

static engine::CredentialStore& Secrets()
{
    return Engine::Current()->Part<engine::CredentialStore>();
}

static void ForgetEmail()
{
    Stored().Delete(emailKey);
    Stored().Delete(usernameKey);
    Secrets().Delete(hashKey);
}

LoginService::LoginService()
{
    ServicesManager::Share<net::ILogin>(this);
    LoginEvents::InputVerificationCodeEvent::RegisterListener<&LoginService::OnCodeTyped>(this);
    LoginEvents::VerificationAttemptResponseEvent::RegisterListener<&LoginService::OnVerificationAttempt>(this);
    LoginEvents::DeepLinkEvent::RegisterListener<&LoginService::OnRedirect>(this);
    engine::AppLinkOpened::RegisterListener<&LoginService::OnDeepLink>(this);
    if (const std::string& link = Engine::Current()->Part<engine::AppLinks>().atLaunch; !link.empty()) OnDeepLink(link);
}

static Task<TaskResult> MakeService()
{
    ServicesManager::Set<LoginService>(Make<LoginService>());
    return DoneTask(TaskResult::Success());
}

static const StartStep step{"LoginService", &MakeService, {.after = {"GPGService", "DravoniPlayService"}}};

// --- Who is signed in

static const LoginService& Current()
{
    return The<LoginService>();
}

static const Condition hasAccount{"has_linked_account", 0, [](const Condition::Arguments&) -> std::optional<bool> {
                                      return Current().IsSignedInAny();
                                  }};
static const Condition hasNone{"has_not_linked_account", 0, [](const Condition::Arguments&) -> std::optional<bool> {
                                   return !Current().IsSignedInAny();
                               }};
static const Condition hasMarketplace{"is_nft_marketplace_configured", 0,
                                      [](const Condition::Arguments&) -> std::optional<bool> {
                                          const auto* vars = PlayerLaunch::GetClientVars();
                                          return vars && !vars->marketplace_android_default_url.empty();
                                      }};

bool LoginService::IsSignedInAny() const
{
    return IsSignedIn(GooglePlay) || IsSignedIn(Apple) || IsSignedIn(Zorvik) || IsSignedIn(DravoniPlay);
}

bool LoginService::IsSignedIn(Providers all) const
{
    const auto* player = _last && _last->player ? &*_last->player : nullptr;
    const auto holds = [&](Providers one, bool isLinked) { return !Contains(all, one) || isLinked; };
    return holds(GooglePlay, player && player->googleAccount.IsValid()) &&
           holds(Apple, player && player->appleAccount.IsValid()) &&
           holds(Zorvik, player && player->zorvikAccount.IsValid()) &&
           holds(DravoniPlay, player && player->dravoniAccount.IsValid());
}

bool LoginService::ProviderIsSupported(Providers any)
{
    return Contains(any, GooglePlay) || Contains(any, Zorvik) || Contains(any, DravoniPlay);
}

net::LoginResponsePlayer* LoginService::Player()
{
    return _last && _last->player ? &*_last->player : nullptr;
}

Task<bool> LoginService::SignOut(bool unlink, Providers providers)
{
    if (!Player())
    {
        Logger::Error("There was no LastLoginResponse or player for SignOut", Owner::Default);
        co_return false;
    }
    for (const Providers provider : {GooglePlay, Zorvik, DravoniPlay})
    {
        if (!Contains(providers, provider)) continue;
        if (unlink)
        {
            const auto reply = co_await PlayerLaunch::SendUnlinkRequest(provider);
            if (!reply.Succeeded())
            {
                TellUnlinkFailure(reply.HasAnswered()).Forget();
                co_return false;
            }
        }
        auto* player = Player();
        if (!player) co_return false;
        if (provider == GooglePlay)
        {
            player->googleAccount = {};
            GPGService::SignOut();
        }
        else if (provider == DravoniPlay)
        {
            player->dravoniAccount = {};
            DravoniPlayService::SignOut();
        }
        else
        {
            player->zorvikAccount = {};
            ForgetEmail();
            _pending = {};
            _pendingToken = _token; // the player stays the same
        }
    }
    if (providers == Any)
    {
        _token.clear();
        _pendingToken.clear();
        ForgetPlayer();
        Stored().DeleteAll();
    }
    Stored().Save();
    net::AccessTokenUpdated::Fire("");
    co_return true;
}

// The provider may be disconnected nevertheless. The player has to know before signing out, which could cost the game.
Task<> LoginService::TellUnlinkFailure(bool hasAnswered)
{
    co_await ShowError();
    co_await FollowDevice(!hasAnswered);
}

// Signs the player out, unless they are a guest: a guest couldn't get back to the game.
void LoginService::SignOut()
{
    if (!IsSignedInAny()) return;
    SignOut(false, Any).Forget();
    EntryPoint::RestartGame();
}

void LoginService::ForgetAccounts()
{
    GPGService::SignOut();
    ForgetEmail();
    _pending = {};
    Stored().Save();
}

void LoginService::ForgetPlayer()
{
    AccountService::ResetInstallId();
    GPGService::SignOut();
    DravoniPlayService::SignOut();
    ForgetEmail();
    Stored().Save();
}

// Forgets everything about the player, who has been asked and wants to start over.
void LoginService::ForgetSignIn()
{
    ForgetPlayer();
    Stored().DeleteAll();
    Stored().Save();
    EntryPoint::RestartGame();
}

// --- The platform's replies

void LoginService::Record(net::LoginResponse reply, const std::string& hash)
{
    if (!reply.player) return;
    net::LoginResponsePlayer& player = *reply.player;
    if (player.token.empty() && Player()) player.token = Player()->token;
    if (!player.token.empty()) _pendingToken = player.token;
    if (const auto& maker = player.zorvikAccount; !maker.email.empty())
    {
        if (maker.email != _pending.email) _pending = {}; // a password belongs to its address
        _pending.email = maker.email;
        if (!maker.username.empty()) _pending.username = maker.username;
    }
    if (!hash.empty()) _pending.hash = hash;
    if (!reply.geoData.ipAddress.empty()) _lastGeoData = reply.geoData; // not every reply says where the player is

    const auto known = [](const std::string& text) { return text.empty() ? Text() : Text(text); };
    const bool succeeded = reply.Succeeded() && !player.token.empty();
    _answer = std::make_shared<const net::PlatformLogin>(
        net::PlatformLogin{.succeeded = succeeded,
                           .token = player.token,
                           .screenname = player.screenname,
                           .countryCode = known(_lastGeoData.countryCode),
                           .ipAddress = known(_lastGeoData.ipAddress),
                           .hasGoogleAccount = player.googleAccount.IsValid(),
                           .hasZorvikAccount = player.zorvikAccount.IsValid(),
                           .errorCode = reply.errorCode,
                           .diagnosis = succeeded ? "" : reply.loginDiagnosis.DisplayKey()});
    _last = std::move(reply);
}

void LoginService::PlayAs(net::LoginResponse reply, const std::string& hash)
{
    if (const auto& player = reply.player)
    {
        const auto& games = player->googleAccount; // which may be of another device
        if (!games.IsValid() || SanitizeEmail(games.email) != SanitizeEmail(GPGService::GetUserEmail()))
            GPGService::SignOut();
        if (player->zorvikAccount.email.empty())
        {
            ForgetEmail();
            _pending = {};
        }
    }
    Record(std::move(reply), hash);
    LockInPendingKeys();
}

void LoginService::LockInPendingKeys()
{
    if (!_pending.email.empty() && _pending.email != Stored().Text(emailKey)) ForgetEmail();
    if (!_pending.email.empty()) Stored().Set(emailKey, _pending.email);
    if (!_pending.username.empty()) Stored().Set(usernameKey, _pending.username);
    if (!_pending.hash.empty()) Secrets().Set(hashKey, _pending.hash);
    _token = _pendingToken;
    Stored().Save();
}

void LoginService::ResignedIn(std::string token)
{
    _token = _pendingToken = std::move(token);
    if (!Player()) return;
    Player()->token = _token;
    Record(*_last, {});
}

bool LoginService::TryGetToken(std::string& token) const
{
    token = _token;
    return !Trim(token).empty();
}

std::string LoginService::GameServerUrl() const
{
    const auto* vars = PlayerLaunch::GetClientVars();
    return vars ? vars->gameServerUrl : "";
}

// --- Credentials

net::SingleSignOnInfo LoginService::Credentials()
{
    const net::AuthZorvik stored{Stored().Text(emailKey).value_or(""), Stored().Text(usernameKey).value_or(""),
                                 Secrets().Get(hashKey).value_or("")};
    const net::AuthZorvik pending = Current()._pending;
    // If the last reply only repeated the stored address, the stored password still counts: replies never contain one.
    const bool isStored = pending.email.empty() || (pending.email == stored.email && pending.hash.empty());
    return {.googleToken = GPGService::GetAccessToken(), .zorvik = isStored ? stored : pending};
}

net::SingleSignOnInfo LoginService::Credentials(const std::string& email, const std::string& hash)
{
    return {.zorvik = {email, email, hash}};
}

static net::DeviceInfo DescribeDevice()
{
    const engine::DeviceFacts& facts = Engine::Current()->Part<engine::Device>().facts;
    return {.installId = AccountService::GetInstallId(),
            .clientVersion = PlayerLaunch::ClientVersion(),
            .language = NamesOfLanguage(facts.language).name,
            .osVersion = facts.system,
            .type = facts.model};
}

net::LoginRequest LoginService::RequestWith(net::SingleSignOnInfo credentials)
{
    return {DescribeDevice(), std::move(credentials), {}};
}

Task<net::LoginResponse> LoginService::Link(net::SingleSignOnInfo credentials, Providers provider)
{
    return PlayerLaunch::LinkSsoRequest({std::move(credentials), DescribeDevice()}, provider);
}

static bool IsSaltOk(const std::string& salt)
{
    // A valid salt is "$2b$10$" and 22 letters, where 10 is the cost. With a cost above 14, hashing takes seconds.
    const auto isSaltLetter = [](char c) {
        return std::isalnum(static_cast<unsigned char>(c)) || c == '.' || c == '/';
    };
    int cost = 0;
    return salt.size() == 29 && salt.starts_with("$2") &&
           std::string_view("aby").find(salt[2]) != std::string_view::npos && salt[3] == '$' &&
           std::sscanf(salt.c_str() + 4, "%2d$", &cost) == 1 && cost >= 4 && cost <= 14 && salt[6] == '$' &&
           std::all_of(salt.begin() + 7, salt.end(), isSaltLetter);
}

Task<std::string> LoginService::Hash(std::string username, std::string password)
{
    const auto reply = co_await PlayerLaunch::TrySalt(username);
    if (!reply.Succeeded() || !IsSaltOk(reply.salt))
    {
        Logger::Error("The platform gave no salt for the password", Owner::Default);
        co_return "";
    }
    co_return co_await RunOnPool([salt = reply.salt, password] {
        const auto data = std::make_unique<crypt_data>();
        const char* hash = crypt_r(password.c_str(), salt.c_str(), data.get());
        return std::string(hash && *hash == '$' ? hash : "");
    });
}
} // namespace login
