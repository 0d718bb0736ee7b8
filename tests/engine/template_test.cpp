#include "engine/assets/Template.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "tests/support/Support.h"
#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace engine;

namespace one
{
struct Twin : Component
{
    REFLECTED(Twin)
};
REFLECT(Twin, Component)
} // namespace one

namespace two
{
struct Twin : Component
{
    REFLECTED(Twin)
};
REFLECT(Twin, Component)
} // namespace two

namespace
{
struct Link
{
    RECORD(Link)
    Ref<Component> target;
    std::string property;
};
REFLECT(Link, void, Field(target), Field(property))

struct Rules : Asset
{
    RECORD(Rules)
    std::string firstLevel;
    float delay = 3;
    Share<Template> icon;
};
REFLECT(Rules, void, Field(firstLevel), Field(delay), Field(icon))
const bool registered = Assets::RegisterRecord<Rules>();

class Card : public Component
{
    REFLECTED(Card)
  public:
    int level = 1;
    Ref<SceneObject> title;
    Ref<Card> other;
    std::vector<Link> links;
    Share<Template> cell;
    Share<Rules> rules;
};
REFLECT(Card, Component, Field(level), Field(title), Field(other), Field(links), Field(cell), Field(rules))

class Templates : public testing::Test
{
  protected:
    Owned<Engine> engine = Make<Engine>();
    Assets& assets = engine->Part<Assets>();
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kelto-template-test" + std::to_string(getpid()));

    Templates() { std::filesystem::create_directories(folder); }
    ~Templates() override
    {
        engine->Close();
        std::filesystem::remove_all(folder);
    }

    void Write(const char* file, const char* text)
    {
        std::ofstream(folder / file) << text;
        assets.AddFolder(folder);
    }
};
} // namespace

TEST_F(Templates, BecomeTreesWhosePartsKnowEachOther)
{
    Write("cells.templates.json", R"({ "cell": { "name": "Cell", "anchors": "fill-top", "size": [0, 40],
        "components": [ { "type": "Card", "level": 2, "title": "@Icon" }, { "type": "Card", "other": "@#1" } ],
        "children": [ { "name": "Icon", "anchors": "left", "size": [30, 30] } ] } })");
    Write("panel.template.json", R"({ "name": "Panel", "size": [200, 100],
        "components": [ { "type": "Card", "links": [ { "target": "@List/Cell", "property": "level" } ], "cell": "cell" } ],
        "children": [ { "name": "List", "anchors": "fill", "margins": [10, 20, 10, 0], "children": [
            { "template": "cell", "changes": { "Icon": { "active": false } },
              "components": [ { "type": "Card", "level": 7 } ] } ] } ] })");

    const auto panel = RunFlow(assets.Load<Template>("panel"));
    ASSERT_TRUE(panel) << panel.error;
    EXPECT_EQ(TestLog::Complaints(), "");
    const SceneObject* copy = Copy(*panel->Root());
    const SceneObject* cell = copy->FindChild("List/Cell");
    const auto cards = cell->GetInChildren<Card>();
    ASSERT_EQ(cards.size(), 2u);
    EXPECT_EQ(cards[0]->title.Get(), cell->FindChild("Icon"));
    EXPECT_FALSE(cell->FindChild("Icon")->Active());
    EXPECT_EQ(copy->Get<Card>()->links[0].target.Get(), cards[0]);
    EXPECT_EQ(copy->Get<Card>()->cell->Root()->Name(), "Cell");
    EXPECT_EQ(cell->LocalRect().Size(), (Vec2{180, 40}));
    EXPECT_EQ(cell->Position(), (Vec3{0, 30, 0}));
}

