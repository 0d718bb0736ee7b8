#pragma once
// The sample's game as its player has it: he is logged in to a game server of his own, and the home screen is open. Taps
// and waits do the rest.
//
//     TapOn(On(director->GetCurrentScreen(), "Home/Tabs/Heroes"));
//     Settle("heroes");
//     EXPECT_EQ(director->GetCurrentScreenKey(), "heroes");
//
// SHOTS=FOLDER in the environment draws a picture each time that something has settled, "heroes.png". What the server
// answers by hand is for tests/net/GameServer.h.
#include "ZorvikCore/WebRequestSender.h"
#include "engine/ui/Rectangles.h"
#include "shell/EntryPoint.h"
#include "shell/Settings.h"
#include "tests/toolkit/ToolkitTest.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"

class SampleScreens : public ToolkitTest
{
  protected:
    ScreenDirector* director = nullptr;

    SampleScreens()
    {
        engine->Part<engine::Screen>().SetSize({1080, 1920});
        Settings settings = Settings::Load();
        settings.DataFolder.clear(); // each test begins anew
        settings.Device.system = "Android OS 12 / API-31 (S)";
        settings.Device.insetTop = 90;
        Settings::Use(settings);
        WebRequestSender::MakeHttpClient("Test-Client");
        EntryPoint::InstallServices(*engine);
        Finish(EntryPoint::RunAllPhases());
        director = ServicesManager::Get<ScreenDirector>();
        if (!FindClass("HomeScreen")) return; // tests of the layers below it
        director->PushScreenWithAddress("ui-screen-home").Forget();
        Settle("home");
    }

    ~SampleScreens() override
    {
        engine->Close();
        ServicesManager::DeleteAll();
        WebRequestSender::DisposeHttpClient();
    }

    // What is asked of a server takes real time, so the test's clock waits for it.
    template <class T>
    void Finish(Task<T> task)
    {
        RunUntil([&] {
            if (task.IsRunning()) Frame(WebRequestSender::IsIdle() ? 0.01 : 0);
            return !task.IsRunning();
        });
        EXPECT_FALSE(task.IsRunning());
    }

    // Also what is asked of a server is answered then, and no button is at work any more.
    void Settle(const char* name)
    {
        Frames(60);
        while (!WebRequestSender::IsIdle() || ZorvikButton::IsPerformingAction())
        {
            RunUntil(&WebRequestSender::IsIdle);
            Frames(60);
        }
        if (const char* folder = std::getenv("SHOTS"))
            engine->Part<engine::Screen>().TakePicture().SavePng(std::string(folder) + "/" + name + ".png");
    }

    static engine::SceneObject* On(ScreenController* screen, const char* path)
    {
        return screen->Host()->FindChild(path);
    }

    void TapOn(const engine::SceneObject* object)
    {
        ASSERT_TRUE(object);
        Tap(engine::LocalToScreen(*object, object->LocalRect().Center()).value());
    }
};
