#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoRules/HeroVariables.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include <algorithm>

namespace sim
{
IEntity::~IEntity()
{
    if (_registry) _registry->Forget(*this);
}

EntitySystem::EntitySystem(ISimContext& context) : _context(context)
{
    LevelRestartedEvent::RegisterListener<&EntitySystem::HandleRestart>(context.GetEventHub(), this);
    LevelStartedEvent::RegisterListener<&EntitySystem::HandleBattleStart>(context.GetEventHub(), this);
}

EntitySystem::~EntitySystem()
{
    for (IEntity* entity : _inPlay) entity->_registry = nullptr;
}

void EntitySystem::SetEntityInPlay(IEntity& entity)
{
    if (entity.IsInPlay()) return;
    entity._handle = _ids.Next([this](EntityHandle handle) { return IsInPlay(handle); });
    Enter(entity, entity.GetType() == EntityType::Creep ? _nextCreepSpawnId++ : 0);
    EntityEnteredPlay::Fire(_context.GetEventHub(), entity._handle);
}

void EntitySystem::Enter(IEntity& entity, std::uint32_t creepSpawnId)
{
    Entry& entry = _entries[entity._handle];
    entry = {};
    entry.entity = &entity;
    entry.creepSpawnId = creepSpawnId;
    entry.enteredMs = _context.GetTimeSystem().GetMainTimeStreamElapsedMs();
    entity._registry = this;
    _inPlay.push_back(&entity);
}

void EntitySystem::RemoveFromPlay(EntityHandle handle)
{
    if (!IsInPlay(handle)) return;
    EntityLeavingPlay::Fire(_context.GetEventHub(), handle);
    IEntity* entity = FindActive(handle);
    if (!entity) return; // a listener has removed it

    Entry& entry = _entries[handle];
    entry.entity = nullptr;
    entry.exitedMs = _context.GetTimeSystem().GetMainTimeStreamElapsedMs();
    entry.team = entity->GetTeam();
    entry.hero = entity->GetHero();
    entry.position = entity->GetPosition();
    entry.basicStats = entity->GetStats().GetBasicStats();
    std::erase(_inPlay, entity);
    entity->_registry = nullptr;
    _someLeft = true;
}

// Removes an entity that is freed while in play.
void EntitySystem::Forget(IEntity& entity)
{
    _entries[entity._handle] = {};
    std::erase(_inPlay, &entity);
}

void EntitySystem::Keep(std::unique_ptr<IEntity> entity)
{
    _someLeft |= !entity->IsInPlay();
    _kept.push_back(std::move(entity));
}

void EntitySystem::Sweep()
{
    if (std::exchange(_someLeft, false)) std::erase_if(_kept, [](const auto& entity) { return !entity->IsInPlay(); });
}

void EntitySystem::HandleRestart()
{
    const auto staysInPlay = [](const IEntity* entity) {
        const EntityType type = entity->GetType();
        return type == EntityType::RuneTile || type == EntityType::Gadget || type == EntityType::LevelLogic;
    };
    const std::vector<IEntity*> before = std::move(_inPlay);
    _inPlay.clear();
    _entries.Clear();
    _someLeft = true;
    for (IEntity* entity : before)
        if (staysInPlay(entity))
            Enter(*entity, 0);
        else
            entity->_registry = nullptr;
}

// Lookups

const EntitySystem::Entry* EntitySystem::FindKnown(EntityHandle handle) const
{
    const Entry* entry = _entries.Find(handle);
    return entry && entry->enteredMs >= 0 ? entry : nullptr;
}

std::optional<Vec3> EntitySystem::GetEntityPos(EntityHandle handle) const
{
    const Entry* entry = FindKnown(handle);
    if (!entry) return {};
    return entry->entity ? entry->entity->GetPosition() : entry->position;
}

std::optional<HostilityGroup> EntitySystem::GetEntityTeam(EntityHandle handle) const
{
    const Entry* entry = FindKnown(handle);
    if (!entry) return {};
    return entry->entity ? entry->entity->GetTeam() : entry->team;
}

StatContainer* EntitySystem::GetEntityStats(EntityHandle handle)
{
    if (!FindKnown(handle)) return nullptr;
    Entry& entry = _entries[handle];
    if (entry.entity) return &entry.entity->GetStats();
    if (!entry.stats)
    {
        entry.stats = std::make_unique<StatContainer>();
        entry.stats->ResetStatsToStartingStats(entry.basicStats);
    }
    return entry.stats.get();
}

const HeroIdentity* EntitySystem::TryGetEntityInfo(EntityHandle handle) const
{
    const Entry* entry = FindKnown(handle);
    if (!entry) return nullptr;
    return entry->entity ? &entry->entity->GetHero() : &entry->hero;
}

std::optional<int> EntitySystem::GetEntityLifetimeMs(EntityHandle handle) const
{
    const Entry* entry = FindKnown(handle);
    if (!entry) return {};
    return (entry->entity ? _context.GetTimeSystem().GetMainTimeStreamElapsedMs() : entry->exitedMs) - entry->enteredMs;
}

std::optional<std::uint32_t> EntitySystem::QueryCreepSpawnId(EntityHandle handle) const
{
    const Entry* entry = FindKnown(handle);
    return entry ? std::optional(entry->creepSpawnId) : std::nullopt;
}

float EntitySystem::ExtractFloatData(EntityHandle host, const FloatData& value, const SkillContextBase* context) const
{
    if (!value.UseSkillProfileVariable) return value.RawValue;
    const HeroIdentity* hero = TryGetEntityInfo(host);
    if (!hero || !*hero)
    {
        Logger::Error("Only heroes may use skill variables.", Owner::Tag10);
        return 0;
    }
    const std::string& name = value.VariableName;
    if (const auto found = _context.GetVarSystem().TryGetFloatVar(name, *hero->HeroInstance, -1, -1, false))
        return *found;
    if (context)
        if (const auto found = context->TryGetHeroTraitFloatVariableValue(name)) return *found;
    Logger::Error("ExtractFloatData failed.", Owner::Tag10, {{"var", name}});
    return 0;
}
} // namespace sim
