#include "engine/assets/Assets.h"
#include "engine/draw/Material.h"
#include "engine/draw/Screen.h"
#include "engine/draw/SpriteDescription.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasRenderer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "tests/support/Support.h"
#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace engine;

namespace
{
// A canvas of 100 x 100 units on as many pixels.
class Drawing : public testing::Test
{
  protected:
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kelto-draw-test" + std::to_string(getpid()));
    Owned<Engine> engine = Make<Engine>();
    Assets& assets = engine->Part<Assets>();
    Screen& screen = engine->Part<Screen>();
    SceneObject* canvas = engine->ActiveScene()->AddRoot(Make<SceneObject>("Canvas"));

    Drawing()
    {
        std::filesystem::create_directories(folder);
        Write("test.sprites.json", R"({
            "framed": { "size": "20, 20", "border": "5", "layers": [ { "fill": "blue" }, { "inset": "5", "fill": "red" } ] },
            "halves": { "size": "10, 10", "layers": [ { "fill": "lime" }, { "inset": "0, 5, 0, 0", "fill": "blue" } ] },
            "spilling": { "size": "20, 20", "spill": "10", "layers": [ { "inset": "-10", "fill": "red" } ] } })");
        screen.SetSize({100, 100});
        auto component = Make<Canvas>();
        component->SetReferenceSize({100, 100});
        canvas->AddComponent(std::move(component));
    }

    ~Drawing() override
    {
        engine->Close();
        std::filesystem::remove_all(folder);
    }

    void Write(const char* file, const char* text)
    {
        std::ofstream(folder / file) << text;
        assets.AddFolder(folder);
    }

    // Adds a picture. `place` counts from the lower left corner of its parent.
    static Image* Add(SceneObject* parent, Rect place, const Color& color = {})
    {
        SceneObject* object = parent->AddChild(Make<SceneObject>("Image"));
        object->SetAnchoring({{0, 0}, {0, 0}, {0, 0}, place.Min(), place.Size()});
        auto* image = object->Add<Image>();
        image->SetColor(color);
        return image;
    }

    Image* AddSprite(SceneObject* parent, Rect place, const std::string& sprite, ImageKind kind = ImageKind::Simple)
    {
        Image* image = Add(parent, place);
        image->SetSprite(assets.LoadNow<Sprite>(sprite).result);
        image->SetKind(kind);
        return image;
    }

    // Returns the colours at these places, which count from the lower left.
    std::string At(std::initializer_list<Vec2> places)
    {
        const Bitmap picture = screen.TakePicture();
        std::string colors;
        for (const Vec2 place : places)
        {
            const std::string color =
                picture.ColorAt(static_cast<int>(place.x), 99 - static_cast<int>(place.y)).ToText();
            colors += (colors.empty() ? "" : " ") + color.substr(0, 7);
        }
        return colors;
    }
};

const Color red{1, 0, 0, 1}, lime{0, 1, 0, 1}, blue{0, 0, 1, 1};
} // namespace

TEST_F(Drawing, KeepsTheBordersOfSlicedPictures)
{
    Image* image = AddSprite(canvas, {10, 10, 80, 40}, "framed", ImageKind::Sliced);
    EXPECT_EQ(At({{9, 30}, {10, 30}, {14, 30}, {15, 30}, {84, 44}, {85, 44}, {50, 49}}),
              "#000000 #0000ff #0000ff #ff0000 #ff0000 #0000ff #0000ff");
    EXPECT_TRUE(WriteMember(image->Reflect(), "pixelsPerUnit", Any(0.5f)));
    EXPECT_TRUE(WriteMember(image->Reflect(), "fillCenter", Any(false)));
    EXPECT_EQ(At({{17, 30}, {20, 30}}), "#0000ff #000000");
    image->SetKind(ImageKind::Simple);
    EXPECT_EQ(At({{27, 30}, {32, 30}}), "#0000ff #ff0000");
}

