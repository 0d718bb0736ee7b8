// Draws a template as a player would see it, or a sheet of all sprites. A template for the world has its own camera.
// Screens and dialogs run with the sample's player, whose data comes from the local servers.
//
//     picture ui-screen-home home.png 1080 1920
//     picture --sprites sprites.png
//
// Draws several moments of an animation, row by row: eight, a tenth of a second apart, each of 700 x 500 units. A clip
// can be played on the template. A hero or an enemy stands on a meadow.
//
//     picture hero_thorn_archer archer.png 700 700
//     picture effect-coins coins.png 700 500 8 0.1
//     picture example-dialog@dialog-open open.png 1080 1400 6 0.05
//
// Draws a battle of `sample/battles/` as a player sees it: at a second, or from then on, or only a part (left, top,
// width and height); with a hero's id, that hero is selected at that moment:
//
//     picture sample/battles/level_1_2.txt@20 battle.png 1080 1920
//     picture sample/battles/level_1_2.txt@20 moments.png 1080 1920 12 0.1
//     picture sample/battles/level_1_2.txt@20 fight.png 1080 1920 12 0.1 600 650 400 400
//     picture sample/battles/level_1_2.txt@20@hero_thorn_archer chosen.png 1080 1920
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/ConsoleLogger.h"
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/WebRequestSender.h"
#include "engine/assets/Template.h"
#include "engine/draw/Screen.h"
#include "engine/motion/ClipPlayer.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/world/Camera.h"
#include "shell/EntryPoint.h"
#include "shell/Settings.h"
#include "toolkit/screens/ScreenDirector.h"
#include "tools/picture/Battle.h"
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <exception>

using namespace engine;

static void AddSheet(SceneObject& canvas, Assets& assets)
{
    std::vector<std::string> addresses = assets.Addresses<Sprite>();
    for (const auto& atlas : assets.Addresses<Atlas>())
        if (const auto loaded = assets.LoadNow<Atlas>(atlas))
            for (const auto& [name, _] : loaded->All()) addresses.push_back(atlas + "[" + name + "]");

    const Vec2 size = canvas.LocalRect().Size();
    const float cell = std::floor(std::sqrt(size.x * size.y / static_cast<float>(addresses.size() + 20)));
    const int columns = std::max(1, static_cast<int>(size.x / cell));
    for (std::size_t i = 0; i < addresses.size(); i++)
    {
        const auto sprite = assets.LoadNow<Sprite>(addresses[i]);
        if (!sprite) continue;
        const auto add = [&](Vec2 offset, Vec2 area) {
            SceneObject* object = canvas.AddChild(Make<SceneObject>(addresses[i]));
            const auto column = static_cast<float>(i % static_cast<std::size_t>(columns));
            const auto row = static_cast<float>(i / static_cast<std::size_t>(columns));
            const Vec2 place{(column + 0.5f) * cell + offset.x, -(row + 0.5f) * cell + offset.y};
            object->SetAnchoring({{0, 1}, {0, 1}, {0.5f, 0.5f}, place, area});
            return object;
        };
        auto* image = add({0, cell * 0.1f}, {cell * 0.7f, cell * 0.6f})->Add<Image>();
        image->SetSprite(sprite.result);
        image->SetKind(sprite->Border() == Edges{} ? ImageKind::Simple : ImageKind::Sliced);
        image->SetPreserveAspect(true);
        auto* label = add({0, -cell * 0.38f}, {cell * 0.96f, cell * 0.2f})->Add<Label>();
        label->SetText(addresses[i]);
        label->SetAlignment(TextAlignment::Center);
        label->SetWraps(false);
        label->SetAutoSize(true);
        label->SetMinimumFontSize(1);
        label->SetMaximumFontSize(18);
    }
}

// Puts a hero or an enemy onto a meadow.
static SceneObject* AddToMeadow(const SceneObject& unit, Assets& assets)
{
    const auto meadow = assets.LoadNow<Template>("example-unit");
    if (!meadow) throw std::runtime_error(meadow.error);
    return Copy(unit, Copy(*meadow->Root(), nullptr)->FindChild("Place"));
}

static void AddTemplate(SceneObject& canvas, Assets& assets, const std::string& wanted)
{
    const auto at = std::min(wanted.find('@'), wanted.size());
    const auto loaded = assets.LoadNow<Template>(wanted.substr(0, at));
    if (!loaded) throw std::runtime_error(loaded.error);
    const SceneObject& root = *loaded->Root();
    const bool isOfWorld = !root.HasRect() && !root.GetInChildren<Camera>(Inactive::Include).empty();
    const bool isUnit = root.FindChild("Root/Figure");
    SceneObject* copy = isUnit ? AddToMeadow(root, assets) : Copy(root, isOfWorld ? nullptr : &canvas);
    if (!isOfWorld && !isUnit && !root.HasRect())
    {
        // An effect without a rectangle is shown from above, as in a battle.
        copy->SetLocalScale(Vec3{1, 1, 1} * (canvas.LocalRect().height / 4));
        copy->SetLocalRotation(Quat::FromEulerDegrees({-30, 0, 0}));
    }
    if (at == wanted.size()) return;
    const auto clip = assets.LoadNow<Clip>(wanted.substr(at + 1));
    if (!clip) throw std::runtime_error(clip.error);
    copy->GetOrAdd<ClipPlayer>()->Play(clip.result);
}

