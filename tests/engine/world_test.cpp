#include "engine/draw/SpriteDescription.h"
#include "engine/world/Picking.h"
#include "engine/world/Scenes.h"
#include "engine/world/VirtualCamera.h"
#include "engine/world/World.h"
#include "engine/world/WorldShapes.h"
#include "tests/support/Support.h"
#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace engine;

namespace
{
const Color red{1, 0, 0, 1}, lime{0, 1, 0, 1}, blue{0, 0, 1, 1};

// A screen of 100 x 100 pixels; the camera stands at z -10 and looks forward. At z 0, a unit has 5 pixels.
class WorldTest : public testing::Test
{
  protected:
    ManualClock clock;
    Owned<Engine> engine = Make<Engine>();
    Screen& screen = engine->Part<Screen>();
    Camera* camera = AddCamera();

    WorldTest() { screen.SetSize({100, 100}); }
    ~WorldTest() override { engine->Close(); }

    SceneObject* Add(const char* name, Vec3 position, SceneObject* parent = nullptr)
    {
        auto object = Make<SceneObject>(name);
        object->SetLocalPosition(position);
        return parent ? parent->AddChild(std::move(object)) : engine->ActiveScene()->AddRoot(std::move(object));
    }

    Camera* AddCamera()
    {
        auto* added = Add("Camera", {0, 0, -10})->Add<Camera>();
        added->SetLens({.fieldOfView = 90});
        return added;
    }

    // Adds an upright square at that position.
    WorldPicture* Picture(Vec3 position, float height, const Color& color, SceneObject* parent = nullptr)
    {
        auto picture = Make<WorldPicture>();
        picture->SetColor(color);
        EXPECT_TRUE(WriteMember(picture->Reflect(), "height", Any(height)));
        WorldPicture* added = picture.get();
        Add("Picture", position, parent)->AddComponent(std::move(picture));
        return added;
    }

    void Frame(double seconds = 0.1)
    {
        clock.Advance(seconds);
        engine->Frame();
    }

    std::string At(int x, int y) { return screen.TakePicture().ColorAt(x, 99 - y).ToText().substr(0, 7); }
};

std::string Rounded(Vec3 v)
{
    const auto rounded = [](float x) { return std::round(x * 100) / 100 + 0.0f; };
    return Vec3{rounded(v.x), rounded(v.y), rounded(v.z)}.ToText();
}
} // namespace

TEST_F(WorldTest, CamerasTellWhereThingsAreOnTheScreen)
{
    EXPECT_EQ(Rounded(camera->ToScreen({2, 4, 0})), "60, 70, 10");
    EXPECT_EQ(Rounded(camera->FromScreen({60, 70, 10})), "2, 4, 0");
    EXPECT_EQ(Rounded(camera->ToViewport({2, 4, 0})), "0.6, 0.7, 10");

    // The camera looks down and is turned. Finds the ground below a finger, and the finger's position again.
    camera->Host()->SetPosition({3, 8, -5});
    camera->Host()->SetRotation(Quat::FromEulerDegrees({50, 20, 0}));
    const Ray ray = camera->RayThrough({30, 45});
    const auto distance = Plane().Hit(ray);
    ASSERT_TRUE(distance);
    EXPECT_NEAR(ray.At(*distance).y, 0, 0.001);
    EXPECT_EQ(Rounded(camera->ToScreen(ray.At(*distance)) * 10).substr(0, 8), "300, 450");
    EXPECT_FALSE(Plane().Hit({{0, 1, 0}, {0, 1, 0}}));

    // A point is in view if it lies in front of all six planes.
    const auto planes = camera->Frustum();
    const auto isInView = [&planes](Vec3 point) {
        return std::all_of(planes.begin(), planes.end(), [point](const Plane& p) { return p.DistanceTo(point) > 0; });
    };
    const auto at = [this](float x, float y, float z) { return camera->FromScreen({x, y, z}); };
    EXPECT_TRUE(isInView(at(1, 1, 5)));
    for (const Vec3 outside :
         {at(-1, 50, 5), at(101, 50, 5), at(50, -1, 5), at(50, 101, 5), at(50, 50, 0.2f), at(50, 50, 201)})
        EXPECT_FALSE(isInView(outside));
    EXPECT_LT(planes[0].DistanceTo(at(-1, 50, 5)), 0); // the first plane is the left one
    EXPECT_LT(planes[3].DistanceTo(at(50, 101, 5)), 0);
}

