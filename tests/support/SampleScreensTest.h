#pragma once
// The sample's game as its player has it: he is logged in to a game server of his own, and the home screen is open. Taps
// and waits do the rest.
//
//     TapOn(On(director->GetCurrentScreen(), "Home/Tabs/Heroes"));
//     Settle("heroes");
//     EXPECT_EQ(director->GetCurrentScreenKey(), "heroes");
//
// SHOTS=FOLDER in the environment draws a picture each time that something has settled, "heroes.png". What the server
// answers by hand is for tests/net/GameServer.h; what needs no screens for SampleGameTest.h.
#include "engine/ui/Rectangles.h"
#include "tests/support/SampleGameTest.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"

class SampleScreens : public SampleGame
{
  protected:
    ScreenDirector* director = ServicesManager::Get<ScreenDirector>();

    SampleScreens()
    {
        if (!FindClass("HomeScreen")) return; // tests of the layers below it
        director->PushScreenWithAddress("ui-screen-home").Forget();
        Settle("home");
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
