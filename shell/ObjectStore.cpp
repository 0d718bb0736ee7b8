#include "shell/ObjectStore.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/WebRequestSender.h"
#include "net/PlayerLaunch.h"
#include "shell/Settings.h"

static constexpr const char* bucket = "kelto-pvp-logs";

Task<bool> ObjectStore::Upload(std::string key, std::string content)
{
    const std::string& address = Settings::Current().ObjectStoreAddress;
    if (address.empty() || !KeepsSecrets(address)) co_return false;
    const HttpRequest request{"PUT",
                              Format("{0}/{1}/{2}", address.c_str(), bucket, net::UrlEncoded(key).c_str()),
                              {{"Content-Type", "text/plain"}},
                              std::move(content)};
    try
    {
        const auto response = co_await WebRequestSender::SendHttpRequest(request);
        if (response && response->IsSuccess()) co_return true;
        Logger::Warning("A log was refused", Owner::Tag10,
                        {{"httpStatusCode", HttpStatusName(response ? response->status : 0)}});
    }
    catch (const HttpFailure&)
    {
        Logger::Exception(std::current_exception(), "Exception sending net log", Owner::Tag10);
    }
    co_return false;
}
