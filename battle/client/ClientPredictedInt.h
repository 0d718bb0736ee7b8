#pragma once
// A number of the simulation, such as a player's points, with client-side prediction: the player's own changes apply at
// once, before a reply confirms that the simulation has counted them too.
#include <cstdint>
#include <utility>
#include <vector>

namespace battle
{
class ClientPredictedInt
{
  public:
    int GetValue() const { return _serverValue + _totalClientDelta; }
    void ProvideLatestServerValue(int serverValue) { _serverValue = serverValue; }
    void AddChange(std::uint32_t changeId, int delta); // a known id is ignored
    void UndoChange(std::uint32_t changeId);

  private:
    int _serverValue = 0;
    int _totalClientDelta = 0;
    std::vector<std::pair<std::uint32_t, int>> _changes; // id of the command, and its change
};
} // namespace battle