TEST_F(WorldTest, ABroadScreenShowsAsMuchFromTopToBottomAsTheLensAsks)
{
    camera->SetLens({.fieldOfView = 60, .leastHeight = 90});
    screen.SetSize({200, 100});
    EXPECT_EQ(Rounded(camera->ToViewport({0, 10, 0})), "0.5, 1, 10");
    screen.SetSize({100, 400}); // this screen is high enough
    EXPECT_EQ(Rounded(camera->ToViewport({10 * std::tan(ToRadians(30)), 0, 0})), "1, 0.5, 10");
}

TEST_F(WorldTest, TheInterfaceCameraSeesWhatItsCanvasFills)
{
    SceneObject* root = engine->ActiveScene()->AddRoot(Make<SceneObject>("Canvas"));
    auto* canvas = root->Add<Canvas>(); // 1080 x 1920 units
    camera->SetCanvas(canvas);
    screen.SetSize({540, 960});
    Frame();
    EXPECT_EQ(Rounded(camera->FromViewport({1, 0.5f, 0})), "540, 0, 0");
    EXPECT_EQ(Rounded(camera->ToScreen({-540, 960, 300})), "0, 960, 310");
}

TEST_F(WorldTest, DrawsFarThingsFirstAndOnlyItsLayers)
{
    Picture({0, -2, 0}, 4, red);
    WorldPicture* behind = Picture({0, -2, 5}, 20, blue);
    EXPECT_EQ(At(50, 50), "#ff0000");
    EXPECT_EQ(At(70, 50), "#0000ff");

    // The ground comes before all that stands on it.
    EXPECT_TRUE(WriteMember(behind->Reflect(), "order", Any(1)));
    EXPECT_EQ(At(50, 50), "#0000ff");

    behind->Host()->SetLayer(Layers::Number("Targetable"));
    camera->SetLayerMask(~Layers::Bit(Layers::Number("Targetable")));
    EXPECT_EQ(At(70, 50), "#000000");
    EXPECT_EQ(Layers::Number("none"), -1);
    EXPECT_EQ(Layers::Bit(-1), 0);

    // A screen's stage is invisible until it stands in the world.
    SceneObject* canvas = engine->ActiveScene()->AddRoot(Make<SceneObject>("Canvas"));
    canvas->Add<Canvas>();
    WorldPicture* stage = Picture({0, -2, -5}, 4, lime, canvas);
    EXPECT_EQ(At(50, 50), "#ff0000");
    stage->Host()->SetParent(nullptr);
    EXPECT_EQ(At(50, 50), "#00ff00");
}

TEST_F(WorldTest, DrawsWhatReachesBehindTheCamera)
{
    WorldPicture* ground = Picture({0, -1, -30}, 60, lime);
    ground->Host()->SetLocalRotation(Quat::FromEulerDegrees({90, 0, 0}));
    EXPECT_EQ(At(50, 5), "#00ff00");
    EXPECT_EQ(At(50, 95), "#000000");
}

TEST_F(WorldTest, PicturesOnTheGroundAreAsDeepAsTheGround)
{
    camera->Host()->SetPosition({0, 2, 0});
    camera->Host()->SetRotation(Quat::FromEulerDegrees({30, 0, 0}));
    WorldPicture* floor = Picture({0, 0, 1}, 10, {1, 1, 1, 1}); // its near half is black, its far half white
    floor->Host()->SetLocalRotation(Quat::FromEulerDegrees({90, 0, 0}));
    floor->SetSprite(std::make_shared<Sprite>(
        "floor", std::make_shared<SpriteDescription>(SpriteDescription{
                     .size = {64, 64}, .layers = {{.inset = {0, 0, 0, 32}, .fill = {{red}}}}, .key = "floor"})));
    const auto isRed = [&](Vec3 world) {
        const Vec3 place = camera->ToScreen(world);
        return At(static_cast<int>(place.x), static_cast<int>(place.y)) == "#ff0000";
    };
    for (const float x : {-1.5f, 0.0f, 1.5f})
    {
        EXPECT_FALSE(isRed({x, 0, 5.4f})) << x;
        EXPECT_TRUE(isRed({x, 0, 6.8f})) << x;
    }
}

