#include "ZorvikCore/PcgRandom.h"
#include "engine/draw/Changes.h"
#include "engine/draw/Painter.h"
#include "engine/draw/Textures.h"
#include "engine/scene/Engine.h"
#include "tests/support/Support.h"
#include <numeric>

using namespace engine;

namespace
{
const Vec2 size{300, 500};
const Color background{0.1f, 0.2f, 0.3f, 1};

struct Quad
{
    Rect place;
    Color color;
    Blend blend = Blend::Normal;
    std::optional<Rect> clip = {};
};

DrawList ListOf(const std::vector<Quad>& quads, std::size_t coarse = 0)
{
    DrawList list;
    for (std::size_t i = 0; i < quads.size(); i++)
    {
        const auto& [place, color, blend, clip] = quads[i];
        if (i == coarse) list.DrawCoarsely();
        if (clip) list.PushClip(*clip);
        list.AddQuad(0, blend,
                     {{{place.x, place.y}, color, {}},
                      {{place.x, place.Top()}, color, {}},
                      {{place.Right(), place.Top()}, color, {}},
                      {{place.Right(), place.y}, color, {}}});
        if (clip) list.PopClip();
    }
    return list;
}

float PixelsOf(const std::vector<Rect>& areas)
{
    return std::accumulate(areas.begin(), areas.end(), 0.0f,
                           [](float sum, const Rect& area) { return sum + area.width * area.height; });
}
} // namespace

class Changing : public testing::Test
{
  protected:
    Owned<Engine> engine = Make<Engine>();
    Textures& textures = engine->Part<Textures>();
    Changes changes;

    ~Changing() override { engine->Close(); }
};

TEST_F(Changing, OnlyWhatLooksDifferentIsPainted)
{
    std::vector<Quad> quads{Quad{{0, 0, 300, 500}, {1, 0, 0, 1}}, Quad{{10, 10, 20, 20}, {0, 1, 0, 1}}};
    const auto changed = [&] {
        changes.Look(ListOf(quads), size, background);
        return PixelsOf(changes.Areas());
    };
    EXPECT_EQ(changed(), 300 * 500);
    EXPECT_EQ(changed(), 0);
    quads[1].place.x += 0.25f;
    EXPECT_LE(changed(), 64 * 64 * 2);
    quads.insert(quads.begin() + 1, Quad{{200, 400, 5, 5}, {0, 0, 1, 1}}); // what comes after it looks the same
    EXPECT_LE(changed(), 64 * 64 * 2);
    changes.Forget();
    EXPECT_EQ(changed(), 300 * 500);
}

TEST_F(Changing, ThePictureIsTheSameAsOnePaintedWhole)
{
    PcgRandom random(7);
    const auto number = [&random](int from, int to) { return static_cast<float>(random.Next(from, to)); };
    const auto rect = [&] { return Rect{number(-50, 300), number(-50, 500), number(1, 150) + 0.4f, number(1, 150)}; };
    std::vector<Quad> quads;
    Painter painter;
    for (int frame = 0; frame < 60; frame++)
    {
        if (quads.size() > 12 || (quads.size() > 3 && frame % 3 == 0))
            quads.erase(quads.begin() + static_cast<std::ptrdiff_t>(number(0, 3)));
        Quad quad{rect(), {number(0, 2), 0.5f, number(0, 2), 0.7f}, static_cast<Blend>(frame % 3)};
        if (frame % 2 == 0) quad.clip = rect();
        quads.push_back(quad);

        const DrawList list = ListOf(quads, frame < 30 ? 0 : 2);
        changes.Look(list, size, background);
        const auto until = frame % 2 ? Painter::Moment::max() : Painter::Moment::min(); // at once or in parts
        while (!painter.Paint(list, textures, changes, ToPixel(background), until)) {}
        Changes all;
        all.Look(list, size, background);
        Painter whole;
        whole.Paint(list, textures, all, ToPixel(background));
        for (int y = 0; y < 500; y++)
            ASSERT_TRUE(std::equal(whole.Picture().Row(y), whole.Picture().Row(y) + 300, painter.Picture().Row(y)))
                << "frame " << frame << ", " << y;
    }
}

