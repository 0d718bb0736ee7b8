#pragma once
// The sample's assets and themes, a canvas, a finger, and templates written in the test.
#include "engine_layer/ui/ThemeService.h"
#include "platform/assets/Template.h"
#include "tests/platform/InterfaceTest.h"
#include <filesystem>
#include <fstream>

class ToolkitTest : public InterfaceTest
{
  protected:
    engine::Assets& assets = engine->Part<engine::Assets>();
    ThemeService* themes = ServicesManager::Set<ThemeService>(Make<ThemeService>());

    ToolkitTest()
    {
        const auto program = std::filesystem::read_symlink("/proc/self/exe"); // in build/test
        assets.AddFolder(program.parent_path() / "../../sample/assets");
    }

    ~ToolkitTest() override
    {
        engine->Close();
        ServicesManager::Delete<ThemeService>();
    }

    // Onto the canvas.
    engine::SceneObject* Open(const std::string& json)
    {
        const auto folder = std::filesystem::temp_directory_path() / ("kelto-toolkit-" + std::to_string(getpid()));
        const std::string address = "test-" + std::to_string(_count++);
        std::filesystem::create_directories(folder);
        std::ofstream(folder / (address + ".template.json")) << json;
        assets.AddFolder(folder);
        const auto loaded = assets.LoadNow<engine::Template>(address);
        std::filesystem::remove_all(folder);
        EXPECT_TRUE(loaded) << loaded.error;
        return loaded ? engine::Copy(*loaded->Root(), canvas) : nullptr;
    }

    void Frames(int count)
    {
        for (int i = 0; i < count; i++) Frame(0.01);
    }

  private:
    int _count = 0;
};