TEST_F(Drawing, TilesFillsAndSpills)
{
    AddSprite(canvas, {0, 0, 25, 20}, "halves", ImageKind::Tiled);
    EXPECT_EQ(At({{2, 2}, {2, 7}, {2, 12}, {24, 17}, {25, 17}}), "#0000ff #00ff00 #0000ff #00ff00 #000000");

    Image* image = Add(canvas, {50, 0, 40, 40}, red);
    image->SetKind(ImageKind::Filled);
    image->SetFillAmount(0.25f);
    EXPECT_EQ(At({{59, 20}, {60, 20}}), "#ff0000 #000000");
    EXPECT_TRUE(WriteMember(image->Reflect(), "fillDirection", Any(FillDirection::Clockwise)));
    EXPECT_EQ(At({{75, 30}, {75, 15}, {65, 15}, {65, 30}}), "#ff0000 #000000 #000000 #000000");
    image->SetFillAmount(0.625f);
    EXPECT_EQ(At({{75, 30}, {75, 15}, {67, 5}, {52, 15}, {65, 30}}), "#ff0000 #ff0000 #ff0000 #000000 #000000");

    AddSprite(canvas, {20, 60, 20, 20}, "spilling"); // a shadow reaches beyond the object
    EXPECT_EQ(At({{9, 70}, {11, 70}, {49, 51}}), "#000000 #ff0000 #ff0000");
}

TEST_F(Drawing, WhatIsScrolledOutOfSightCostsNothing)
{
    SceneObject* list = Add(canvas, {10, 10, 60, 60}, {0, 0, 0, 0})->Host();
    list->Add<RectMask>();
    const auto corners = [this] { return screen.MakeList().Vertices().size(); };
    const std::size_t before = corners();
    Add(list, {0, 80, 60, 20}, red);
    EXPECT_EQ(corners(), before);
    Add(list, {0, 50, 60, 20}, red);
    EXPECT_EQ(corners(), before + 4);
    AddSprite(list, {20, 66, 20, 20}, "spilling"); // its shadow is in sight
    EXPECT_EQ(corners(), before + 8);
}

TEST_F(Drawing, StaysWithinMasksAndFadesWithItsGroup)
{
    SceneObject* group = Add(canvas, {10, 10, 60, 60}, {0, 0, 0, 0})->Host();
    auto* mask = group->Add<RectMask>();
    SceneObject* inner = Add(group, {40, 0, 60, 30}, red)->Host();
    inner->Add<RectMask>();
    Add(inner, {0, 0, 60, 60}, blue);
    EXPECT_EQ(At({{50, 20}, {69, 20}, {70, 20}, {50, 45}}), "#0000ff #0000ff #000000 #000000");
    mask->SetEnabled(false);
    EXPECT_EQ(At({{70, 20}, {50, 45}}), "#0000ff #000000");

    auto* fader = group->Add<GroupFader>();
    inner->Add<GroupFader>()->SetOpacity(0.5f);
    fader->SetOpacity(0.5f);
    Add(canvas, {0, 0, 5, 5}, lime);
    EXPECT_EQ(At({{50, 20}, {2, 2}}), "#300040 #00ff00"); // a quarter of red, and a quarter of blue over it
    fader->SetEnabled(false);
    EXPECT_EQ(At({{50, 20}}), "#400080");
}

TEST_F(Drawing, FollowsSiblingsAndCanvases)
{
    SceneObject* part = canvas->AddChild(Make<SceneObject>("Part"));
    part->SetAnchoring({{0, 0}, {1, 1}});
    auto* partCanvas = part->Add<Canvas>();
    Add(part, {0, 0, 50, 50}, red);
    const Image* above = Add(canvas, {0, 0, 30, 30}, blue);
    EXPECT_EQ(At({{10, 10}, {40, 40}}), "#0000ff #ff0000");
    above->Host()->SetSiblingIndex(0);
    EXPECT_EQ(At({{10, 10}}), "#ff0000");
    partCanvas->SetEnabled(false); // hides the part, which stays active
    EXPECT_EQ(At({{10, 10}, {40, 40}}), "#0000ff #000000");
    EXPECT_TRUE(part->Active());

    auto second = Make<SceneObject>("Second");
    auto* top = second->Add<Canvas>();
    top->SetReferenceSize({50, 50});
    top->SetRenderMode(Canvas::Mode::Overlay);
    Add(second.get(), {0, 0, 10, 10}, lime);
    engine->ActiveScene()->AddRoot(std::move(second));
    EXPECT_EQ(At({{19, 19}, {21, 21}}), "#00ff00 #0000ff");

    top->SetEnabled(false);
    top->SetEnabled(true); // within one frame
    EXPECT_EQ(engine->Part<CanvasRenderer>().Canvases().size(), 2u);

    engine->ActiveScene()->AddRoot(Make<SceneObject>("Loose"))->SetAnchoring({.sizeDelta = {100, 100}});
    Add(engine->ActiveScene()->Roots().back().get(), {0, 0, 100, 100}, red); // not below a canvas
    EXPECT_EQ(At({{21, 21}}), "#0000ff");
}

