#pragma once
// The sample's game with its overlays. SHOTS=FOLDER in the environment draws pictures at each Look, "error.png" and
// "error-wide.png"; with FRENCH=1 in the other language.
#include "engine/ui/Rectangles.h"
#include "shell/OverlayManager.h"
#include "tests/support/SampleGameTest.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"

class ShellTest : public SampleGame
{
  protected:
    OverlayManager* overlays = ServicesManager::Get<OverlayManager>();

    void Look(const std::string& name)
    {
        const char* folder = std::getenv("SHOTS");
        if (!folder) return;
        auto& screen = engine->Part<engine::Screen>();
        screen.TakePicture().SavePng(folder + ("/" + name) + ".png");
        screen.SetSize({1920, 1080});
        Frame(0);
        Frame(0);
        screen.TakePicture().SavePng(folder + ("/" + name) + "-wide.png");
        screen.SetSize({1080, 1920});
        Frame(0);
    }

    // Finds an active object by its name, wherever it is.
    engine::SceneObject* Find(std::string_view name)
    {
        engine::SceneObject* found = nullptr;
        engine->Walk(engine::Inactive::Skip, [&](const engine::SceneObject& object) {
            if (object.Name() == name) found = const_cast<engine::SceneObject*>(&object);
        });
        return found;
    }

    std::string TextOf(std::string_view name)
    {
        const auto* object = Find(name);
        const auto texts = object ? object->GetInChildren<ZorvikText>() : std::vector<ZorvikText*>();
        return texts.empty() ? "(none)" : texts.front()->Text();
    }

    void TapOn(std::string_view name)
    {
        const auto* object = Find(name);
        ASSERT_TRUE(object) << name;
        Tap(engine::LocalToScreen(*object, object->LocalRect().Center()).value());
        Frames(25); // the next tap still counts as a double tap
    }
};
