#pragma once
// A battlefield with one hero, and the enemies that a test sends.
//
//     Field field;
//     HeroUnit& hero = field.Deploy({3, 7}, data::Facing::EAST);
//     const CreepUnit& ogre = field.Spawn("enemy_ogre");
//     field.Run(14);
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/GameSim.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "KeltoSimulation/units/UnitFactory.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include <gtest/gtest.h>

namespace sim
{
// A level that was not started: the test decides which enemies come. The path on the ground has two corners: it leads
// from (-2, 5) by (-2, 0) and (3, 0) to (3, -5).
struct Field : HubListener
{
    explicit Field(float speed = 1, const std::string& hero = "hero_tide_guard", int rank = 1)
        : start(sim.Init({.levelId = "level_1_1",
                          .players = {{.playerId = "me", .heroes = {HeroUtility::CreateFake(hero, 1, 0, 1, rank)}}}}))
    {
        time.speed = speed;
        UnitDestroyedEvent::RegisterListener<&Field::HandleDestroyed>(context.GetEventHub(), this);
    }

    CreepUnit& Spawn(const std::string& enemy, float stallTime = 0)
    {
        auto creep = context.GetUnitFactory().BuildStandardEnemy(HostilityGroup::EnemyGroupA,
                                                                 *gameData.GetItem<SO_EnemyData>(enemy), 1);
        const bool flies = creep->GetAirGroundType() == data::AirGroundTypes::Aerial;
        const Path* path = map.TryGetPathById(flies ? data::PathEnum::FlyingA : data::PathEnum::GroundedA);
        creep->SpawnOnPath({.path = *path, .targetPlayer = player.GetPlayerHandle(), .stallTime = stallTime});
        CreepUnit& spawned = *creep;
        entities.Keep(std::move(creep));
        return spawned;
    }

    HeroUnit& Deploy(Int2 tile, data::Facing facing)
    {
        HeroUnit& hero = player.GetAllHeroInfo()[0]->GetHeroSpawnInstance();
        EXPECT_TRUE(map.GetTile(tile)->TryPlaceHero(hero));
        if (facing != data::Facing::NONE) hero.SetDefaultFacing(facing);
        const Vec3 pos = map.GetTile(tile)->GetPosition();
        hero.SetInPlay({pos.x, pos.z});
        return hero;
    }

    // Runs the battle for this many seconds of its own time.
    void Run(float seconds)
    {
        for (int ticks = ToInteger(std::round(seconds * 20 / time.speed)); ticks > 0; ticks--) sim.Tick();
    }

    void HandleDestroyed(EntityHandle, DestroyType type, SkillContextHandle) { destroyed.push_back(type); }

    TestTime time;
    NoAbTests abTests;
    SampleGameData gameData;
    GameSim sim{gameData, abTests, {.TimeSettings = time}};
    const SimInitResultData start;
    ISimContext& context = sim.GetContext();
    EntitySystem& entities = context.GetEntitySystem();
    LevelMap& map = context.GetSimController().GetLevelMap();
    Player& player = *context.GetSimController().GetPlayers()[0];
    std::vector<DestroyType> destroyed;
};
} // namespace sim
