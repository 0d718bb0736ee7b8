#pragma once
// A number of the simulation's that the player has already changed: what he did counts at once, until the reply says
// that the simulation has counted it too.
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
    void AddChange(std::uint32_t changeId, int delta); // once for each id
    void UndoChange(std::uint32_t changeId);

  private:
    int _serverValue = 0;
    int _totalClientDelta = 0;
    std::vector<std::pair<std::uint32_t, int>> _changes; // by the ids of the commands
};
} // namespace battle
