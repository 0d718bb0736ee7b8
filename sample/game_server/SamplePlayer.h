#pragma once
// The player whom the sample's game server knows, and what he may do. The server's own; on its thread only.
#include "KeltoNetworking/game/envelopes_generated.h"
#include "ZorvikCore/DateTime.h"
#include <optional>

class IGameDataProvider;

class SamplePlayer
{
  public:
    explicit SamplePlayer(const IGameDataProvider& gameData);
    ~SamplePlayer();

    gamemsg::ResponseT Answer(const gamemsg::RequestT& request);

    void PlanMaintenance(DateTime begin, DateTime end);

  private:
    struct State;
    std::unique_ptr<State> _state;
};
