#pragma once
// A battle without a level, on the sample's data, and simple units for it.
//
//     TestBattle battle;
//     TestUnit archer(EntityType::Hero), goblin(EntityType::Creep, HostilityGroup::EnemyGroupA);
//     battle.Enter(archer, {1, 2});
//     battle.Tick();
#include "KeltoSimulation/SimContext.h"
#include "KeltoSimulation/units/IUnit.h"
#include "tests/support/SampleGameData.h"

namespace sim
{
// A unit that only does what a test makes it do. Code that asks the EntitySystem for a HeroUnit or CreepUnit must not
// meet it: TestField.h has real heroes.
class TestUnit : public IUnit
{
  public:
    explicit TestUnit(EntityType type, HostilityGroup side = HostilityGroup::PlayerGroupA, const HeroIdentity& who = {})
        : IUnit(type, who, side, data::ElementSystemTypes::Neutral, data::AirGroundTypes::Grounded)
    {
        stats.ResetStatsToStartingStats({{StatTypes::MaxHealth, 100}});
    }

    HostilityGroup& team = _team;
    StatContainer stats;
    float health = 100;
    data::ElementSystemTypes& element = _element;
    data::AirGroundTypes& airGround = _airGroundType;
    bool isInvisible = false;
    bool isBlockable = GetType() == EntityType::Creep;
    float goalDistance = std::numeric_limits<float>::max();
    Vec3 position;
    Vec2 forward{0, 1};
    Collider2D* collider = nullptr;
    Tile* tile = nullptr;
    std::optional<DestroyType> destroyed;
    StatusEffectManager* statusEffects = nullptr;
    IActionController* control = nullptr;

    const std::string& GetDataId() const override { return dataId; }
    bool IsActionable() const override { return IsInPlay(); }
    StatContainer& GetStats() override { return stats; }
    Vec3 GetPosition() const override
    {
        return collider ? Vec3{collider->GetPos().x, 0, collider->GetPos().y} : position;
    }
    Quat GetRotation() const override { return Quat::LookRotation({forward.x, 0, forward.y}); }

    void Destroy(DestroyType type, SkillContextHandle) override { destroyed = type; }
    void ApplyDamage(float amount, SkillContextHandle) override { health = Max(0.0f, health - amount); }
    void Heal(float amount) override { health = Min(GetMaxHealth(), health + amount); }
    float GetCurrentHealth() const override { return health; }
    float GetMaxHealth() const override { return stats.GetCompositeValue(CompositeStatTypes::TotalHealth); }
    bool IsDead() const override { return health <= 0; }
    StatusEffectManager& GetStatusEffects() override { return *statusEffects; }
    bool IsInvisible() const override { return isInvisible; }
    bool IsBlockable() const override { return isBlockable; }
    Collider2D* GetCollider() const override { return collider; }
    void TryMovePos(Vec2 pos, bool) override { position = {pos.x, 0, pos.y}; }
    Vec2 GetForward() const override { return forward; }
    void TurnImmediate(Vec2 heading) override { forward = heading; }
    float GetGoalDistance() const override { return goalDistance; }
    Tile* GetTile() const override { return tile; }
    void SetOnTile(Tile* newTile) override { tile = newTile; }
    IActionController& GetActionControl() override { return *control; }

    std::string dataId = "test_unit";
};

struct TestTime : IMasterClientTimeSettings
{
    TickModePreferences GetMasterClientTickPref() const override { return preference; }
    float GetMasterClientGameTimeScale() const override { return speed; }

    TickModePreferences preference = TickModePreferences::NoPreference;
    float speed = 1;
};

struct NoAbTests : IHasAbDataConfig
{
    const AbTests& GetActiveNonDefaultTestTypes() const override { return none; }
    AbTests none;
};

struct TestBattle
{
    TestTime time;
    NoAbTests abTests;
    SampleGameData gameData;
    SimContext context{{.TimeSettings = time}, gameData, abTests};

    void Tick(int times = 1)
    {
        for (int i = 0; i < times; i++) context.Tick();
    }

    // Puts a unit into play, with a collider for targeting.
    void Enter(TestUnit& unit, Vec2 pos, float radius = 0.2f)
    {
        unit.collider = context.GetPhysicsSystem().RegisterCircleCollider(
            pos, radius, KeltoPhysicsLayers::EntityTargeting, KeltoPhysicsLayers::None);
        unit.collider->AssignOwner(&unit);
        context.GetEntitySystem().SetEntityInPlay(unit);
    }
};
} // namespace sim