TEST_F(WorldTest, BillboardsFaceTheCameraAndAreDrawnAsOne)
{
    camera->Host()->SetPosition({0, 10, -10});
    camera->Host()->SetRotation(Quat::FromEulerDegrees({45, 0, 0}));
    const auto add = [this](float z, const Color& body, const Color& hat) {
        SceneObject* figure = Add("Figure", {0, 0, z});
        figure->Add<Billboard>();
        Picture({0, 0, 0}, 4, body, figure);
        Picture({0, 2, -0.02f}, 2, hat, figure);
        return figure;
    };
    add(0, red, lime);
    SceneObject* behind = add(2, blue, {1, 1, 1, 1}); // its hat is nearer to the camera than the other's body
    Frame();
    const Vec3 hat = camera->ToScreen({0, 0, 0}) + Vec3{0, 3 * 50 / 14.1f, 0};
    EXPECT_EQ(At(static_cast<int>(hat.x), static_cast<int>(hat.y)), "#00ff00");

    // A figure that looks to the left is mirrored, and stays so while it looks away.
    SceneObject* turned = Add("Root", {});
    behind->SetParent(turned);
    std::string scales;
    for (const float turn : {90.0f, -90.0f, 0.0f, 90.0f})
    {
        turned->SetLocalRotation(Quat::FromEulerDegrees({0, turn, 0}));
        Frame();
        scales += behind->LocalScale().x < 0 ? "-" : "+";
        EXPECT_GT(Dot(behind->Forward(), camera->Host()->Forward()), 0.999f);
    }
    EXPECT_EQ(scales, "+--+");
}

TEST_F(WorldTest, AFigureThatLooksAwayIsSeenFromBehind)
{
    camera->Host()->SetPosition({0, 10, -10});
    camera->Host()->SetRotation(Quat::FromEulerDegrees({45, 0, 0}));
    SceneObject* root = Add("Root", {});
    SceneObject* figure = Add("Figure", {}, root);
    auto billboard = Make<Billboard>();
    EXPECT_TRUE(WriteMember(billboard->Reflect(), "hasBack", Any(true)));
    figure->AddComponent(std::move(billboard));
    const auto sprite = [](const char* name, const Color& color) {
        return std::make_shared<Sprite>(name, std::make_shared<SpriteDescription>(SpriteDescription{
                                                  .size = {64, 64}, .layers = {{.fill = {{color}}}}, .key = name}));
    };
    WorldPicture* head = Picture({0, 0, 0}, 4, {1, 1, 1, 1}, figure);
    head->SetSprite(sprite("face", red));
    EXPECT_TRUE(WriteMember(head->Reflect(), "back", Any(Share<Sprite>(sprite("nape", blue)))));
    Picture({0, 0, -0.02f}, 2, lime, figure); // a beard
    const Vec3 middle = camera->ToScreen({0, 0, 0});
    const auto seen = [&](float turn) {
        root->SetLocalRotation(Quat::FromEulerDegrees({0, turn, 0}));
        Frame();
        const auto at = [&](float up) { return At(static_cast<int>(middle.x), static_cast<int>(middle.y + up)); };
        return at(4) + " " + at(10);
    };
    EXPECT_EQ(seen(180), "#00ff00 #ff0000");
    EXPECT_EQ(seen(90), "#00ff00 #ff0000");
    EXPECT_EQ(seen(0), "#0000ff #0000ff");
}

TEST_F(WorldTest, EffectsAreDrawnOverTheirUnit)
{
    camera->Host()->SetPosition({0, 10, -10});
    camera->Host()->SetRotation(Quat::FromEulerDegrees({45, 0, 0}));
    const auto addFigure = [this](float z, const Color& color) {
        SceneObject* figure = Add("Figure", {0, 0, z});
        figure->Add<Billboard>();
        Picture({0, 0, 0}, 4, color, figure);
        return figure;
    };
    SceneObject* unit = addFigure(0, red);
    Frame();

    struct Spark : WorldPicture
    {
        bool FacesViewer() const override { return true; }
    };
    SceneObject* spark = Add("Spark", unit->WorldMatrix().Point({0, 2, 0}));
    spark->SetRotation(camera->Host()->Rotation());
    spark->Add<Spark>()->SetColor(lime);
    const Vec3 place = camera->ToScreen(spark->Position() + spark->WorldMatrix().y * 0.5f);
    const auto seen = [&] { return At(static_cast<int>(place.x), static_cast<int>(place.y)); };
    EXPECT_EQ(seen(), "#00ff00");
    addFigure(-1, blue); // a figure in front hides both
    Frame();
    EXPECT_EQ(seen(), "#0000ff");
}

