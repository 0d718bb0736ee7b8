// Ranges, paths and arcs, with numbers worked out by hand.
#include "KeltoRules/GridRanges.h"
#include "KeltoRules/HeroVariables.h"
#include "KeltoRules/PathMath.h"
#include "tests/support/SampleGameData.h"
#include "tests/support/Support.h"

using namespace sim;
using data::Facing;

static void ExpectNear(Vec3 actual, Vec3 expected)
{
    EXPECT_LT(Distance(actual, expected), 1e-5f) << actual.ToText() << " instead of " << expected.ToText();
}

TEST(GridRanges, TurnWithTheUnit)
{
    const std::pair<Facing, Int2> turned[] = {{Facing::NONE, {1, 2}},  {Facing::NORTH, {1, 2}},
                                              {Facing::EAST, {2, -1}}, {Facing::SOUTH, {-1, -2}},
                                              {Facing::WEST, {-2, 1}}, {Facing{7}, {0, 0}}};
    for (const auto& [facing, offset] : turned) EXPECT_EQ(GridMath::ReorientOffset(Int2{1, 2}, facing), offset);
    EXPECT_EQ(GridMath::GetFacingXZDirection(Facing::WEST), (Vec2{-1, 0}));
    EXPECT_EQ(GridMath::GetFacingXZDirection(Facing::NONE), Vec2{});
}

TEST(GridRanges, GrowWithTheHero)
{
    const SampleGameData gameData;
    const HeroVarSystem variables(gameData);
    const GridRangeLibrary ranges(gameData, variables);
    const RangeSelector grows{data::RangeSources::HeroProgressionVariable, "attack_range"};
    const RangeSelector stays{data::RangeSources::Static, "range_front_2"};
    HeroSnapshot hero{.Id = "hero_sun_lancer", .Ascension = 2};

    const GridRange* range = ranges.TryGetRange(grows, &hero);
    ASSERT_TRUE(range);
    EXPECT_EQ(range->GetGridId(), "range_front_2");
    EXPECT_EQ(range->GetCoordinates(), (std::vector<Int2>{{0, 0}, {0, 1}, {0, 2}}));
    EXPECT_EQ(ranges.TryGetRange(stays, &hero), range);
    EXPECT_EQ(ranges.TryGetRange(grows, &hero, -1, 3), ranges.GetRange("range_front_3"));
    EXPECT_EQ(TestLog::Complaints(), "");

    EXPECT_EQ(ranges.TryGetRange(stays, nullptr), nullptr);
    EXPECT_EQ(ranges.GetRange("range_of_nobody"), nullptr);
    hero.Id = "hero_nobody";
    EXPECT_EQ(ranges.TryGetRange(grows, &hero), nullptr);
    EXPECT_EQ(TestLog::Lines("Null Hero Instance, cannot get Range").size(), 1u);
    EXPECT_EQ(TestLog::Lines("Range Not Preloaded").size(), 1u);
    EXPECT_EQ(TestLog::Lines("Failed to resolve range for hero").size(), 1u);
}

TEST(Paths, StraightOnesGoOnOrStop)
{
    const std::vector<Vec3> path = {{0, 0, 0}, {2, 0, 0}, {2, 0, 0}, {2, 0, 2}};
    EXPECT_EQ(PathMath::EvalStraightPathAtDistance(path, 3), (Vec3{2, 0, 1}));
    EXPECT_EQ(PathMath::EvalStraightPathAtDistance(path, 5), (Vec3{2, 0, 2}));
    EXPECT_EQ(PathMath::EvalStraightPathAtDistance(path, 5, PathEnd::GoesOn), (Vec3{2, 0, 3}));
    EXPECT_EQ(PathMath::EvalStraightPathAtDistance(path, -1), (Vec3{-1, 0, 0}));
    const std::vector<Vec3> nowhere(2, Vec3{1, 0, 1});
    EXPECT_EQ(PathMath::EvalStraightPathAtDistance(nowhere, 0), nowhere[0]);
    EXPECT_EQ(PathMath::EvalStraightPathAtDistance(nowhere, 1, PathEnd::GoesOn), nowhere[0]);
}

TEST(Paths, ClosestPointIsOnTheFirstOfTheNearestSegments)
{
    const std::vector<Vec2> path = {{0, 0}, {2, 0}, {2, 2}};
    const std::pair<Vec2, PathMath::ClosestPoint> cases[] = {
        {{1, 1}, {{1, 0}, 0}}, {{3, 1.5f}, {{2, 1.5f}, 1}}, {{-1, -1}, {{0, 0}, 0}}, {{3, 5}, {{2, 2}, 1}}};
    for (const auto& [point, expected] : cases)
    {
        const auto closest = PathMath::GetClosestPointOnPathFromPoint(path, point);
        EXPECT_EQ(closest.point, expected.point) << point.ToText();
        EXPECT_EQ(closest.segment, expected.segment) << point.ToText();
    }
    EXPECT_EQ(PathMath::GetClosestPointOnPathFromPoint({path.data(), 1}, {1, 1}).segment, -1);
}

