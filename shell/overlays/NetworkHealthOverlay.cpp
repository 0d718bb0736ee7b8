#include "shell/overlays/NetworkHealthOverlay.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Logger.h"
#include "engine/scene/SceneObject.h"
#include "net/ConnectionEvents.h"
#include "services/GameDefs.h"
#include "shell/ContentDownloadService.h"
#include <cmath>
#include <numeric>

using namespace engine;

REFLECT(NetworkHealthOverlay, Component, Field(_downloadHealth), Field(_messageHealth))

void NetworkHealthOverlay::OnCreated()
{
    ShowSigns(false, false);
    _lastUIRefreshTime = Clock::Seconds();
    net::NetworkSendRequest::RegisterListener<&NetworkHealthOverlay::OnRequest>(this);
    net::NetworkReceiveResponse::RegisterListener<&NetworkHealthOverlay::OnResponse>(this);
}

void NetworkHealthOverlay::OnRequest(const gamemsg::RequestT& request)
{
    _requestTimes[request.RequestId] = Clock::Seconds();
}

void NetworkHealthOverlay::OnResponse(const gamemsg::ResponseT& response)
{
    const auto sent = _requestTimes.find(response.RequestId);
    if (sent == _requestTimes.end()) return;
    _responseTimes.push_back(Clock::Seconds() - sent->second);
    _requestTimes.erase(sent);

    const auto inMs = [](double seconds) { return std::to_string(std::lrint(seconds * 1000)); };
    const auto kept = static_cast<std::size_t>(std::max(SO_GameDefs::Current().NETWORK_HEALTH_RECALL_EVENTS, 1));
    while (_responseTimes.size() > kept) _responseTimes.pop_front();
    Logger::Verbose("Network Health Calculation", Owner::Tag10,
                    {{"Entries", std::to_string(_responseTimes.size())},
                     {"Running Average (ms)", _responseTimes.size() == kept ? inMs(Average()) : "n/a"},
                     {"Running Total (ms)", inMs(Average() * static_cast<double>(_responseTimes.size()))},
                     {"Tier", "-1"}});
}

double NetworkHealthOverlay::Average() const
{
    const double sum = std::accumulate(_responseTimes.begin(), _responseTimes.end(), 0.0);
    return sum / static_cast<double>(_responseTimes.size());
}

void NetworkHealthOverlay::OnFrame()
{
    const SO_GameDefs& defs = SO_GameDefs::Current();
    if (_responseTimes.empty() || Clock::Seconds() - _lastUIRefreshTime < defs.NETWORK_HEALTH_UPDATE_INTERVAL) return;
    _lastUIRefreshTime += defs.NETWORK_HEALTH_UPDATE_INTERVAL;
    const bool isServerSlow = Average() * 1000 >= defs.NETWORK_HEALTH_LATENCY_THRESHOLD;
    ShowSigns(isServerSlow, !isServerSlow && The<ContentDownloadService>().HasSlowDownload());
    if (isServerSlow) Host()->SetSiblingIndex(static_cast<std::size_t>(-1)); // above the other overlays
}

void NetworkHealthOverlay::ShowSigns(bool isServerSlow, bool isDownloadSlow)
{
    _messageHealth->SetActive(isServerSlow);
    _downloadHealth->SetActive(isDownloadSlow);
}