TEST_F(WorldTest, ValuesAndMaterialsChangeTheLookAndComeBack)
{
    WorldPicture* picture = Picture({0, -2, 0}, 4, {0.5f, 0.5f, 0.5f, 1});
    const auto own = picture->Materials();
    Values block;
    const auto look = [&](ValueId id, const auto& value) {
        block.Set(id, value);
        picture->SetBlock(block);
        return At(50, 50);
    };
    EXPECT_EQ(look(ValueId("_BaseColor"), red), "#800000");
    EXPECT_EQ(look(ValueId("_FadeIn"), 0.5f), "#400000");
    EXPECT_EQ(look(ValueId("_FadeIn"), 1.0f), "#800000");
    EXPECT_EQ(look(ValueId("_Death"), 1.0f), "#000000");
    EXPECT_EQ(look(ValueId("_Death"), 0.0f), "#800000");
    block.Set(ValueId("_FresnelOuterColor"), blue);
    EXPECT_EQ(look(ValueId("_FresnelStrength"), 1.0f), "#8000ff");
    EXPECT_EQ(picture->Block().Number(ValueId("_FresnelStrength")), 1);
    EXPECT_EQ(look(ValueId("_FresnelStrength"), 0.0f), "#800000");

    const auto material = std::make_shared<Material>(MaterialDescription{.color = blue});
    picture->SetBlock({});
    picture->SetMaterials({material, nullptr});
    EXPECT_EQ(At(50, 50), "#000080");
    const auto copy = std::make_shared<Material>(*material);
    copy->Set(ValueId("_FadeIn"), 0.0f);
    EXPECT_EQ(At(50, 50), "#000080");
    picture->SetMaterials({copy});
    EXPECT_EQ(At(50, 50), "#000000");
    picture->SetMaterials(own);
    EXPECT_EQ(At(50, 50), "#808080");

    auto& globals = engine->Part<World>().Globals();
    globals.Set(ValueId("_Wind"), Matrix{{}, {}, {}, {1, 2, 3}});
    EXPECT_EQ(globals.MatrixOf(ValueId("_Wind")).origin, (Vec3{1, 2, 3}));
}

TEST_F(WorldTest, TheBrainBlendsToTheHighestPriority)
{
    const auto addView = [this](float x, int priority) {
        auto* view = Add("View", {x, 0, 0})->Add<VirtualCamera>();
        view->SetPriority(priority);
        return view;
    };
    VirtualCamera* first = addView(0, 1);
    VirtualCamera* second = addView(10, 1);
    auto* brain = camera->Host()->Add<CameraBrain>();
    brain->SetBlendTime(1);
    const auto place = [this] { return std::round(camera->Host()->Position().x * 100) / 100; };
    EXPECT_EQ(brain->Live(), nullptr);
    Frame();
    EXPECT_EQ(brain->Live(), first); // a cut to the first of two equal ones
    EXPECT_FALSE(brain->IsBlending());

    second->SetPriority(2);
    Frame();
    EXPECT_EQ(brain->Live(), second);
    EXPECT_TRUE(brain->IsBlending());
    EXPECT_EQ(place(), 0);
    for (int i = 0; i < 5; i++) Frame();
    EXPECT_EQ(place(), 5);
    second->Host()->SetActive(false); // blends back from the current position
    Frame();
    EXPECT_EQ(brain->Live(), first);
    EXPECT_EQ(place(), 5);
    first->Host()->SetActive(false); // without a target there is no blend
    Frame();
    EXPECT_FALSE(brain->IsBlending());
    first->Host()->SetActive(true);
    for (int i = 0; i < 12; i++) Frame();
    EXPECT_FALSE(brain->IsBlending());
    EXPECT_EQ(place(), 0);

    brain->SetBlendTime(0);
    second->Host()->SetActive(true);
    Frame();
    EXPECT_EQ(place(), 10);
    EXPECT_FALSE(brain->IsBlending());

    second->SetNoise(std::make_shared<CameraNoise>(NoiseProfile{.position = {1, 0, 0}}));
    second->SetNoiseAmplitude(0.5f);
    float farthest = 0;
    for (int i = 0; i < 10; i++)
    {
        Frame(0.03);
        farthest = std::max(farthest, std::abs(place() - 10));
    }
    EXPECT_GT(farthest, 0);
    EXPECT_LE(farthest, 0.5);
    second->SetNoiseAmplitude(0);
    Frame();
    EXPECT_EQ(place(), 10);
    brain->SetEnabled(false);
    EXPECT_EQ(brain->Live(), nullptr);
}