// A picture of which only the middle is opaque, with a soft edge.
static Bitmap SoftPicture(int width, int height)
{
    Bitmap picture(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
        {
            const int edge = std::min({x, y, width - 1 - x, height - 1 - y});
            const auto level = static_cast<Pixel>(std::clamp(edge * 20, 0, 255));
            picture.Row(y)[x] = level << 24 | level << 16 | static_cast<Pixel>(x % 2) * level;
        }
    return picture;
}

// Hidden things aren't painted. For comparison, each pixel is computed from all that lies there, from the bottom up.
TEST_F(Changing, VisiblePartsBelowOthersArePainted)
{
    struct Thing
    {
        Vec2 corner, across, up;
        Color color;
        const Bitmap* picture;
        std::optional<Rect> clip;
    };
    constexpr int side = 150;
    const Bitmap picture = SoftPicture(190, 150);
    const TextureRegion region = textures.Add(picture);
    PcgRandom random(11);
    const auto number = [&random](int from, int to) { return static_cast<float>(random.Next(from, to)); };
    std::vector<Thing> things;
    Painter painter;
    for (int frame = 0; frame < 60; frame++)
    {
        const bool isPicture = frame % 3 == 1, isTurned = frame % 3 == 2;
        const Vec2 across = isPicture  ? Vec2{static_cast<float>(picture.Width()), 0}
                            : isTurned ? Vec2{number(50, 300), number(-90, 90)}
                                       : Vec2{number(20, 260), 0};
        const Vec2 up = isPicture ? Vec2{0, static_cast<float>(picture.Height())}
                                  : Vec2{isTurned ? -across.y : 0, isTurned ? across.x : number(20, 260)};
        Thing& added = things.emplace_back(
            Thing{{number(-80, 150), number(-80, 150)}, across, up, {number(0, 2), number(0, 2), 1, 1}, nullptr, {}});
        if (isPicture) added = {added.corner, across, up, {}, &picture, {}};
        if (frame % 4 == 3) added.color.a = 0.5f;
        if (frame % 5 == 4) added.clip = Rect{number(0, 80), number(0, 80), number(60, 150), number(60, 150)};
        if (things.size() > 6) things.erase(things.begin() + frame % 6);
        things[static_cast<std::size_t>(frame) % things.size()].corner += Vec2{1, 2}; // one moves

        DrawList list;
        for (const Thing& thing : things)
        {
            if (thing.clip) list.PushClip(*thing.clip);
            const Rect uv = thing.picture ? region.uv : Rect{};
            list.AddQuad(thing.picture ? region.texture : 0, Blend::Normal,
                         {{thing.corner, thing.color, uv.Min()},
                          {thing.corner + thing.up, thing.color, {uv.x, uv.Top()}},
                          {thing.corner + thing.up + thing.across, thing.color, {uv.Right(), uv.Top()}},
                          {thing.corner + thing.across, thing.color, {uv.Right(), uv.y}}});
            if (thing.clip) list.PopClip();
        }
        changes.Look(list, {side, side}, background);
        painter.Paint(list, textures, changes, ToPixel(background));

        int wrong = 0;
        for (int y = 0; y < side; y++)
            for (int x = 0; x < side; x++)
            {
                const Vec2 at{static_cast<float>(x) + 0.5f, static_cast<float>(side - y) - 0.5f};
                Color seen = background;
                for (const Thing& thing : things)
                {
                    const Vec2 way = at - thing.corner;
                    const float a = Dot(way, thing.across) / LengthSquared(thing.across);
                    const float b = Dot(way, thing.up) / LengthSquared(thing.up);
                    if (a < 0 || a >= 1 || b < 0 || b >= 1 || (thing.clip && !thing.clip->Contains(at))) continue;
                    Color color = thing.color;
                    if (thing.picture)
                        color = color * thing.picture->ColorAt(static_cast<int>(way.x),
                                                               picture.Height() - 1 - static_cast<int>(way.y));
                    seen = {std::lerp(seen.r, color.r, color.a), std::lerp(seen.g, color.g, color.a),
                            std::lerp(seen.b, color.b, color.a), 1};
                }
                const Color painted = painter.Picture().ColorAt(x, y);
                wrong += std::max({std::abs(painted.r - seen.r), std::abs(painted.g - seen.g),
                                   std::abs(painted.b - seen.b)}) > 0.03f;
            }
        ASSERT_LE(wrong, 2) << "frame " << frame; // pixels whose middle lies on a turned edge
    }
}

TEST_F(Changing, CoarsePicturesKeepTheirPlaceAndWhatLiesAboveIsSharp)
{
    const auto picture = [&](std::size_t coarse) {
        const DrawList list = ListOf({{{65, 65, 101, 99}, {1, 0, 0, 1}}, {{71, 71, 1, 1}, {0, 1, 0, 1}}}, coarse);
        Changes all;
        all.Look(list, size, background);
        Painter painter;
        painter.Paint(list, textures, all, ToPixel(background));
        return std::move(painter.Picture());
    };
    const Bitmap fine = picture(0), coarse = picture(1);
    int different = 0;
    for (int y = 0; y < 500; y++)
        for (int x = 0; x < 300; x++) different += fine.Row(y)[x] != coarse.Row(y)[x];
    EXPECT_GT(different, 0);
    EXPECT_LT(different, 2 * (101 + 99) + 4); // only at the edges
    EXPECT_EQ(coarse.ColorAt(71, 500 - 72).g, 1);
    EXPECT_EQ(coarse.ColorAt(72, 500 - 72).g, 0);
}