TEST_F(Drawing, DrawsFiguresOfShapes)
{
    Write("parts.spriteforms.json", R"({
        "block": { "shape": "Curve", "fill": "$1" },
        "dot": { "like": ["block", "$1"], "shape": "Line", "width": "16, 16" } })");
    Write("figure.sprites.json", R"({
        "arm": { "size": "20, 10", "layers": [ { "like": ["block", "blue"], "points": ["0, 0", "0, 0", "0, 100", "0, 100", "50, 100", "50, 100", "50, 0", "50, 0"] } ] },
        "figure": { "size": "100, 100", "layers": [
            { "like": ["block", "red"], "points": ["10, 10", "10, 10", "10, 50", "10, 50", "40, 50", "40, 50", "40, 10", "40, 10"], "mirrored": true,
              "inside": [ { "like": ["dot", "lime"], "points": ["10, 30", "10, 30"] } ] },
            { "sprite": "arm", "at": "50, 80", "turn": 90 } ] },
        "halved": { "size": "10, 10", "sharp": true, "layers": [ { "inset": "0, 0, 5, 0", "fill": "red" } ] } })");

    Image* image = AddSprite(canvas, {0, 0, 100, 100}, "figure");
    // Checks a corner, then the dot, which is cut to its block, and both mirrored.
    EXPECT_EQ(At({{11, 11}, {12, 30}, {8, 30}, {20, 30}}), "#ff0000 #00ff00 #000000 #ff0000");
    EXPECT_EQ(At({{88, 11}, {87, 30}, {91, 30}, {79, 30}}), "#ff0000 #00ff00 #000000 #ff0000");
    EXPECT_EQ(At({{50, 72}, {50, 88}, {40, 80}}), "#0000ff #000000 #000000"); // the arm's left end points down
    image->Host()->SetActive(false);

    // The sprite is drawn for its size on the screen, so it has no soft edge there.
    AddSprite(canvas, {0, 0, 20, 20}, "halved");
    EXPECT_EQ(At({{9, 10}, {10, 10}}), "#ff0000 #000000");
}

TEST_F(Drawing, FindsWhatAFeatureAddsToOthers)
{
    Write("icons.atlas.json", R"({ "half": "halves" })");
    Write("axe.assets.json", R"({
        "sprites": { "axe": { "size": "8, 8", "layers": [ { "fill": "red" } ] } },
        "atlases": { "icons +": { "axe": "axe" }, "axes/all": { "first": "axe" } } })");
    EXPECT_EQ(assets.LoadNow<Atlas>("icons")->All().size(), 2u);
    EXPECT_EQ(assets.LoadNow<Sprite>("icons[axe]")->Size(), (Vec2{8, 8}));
    EXPECT_TRUE(assets.LoadNow<Sprite>("axes/all[first]"));
    Write("bow.quiver.json", "{}"); // a file for another program
    EXPECT_EQ(TestLog::Complaints(), "");

    const auto problem = [](std::size_t i) { return TestLog::Lines("An asset has a mistake").at(i).Field("problem"); };
    Write("bow.spirtes.json", "{}");
    EXPECT_EQ(problem(0), "there is no kind of assets spirtes (did you mean sprites?)");
    Write("bow.assets.json", R"({ "sprits": {}, "atlases": { "icns +": { "bow": "axe" } } })");
    EXPECT_EQ(problem(1), "there is no kind of assets sprits (did you mean sprites?)");
    EXPECT_EQ(TestLog::Lines("An asset is missing").at(0).Field("error"), "there is no \"icns\" to add to");
}

