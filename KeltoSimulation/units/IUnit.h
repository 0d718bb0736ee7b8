#pragma once
// A hero or an enemy, as the rest of the battle sees it.
//
//     if (unit.GetType() == EntityType::Hero && unit.GetHero().HeroData->Role == data::Role::Healer) ...
//
// A killed unit stays in play, dead, until its death duration is over.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/BattleEnums.h"
#include "KeltoRules/Stats.h"
#include "KeltoSimulation/entities/IEntity.h"

namespace sim
{
class Collider2D;

class IUnit : public IEntity
{
  public:
    static constexpr bool Is(EntityType type) { return type == EntityType::Hero || type == EntityType::Creep; }

    HostilityGroup GetTeam() const final { return _team; }
    data::ElementSystemTypes GetElement() const { return _element; }
    data::AirGroundTypes GetAirGroundType() const { return _airGroundType; }
    float GetStatValue(StatTypes stat) { return GetStats().GetBasicStat(stat); }

    // Destroy and ApplyDamage do nothing to a unit that is out of play. `killer` is the skill context that did the
    // damage.
    virtual void Destroy(DestroyType type, SkillContextHandle killer = {}) = 0;
    virtual void ApplyDamage(float amount, SkillContextHandle source = {}) = 0;
    virtual void Heal(float amount) = 0;
    virtual float GetCurrentHealth() const = 0; // -1 out of play, and so is the maximum
    virtual float GetMaxHealth() const = 0;
    virtual bool IsDead() const = 0;

    virtual StatusEffectManager& GetStatusEffects() = 0;
    virtual bool IsInvisible() const = 0;
    virtual bool IsBlockable() const = 0; // heroes never are

    // The unit's position and direction, as (x, z) of the world.
    virtual Collider2D* GetCollider() const = 0;       // null unless the unit is alive and in play
    virtual void TryMovePos(Vec2 pos, bool force) = 0; // if forced, it goes through walls
    virtual Vec2 GetForward() const = 0;
    virtual void TurnImmediate(Vec2 heading) = 0;
    virtual float GetGoalDistance() const = 0; // to the end of its path; the largest float if it has none

    // The tile that a hero stands on, possibly before it enters play. Tiles call SetOnTile, which moves the hero there.
    virtual Tile* GetTile() const = 0;
    virtual void SetOnTile(Tile* tile) = 0;

    virtual IActionController& GetActionControl() = 0;

  protected:
    IUnit(EntityType type, const HeroIdentity& hero, HostilityGroup team, data::ElementSystemTypes element,
          data::AirGroundTypes airGroundType)
        : IEntity(type, hero), _team(team), _element(element), _airGroundType(airGroundType)
    {
    }

    // Fast path: not virtual functions, since a target search reads these for each unit in a crowd.
    HostilityGroup _team;
    data::ElementSystemTypes _element;
    data::AirGroundTypes _airGroundType;
};
} // namespace sim