TEST_F(WorldTest, PicksTheNearestFirst)
{
    auto& picking = engine->Part<Picking>();
    const auto names = [](std::span<const Hit> hits) {
        std::string text;
        for (const Hit& hit : hits)
            text += hit.collider->Host()->Name() + " " + std::to_string(std::lround(hit.distance * 100)) + ", ";
        return text;
    };
    Add("far", {0, 0, 8})->Add<BoxCollider>();
    Add("near", {0, -0.8f, 3})->Add<CapsuleCollider>();
    Add("twin", {0, 0, 8})->Add<BoxCollider>();
    Add("beside", {0.6f, 0, 5})->Add<BoxCollider>();
    Add("above", {0, 1.2f, 5})->Add<BoxCollider>();
    const Ray ray;
    EXPECT_EQ(names(picking.Sweep(ray, 0, 99, Layers::All)), "near 260, far 750, twin 750, ");
    EXPECT_EQ(names(picking.Sweep(ray, 0.2f, 6, Layers::All)), "near 240, beside 433, "); // hits a corner 0.17 early

    // Colliders are found where they are now, and only those that are enabled and in a wanted layer.
    SceneObject* moved = picking.Cast(ray).collider->Host();
    moved->SetPosition({50, 0, 0});
    EXPECT_EQ(picking.Cast(ray).collider->Host()->Name(), "far");
    picking.Cast(ray).collider->SetEnabled(false);
    Hit hit = picking.Cast(ray);
    EXPECT_EQ(hit.collider->Host()->Name(), "twin");
    hit.collider->SetEnabled(false);
    hit.collider->SetEnabled(true);
    EXPECT_FALSE(picking.Cast(ray, Picking::Unlimited, Layers::Bit(3)).collider);
    hit.collider->Host()->SetLayer(3);
    EXPECT_EQ(picking.Cast(ray, Picking::Unlimited, Layers::Bit(3)).collider, hit.collider);

    // Boxes turn and grow with their objects.
    hit.collider->Host()->SetLocalRotation(Quat::FromEulerDegrees({0, 45, 0}));
    hit.collider->Host()->SetLocalScale({2, 1, 2});
    EXPECT_EQ(names(picking.Sweep(ray, 0, 99, Layers::Bit(3))), "twin 659, ");
}

// Auto-play may run for hours without anybody touching the field.
TEST_F(WorldTest, ForgetsWhatIsGoneEvenWhileNobodyPicks)
{
    std::vector<Life*> lives;
    for (int i = 0; i < 100; i++)
    {
        const auto* unit = Add("unit", {})->Add<BoxCollider>();
        lives.push_back(unit->GetLife());
        ++lives.back()->refs;
        Destroy(unit->Host());
        Frame();
    }
    EXPECT_LT(std::ranges::count_if(lives, [](const Life* life) { return life->refs > 1; }), 10);
    for (Life* life : lives) life->Release();
}

TEST_F(WorldTest, ScenesAreLoadedByAddressAndUnloaded)
{
    const auto folder = std::filesystem::temp_directory_path() / ("kelto-world-test" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "test.templates.json") << R"({
        "meadow": { "name": "Meadow", "layer": "Targetable", "position": [0, 1, 0], "components": [
            { "type": "PolygonArea", "points": ["0, 0", "4, 0", "4, 4", "2, 2"] } ] },
        "start": {} })";
    std::ofstream(folder / "test.scenes.json") << R"({ "Levels/meadow": ["meadow"], "startup": ["start", "start"] })";
    engine->Part<Assets>().AddFolder(folder);

    EXPECT_EQ(RunFlow(LoadScene("Levels/../meadow", SceneMode::Additive)).error,
              "there is no SceneAsset \"Levels/../meadow\" (did you mean Levels/meadow?)");
    const LoadedScene level = RunFlow(LoadScene("Levels/meadow", SceneMode::Additive));
    ASSERT_TRUE(level) << level.error;
    ASSERT_EQ(level.scene->Roots().size(), 1u);
    const Ref<SceneObject> root = level.scene->Roots().front().get();
    EXPECT_EQ(root->Name(), "Meadow");
    EXPECT_EQ(Layers::Name(root->Layer()), "Targetable");
    EXPECT_TRUE(camera->Alive());

    const auto* area = root->Get<PolygonArea>();
    EXPECT_TRUE(area->Contains({3, 2, 0}));
    EXPECT_FALSE(area->Contains({2, 3.5f, 0}));
    EXPECT_EQ(Rounded(area->Closest({3, 2, 0})), "3, 2, 0");
    EXPECT_EQ(Rounded(area->Closest({5, 3, 0})), "4, 3, 0");
    EXPECT_EQ(Rounded(area->Closest({-1, 0, 0})), "0, 1, 0");

    // An object that was moved out of the scene outlives it.
    root->SetParent(Add("Battle", {}));
    RunFlow(UnloadScene(level.scene));
    EXPECT_FALSE(level);
    EXPECT_TRUE(root);

    engine->KeepAcrossScenes(camera->Host());
    const LoadedScene start = RunFlow(LoadScene("startup", SceneMode::Single));
    EXPECT_FALSE(root);
    EXPECT_TRUE(camera->Alive());
    EXPECT_EQ(start.scene->Roots().size(), 2u);
    std::filesystem::remove_all(folder);
}
