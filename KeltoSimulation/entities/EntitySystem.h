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

    // Owns the entity from now on, until it has left play and the tick is over.
    void Keep(std::unique_ptr<IEntity> entity);

    bool IsInPlay(EntityHandle entity) const { return FindActive(entity); }

    // Nothing for an entity that is out of play, or isn't a T: a unit, a hero, any entity.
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

    // The entity as it is, or as it was when it left play. Nothing for an entity that isn't known, or not any more.
    std::optional<Vec3> GetEntityPos(EntityHandle entity) const;
    std::optional<HostilityGroup> GetEntityTeam(EntityHandle entity) const;
    StatContainer* GetEntityStats(EntityHandle entity);
    const HeroIdentity* TryGetEntityInfo(EntityHandle entity) const; // empty for other entities than heroes
    std::optional<int> GetEntityLifetimeMs(EntityHandle entity) const;

    // Counts enemies from 1 in each battle; 0 for other entities.
    std::optional<std::uint32_t> QueryCreepSpawnId(EntityHandle entity) const;

    // A script's number for its host, which may depend on how far the hero has come; 0 where there is none.
    float ExtractFloatData(EntityHandle host, const FloatData& value, const SkillContextBase* context = nullptr) const;

    // For between ticks: frees the entities that have left play. FreeAll frees all, at the end.
    void Sweep();
    void FreeAll() { _kept.clear(); }

  private:
    friend IEntity;

    struct Entry
    {
        IEntity* entity = nullptr; // in play
        std::uint32_t creepSpawnId = 0;
        int enteredMs = -1; // -1: not known
        int exitedMs = 0;

        // The entity when it left play.
        HostilityGroup team{};
        HeroIdentity hero;
        Vec3 position;
        BasicStats basicStats;
        std::unique_ptr<StatContainer> stats; // made of basicStats when it is first asked for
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
