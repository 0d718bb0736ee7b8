#pragma once
// Base class of everything in a battle that has an entity handle: units, projectiles, runes, gadgets, the level itself.
//
//     class Gadget : public IEntity
//     {
//       public:
//         static constexpr bool Is(EntityType type) { return type == EntityType::Gadget; }
//         explicit Gadget(...) : IEntity(EntityType::Gadget) ...
//
// Keep handles, and look them up in the EntitySystem. A pointer to an entity is only valid until the tick is over.
#include "KeltoRules/Handles.h"
#include "KeltoRules/Positions.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/entities/HostilityGroup.h"

namespace data
{
struct HeroDataT;
}

namespace sim
{
struct HeroSnapshot;

enum class EntityType : std::uint8_t
{
    Hero,
    Creep,
    Projectile,
    RuneTile,
    Gadget,
    LevelLogic
};

// Which hero an entity is, and its owner; empty for other entities. The data it points to outlives the entities.
struct HeroIdentity
{
    const HeroSnapshot* HeroInstance = nullptr;
    const data::HeroDataT* HeroData = nullptr;
    Player* OwningPlayer = nullptr;

    explicit operator bool() const { return HeroInstance; }
};

class IEntity : public IHasTransformInfo
{
  public:
    static constexpr bool Is(EntityType) { return true; }

    explicit IEntity(EntityType type, const HeroIdentity& hero = {}) : _type(type), _hero(hero) {}
    IEntity(const IEntity&) = delete;
    ~IEntity() override;

    EntityType GetType() const { return _type; }
    const HeroIdentity& GetHero() const { return _hero; }
    bool IsInPlay() const { return _registry; }

    // The handle is new each time the entity enters play. When it has left play, it keeps its last one.
    EntityHandle GetEntityHandle() const { return _handle; }

    virtual const std::string& GetDataId() const = 0; // the id of the entity's row in the game data
    virtual HostilityGroup GetTeam() const = 0;
    virtual bool IsActionable() const { return false; }
    virtual StatContainer& GetStats() = 0;

  private:
    friend EntitySystem;
    const EntityType _type;
    const HeroIdentity _hero;
    EntityHandle _handle;
    EntitySystem* _registry = nullptr; // null when it is out of play
};
} // namespace sim
