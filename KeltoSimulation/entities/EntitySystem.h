#pragma once
// All entities of the battle. The system gives them their handles, finds them by handle, and remembers those that have
// left play until the level restarts.
//
//     if (CreepUnit* creep = entities.GetActiveEntity<CreepUnit>(handle)) ...        // in play now
//     if (const auto position = entities.GetEntityPos(handle)) ...                   // now, or when it left
//
// An entity that enters play again gets a new handle.
#include "KeltoRules/Events.h"
#include "KeltoRules/SkillSteps.h"
#include "KeltoRules/Stats.h"
#include "KeltoSimulation/HandleTable.h"
#include "KeltoSimulation/entities/IEntity.h"
#include <memory>
#include <optional>

namespace sim
{
class EntitySystem : public HubListener
{
  public:
    explicit EntitySystem(ISimContext& context);
    ~EntitySystem();

    void SetEntityInPlay(IEntity& entity);
    void RemoveFromPlay(EntityHandle entity);

    // Takes ownership of the entity, until it has left play and the tick is over.
    void Keep(std::unique_ptr<IEntity> entity);

    bool IsInPlay(EntityHandle entity) const { return FindActive(entity); }

    // Returns null if the entity is out of play, or isn't a T, such as IUnit, HeroUnit or IEntity.
    template <class T = IEntity>
    T* GetActiveEntity(EntityHandle handle) const
    {
        IEntity* entity = FindActive(handle);
        return entity && T::Is(entity->GetType()) ? static_cast<T*>(entity) : nullptr;
    }

    // Fills the list with all T in play, in the order in which they entered it.
    template <class T>
    void GetActiveEntities(std::vector<T*>& list) const
    {
        list.clear();
        for (IEntity* entity : _inPlay)
            if (T::Is(entity->GetType())) list.push_back(static_cast<T*>(entity));
    }

    // Return an entity's current state, or its last one in play. Empty or null for an unknown or forgotten entity.
    std::optional<Vec3> GetEntityPos(EntityHandle entity) const;
    std::optional<HostilityGroup> GetEntityTeam(EntityHandle entity) const;
    StatContainer* GetEntityStats(EntityHandle entity);
    const HeroIdentity* TryGetEntityInfo(EntityHandle entity) const; // empty for entities other than heroes
    std::optional<int> GetEntityLifetimeMs(EntityHandle entity) const;

    // Returns the enemy's number in this battle, counted from 1; 0 for other entities.
    std::optional<std::uint32_t> QueryCreepSpawnId(EntityHandle entity) const;

    // Returns a script's number for its host. It may depend on the hero's progress; 0 if it has no value.
    float ExtractFloatData(EntityHandle host, const FloatData& value, const SkillContextBase* context = nullptr) const;

    // Sweep frees the entities that have left play; call it between ticks. FreeAll frees all, at the end.
    void Sweep();
    void FreeAll() { _kept.clear(); }

  private:
    friend IEntity;

    struct Entry
    {
        IEntity* entity = nullptr; // null when it is out of play
        std::uint32_t creepSpawnId = 0;
        int enteredMs = -1; // -1: the entity isn't known
        int exitedMs = 0;

        // The state of the entity when it left play.
        HostilityGroup team{};
        HeroIdentity hero;
        Vec3 position;
        BasicStats basicStats;
        std::unique_ptr<StatContainer> stats; // built from basicStats on first use
    };

    IEntity* FindActive(EntityHandle handle) const
    {
        const Entry* entry = _entries.Find(handle);
        return entry ? entry->entity : nullptr;
    }

    const Entry* FindKnown(EntityHandle handle) const;
    void Enter(IEntity& entity, std::uint32_t creepSpawnId);
    void Forget(IEntity& entity);
    void HandleRestart();
    void HandleBattleStart() { _nextCreepSpawnId = 1; }

    ISimContext& _context;
    HandleIds<EntityHandle> _ids;
    HandleTable<EntityHandle, Entry> _entries;
    std::vector<IEntity*> _inPlay;
    std::vector<std::unique_ptr<IEntity>> _kept;
    bool _someLeft = false; // an entity has left play since the last sweep
    std::uint32_t _nextCreepSpawnId = 1;
};
} // namespace sim
