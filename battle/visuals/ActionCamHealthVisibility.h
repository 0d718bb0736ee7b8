#pragma once
// While the camera shows an ability, only its targets and units that are hit or healed have a health bar.
#include "SimUpdateDataTypes/records_generated.h"
#include "ZorvikCore/Event.h"

namespace battle
{
class ActionCamHealthVisibilityTracker : public Service
{
  public:
    ActionCamHealthVisibilityTracker();

    bool IsActive() const { return _isActive; }
    bool ForceShowHealthBar(sim::EntityHandle unit) const;

  private:
    void OnStart(const std::vector<sim::EntityHandle>& targets);
    void OnStop() { _isActive = false; }
    void OnDamaged(const frames::UnitDamagedEventDataT& damage) { Add(damage.AttackedEntityHandle); }
    void OnHealed(const frames::UnitHealedEventDataT& healing) { Add(healing.TargetEntityHandle); }
    void Add(sim::EntityHandle unit);

    bool _isActive = false;
    std::vector<sim::EntityHandle> _shown;
};
} // namespace battle
