#include "battle/client/ClientPredictedInt.h"
#include <algorithm>

namespace battle
{
void ClientPredictedInt::AddChange(std::uint32_t changeId, int delta)
{
    const bool isKnown = std::ranges::any_of(_changes, [=](const auto& change) { return change.first == changeId; });
    if (isKnown) return;
    _changes.emplace_back(changeId, delta);
    _totalClientDelta += delta;
}

void ClientPredictedInt::UndoChange(std::uint32_t changeId)
{
    std::erase_if(_changes, [=, this](const auto& change) {
        if (change.first != changeId) return false;
        _totalClientDelta -= change.second;
        return true;
    });
}
} // namespace battle
