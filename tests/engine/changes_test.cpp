#include "ZorvikCore/PcgRandom.h"
#include "engine/draw/Changes.h"
#include "engine/draw/Painter.h"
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

DrawList ListOf(const std::vector<Quad>& quads)
{
    DrawList list;
    for (const auto& [place, color, blend, clip] : quads)
    {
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

        const DrawList list = ListOf(quads);
        changes.Look(list, size, background);
        painter.Paint(list, textures, changes, ToPixel(background));
        Changes all;
        all.Look(list, size, background);
        Painter whole;
        whole.Paint(list, textures, all, ToPixel(background));
        for (int y = 0; y < 500; y++)
            ASSERT_TRUE(std::equal(whole.Picture().Row(y), whole.Picture().Row(y) + 300, painter.Picture().Row(y)))
                << "frame " << frame << ", " << y;
    }
}
