#pragma once
// The sample's game as a player has it: the home screen is open, taps and waits do the rest.
//
//     TapOn(On(director->GetCurrentScreen(), "Home/Tabs/Heroes"));
//     Settle("heroes");
//     EXPECT_EQ(director->GetCurrentScreenKey(), "heroes");
//
// SHOTS=FOLDER in the environment draws a picture each time that something has settled, "heroes.png". Who asks a game
// server takes the player of tests/net/GameServer.h.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "ZorvikCore/WebRequestSender.h"
#include "engine_layer/AppLoopEvents.h"
#include "engine_layer/DevicePerformanceCapabilities.h"
#include "engine_layer/GameDataTexts.h"
#include "engine_layer/screens/ScreenDirector.h"
#include "tests/engine_layer/ToolkitTest.h"

class SampleScreens : public ToolkitTest
{
  protected:
    ScreenDirector* director = nullptr;

    SampleScreens()
    {
        engine->Part<AppLoopEventSource>();
        engine->Part<engine::Device>().facts.system = "Android OS 12 / API-31 (S)";
        engine->Part<engine::Device>().facts.insetTop = 90;
        engine->Part<engine::Screen>().SetSize({1080, 1920});
        auto* gameData = ServicesManager::Set<GameDataService>(Make<GameDataService>());
        std::vector<Task<bool>> loads; // side by side
        for (const data::Family* family : data::AllFamilies()) loads.push_back(gameData->LoadFamily(family, true));
        for (const auto& load : loads) Finish(load);
        ServicesManager::Set<LocalizationService>(Make<LocalizationService>());
        Finish(GameDataTexts::Speak(data::Language::English));
        ServicesManager::Set<DevicePerformanceCapabilities>(Make<DevicePerformanceCapabilities>());
        director = ServicesManager::Set<ScreenDirector>(Make<ScreenDirector>());
        Finish(director->Load());
        director->PushScreenWithAddress("ui-screen-home").Forget();
        Settle("home");
    }

    ~SampleScreens() override
    {
        ServicesManager::Delete<ScreenDirector>();
        ServicesManager::Delete<LocalizationService>();
        ServicesManager::Delete<GameDataService>();
    }

    template <class T>
    void Finish(Task<T> task)
    {
        for (int i = 0; i < 2000 && task.IsRunning(); i++, usleep(500)) Frame(0.01);
        EXPECT_FALSE(task.IsRunning());
    }

    // Also what is asked of a server is answered then.
    void Settle(const char* name)
    {
        Frames(60);
        if (!WebRequestSender::IsIdle())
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
