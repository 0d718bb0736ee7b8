#include "net/PlatformCommunicator.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/WebRequestSender.h"
#include "net/PlayerLaunch.h"
#include "net/above/ILogin.h"

namespace net
{
REFLECT(PlatformCommunicatorResponse, void, Field(success), Field(retry))

Task<PlatformCommunicator::Answer> PlatformCommunicator::SendRequest(std::string path, std::string body)
{
    std::string token;
    if (const auto* login = ServicesManager::Get<ILogin>()) login->TryGetToken(token);
    if (token.empty() || PlayerLaunch::Address().empty())
    {
        Logger::Error("PlatformCommunicator was given an empty access token", Owner::Default);
        co_return Answer{};
    }
    const HttpRequest request{"POST",
                              PlayerLaunch::Address() + path,
                              {{"Content-Type", "application/json"}, {"Authorization", "Bearer " + token}},
                              body};
    try
    {
        const auto response = co_await WebRequestSender::SendHttpRequest(request);
        if (!response || response->body.empty()) co_return Answer{.retry = true};
        if (!response->IsSuccess()) co_return Answer{};
        Logger::Verbose("[[PlatformCommunicator:" + path + "]]" + body, Owner::Default);
        co_return Answer{.body = response->body};
    }
    catch (const HttpFailure& failure)
    {
        co_return Answer{.retry = failure.reason != HttpFailure::Reason::TimedOut};
    }
}

Task<> PlatformCommunicator::PauseBeforeRetry()
{
    return Delay(5);
}

void PlatformCommunicator::ReportGivingUp()
{
    Logger::Warning("Failed, too many PlatformCommunicator retries", Owner::Default);
}
} // namespace net