TEST_F(Templates, LieElsewhereOnScreensOfAnotherShape)
{
    Write("panel.template.json", R"({ "name": "Panel", "size": [400, 200], "children": [
        { "name": "Play", "anchors": "bottom", "position": [0, 30], "size": [100, 40],
          "wide": { "anchors": "bottom-right", "position": [-10, 20] }, "tablet": { "position": [0, 50] },
          "long": { "position": [0, 60] } },
        { "name": "List", "anchors": "fill", "margins": [10, 20, 30, 0], "wide": { "scale": 2 } } ] })");
    const auto panel = RunFlow(assets.Load<Template>("panel"));
    ASSERT_TRUE(panel) << panel.error;

    auto& screen = engine->Part<Screen>();
    screen.SetSize({1920, 1080});
    const SceneObject* copy = Copy(*panel->Root());
    const SceneObject *play = copy->FindChild("Play"), *list = copy->FindChild("List");
    EXPECT_EQ(play->Position(), (Vec3{190, -80, 0}));
    EXPECT_EQ(list->Position(), (Vec3{-10, -10, 0}));
    EXPECT_EQ(list->LocalRect().Size(), (Vec2{180, 90})); // the same area, with its content twice as large

    screen.SetSize({1080, 1920});
    engine->Frame();
    EXPECT_EQ(play->Position(), (Vec3{0, -70, 0}));
    EXPECT_EQ(list->Position(), (Vec3{-10, -10, 0}));
    EXPECT_EQ(list->LocalRect().Size(), (Vec2{360, 180}));

    screen.SetSize({1080, 2400});
    engine->Frame();
    EXPECT_EQ(play->Position(), (Vec3{0, -40, 0}));

    screen.SetSize({1536, 2048}); // a tablet
    engine->Frame();
    EXPECT_EQ(play->Position(), (Vec3{0, -50, 0}));
    EXPECT_EQ(list->LocalRect().Size(), (Vec2{360, 180}));
    screen.SetSize({2048, 1536});
    engine->Frame();
    EXPECT_EQ(play->Position(), (Vec3{190, -80, 0}));
}

TEST_F(Templates, NameSettingsThatAreDataAssets)
{
    Write("game-rules.Rules.json", R"({ "firstLevel": "meadow", "icon": "cell" })");
    Write("cell.template.json", R"({ "name": "Cell" })");
    Write("user.template.json", R"({ "name": "User", "components": [ { "type": "Card", "rules": "game-rules" } ] })");
    const auto rules = RunFlow(assets.Load<Rules>("game-rules"));
    ASSERT_TRUE(rules) << rules.error;
    EXPECT_EQ(rules->firstLevel, "meadow");
    EXPECT_EQ(rules->delay, 3);
    EXPECT_EQ(rules->icon->Root()->Name(), "Cell");
    EXPECT_EQ(assets.LoadNow<Template>("user")->Root()->Get<Card>()->rules, rules.result);
    EXPECT_EQ(assets.LoadNow<Rules>("cell").Status(), "Failed");
}

TEST_F(Templates, NameTheirMistakes)
{
    Write(
        "bad.template.json",
        R"({ "name": "A", "colour": 1, "anchors": "botom", "size": 5, "wide": { "scael": 2 }, "components": [ { "type": "Card", "levl": 2, "title": "@B" },
                                    { "type": "Cart" }, { "type": "Twin" }, { "type": "two.Twin" }, { "type": "Card", "level": "x" } ] })");
    Write("worse.template.json", "{ nothing");
    EXPECT_TRUE(assets.LoadNow<Template>("bad"));
    std::string problems;
    for (const auto& line : TestLog::Lines("An asset has a mistake")) problems += line.Field("problem") + "\n";
    EXPECT_EQ(problems, "A/anchors: unknown (did you mean bottom?)\nA/size: can't be 5\n"
                        "A/Card.levl: unknown (did you mean level?)\nA/Cart: there is no such component\n"
                        "A/Twin: several classes have this name, write \"namespace.Name\"\nA/Card.level: no int\n"
                        "A/scael: unknown (did you mean scale?)\nA/colour: unknown\n"
                        "A/Card.title: \"@B\" isn't there\n");
    EXPECT_NE(assets.LoadNow<Template>("worse").error, "");
    EXPECT_EQ(assets.LoadNow<Template>("wors").error, "there is no Template \"wors\" (did you mean worse?)");

    Write("snake.templates.json", R"({ "head": { "components": [ { "type": "Card", "cell": "tail" } ] },
                                       "tail": { "components": [ { "type": "Card", "cell": "head" } ] } })");
    EXPECT_TRUE(assets.LoadNow<Template>("head"));
    EXPECT_EQ(TestLog::Lines("An asset is missing").size(), 1u);

    Write("stars.templates.json", R"({ "model-*": { "name": "Any" }, "model-hero_*": { "name": "Hero" },
                                       "model-hero_a": { "name": "A" } })");
    for (const auto& [address, name] : {std::pair("model-hero_a", "A"), {"model-hero_b", "Hero"}, {"model-x", "Any"}})
        EXPECT_EQ(assets.LoadNow<Template>(address)->Root()->Name(), name);
    EXPECT_FALSE(assets.LoadNow<Template>("mode"));

    Write("more.templates.json", R"({ "bad": {} })");
    EXPECT_EQ(TestLog::Lines("An address is given twice").size(), 1u);
}
