#include "ZorvikCore/Json.h"
#include "ZorvikCore/Vectors.h"
#include "tests/support/Support.h"

static void ExpectNear(Vec3 a, Vec3 b, const char* what)
{
    EXPECT_LT(Distance(a, b), 1e-5f) << what << ": " << a.ToText() << " is not " << b.ToText();
}

TEST(Vectors, Turn)
{
    constexpr Vec3 right{1, 0, 0};
    constexpr Vec3 up{0, 1, 0};
    constexpr Vec3 forward{0, 0, 1};
    const Vec3 slanted = Normalized(Vec3{1, 2, -3});
    const Quat aboutUp = Quat::FromAxisDegrees(up, 90);
    struct Case
    {
        const char* what;
        Quat turn;
        Vec3 from;
        Vec3 to;
    };
    const Case cases[] = {
        {"about up", aboutUp, forward, right},
        {"and back", aboutUp.Inverse(), right, forward},
        {"the right one first", aboutUp * Quat::FromAxisDegrees(right, 90), up, right},
        {"Euler angles: z, x, y", Quat::FromEulerDegrees({90, 90, 90}), right, right},
        {"look right", Quat::LookRotation(right), forward, right},
        {"look back", Quat::LookRotation(-forward), right, -right},
        {"look up", Quat::LookRotation(up), forward, up},
        {"look along a slope", Quat::LookRotation(slanted), forward, slanted},
        {"look level", Quat::LookRotation(slanted), right, Normalized(Cross(up, slanted))},
        {"look nowhere", Quat::LookRotation({}), slanted, slanted},
        {"halfway", Slerp({}, aboutUp, 0.5f), forward, Normalized(forward + right)},
        {"the shorter way", Slerp({}, {0, -aboutUp.y, 0, -aboutUp.w}, 0.5f), forward, Normalized(forward + right)},
        {"hardly any way", Slerp(aboutUp, aboutUp, 0.3f), forward, right},
    };
    for (const auto& c : cases) ExpectNear(c.turn * c.from, c.to, c.what);
    EXPECT_EQ(Normalized(Vec3{}), Vec3{});
}

TEST(Vectors, HaveATextForm)
{
    EXPECT_EQ((Vec2{1, 2.5f}.ToText()), "1, 2.5");
    Vec3 read;
    EXPECT_TRUE(ReadJson("\"-1,2.5, 3e2\"", read));
    EXPECT_EQ(read, (Vec3{-1, 2.5f, 300}));
    for (const char* text : {"", "1, 2", "1, 2, 3, 4", "1, 2, x"}) EXPECT_FALSE(Vec3::FromText(text, read)) << text;
}
