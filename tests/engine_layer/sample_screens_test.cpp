#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "engine_layer/AppLoopEvents.h"
#include "engine_layer/DevicePerformanceCapabilities.h"
#include "engine_layer/GameDataTexts.h"
#include "engine_layer/screens/ScreenDirector.h"
#include "engine_layer/ui/ZorvikText.h"
#include "engine_layer/ui/lists/ScrollViewContentController.h"
#include "platform/audio/Audio.h"
#include "platform/ui/DropDown.h"
#include "platform/ui/InputField.h"
#include "platform/ui/Rectangles.h"
#include "tests/engine_layer/ToolkitTest.h"

using namespace engine;

namespace
{
class SampleScreens : public ToolkitTest
{
  protected:
    ScreenDirector* director = nullptr;

    SampleScreens()
    {
        engine->Part<AppLoopEventSource>();
        engine->Part<Device>().facts.system = "Android OS 12 / API-31 (S)";
        engine->Part<Device>().facts.insetTop = 90;
        engine->Part<Screen>().SetSize({1080, 1920});
        auto* gameData = ServicesManager::Set<GameDataService>(Make<GameDataService>());
        Finish(gameData->LoadFBResource<SO_HeroData>());
        Finish(gameData->LoadFBResource<SO_ElementsData>());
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

    void Settle(const char* name)
    {
        Frames(60);
        if (const char* folder = std::getenv("SHOTS"))
            engine->Part<Screen>().TakePicture().SavePng(std::string(folder) + "/" + name + ".png");
    }

    SceneObject* On(ScreenController* screen, const char* path) { return screen->Host()->FindChild(path); }

    void TapOn(const SceneObject* object)
    {
        ASSERT_TRUE(object);
        Tap(LocalToScreen(*object, object->LocalRect().Center()).value());
    }
};
} // namespace

TEST_F(SampleScreens, HeroesAreListedAndTellAboutThemselves)
{
    TapOn(On(director->GetCurrentScreen(), "Home/Tabs/Heroes"));
    Settle("heroes");
    EXPECT_EQ(director->GetCurrentScreenKey(), "heroes");
    const auto cells = director->GetCurrentScreen()->Host()->GetInChildren<ScrollViewContentCell>();
    ASSERT_EQ(cells.size(), 10);
    TapOn(cells.front()->Host());
    Settle("hero");
    EXPECT_EQ(director->GetCurrentDialogKey(), "hero_card");
    EXPECT_EQ(On(director->GetCurrentDialog(), "Panel/Header/Title")->Get<ZorvikText>()->Text(), "Dawn Cleric");
    EXPECT_EQ(On(director->GetCurrentDialog(), "Panel/Stats")->ChildCount(), 3u);
    TapOn(On(director->GetCurrentDialog(), "Panel/Close"));
    Settle("closed");
    TapOn(On(director->GetCurrentScreen(), "Back"));
    Settle("back");
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(SampleScreens, TextsFollowTheChosenLanguage)
{
    TapOn(On(director->GetCurrentScreen(), "Home/Settings"));
    Settle("options");
    TapOn(On(director->GetCurrentDialog(), "Panel/Rows/Language/DropDown"));
    Settle("languages");
    TapOn(director->GetCanvas()->Host()->GetInChildren<DropDownItem>().back()->Host());
    Settle("french");
    const auto textOf = [this](ScreenController* screen, const char* path) {
        return On(screen, path)->Get<ZorvikText>()->Text();
    };
    EXPECT_EQ(textOf(director->GetCurrentScreen(), "Home/Tabs/Home/Text"), "Accueil");
    EXPECT_EQ(textOf(director->GetCurrentDialog(), "Panel/Header/Title"), "Réglages");
    EXPECT_EQ(textOf(director->GetCurrentDialog(), "Panel/Rows/Name/Input/Room/Hint"), "Écris ici");
    EXPECT_EQ(LocalizationService::GetPlayerLanguageChoice(), static_cast<int>(data::Language::French));
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(SampleScreens, OptionsAreRemembered)
{
    TapOn(On(director->GetCurrentScreen(), "Home/Settings"));
    Settle("options");
    const SceneObject* rows = On(director->GetCurrentDialog(), "Panel/Rows");
    TapOn(rows->FindChild("Name/Input"));
    input.Type("\b\b\b\b\bAda");
    Frames(1);
    TapOn(rows->FindChild("Music/Slider")); // in its middle
    TapOn(rows->FindChild("Notes/Switch"));
    TapOn(On(director->GetCurrentDialog(), "Panel/Header/Close"));
    Settle("named");
    EXPECT_EQ(On(director->GetCurrentScreen(), "Home/Player/Name")->Get<ZorvikText>()->Text(), "Ada");
    EXPECT_NEAR(engine->Part<Audio>().StoredSongVolume().value_or(1), 0.5f, 0.01f);

    TapOn(On(director->GetCurrentScreen(), "Home/Settings"));
    Settle("again");
    rows = On(director->GetCurrentDialog(), "Panel/Rows");
    EXPECT_EQ(rows->FindChild("Name/Input")->Get<InputField>()->Text(), "Ada");
    EXPECT_NEAR(rows->FindChild("Music/Slider")->Get<Slider>()->Value(), 0.5f, 0.01f);
    EXPECT_FALSE(rows->FindChild("Notes/Switch")->Get<Toggle>()->On());
    EXPECT_EQ(TestLog::Complaints(), "");
}
