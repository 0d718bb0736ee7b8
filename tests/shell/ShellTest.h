#pragma once
// The sample's game with its overlays. SHOTS=FOLDER in the environment draws a picture at each Look, "error.png".
#include "engine/ui/Rectangles.h"
#include "shell/OverlayManager.h"
#include "tests/support/SampleGameTest.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"

class ShellTest : public SampleGame
{
  protected:
    OverlayManager* overlays = ServicesManager::Get<OverlayManager>();

    void Look(const char* name)
    {
        const char* folder = std::getenv("SHOTS");
        if (folder) engine->Part<engine::Screen>().TakePicture().SavePng(std::string(folder) + "/" + name + ".png");
    }

    // An object anywhere below the overlays, by its name; only what can be seen.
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
        Frames(30);
    }
};