TEST(Paths, LanesRunBesideThem)
{
    // The path turns right at a corner, goes straight on, and turns left at another corner.
    const std::vector<Vec3> path = {{0, 0, 0}, {0, 0, 2}, {1, 0, 2}, {2, 0, 2}, {2, 0, 4}};
    const std::vector<Vec3> right = {{1, 0, 0}, {1, 0, 1}, {1, 0, 1}, {3, 0, 1}, {3, 0, 4}};
    const auto lane = PathMath::ExtrudePath(path, 1);
    ASSERT_EQ(lane.size(), path.size());
    for (std::size_t i = 0; i < lane.size(); i++) ExpectNear(lane[i], right[i]);
    ExpectNear(PathMath::ExtrudePath(path, -1)[1], {-1, 0, 3});
    const std::vector<Vec3> upAStep = {{0, 0, 0}, {0, 0.25f, 1}, {0, 0.25f, 2}};
    ExpectNear(PathMath::ExtrudePath(upAStep, 1)[1], {1, 0.25f, 1});

    const std::vector<Vec3> doubled = {path[0], path[0], path[1], path[1], path[2], path[2]};
    const auto same = PathMath::ExtrudePath(doubled, 1);
    const Vec3 end{1, 0, 1};
    for (std::size_t i = 0; i < same.size(); i++) ExpectNear(same[i], i < 4 ? right[i / 2] : end);
    ExpectNear(PathMath::EvalStraightPathAtDistance(doubled, 5, PathEnd::GoesOn), {3, 0, 2});

    const std::vector<Vec3> nowhere(3, Vec3{1, 0, 1});
    EXPECT_EQ(PathMath::ExtrudePath(nowhere, 1), nowhere);
    EXPECT_TRUE(PathMath::ExtrudePath({path.data(), 1}, 1).empty());
}

TEST(Paths, SmoothOnesCutCornersAndLeadOn)
{
    const std::vector<Vec3> path = {{0, 0, 0}, {2, 0, 0}, {2, 0, 2}};
    const CatmullRomSpline stops(path);
    ExpectNear(stops.Evaluate(-1), path[0]);
    ExpectNear(stops.Evaluate(1.3f), {1.3f, 0, 0}); // the corner is moved back
    ExpectNear(stops.Evaluate(100), path[2]);
    // Halfway to the corner: 9/16 of both ends, less 1/16 of the points beyond them.
    ExpectNear(stops.Evaluate(0.65f), {1.3f * 9 / 16 - 2.0f / 16, 0, -2.0f / 16});
    ExpectNear(CatmullRomSpline(path, PathEnd::GoesOn).Evaluate(100), {2, 0, 7});
    ExpectNear(CatmullRomSpline(path, PathEnd::GoesIntoGround).Evaluate(100), {2, -5, 2});
}

TEST(Paths, RaysStartAtTheirOrigin)
{
    const auto closest = [](Vec3 direction, Vec3 to) {
        return PathMath::ClosestPointOnRayFromPosition({1, 1, 1}, direction, to);
    };
    EXPECT_EQ(closest({0, 0, 2}, {5, 5, 4}), (Vec3{1, 1, 4}));
    EXPECT_EQ(closest({0, 0, 2}, {5, 5, 0}), (Vec3{1, 1, 1}));
    EXPECT_EQ(closest({}, {5, 5, 4}), (Vec3{1, 1, 1}));
}

TEST(Projectiles, FlyInAnArc)
{
    const auto at = [](float percent, Vec3 end, float arc) {
        return ProjectileMath::GetPosOnParabolicFlight(percent, {}, end, arc);
    };
    ExpectNear(at(0.5f, {4, 0, 0}, 0.5f), {2, 2, 0});
    ExpectNear(at(0.25f, {4, 0, 0}, 0.5f), {1, 1.5f, 0});
    ExpectNear(at(0.5f, {1, 0, 0}, 1), {0.5f, 2, 0}); // short flights arch as if they were 2 long
    ExpectNear(at(0.5f, {0, 3, 4}, 0), {0, 1.5f, 2});
    ExpectNear(at(7, {0, 3, 4}, 1), {0, 3, 4});
}
