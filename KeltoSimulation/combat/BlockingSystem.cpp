#include "KeltoSimulation/combat/BlockingSystem.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/units/IUnit.h"

namespace sim
{
BlockingSystem::BlockingSystem(ISimContext& context) : _context(context)
{
    UnitDestroyedEvent::RegisterListener<&BlockingSystem::HandleUnitDestroyed>(context.GetEventHub(), this);
    LevelRestartedEvent::RegisterListener<&BlockingSystem::HandleRestart>(context.GetEventHub(), this);
}

void BlockingSystem::TryBlock(EntityHandle hero, EntityHandle target)
{
    IUnit* blocker = _context.GetEntitySystem().GetActiveEntity<IUnit>(hero);
    const IUnit* blocked = _context.GetEntitySystem().GetActiveEntity<IUnit>(target);
    if (!blocker || blocker->GetType() != EntityType::Hero || blocker->IsInvisible()) return;
    if (!blocked || !blocked->IsBlockable() || blocked->IsDead() || CheckIsBlocked(target)) return;
    const int count = static_cast<int>(GetBlockedBy(hero).size());
    if (blocker->GetCurrentHealth() <= 0 || blocker->GetStatValue(StatTypes::Block) <= static_cast<float>(count))
        return;

    _entries[hero].blocked.push_back(target);
    _entries[target].blocker = hero;
    BlockedStatusChangedEvent::Fire(_context.GetEventHub(), target, true);
    BlockingCountChangedEvent::Fire(_context.GetEventHub(), hero, count + 1);
}

void BlockingSystem::TryUnblock(EntityHandle target)
{
    if (!CheckIsBlocked(target)) return;
    const EntityHandle hero = std::exchange(_entries[target].blocker, {});
    EntityHandles& blocked = _entries[hero].blocked;
    std::erase(blocked, target);
    const int count = static_cast<int>(blocked.size());
    BlockedStatusChangedEvent::Fire(_context.GetEventHub(), target, false);
    BlockingCountChangedEvent::Fire(_context.GetEventHub(), hero, count);
}

bool BlockingSystem::CheckIsBlocked(EntityHandle unit) const
{
    const Entry* entry = _entries.Find(unit);
    return entry && entry->blocker.IsValid();
}

const EntityHandles& BlockingSystem::GetBlockedBy(EntityHandle hero) const
{
    const Entry* entry = _entries.Find(hero);
    return entry ? entry->blocked : _none;
}

void BlockingSystem::HandleUnitDestroyed(EntityHandle unit, DestroyType, SkillContextHandle)
{
    TryUnblock(unit);
    if (GetBlockedBy(unit).empty()) return;
    const auto freed = _context.GetScratchLists().Take<EntityHandle>();
    *freed = GetBlockedBy(unit);
    _entries[unit].blocked.clear();
    for (const EntityHandle blocked : *freed) _entries[blocked].blocker = {};
    for (const EntityHandle blocked : *freed) BlockedStatusChangedEvent::Fire(_context.GetEventHub(), blocked, false);
    BlockingCountChangedEvent::Fire(_context.GetEventHub(), unit, 0);
}
} // namespace sim
