#pragma once
// A canvas of 1000 x 1000 pixels and units, and a finger.
#include "ZorvikCore/Clock.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Pointers.h"
#include "tests/support/Support.h"

class InterfaceTest : public testing::Test
{
  protected:
    ManualClock clock;
    Owned<engine::Engine> engine = Make<engine::Engine>();
    engine::Input& input = engine->Part<engine::Input>();
    engine::Pointers& pointers = engine->Part<engine::Pointers>();
    engine::SceneObject* canvas = engine->ActiveScene()->AddRoot(Make<engine::SceneObject>("Canvas"));

    InterfaceTest()
    {
        engine->Part<engine::Screen>().SetSize({1000, 1000});
        auto canvasComponent = Make<engine::Canvas>();
        canvasComponent->SetReferenceSize({1000, 1000});
        canvas->AddComponent(std::move(canvasComponent));
    }

    ~InterfaceTest() override { engine->Close(); }

    // Adds an object that receives the pointer. `place` counts from the lower left of its parent.
    static engine::SceneObject* Box(engine::SceneObject* parent, const char* name, engine::Rect place)
    {
        auto box = Make<engine::SceneObject>(name);
        box->SetAnchoring({{0, 0}, {0, 0}, {0, 0}, place.Min(), place.Size()});
        box->Add<engine::TouchArea>();
        return parent->AddChild(std::move(box));
    }

    void Frame(double seconds = 0.1)
    {
        clock.Advance(seconds);
        engine->Frame();
    }

    void Touch(engine::TouchPhase phase, Vec2 position)
    {
        input.Touch(1, phase, position);
        Frame();
    }

    void Tap(Vec2 position)
    {
        Touch(engine::TouchPhase::Began, position);
        Touch(engine::TouchPhase::Ended, position);
    }
};
