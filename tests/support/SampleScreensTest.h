#pragma once
// The sample's game as its player sees it: logged in to a game server of its own, with the home screen open. Taps and
// waits do the rest.
//
//     TapOn(On(director->GetCurrentScreen(), "Tabs/Heroes"));
//     Settle("heroes");
//     EXPECT_EQ(director->GetCurrentScreenKey(), "barracks");
//
// SHOTS=FOLDER in the environment draws a picture each time that something has settled, "heroes.png". For replies made
// by hand, see tests/net/GameServer.h; for tests without screens, SampleGameTest.h.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/schema/navigation_generated.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/TimeService.h"
#include "engine/device/Preferences.h"
#include "engine/ui/Rectangles.h"
#include "net/ServerCommunicator.h"
#include "services/store/StoreService.h"
#include "tests/support/SampleGameTest.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/PopupPrioritizer.h"
#include <filesystem>

class SampleScreens : public SampleGame
{
  protected:
    ScreenDirector* director = ServicesManager::Get<ScreenDirector>();

    // Calendars and offers that open by themselves, once a day.
    enum class Popups
    {
        SeenToday,
        Come
    };

    explicit SampleScreens(Popups popups = Popups::SeenToday, const char* language = Language()) : SampleGame(language)
    {
        if (!FindClass("HomeScreen")) return; // tests of lower layers have no home screen
        if (popups == Popups::SeenToday) SeeTodaysPopups();
        director->PushScreenWithAddress("ui-screen-home").Forget();
        Settle("home");
    }

    void SeeTodaysPopups()
    {
        std::vector<PopupPrioritizer::TriggeredPopupData> seen;
        const auto* popups = The<GameDataService>().GetResource<SO_PopupPriorityData>();
        for (const auto id : popups->GetKeys())
            if (const int times = popups->GetItem(id)->RepeatNum; times > 0)
                seen.push_back({std::string(id), std::to_string(TimeService::UTCNow().FileTime()), times});
        engine->Part<engine::Preferences>().Set("popup_data", WriteJson(seen));

        for (const auto& [id, offer] : The<AbGameDataService>().GetDictionary<SO_StoreOfferData>())
            if (offer->PopUpFlags != data::StorePopupFlags::NONE)
                Finish(The<net::ServerCommunicator>().UpdatePopUpOffer(offer->Id));
        Finish(The<StoreService>().RefreshActiveOfferIds());
    }

    // Waits until requests are answered, no button's action is running, and no screen or dialog is loading.
    void Settle(const char* name)
    {
        const auto isBusy = [this] {
            return !WebRequestSender::IsIdle() || ZorvikButton::IsPerformingAction() ||
                   (director && director->IsLoadingScreenOrDialog());
        };
        for (double calm = 0; calm < 0.6; calm = isBusy() ? 0 : calm + oneFrame)
        {
            RunUntil(&WebRequestSender::IsIdle);
            Frame(oneFrame);
        }
        if (const char* folder = std::getenv("SHOTS"))
        {
            std::filesystem::create_directories(folder);
            engine->Part<engine::Screen>().TakePicture().SavePng(std::string(folder) + "/" + name + ".png");
        }
    }

    static engine::SceneObject* On(ScreenController* screen, const char* path)
    {
        if (!screen)
            throw std::runtime_error("No dialog has come with " + std::string(path) + ": " +
                                     The<ScreenDirector>().GetCurrentScreenKey() + " is open");
        return screen->Host()->FindChild(path);
    }

    void TapOn(const engine::SceneObject* object)
    {
        ASSERT_TRUE(object);
        Tap(engine::LocalToScreen(*object, object->LocalRect().Center()).value());
    }

    // Restores the connection, and presses the button that lets the player go on.
    void Reconnect()
    {
        MakeTrouble("over");
        const engine::SceneObject* button = nullptr;
        engine->Walk(engine::Inactive::Skip, [&](const engine::SceneObject& object) {
            if (object.Name() == "Retry") button = &object;
        });
        TapOn(button);
    }
};
