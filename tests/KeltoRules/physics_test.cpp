#include "KeltoRules/Events.h"
#include "KeltoRules/PhysicsSystem.h"
#include "ZorvikCore/PcgRandom.h"
#include "tests/support/Support.h"

using namespace sim;
using enum KeltoPhysicsLayers;

namespace
{
struct Physics : testing::Test, HubListener
{
    EventHub events;
    PhysicsSystem physics{events};
    int collisions = 0;

    Physics() { CollisionEvent::RegisterListener<&Physics::OnCollision>(events, this); }
    void OnCollision(Collider2D&) { collisions++; }

    Collider2D* Walker(Vec2 start, KeltoPhysicsLayers stoppedBy = LevelGeometry)
    {
        return physics.RegisterCircleCollider(start, 0.25f, EntityTargeting, stoppedBy);
    }
    Collider2D* Wall(Vec2 center) { return physics.RegisterAABBCollider(center, {1, 1}, LevelGeometry, None); }
};
} // namespace

TEST_F(Physics, WallsStopWalkers)
{
    Wall({1.45f, 0});
    Collider2D* walker = Walker({0, 0});
    walker->TryMoveToPos({1, 0});
    EXPECT_EQ(walker->GetPos(), (Vec2{89 / 128.0f, 0}));
    EXPECT_EQ(collisions, 1);

    // The search for this wall's edge approaches it from one side only, and never settles.
    Wall({1.5f, 5});
    walker = Walker({0, 5});
    walker->TryMoveToPos({1, 5});
    EXPECT_EQ(walker->GetPos(), (Vec2{0, 5}));
    EXPECT_EQ(collisions, 2);

    // Even a long step doesn't lead through a wall, except for flyers.
    walker->TryMoveToPos({10, 5});
    EXPECT_LT(walker->GetPos().x, 1);
    EXPECT_EQ(collisions, 3);
    Collider2D* flyer = Walker({0, 5}, None);
    flyer->TryMoveToPos({10, 5});
    EXPECT_EQ(flyer->GetPos(), (Vec2{10, 5}));

    walker->TryMoveToPos({0, 8.5f});
    EXPECT_EQ(walker->GetPos(), (Vec2{0, 8.5f}));
    walker->TryMoveToPos({NAN, 0});
    EXPECT_EQ(walker->GetPos(), (Vec2{0, 8.5f}));
    EXPECT_EQ(collisions, 3);
}

TEST_F(Physics, WallsAlsoStopSmallSteps)
{
    const std::array<Vec2, 4> sides{{{1, 0}, {-1, 0}, {0, 1}, {0, -1}}};
    for (const Vec2 side : sides) Wall(side * 1.5f);
    for (const Vec2 side : sides)
    {
        Collider2D* walker = Walker({0, 0});
        for (int i = 0; i < 20; i++) walker->TryMoveToPos(walker->GetPos() + side * 0.1f);
        EXPECT_NEAR(Length(walker->GetPos()), 0.72f, 0.03f) << side.ToText();
    }
}

TEST_F(Physics, TouchingCountsForBoxesOnly)
{
    Collider2D* circle = Walker({0, 0});
    Collider2D* wall = Wall({0, 2});
    PhysicsSystem::Colliders found;
    physics.GetOverlapsCircleNonAlloc({1, 0}, 0.75f, EntityTargeting, found);
    EXPECT_TRUE(found.empty());
    physics.GetOverlapsAABBNonAlloc({0.75f, 0}, {-1, 1}, EntityTargeting, found);
    EXPECT_EQ(found, PhysicsSystem::Colliders{circle});
    physics.GetOverlapsAABBNonAlloc({1, 1}, {1, 1}, LevelGeometry, found);
    EXPECT_EQ(found, PhysicsSystem::Colliders{wall});
}

// Compares the results with a check of every collider, on a field larger than the grid.
TEST_F(Physics, QueriesFindAllInTheOrderOfTheirRegistration)
{
    PcgRandom random(1);
    const auto somewhere = [&] { return Vec2{random.Next(-80, 80) * 0.25f, random.Next(-80, 80) * 0.25f}; };
    std::vector<std::pair<Collider2D*, float>> circles;
    for (int i = 0; i < 600; i++)
    {
        if (i % 3 == 2)
        {
            const auto gone = circles.begin() + random.Next(static_cast<int>(circles.size()));
            physics.DisposeCollider(gone->first);
            circles.erase(gone);
        }
        const float radius = random.Next(1, 9) * 0.25f;
        circles.emplace_back(physics.RegisterCircleCollider(somewhere(), radius, EntityBlocking, None), radius);
        circles[circles.size() / 2].first->TryMoveToPos(somewhere());
    }

    PhysicsSystem::Colliders found, expected;
    std::size_t most = 0;
    for (int i = 0; i < 300; i++)
    {
        const Vec2 center = somewhere();
        const float reach = random.Next(0, 60) * 0.25f;
        expected.clear();
        for (const auto& [circle, radius] : circles)
            if (Distance(center, circle->GetPos()) < reach + radius) expected.push_back(circle);
        physics.GetOverlapsCircleNonAlloc(center, reach, EntityBlocking, found);
        ASSERT_EQ(found, expected) << center.ToText() << " " << reach;
        most = std::max(most, found.size());
    }
    EXPECT_GT(most, 100u);
}

TEST_F(Physics, AWallBuiltLaterStopsWalkersToo)
{
    Collider2D* walker = Walker({0.5f, 0.5f});
    walker->TryMoveToPos({0.6f, 0.5f}); // nothing is near
    Collider2D* wall = Wall({1.5f, 0.5f});
    walker->TryMoveToPos({0.9f, 0.5f});
    EXPECT_LT(walker->GetPos().x, 0.8f);
    EXPECT_EQ(collisions, 1);
    physics.DisposeCollider(wall);
    walker->TryMoveToPos({3.5f, 0.5f});
    Wall({4.6f, 0.5f});
    walker->TryMoveToPos({5.5f, 0.5f}); // the walker leaves the area known to be free
    EXPECT_LT(walker->GetPos().x, 3.9f);
    EXPECT_EQ(collisions, 2);
}
