#pragma once
// Keeps track of which hero blocks which enemies. A blocked enemy stands still until the hero releases it or is gone.
//
// A hero blocks at most as many enemies as its `Block` stat says.
#include "KeltoRules/Events.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/HandleTable.h"

namespace sim
{
class BlockingSystem : public HubListener
{
  public:
    explicit BlockingSystem(ISimContext& context);

    void TryBlock(EntityHandle hero, EntityHandle target);
    void TryUnblock(EntityHandle target);

    bool CheckIsBlocked(EntityHandle unit) const;
    const EntityHandles& GetBlockedBy(EntityHandle hero) const; // in the order in which the hero stopped them

  private:
    struct Entry
    {
        EntityHandle blocker;
        EntityHandles blocked;
    };

    void HandleUnitDestroyed(EntityHandle unit, DestroyType, SkillContextHandle);
    void HandleRestart() { _entries.Clear(); }

    ISimContext& _context;
    HandleTable<EntityHandle, Entry> _entries;
    const EntityHandles _none;
};
} // namespace sim
