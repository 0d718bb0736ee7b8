#include "net/SessionResume.h"
#include "KeltoNetworking/game/profile_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/TimeService.h"
#include "net/ConnectionEvents.h"
#include "net/QueuedRequest.h"
#include "net/above/ICollectibles.h"
#include "net/above/ILogin.h"
#include "net/above/IOverlays.h"
#include "net/above/IPlayerSystems.h"

using namespace gamemsg;

namespace net
{
using enum ServerCommunicationState;

REFLECT_ENUM(ServerCommunicationState, NotInitialized, Initializing, Initialized, ErrorInvalidAccessToken,
             ErrorPlayerLaunchFailure, ErrorPlayerLaunchAccountConflict, ErrorLoginFailure, ErrorLoadFailure,
             GameDataMismatch, ErrorConnectFailure)

Task<> SessionResume::Run(bool skipPlayerLaunch)
{
    Logger::Info("Attempting Session Resume", Owner::Default);
    if (auto* overlays = ServicesManager::Get<IOverlays>())
    {
        _blocksPlayer = true;
        co_await WhenAny(overlays->ShowSessionResumeOverlay());
    }
    _fresh = Make<ServerCommunicator>(_old._settings);
    _fresh->_replacing = this;
    _fresh->_underWay = _old._underWay;
    _fresh->SetCanRetryNetworkErrors();
    SessionExpired::Fire();
    if (!Alive()) co_return; // a listener has started another session
    const Task<> login = _fresh->Initialize(false, skipPlayerLaunch);
    co_await WhenAny(login);
    if (const auto state = _fresh->GetState(); state != Initialized)
    {
        Fail(state == ErrorPlayerLaunchFailure ? "PlayerLaunchFailure" : "IntializationFailed");
        auto* overlays = ServicesManager::Get<IOverlays>();
        if (state != ErrorPlayerLaunchAccountConflict)
            ServerCommunicator::OfferToReconnect("network_unable_to_connect_title", "network_unable_to_connect_desc");
        else if (overlays) // the next start asks which account the player keeps
            overlays->ShowErrorDialog({"session_mismatch_title", "session_mismatch_desc"});
        co_return;
    }

    StartingNewSession::Fire(*_fresh);
    if (!Alive()) co_return;
    while (_fresh->IsBusy()) co_await NextFrame();
    // The session is only resumed once the player's heroes are loaded.
    const auto* collectibles = ServicesManager::Get<ICollectibles>();
    if (collectibles && co_await WhenAny(collectibles->AwaitNfts(), Delay(10)) == 1)
    {
        Fail("CollectiblesMissing");
        ServerCommunicator::OfferToReconnect("network_unable_to_connect_title", "network_unable_to_connect_desc");
        co_return;
    }
    HandRequestsOver();
    while (_fresh->IsBusy()) co_await NextFrame();
    HandRequestsOver(); // requests that came meanwhile aren't awaited: there may always be more
    Replace();
}

void SessionResume::HandRequestsOver()
{
    const auto requests = std::exchange(_old._requests, {});
    for (const auto& request : requests)
        if (request->OutlivesSession) _fresh->_requests.push_back(request);
}

void SessionResume::Replace()
{
    auto fresh = std::move(_fresh);
    fresh->_replacing = nullptr;
    ServicesManager::Delete<ServerCommunicator>();
    ServicesManager::Set<ServerCommunicator>(std::move(fresh));
    // From here on, the new communicator's clock comparison applies.
    if (const auto* time = ServicesManager::Get<TimeService>()) TimeOffsetChangedEvent::Fire(time->GetTimeOffset());
    SessionResumed::Fire();
    ServerCommunicator::_nextSession.Tell();
    Logger::Info("Session Resume Success", Owner::Default);
}

ServerCommunicator& SessionResume::Fail(std::string_view reason)
{
    Logger::Info("Session Resume Failed", Owner::Default,
                 {{"reason", std::string(reason)}, {"state", Format("{0}", _fresh->GetState())}});
    End();
    return _old;
}

void SessionResume::End()
{
    UnblockPlayer();
    Die(); // Run goes no further
    if (!_fresh) return;
    _old._hasDelayedMessage = _fresh->_hasDelayedMessage; // as listeners last heard it
    while (!_fresh->_requests.empty())
    {
        _old.TakeBack(std::move(_fresh->_requests.back()));
        _fresh->_requests.pop_back();
    }
    _fresh.reset();
}

void SessionResume::UnblockPlayer()
{
    if (!std::exchange(_blocksPlayer, false)) return;
    if (auto* overlays = ServicesManager::Get<IOverlays>()) overlays->HideSessionResumeOverlay();
}

void ServerCommunicator::StartNewSession(bool skipPlayerLaunch)
{
    if (_resume) _resume->End();
    _hasGivenUp = false;
    _pause.reset();
    _hadNetworkError = true;
    ChangeDelayedMessageStatus(false);
    _resume = Make<SessionResume>(*this);
    _resume->Run(skipPlayerLaunch).Forget();
}

std::shared_ptr<void> ServerCommunicator::PreForceNewSession()
{
    const auto ignoreSessionResume = [](bool ignore) {
        if (auto* overlays = ServicesManager::Get<IOverlays>()) overlays->SetIgnoreSessionResume(ignore);
    };
    ignoreSessionResume(true);
    std::shared_ptr<void> pause(nullptr, [=](void*) { ignoreSessionResume(false); });
    if (auto* server = ServicesManager::Get<ServerCommunicator>()) server->_pause = pause;
    return pause;
}

Task<> ServerCommunicator::ForceNewSession()
{
    if (auto* systems = ServicesManager::Get<IPlayerSystems>()) systems->CancelAll();
    if (auto* server = ServicesManager::Get<ServerCommunicator>()) server->StartNewSession(true);
    for (ServerCommunicator* server; (server = ServicesManager::Get<ServerCommunicator>()) && server->_resume;)
        co_await NextSession();
    if (auto* systems = ServicesManager::Get<IPlayerSystems>()) co_await systems->StartAgain();
}

void ServerCommunicator::ForgetRequests()
{
    if (_resume) _resume->End(); // its requests come back here
    QueuedRequest::latestPlayer++;
    const auto unanswered = std::exchange(_requests, {});
}

Reply<SetAccountNameResponseT> ServerCommunicator::SetAccountNameAsync(std::string name)
{
    const auto pause = PreForceNewSession();
    const auto reply = co_await GoOnAfter{
        Reply<SetAccountNameResponseT>(Ask(SetAccountNameRequestT{.AccountName = name}, Sending::ThroughShutdown))};
    auto* login = ServicesManager::Get<ILogin>();
    if (reply->Success && login) login->ResignedIn(reply->AccessToken);
    co_await GoOnAfter{ForceNewSession()};
    co_return reply;
}
} // namespace net
