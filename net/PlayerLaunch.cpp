#include "net/PlayerLaunch.h"
#include "ZorvikCore/ClientBuild.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/UniqueId.h"
#include "ZorvikCore/WebRequestSender.h"
#include "net/PlayerLaunchRecords.h"
#include "net/above/ILogin.h"
#include <algorithm>

namespace net
{
REFLECT(ClientVars, void, Field(gameServerUrl), Field(cdnUrl), Field(baseCdnUrl),
        Field(enable_screen_loading_telemetry), Field(allow_pvp_preview), Field(gpg_client_id),
        Field(marketplace_android_default_url), Field(marketplace_android_best_sellers_url),
        Field(marketplace_android_for_varno_url), Field(current_terms_version))

namespace
{
struct ConfigResponse : GenericResponse
{
    RECORD(ConfigResponse)
    ClientVars clientVars;
};
REFLECT(ConfigResponse, GenericResponse, Field(clientVars))

std::string platformAddress;
std::optional<ClientVars> clientVars;
} // namespace

void PlayerLaunch::SetAddress(std::string address)
{
    if (!address.empty() && !KeepsSecrets(address))
    {
        Logger::Error("The platform's address doesn't keep secrets and isn't used", Owner::Default);
        address.clear();
    }
    while (address.ends_with('/')) address.pop_back();
    platformAddress = std::move(address);
}

const std::string& PlayerLaunch::Address()
{
    return platformAddress;
}

static std::string Encoded(std::string_view text, std::string_view plain)
{
    std::string encoded;
    for (const unsigned char c : text)
        if (std::isalnum(c) || plain.find(static_cast<char>(c)) != plain.npos)
            encoded += static_cast<char>(c);
        else
            encoded += Format("%{0:X2}", c);
    return encoded;
}

std::string UrlEncoded(std::string_view text)
{
    return Encoded(text, "-_.~");
}

std::string FormEncoded(std::string_view text)
{
    std::string encoded = Encoded(text, "-_.* ");
    std::ranges::replace(encoded, ' ', '+');
    return encoded;
}

std::string PlayerLaunch::ClientVersion()
{
    return Format("{0}.{1}", ClientBuild::version, ClientBuild::number);
}

// --- The exchange

static std::string PlatformUrl(std::string_view path)
{
    return Format("{0}{1}?clientVersion={2}", platformAddress, path, PlayerLaunch::ClientVersion());
}

static HttpRequest WithToken(HttpRequest request)
{
    std::string token;
    if (const auto* login = ServicesManager::Get<ILogin>(); login && login->TryGetToken(token))
        request.headers.emplace_back("Authorization", "Bearer " + token);
    return request;
}

template <class T>
static HttpRequest WithBody(HttpRequest request, const T& body)
{
    request.body = WriteJson(body);
    request.headers.emplace_back("Content-Type", "application/json");
    return request;
}

// Describes a reply for the log, without the query of the address, which may contain secrets.
static LogFields Describe(const std::string& url, const HttpResponse* response)
{
    return {{"Url", url.substr(0, url.find('?'))},
            {"StatusCode", response ? HttpStatusName(response->status) : "null httpResponse"}};
}

template <class T>
static Task<T> Exchange(HttpRequest request)
{
    const std::string url = request.url;
    T reply;
    std::shared_ptr<const HttpResponse> response;
    try
    {
        response = co_await WebRequestSender::SendHttpRequest(std::move(request));
    }
    catch (const HttpFailure&)
    {
        Logger::Exception(std::current_exception(), "Login send http request exception", Owner::Default,
                          Describe(url, nullptr));
        co_return reply;
    }
    if (!response) co_return reply;
    if (ReadJson(response->body, reply))
    {
        if constexpr (std::is_same_v<T, LoginResponse>)
            if (!reply.player) reply.player.emplace();
    }
    else
    {
        reply = {};
        LogFields fields = Describe(url, response.get());
        fields.emplace_back("Length", std::to_string(response->body.size()));
        if (response->status != 451) Logger::Error("Login Json Parse error", Owner::Default, std::move(fields));
    }
    reply.statusCode = response->status;
    co_return reply;
}

// --- Requests

Task<int> PlayerLaunch::SendConfigRequest()
{
    clientVars.reset();
    if (platformAddress.empty()) co_return 200;
    ConfigResponse reply = co_await Exchange<ConfigResponse>({"GET", PlatformUrl("/player/v2/config")});
    if (reply.Succeeded()) clientVars = std::move(reply.clientVars);
    co_return reply.statusCode;
}

Task<LoginResponse> PlayerLaunch::TryLogin(LoginRequest request)
{
    request.requestId = UniqueId::NewRandom();
    return Exchange<LoginResponse>(WithBody({"POST", PlatformUrl("/player/v2/account/login")}, request));
}

Task<SaltResponse> PlayerLaunch::TrySalt(std::string username)
{
    const std::string url = platformAddress + "/player/v2/account/salt?username=" + FormEncoded(username) +
                            "&clientVersion=" + ClientVersion();
    return Exchange<SaltResponse>(WithToken({"GET", url}));
}

namespace
{
struct RecoverRequest
{
    RECORD(RecoverRequest)
    std::string email;
};
REFLECT(RecoverRequest, void, Field(email))

struct ResetRequest
{
    RECORD(ResetRequest)
    std::string username, code;
};
REFLECT(ResetRequest, void, Field(username), Field(code))

struct TwoFactorRequest
{
    RECORD(TwoFactorRequest)
    std::string code;
};
REFLECT(TwoFactorRequest, void, Field(code))
} // namespace

Task<LoginResponse> PlayerLaunch::TryRecover(std::string email)
{
    return Exchange<LoginResponse>(
        WithBody({"PATCH", PlatformUrl("/player/v2/account/recover")}, RecoverRequest{std::move(email)}));
}

Task<LoginResponse> PlayerLaunch::TryReset(std::string username, std::string code)
{
    return Exchange<LoginResponse>(WithToken(WithBody({"PATCH", PlatformUrl("/player/v2/account/reset")},
                                                      ResetRequest{std::move(username), std::move(code)})));
}

Task<LoginResponse> PlayerLaunch::TryPassword(ChangePasswordRequest request)
{
    return Exchange<LoginResponse>(WithToken(WithBody({"PATCH", PlatformUrl("/player/v2/account/password")}, request)));
}

Task<LoginResponse> PlayerLaunch::TryTwoFactor(std::string code)
{
    return Exchange<LoginResponse>(
        WithToken(WithBody({"PATCH", PlatformUrl("/player/v2/account/twoFactor")}, TwoFactorRequest{std::move(code)})));
}

Task<LoginResponse> PlayerLaunch::TryStatusCheck()
{
    return Exchange<LoginResponse>(WithToken({"GET", PlatformUrl("/player/v2/account/status")}));
}

Task<LoginResponse> PlayerLaunch::TryAdoptAccount(std::string token)
{
    HttpRequest request{"PATCH", PlatformUrl("/player/v2/account/adopt")};
    if (!token.empty()) request.headers.emplace_back("Authorization", "Bearer " + token);
    return Exchange<LoginResponse>(std::move(request));
}

static constexpr std::pair<LoginProviderType, const char*> providerNames[] = {
    {LoginProviderType::GooglePlay, "google"},
    {LoginProviderType::Apple, "apple"},
    {LoginProviderType::Zorvik, "zorvik"},
    {LoginProviderType::DravoniPlay, "dravoni"}};

Task<LoginResponse> PlayerLaunch::LinkSsoRequest(CreateSingleSignOnRequest request, LoginProviderType providers)
{
    LoginResponse reply;
    for (const auto& [provider, name] : providerNames)
        if (Contains(providers, provider))
            reply = co_await Exchange<LoginResponse>(
                WithBody({"PATCH", PlatformUrl(std::string("/player/v2/account/") + name)}, request));
    co_return reply;
}

Task<GenericResponse> PlayerLaunch::SendUnlinkRequest(LoginProviderType provider)
{
    const auto* known = std::ranges::find(providerNames, provider, &std::pair<LoginProviderType, const char*>::first);
    if (known == std::end(providerNames)) return DoneTask(GenericResponse{400});
    return Exchange<GenericResponse>(
        WithToken({"DELETE", PlatformUrl(std::string("/player/v2/account/") + known->second + "Account")}));
}

Task<PlayerSummaryResponse> PlayerLaunch::TryAccountSummary(std::string token)
{
    if (!clientVars || !KeepsSecrets(clientVars->gameServerUrl)) return DoneTask(PlayerSummaryResponse());
    HttpRequest request{"GET", clientVars->gameServerUrl + "accountSummary"};
    if (!token.empty()) request.headers.emplace_back("Authorization", token);
    return Exchange<PlayerSummaryResponse>(std::move(request));
}

// --- The last configuration

const ClientVars* PlayerLaunch::GetClientVars()
{
    return clientVars ? &*clientVars : nullptr;
}

std::string PlayerLaunch::GetCdnUrl()
{
    if (!clientVars) return {};
    const auto& [url, base] = std::tie(clientVars->cdnUrl, clientVars->baseCdnUrl);
    if (!url.empty() || base.empty()) return url;
    return base + (base.ends_with('/') ? "" : "/") + ClientVersion();
}
} // namespace net
