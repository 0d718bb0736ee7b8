#include "net/PlayerLaunch.h"
#include "ZorvikCore/ClientBuild.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/WebRequestSender.h"

namespace net
{
REFLECT(ClientVars, void, Field(gameServerUrl), Field(cdnUrl), Field(baseCdnUrl),
        Field(enable_screen_loading_telemetry), Field(allow_pvp_preview), Field(gpg_client_id),
        Field(marketplace_android_default_url), Field(marketplace_android_best_sellers_url),
        Field(marketplace_android_for_varno_url), Field(current_terms_version))

namespace
{
struct ConfigResponse
{
    RECORD(ConfigResponse)
    ClientVars clientVars;
};
REFLECT(ConfigResponse, void, Field(clientVars))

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

Task<int> PlayerLaunch::SendConfigRequest()
{
    clientVars.reset();
    if (platformAddress.empty()) co_return 200;
    const std::string url = Format("{0}/player/v2/config?clientVersion={1}.{2}", platformAddress, ClientBuild::version,
                                   ClientBuild::number);
    std::shared_ptr<const HttpResponse> response;
    try
    {
        response = co_await WebRequestSender::SendHttpRequest({.url = url});
    }
    catch (const HttpFailure&)
    {
        Logger::Exception(std::current_exception(), "The platform can't be asked for its configuration",
                          Owner::Default);
    }
    if (!response) co_return 0;
    ConfigResponse reply;
    if (response->IsSuccess() && ReadJson(response->body, reply))
        clientVars = std::move(reply.clientVars);
    else if (response->status != 451)
        Logger::Error("The platform's configuration can't be read", Owner::Default,
                      {{"httpStatusCode", HttpStatusName(response->status)}});
    co_return response->status;
}

const ClientVars* PlayerLaunch::GetClientVars()
{
    return clientVars ? &*clientVars : nullptr;
}

std::string PlayerLaunch::GetCdnUrl()
{
    if (!clientVars) return {};
    const auto& [url, base] = std::tie(clientVars->cdnUrl, clientVars->baseCdnUrl);
    if (!url.empty() || base.empty()) return url;
    return Format(base.ends_with('/') ? "{0}{1}.{2}" : "{0}/{1}.{2}", base, ClientBuild::version, ClientBuild::number);
}
} // namespace net
