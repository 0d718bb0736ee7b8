#pragma once
// Small icons that warn of a slow server or a slow download.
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
    void OnRequest(const gamemsg::RequestT& request);
    void OnResponse(const gamemsg::ResponseT& response);
    void ShowSigns(bool isServerSlow, bool isDownloadSlow);
    double Average() const; // in seconds

    Ref<engine::SceneObject> _downloadHealth, _messageHealth;
    std::map<int, double> _requestTimes; // of requests without a reply yet
    std::deque<double> _responseTimes;   // in seconds, the latest ones
    double _lastUIRefreshTime = 0;
};