TEST_F(Drawing, UsesMaterialsAndAtlases)
{
    Write("icons.atlas.json", R"({ "half": "halves", "own": { "size": "8, 8", "layers": [ { "fill": "red" } ] } })");
    Write("test.materials.json", R"({ "grey": { "isGrey": true }, "light": { "blend": "Add" } })");
    Write("test.spriteforms.json", R"({ "plain": { "size": "$2, 4", "layers": [ { "fill": "$1" } ] } })");
    Write("formed.sprites.json", R"({ "formed": ["plain", "lime", "6"], "bad": { "layers": [ { "fil": "red" } ] } })");

    const auto sprite = assets.LoadNow<Sprite>("icons[own]");
    ASSERT_TRUE(sprite) << sprite.error;
    EXPECT_EQ(sprite->Name(), "own");
    EXPECT_EQ(sprite->Address(), "icons[own]");
    EXPECT_NE(assets.LoadNow<Sprite>("icons[none]").error, "");
    EXPECT_EQ(assets.LoadNow<Sprite>("formed")->Size(), (Vec2{6, 4}));
    EXPECT_TRUE(assets.LoadNow<Sprite>("bad"));
    EXPECT_EQ(TestLog::Lines("An asset has a mistake").at(0).Field("problem"),
              "layers[0].fil: unknown (did you mean fill?)");

    // A sprite is read completely even if it needs a broken one from the same file.
    Write("nested.sprites.json", R"({ "broken": { "size": "0, 0" },
        "whole": { "size": "9, 9", "layers": [ { "sprite": "broken" }, { "fill": "red" } ] } })");
    EXPECT_EQ(assets.LoadNow<Sprite>("whole")->Description().layers.size(), 2u);

    AddSprite(canvas, {0, 0, 20, 20}, "icons[own]")->SetMaterial(assets.LoadNow<Material>("grey").result);
    AddSprite(canvas, {20, 0, 20, 20}, "icons[half]");
    Add(canvas, {20, 0, 20, 20}, red)->SetMaterial(assets.LoadNow<Material>("light").result);
    EXPECT_EQ(At({{5, 5}, {30, 15}, {30, 5}}), "#4c4c4c #ffff00 #ff00ff");

    const auto own = std::make_shared<Material>(MaterialDescription());
    own->Set(ValueId("_MaskWipeControl"), 0.25f);
    Add(canvas, {60, 0, 40, 20}, lime)->SetMaterial(own);
    EXPECT_EQ(At({{69, 10}, {70, 10}}), "#00ff00 #000000");
}

TEST_F(Drawing, ShowsTextsWithTheirPictures)
{
    Write("inline.inlinesets.json", R"({ "set": { "x": "halves" }, "icons": { "icon-*": "icon-*" } })");
    SceneObject* object = canvas->AddChild(Make<SceneObject>("Text"));
    object->SetAnchoring({{0, 0}, {1, 1}});
    auto* label = object->Add<Label>();
    label->SetSprites(assets.LoadNow<InlineSprites>("set").result);
    label->SetText("<sprite name=x><color=red>■");
    label->SetSize(40);
    const auto& letters = label->Layout().Letters();
    ASSERT_EQ(letters.size(), 2u);
    const auto middle = [](const TextLetter& letter) {
        return Vec2{(letter.left + letter.right) / 2 + 50, (letter.bottom + letter.top) / 2 + 50};
    };
    const Vec2 picture = middle(letters[0]), square = middle(letters[1]);
    EXPECT_EQ(At({picture + Vec2{0, 8}, picture - Vec2{0, 8}, square}), "#00ff00 #0000ff #ff0000");

    label->SetPlain(true);
    EXPECT_EQ(label->Layout().Letters().size(), 27u);
    EXPECT_GT(label->PreferredSize().x, 300);
    EXPECT_EQ(label->PreferredSize().y, static_cast<float>(label->Layout().Lines().size()) * 48);

    Write("icons.sprites.json", R"({ "icon-key": { "size": "8, 8" } })");
    const auto icons = assets.LoadNow<InlineSprites>("icons");
    EXPECT_EQ(icons->Find("icon-key"), assets.LoadNow<Sprite>("icon-key").result.get());
    EXPECT_FALSE(icons->Find("halves"));
}

TEST_F(Drawing, UnderlinesSmallTextsWhereverTheyStand)
{
    SceneObject* object = canvas->AddChild(Make<SceneObject>("Text"));
    auto* label = object->Add<Label>();
    label->SetText("nnnnnn");
    label->SetSize(10);
    const auto ink = [this] {
        const Bitmap picture = screen.TakePicture();
        int pixels = 0;
        for (int i = 0; i < 100 * 100; i++) pixels += picture.ColorAt(i % 100, i / 100).r > 0;
        return pixels;
    };
    for (const float place : {0.f, 0.2f, 0.4f, 0.6f, 0.8f})
    {
        object->SetAnchoring({{0, 0}, {1, 1}, {0.5f, 0.5f}, {0, place}});
        label->SetStyles(FontStyles::None);
        const int letters = ink();
        label->SetStyles(FontStyles::Underline);
        EXPECT_GT(ink(), letters + 20) << place;
    }
}
