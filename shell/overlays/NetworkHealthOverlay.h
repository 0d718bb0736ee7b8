#pragma once
// Small signs that the server answers slowly, or that a download does.
#include "engine/scene/Component.h"
#include <deque>
#include <map>

namespace gamemsg
{
struct RequestT;
struct ResponseT;
} // namespace gamemsg

class NetworkHealthOverlay : public engine::Component, public engine::IFrameStep
{
    REFLECTED(NetworkHealthOverlay)
  public:
    void OnCreated() override;
    void OnFrame() override;

  private:
    bool Init(); // whether it knows what is slow
    void OnRequest(const gamemsg::RequestT& request);
    void OnResponse(const gamemsg::ResponseT& response);
    void AddResponseTime(double seconds);

    Ref<engine::SceneObject> _downloadHealth, _messageHealth;
    std::map<int, double> _requestTimes;
    std::deque<double> _responseTimes; // the newest first
    double _runningTotal = 0, _lastUIRefreshTime = 0;
    std::size_t _recallEvents = 0; // 0 until it is known
    double _updateInterval = 5;
    int _latencyThreshold = 3000; // milliseconds
};
