// Draws a template as a player would see it, or a sheet of all sprites. One for the world brings its camera.
//
//     picture ui-screen-home home.png 1080 1920
//     picture --sprites sprites.png
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "platform/assets/Template.h"
#include "platform/draw/Screen.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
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
        label->SetAutoSize(true);
        label->SetMinimumFontSize(10);
        label->SetMaximumFontSize(18);
    }
}

// Mistakes in assets are told where the picture was asked for.
class Complaints : public ILogger
{
    static void Print(std::string_view text, const LogFields& data)
    {
        std::string line(text);
        for (const auto& [name, value] : data) line += "  " + name + ": " + value;
        std::fprintf(stderr, "%s\n", line.c_str());
    }

    void OnDestroy() override {}
    void LogConsole(std::string_view) override {}
    void LogInfo(std::string_view, Owner, ReportingMethod, const LogFields&) override {}
    void LogWarning(std::string_view text, Owner, ReportingMethod, const LogFields& data) override
    {
        Print(text, data);
    }
    void LogError(std::string_view text, Owner, ReportingMethod, const LogFields& data) override { Print(text, data); }
    void LogException(const std::exception_ptr&, std::string_view text, Owner, ReportingMethod,
                      const LogFields& data) override
    {
        Print(text, data);
    }
};

int main(int count, char** arguments)
try
{
    if (count < 3)
    {
        std::fputs("picture ADDRESS|--sprites FILE [WIDTH HEIGHT]\n", stderr);
        return 1;
    }
    ServicesManager::Set<EventManager>(Make<EventManager>());
    ServicesManager::Set<Logger>(Make<Logger>())->AddLogger(std::make_shared<Complaints>());
    const auto engine = Make<Engine>();
    auto& screen = engine->Part<Screen>();
    if (count > 4) screen.SetSize({std::strtof(arguments[3], nullptr), std::strtof(arguments[4], nullptr)});
    screen.SetBackground({0.11f, 0.13f, 0.27f, 1});
    auto& assets = engine->Part<Assets>();
    assets.AddFolder("sample/assets");

    SceneObject* canvas = engine->ActiveScene()->AddRoot(Make<SceneObject>("Canvas"));
    canvas->Add<Canvas>();
    const std::string address = arguments[1];
    if (address == "--sprites")
        AddSheet(*canvas, assets);
    else
    {
        const auto loaded = assets.LoadNow<Template>(address);
        if (!loaded) throw std::runtime_error(loaded.error);
        Copy(*loaded->Root(), loaded->Root()->HasRect() ? canvas : nullptr);
    }
    for (int frame = 0; frame < 3; frame++) engine->Frame();
    screen.TakePicture().SavePng(arguments[2]);
    engine->Close();
    ServicesManager::DeleteAll();
    return 0;
}
catch (const std::exception& exception)
{
    std::fprintf(stderr, "%s\n", exception.what());
    return 1;
}
