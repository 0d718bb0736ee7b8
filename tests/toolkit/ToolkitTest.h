#pragma once
// The sample's assets and themes, a canvas, a finger, and templates written in the test.
#include "engine/assets/Template.h"
#include "tests/engine/InterfaceTest.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/ui/ThemeService.h"
#include <filesystem>
#include <fstream>

class ToolkitTest : public InterfaceTest
{
  protected:
    // The length of a frame on a slow phone, in seconds. Whole games are played in the tests: with shorter frames they
    // would take much longer.
    static constexpr double oneFrame = 1 / 30.0;

    engine::Assets& assets = engine->Part<engine::Assets>();
    ResourceCache* cache = ServicesManager::Set<ResourceCache>(Make<ResourceCache>());
    ThemeService* themes = ServicesManager::Set<ThemeService>(Make<ThemeService>());

    ToolkitTest()
    {
        const auto program = std::filesystem::read_symlink("/proc/self/exe"); // in build/test
        engine::Assets::sharedFolder = program.parent_path() / "../../sample/assets";
        assets.AddFolder(engine::Assets::sharedFolder);
    }

    ~ToolkitTest() override
    {
        engine->Close();
        ServicesManager::Delete<ThemeService>();
        ServicesManager::Delete<ResourceCache>();
        std::filesystem::remove_all(_folder);
    }

    void AddTemplate(const std::string& address, const std::string& json)
    {
        std::filesystem::create_directories(_folder);
        std::ofstream(_folder / (address + ".template.json")) << json;
        assets.AddFolder(_folder);
    }

    // Puts a template onto the canvas.
    engine::SceneObject* Open(const std::string& json)
    {
        AddTemplate("test", json);
        const auto loaded = assets.LoadNow<engine::Template>("test");
        EXPECT_TRUE(loaded) << loaded.error;
        return loaded ? engine::Copy(*loaded->Root(), canvas) : nullptr;
    }

    void Frames(int count)
    {
        for (int i = 0; i < count; i++) Frame(0.01);
    }

  private:
    const std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / ("kelto-toolkit-" + std::to_string(getpid()));
};
