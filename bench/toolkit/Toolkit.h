#pragma once
// The sample's assets and themes, and an empty canvas. Run from the project's folder.
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Event.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Canvas.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/ui/ThemeService.h"

struct Toolkit
{
    ManualClock clock;
    Owned<engine::Engine> engine;
    engine::Assets* assets = nullptr;
    engine::SceneObject* canvas = nullptr;

    Toolkit()
    {
        ServicesManager::Set<EventManager>(Make<EventManager>());
        ServicesManager::Set<ResourceCache>(Make<ResourceCache>());
        ServicesManager::Set<ThemeService>(Make<ThemeService>());
        engine = Make<engine::Engine>();
        assets = &engine->Part<engine::Assets>();
        assets->AddFolder("sample/assets");
        canvas = engine->ActiveScene()->AddRoot(Make<engine::SceneObject>("Canvas"));
        canvas->Add<engine::Canvas>();
    }

    Toolkit(const Toolkit&) = delete;

    ~Toolkit()
    {
        engine->Close();
        engine.reset();
        ServicesManager::DeleteAll();
    }

    void Frame()
    {
        clock.Advance(1.0 / 60);
        engine->Frame();
    }
};
