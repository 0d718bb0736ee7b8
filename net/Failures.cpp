// What happens when a request gets no reply, or not the right one, and how the player is told.
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "net/ConnectionEvents.h"
#include "net/QueuedRequest.h"
#include "net/ServerCommunicator.h"
#include "net/SessionResume.h"
#include "net/above/ILogin.h"
#include "net/above/IMaintenance.h"
#include "net/above/IOverlays.h"
#include "net/above/IPlayerSystems.h"
#include "net/above/IPreferences.h"
#include <limits>

namespace net
{
namespace
{
constexpr const char* issueKey = "NETWORK_ISSUE_STATUS";

bool IsMaintained()
{
    const auto* maintenance = ServicesManager::Get<IMaintenance>();
    return maintenance && maintenance->IsMaintenanceActive();
}

// Shows an error. During maintenance, the player is told that first, and the game checks by itself whether it is over.
// If the dialog would offer to reconnect, the game then does so by itself, after half a minute at most.
Task<> ShowErrorDialog(ErrorDialog dialog)
{
    if (IsMaintained())
    {
        The<IMaintenance>().ShowMaintenanceActive(true);
        const int patience = dialog.reconnect ? 30 : std::numeric_limits<int>::max(); // seconds
        for (int waited = 0; IsMaintained() && waited < patience; waited++) co_await Delay(1);
        if (dialog.reconnect) co_return dialog.reconnect();
    }
    if (auto* overlays = ServicesManager::Get<IOverlays>(true)) overlays->ShowErrorDialog(dialog);
}
} // namespace

// Returns whether the request has to be sent again at once.
bool ServerCommunicator::ProcessResponseError(const SendResult& result, const RequestPtr& request)
{
    using enum gamemsg::FailureReason;
    if (request->IsForgotten()) return false;
    std::string token;
    if (const auto* login = ServicesManager::Get<ILogin>()) login->TryGetToken(token);
    if (result.failure == SessionMismatch && request->RequestMessage.AccessToken != token) return true;

    if (IsBeingReplaced())
    {
        if (auto* registered = ServicesManager::Get<ServerCommunicator>()) registered->TakeBack(request);
        return false;
    }

    const auto* systems = ServicesManager::Get<IPlayerSystems>();
    const bool hasExpired = result.failure == ErrorNotLoggedIn || result.failure == SessionExpired;
    if (hasExpired && !_replacing && (!systems || systems->HasFinished()))
    {
        TakeBack(request);
        StartNewSession(false);
        return false;
    }

    if (result.failure)
        Logger::Error("request failure", Owner::Default,
                      {{"requestId", std::to_string(request->RequestMessage.RequestId)},
                       {"requestType", request->TypeNumber()},
                       {"failureReason", EnumNameFailureReason(*result.failure)},
                       {"connectionIssue", "false"},
                       {"noResponseTotal", std::to_string(_numRequestsWithoutResponses)},
                       {"avgResponseMS", CalcAverageResponseDelayMSLogString()},
                       {"server", _settings.gameServerAddress}});
    _hadNetworkError = true;
    ServerCommunicator& keeper = _replacing ? _replacing->Fail("NetworkError") : *this;
    if (ShowNetworkErrorConfirmation(result, *request))
        keeper.TakeBack(request);
    else
        keeper.GiveUp();
    return false;
}

// Returns whether the player may reconnect; then the requests are kept for the next session.
bool ServerCommunicator::ShowNetworkErrorConfirmation(const SendResult& result, const QueuedRequest& request)
{
    using enum gamemsg::FailureReason;
    NetworkErrorOccurred::Fire();
    if (result.hadConnectionIssue)
    {
        if (_canRetryNetworkErrors)
        {
            net::SessionExpired::Fire();
            OfferToReconnect("network_timeout_title", "network_timeout_desc");
            return true;
        }
        ShowErrorDialog({"network_unable_to_connect_title", "network_unable_to_connect_desc"}).Forget();
        return false;
    }

    const int reason = result.failure ? static_cast<int>(*result.failure) : -1;
    auto* overlays = ServicesManager::Get<IOverlays>();
    switch (result.failure.value_or(InvalidRequest))
    {
    case MessageMismatch:
    case ClientVersionMismatch:
    case ClientVersionDowngrade:
        if (overlays) overlays->ShowUpdateRequired("upgrade_client_title", "upgrade_client_desc", true);
        break;
    case GameDataMismatch:
        if (overlays) overlays->ShowUpdateRequired("upgrade_client_title", "upgrade_client_data_desc", false);
        break;
    case SessionMismatch: ShowErrorDialog({"session_mismatch_title", "session_mismatch_desc"}).Forget(); break;
    default:
        Logger::Info("Network Error Requires Restart", Owner::Default);
        ShowErrorDialog(
            {"network_error_title",
             "network_error_desc",
             {std::to_string(request.RequestMessage.RequestId), request.TypeNumber(), std::to_string(reason)}})
            .Forget();
    }
    return false;
}

void ServerCommunicator::TakeBack(RequestPtr request)
{
    if (request->OutlivesSession) _requests.push_front(std::move(request));
}

// Drops all requests: only a restart helps.
void ServerCommunicator::GiveUp()
{
    _hadNetworkError = true;
    _hasGivenUp = true;
    const auto unanswered = std::move(_requests);
}

void ServerCommunicator::OfferToReconnect(std::string title, std::string body)
{
    const auto reconnect = [] {
        RememberNetworkIssue(NetworkIssueStatus::DisconnectedWithRetry);
        if (auto* registered = ServicesManager::Get<ServerCommunicator>()) registered->StartNewSession(false);
    };
    ShowErrorDialog({std::move(title), std::move(body), {}, reconnect}).Forget();
}

void ServerCommunicator::RememberNetworkIssue(NetworkIssueStatus status)
{
    auto* preferences = ServicesManager::Get<IPreferences>();
    if (!preferences) return;
    if (status == NetworkIssueStatus::None)
        preferences->Delete(issueKey);
    else
        preferences->SetInt(issueKey, static_cast<int>(status));
}

NetworkIssueStatus ServerCommunicator::GetLastSessionNetworkingIssueStatus()
{
    const auto* preferences = ServicesManager::Get<IPreferences>();
    const auto status = static_cast<NetworkIssueStatus>(preferences ? preferences->GetInt(issueKey) : 0);
    if (status != NetworkIssueStatus::None) RememberNetworkIssue(NetworkIssueStatus::None);
    return status;
}
} // namespace net
