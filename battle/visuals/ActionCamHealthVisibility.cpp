#include "battle/visuals/ActionCamHealthVisibility.h"
#include "battle/client/ClientSimEvents.h"
#include <algorithm>

namespace battle
{
ActionCamHealthVisibilityTracker::ActionCamHealthVisibilityTracker()
{
    ActionCamStateStartEvent::RegisterListener<&ActionCamHealthVisibilityTracker::OnStart>(this);
    ActionCamStateStopEvent::RegisterListener<&ActionCamHealthVisibilityTracker::OnStop>(this);
    ClientUnitDamagedEvent::RegisterListener<&ActionCamHealthVisibilityTracker::OnDamaged>(this);
    ClientUnitHealedEvent::RegisterListener<&ActionCamHealthVisibilityTracker::OnHealed>(this);
}

void ActionCamHealthVisibilityTracker::OnStart(const std::vector<sim::EntityHandle>& targets)
{
    _isActive = true;
    _shown = targets;
}

void ActionCamHealthVisibilityTracker::Add(sim::EntityHandle unit)
{
    if (_isActive && !ForceShowHealthBar(unit)) _shown.push_back(unit);
}

bool ActionCamHealthVisibilityTracker::ForceShowHealthBar(sim::EntityHandle unit) const
{
    return _isActive && std::ranges::find(_shown, unit) != _shown.end();
}
} // namespace battle
