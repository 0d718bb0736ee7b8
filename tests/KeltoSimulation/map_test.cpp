#include "KeltoGameDataTypes/Maps.h"
#include "KeltoGameDataTypes/schema/heroes_tables.h"
#include "KeltoGameDataTypes/schema/maps_tables.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/GameData.h"
#include "tests/support/Support.h"

using namespace sim;

namespace
{
class MapTest : public testing::Test
{
  protected:
    TestUnit MakeHero(data::EntityPlacementFlags placement)
    {
        rows.push_back(std::make_unique<data::HeroDataT>());
        rows.back()->Placement = placement;
        return TestUnit(EntityType::Hero, HostilityGroup::PlayerGroupA, {&snapshot, rows.back().get()});
    }

    TestBattle battle;
    HeroSnapshot snapshot;
    std::vector<std::unique_ptr<data::HeroDataT>> rows;
    LevelMap map{battle.context, "level_1_1", *MapData::Load("mapdata-map_meadow", battle.gameData)};
};
} // namespace

// The sample's meadow is 11 by 11; its paths begin in the north.
TEST_F(MapTest, PathsRunFromTileToTile)
{
    const Path* ground = map.TryGetPathById(data::PathEnum::GroundedA);
    ASSERT_TRUE(ground);
    EXPECT_EQ(ground->Points, (std::vector<Vec3>{{-2, 0, 5}, {-2, 0, 0}, {3, 0, 0}, {3, 0, -5}}));
    EXPECT_EQ(ground->ComputeXZLength(), 15);
    EXPECT_EQ(ground->GetFinalSegmentDir(), (Vec3{0, 0, -1}));
    EXPECT_EQ(map.TryGetPathById(data::PathEnum::FlyingA)->Points.back(), (Vec3{3, 0.6f, -5}));
    EXPECT_EQ(map.TryGetPathById(data::PathEnum::GroundedB), nullptr);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(MapTest, HeroesStandOnTilesForThem)
{
    using enum data::EntityPlacementFlags;
    Tile& high = *map.GetTile({2, 8});
    Tile& low = *map.GetTile({3, 8});
    EXPECT_EQ(high.GetPosition(), (Vec3{-3, 0.25f, 3}));
    EXPECT_EQ(map.GetTile({11, 0}), nullptr);
    EXPECT_EQ(map.GetTile({0, -1}), nullptr);

    TestUnit archer = MakeHero(HIGH), knight = MakeHero(LOW);
    EXPECT_FALSE(low.TryPlaceHero(archer));
    EXPECT_TRUE(high.TryPlaceHero(archer));
    EXPECT_FALSE(high.TryPlaceHero(archer));
    std::string reasons;
    for (const auto& line : TestLog::Lines("Hero Purchase Failed"))
        reasons += line.Field("reason") + line.Field("tile");
    EXPECT_EQ(reasons, "placement type mismatch3,8occupied2,8");

    Tile& next = *map.GetTile({4, 8});
    EXPECT_TRUE(next.TryPlaceHero(archer));
    EXPECT_EQ(archer.GetTile(), &next);
    EXPECT_EQ(high.GetOccupyingHero(), nullptr);

    EXPECT_TRUE(low.TryPlaceHero(knight));
    for (TestUnit* hero : {&archer, &knight}) battle.Enter(*hero, {});
    UnitDestroyedEvent::Fire(battle.context.GetEventHub(), archer.GetEntityHandle(), DestroyType::Sold, {});
    EXPECT_EQ(archer.GetTile(), nullptr);
    EXPECT_EQ(knight.GetTile(), &low);
    LevelRestartedEvent::Fire(battle.context.GetEventHub());
    EXPECT_EQ(low.GetOccupyingHero(), nullptr);
}

TEST_F(MapTest, ObstructionsStopWalkers)
{
    PhysicsSystem& physics = battle.context.GetPhysicsSystem();
    const Vec3 wall = map.GetTile({5, 3})->GetPosition(); // a ballista
    const Vec2 start{wall.x - 1.5f, wall.z};
    const auto walk = [&](KeltoPhysicsLayers mask) {
        Collider2D* walker = physics.RegisterCircleCollider(start, 0.2f, KeltoPhysicsLayers::EntityTargeting, mask);
        walker->TryMoveToPos({wall.x, wall.z});
        return walker->GetPos().x;
    };
    EXPECT_LT(walk(KeltoPhysicsLayers::LevelGeometry), wall.x - 0.7f);
    EXPECT_EQ(walk(KeltoPhysicsLayers::None), wall.x);
}

TEST(MapDataTest, ABrokenMapStopsNobody)
{
    data::MapT map;
    map.Width = 2;
    map.Height = 2;
    map.Tiles.resize(4);
    const auto path = [&](data::PathEnum id, std::vector<data::IntVec2> points) {
        data::MapPathT& row = map.Paths.emplace_back();
        row.PathEnumId = static_cast<std::int8_t>(id);
        row.Points = std::move(points);
    };
    path(data::PathEnum::Default, {{0, 0}, {1, 0}});
    path(data::PathEnum::GroundedA, {{0, 0}});
    path(data::PathEnum::GroundedB, {{0, 0}, {1, 0}});
    path(data::PathEnum::GroundedC, {{0, 0}, {7, 0}});
    path(data::PathEnum::GroundedB, {{0, 1}, {1, 1}});
    data::MapT tooSmall = map;
    tooSmall.Tiles.pop_back();

    TestGameData gameData;
    gameData.Add<SO_Maps>({{"map", map}, {"small", tooSmall}});
    EXPECT_FALSE(MapData::Load("small", gameData));
    EXPECT_FALSE(MapData::Load("", gameData));
    const std::vector<Path> paths = MapData::Load("map", gameData)->BuildPaths("level");
    ASSERT_EQ(paths.size(), 2u);
    EXPECT_EQ(paths[0].Id, data::PathEnum::GroundedC);
    EXPECT_EQ(paths[0].Points.back(), Vec3{});
    EXPECT_EQ(paths[1].Points.front(), (Vec3{-0.5f, 0, 0.5f}));
    EXPECT_EQ(TestLog::Complaints(), "Map has not one tile for each place\n"
                                     "missing map data\n"
                                     "You shouldn't ever be using Default Path id\n"
                                     "All paths require at least 2 points\n"
                                     "Tile does not exist, cannot compute tile world pos\n");
}