// Starts the game with the sample's player.
static void StartGame(Engine& engine)
{
    Settings settings = Settings::Load();
    settings.DataFolder.clear();      // saves nothing
    settings.PlatformAddress.clear(); // and plays on no other server
    settings.Device.system = "Android OS 12 / API-31 (S)";
    Settings::Use(settings);
    WebRequestSender::MakeHttpClient("Kelto-Picture");
    EntryPoint::InstallServices(engine);
    const auto start = EntryPoint::RunAllPhases();
    for (; start.IsRunning(); MainLoop::Sleep(0.001)) engine.Frame();
    if (const TaskResult result = start.Get(); !result.success) throw std::runtime_error(result.errorMessage);
}

// Opens a template as a screen. False if it isn't one. A screen that still waits after ten seconds is drawn as it is.
static bool TryOpenScreen(Engine& engine, ManualClock& clock, const std::string& address)
{
    const auto loaded = engine.Part<Assets>().LoadNow<Template>(address);
    if (!loaded || !loaded->Root()->Get<ScreenController>()) return false;
    auto* director = ServicesManager::Get<ScreenDirector>();
    const auto opening = loaded->Root()->Get<ScreenDialogController>() ? director->PushDialogWithAddress(address)
                                                                       : director->PushScreenWithAddress(address);
    for (int frame = 0; frame < 500 && opening.IsRunning(); frame++, clock.Advance(0.02), MainLoop::Sleep(0.001))
        engine.Frame();
    return true;
}

// Draws several moments in rows, scaled down to fit. `part`: the area of the screen, in pixels from the upper left.
static Bitmap TakeMoments(Engine& engine, ManualClock& clock, int count, double seconds, const Rect& part)
{
    auto& screen = engine.Part<Screen>();
    const auto width = static_cast<int>(part.width), height = static_cast<int>(part.height);
    const int columns =
        std::clamp(static_cast<int>(std::lround(std::sqrt(count * part.height / part.width))), 1, count);
    const int each = std::min(width, 1600 / columns), high = height * each / width;
    Bitmap sheet(each * columns, high * ((count + columns - 1) / columns));
    for (int moment = 0; moment < count; moment++)
    {
        engine.Frame();
        Bitmap seen(width, height);
        PutOver(seen, screen.TakePicture(), -static_cast<int>(part.x), -static_cast<int>(part.y));
        PutOver(sheet, Resized(seen, each - 4, high - 4), each * (moment % columns), high * (moment / columns));
        for (double time = 0; time < seconds - 0.001; time += 0.01, clock.Advance(0.01)) engine.Frame();
    }
    return sheet;
}

int main(int count, char** arguments)
try
{
    if (count < 3)
    {
        std::fputs("picture ADDRESS[@CLIP]|--sprites FILE [WIDTH HEIGHT [MOMENTS SECONDS [LEFT TOP WIDTH HEIGHT]]]\n",
                   stderr);
        return 1;
    }
    ServicesManager::Set<EventManager>(Make<EventManager>());
    ServicesManager::Set<Logger>(Make<Logger>())->AddLogger(std::make_shared<ComplaintLogger>());
    const auto engine = Make<Engine>();
    auto& screen = engine->Part<Screen>();
    if (count > 4) screen.SetSize({std::strtof(arguments[3], nullptr), std::strtof(arguments[4], nullptr)});
    screen.SetBackground({0.11f, 0.13f, 0.27f, 1});
    StartGame(*engine);
    auto& assets = engine->Part<Assets>();
    ManualClock clock;

    SceneObject* canvas = engine->ActiveScene()->AddRoot(Make<SceneObject>("Canvas"));
    auto* const canvasComponent = canvas->Add<Canvas>();
    const std::string address = arguments[1];
    const auto number = [&](int index) { return std::strtof(arguments[index], nullptr); };
    const Rect part =
        count > 10 ? Rect{number(7), number(8), number(9), number(10)} : Rect{0, 0, screen.Size().x, screen.Size().y};
    const bool isBattle = address.find(".txt") != std::string::npos;
    if (isBattle)
    {
        const auto advance = [&] { clock.Advance(1.0 / 60), engine->Frame(); };
        PlayBattle(address, advance);
        if (count > 6)
            TakeMoments(*engine, clock, std::atoi(arguments[5]), std::atof(arguments[6]), part).SavePng(arguments[2]);
        else
            screen.TakePicture().SavePng(arguments[2]);
    }
    else if (count > 6)
    {
        canvasComponent->SetReferenceSize(screen.Size());
        engine->Frame();
        AddTemplate(*canvas, assets, address);
        TakeMoments(*engine, clock, std::atoi(arguments[5]), std::atof(arguments[6]), part).SavePng(arguments[2]);
    }
    else if (!isBattle)
    {
        if (address == "--sprites")
            AddSheet(*canvas, assets);
        else if (!TryOpenScreen(*engine, clock, address))
            AddTemplate(*canvas, assets, address);
        for (int frame = 0; frame < 10; frame++) engine->Frame(); // until themes are loaded
        screen.TakePicture().SavePng(arguments[2]);
    }
    engine->Close();
    ServicesManager::DeleteAll();
    WebRequestSender::DisposeHttpClient();
    return 0;
}
catch (const std::exception& exception)
{
    std::fprintf(stderr, "%s\n", exception.what());
    ServicesManager::DeleteAll();
    return 1;
}
