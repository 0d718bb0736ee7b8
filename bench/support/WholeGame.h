#pragma once
// The whole game with the sample's player. Start it in the project's folder. Its frames can be shown in an invisible
// window, painted as on a machine without a graphics card.
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/WebRequestSender.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "shell/EntryPoint.h"
#include "shell/Settings.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/ui/ThemeService.h"
#include <cstdlib>

struct WholeGame
{
    ManualClock clock;
    Owned<engine::Engine> engine;
    engine::Screen* screen = nullptr;

    WholeGame()
    {
        ServicesManager::Set<EventManager>(Make<EventManager>());
        engine = Make<engine::Engine>();
        screen = &engine->Part<engine::Screen>();
        screen->SetSize({1080, 1920});
        engine->Part<engine::Assets>().AddFolder("sample/assets");
        ServicesManager::Set<ResourceCache>(Make<ResourceCache>());
        ServicesManager::Set<ThemeService>(Make<ThemeService>());
        Settings settings = Settings::Load();
        settings.DataFolder.clear();
        Settings::Use(settings);
        WebRequestSender::MakeHttpClient("Bench-Client");
        EntryPoint::InstallServices(*engine);
        Finish(EntryPoint::RunAllPhases());
    }

    WholeGame(const WholeGame&) = delete;

    ~WholeGame()
    {
        engine->Close();
        ServicesManager::DeleteAll();
        engine.reset();
        WebRequestSender::DisposeHttpClient();
    }

    // Opens a window with a phone's resolution.
    void OpenWindow()
    {
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        screen->OpenWindow("Bench");
        screen->SetSize({1080, 1920}); // even if the driver's display is smaller
    }

    void Frame()
    {
        clock.Advance(1.0 / 60);
        engine->Frame();
    }

    template <class T>
    void Finish(Task<T> task)
    {
        while (task.IsRunning())
        {
            if (WebRequestSender::IsIdle()) clock.Advance(0.01);
            engine->Frame();
        }
    }
};
