#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "engine/ui/Rectangles.h"
#include "sample/servers/HttpServer.h"
#include "shell/AudioManager.h"
#include "shell/EntryPoint.h"
#include "shell/OverlayManager.h"
#include "shell/QualitySettingsService.h"
#include "shell/Settings.h"
#include "tests/toolkit/ToolkitTest.h"
#include "toolkit/ui/ZorvikText.h"
#include <future>

namespace
{
// The program's start, with a platform that answers as a test wants.
class Start : public ToolkitTest
{
  protected:
    std::atomic<int> status = 200;
    std::atomic<int> timesAsked = 0;
    std::promise<void> answers; // the platform answers only once this is set
    std::shared_future<void> mayAnswer = answers.get_future();
    HttpServer platform{[this](const HttpRequest&) {
        mayAnswer.wait();
        timesAsked++;
        return HttpResponse{status, {}, R"({"clientVars": {"baseCdnUrl": "https://content.example.com"}})"};
    }};

    Start()
    {
        engine->Part<engine::Screen>().SetSize({1080, 1920});
        Settings settings = Settings::Load();
        settings.DataFolder.clear();
        settings.PlatformAddress = platform.Url("");
        Settings::Use(settings);
        Begin();
    }

    ~Start() override
    {
        engine->Close();
        ServicesManager::DeleteAll();
        WebRequestSender::DisposeHttpClient();
        Settings::Use(Settings::Load());
    }

    void Begin()
    {
        WebRequestSender::MakeHttpClient("Test-Client");
        EntryPoint::InstallServices(*engine);
    }

    template <class T>
    T Finish(Task<T> task)
    {
        RunUntil([&] {
            if (task.IsRunning()) Frame(WebRequestSender::IsIdle() ? 0.01 : 0);
            return !task.IsRunning();
        });
        return task.Get();
    }

    std::string TextOf(std::string_view name)
    {
        std::string text = "(none)";
        engine->Walk(engine::Inactive::Skip, [&](const engine::SceneObject& object) {
            if (object.Name() == name)
                if (const auto texts = object.GetInChildren<ZorvikText>(); !texts.empty()) text = texts[0]->Text();
        });
        return text;
    }

    void TapOn(std::string_view name)
    {
        std::optional<Vec2> place;
        engine->Walk(engine::Inactive::Skip, [&](const engine::SceneObject& object) {
            if (object.Name() == name) place = engine::LocalToScreen(object, object.LocalRect().Center());
        });
        ASSERT_TRUE(place);
        Tap(*place);
    }

    void Look(const char* name)
    {
        if (const char* folder = std::getenv("SHOTS"))
            engine->Part<engine::Screen>().TakePicture().SavePng(std::string(folder) + "/" + name + ".png");
    }
};
} // namespace

TEST_F(Start, ShowsTheSplashBeforeAnythingIsKnown)
{
    const auto boot = EntryPoint::Boot();
    RunUntil([&] {
        Frame(0.01);
        return ServicesManager::Has<OverlayManager>() && The<OverlayManager>().IsShowingLoadingOverlay();
    });
    EXPECT_TRUE(boot.IsRunning());
    Frames(50);
    Look("splash");
    answers.set_value();
    EXPECT_TRUE(Finish(boot));
    EXPECT_EQ(timesAsked, 1);
    auto* overlays = ServicesManager::Get<OverlayManager>();
    overlays->RequestHideLoadingOverlay();
    EXPECT_FALSE(overlays->IsShowingLoadingOverlay());
}

TEST_F(Start, TellsWhyTheGameIsClosed)
{
    answers.set_value();
    status = 423;
    engine->Part<engine::Device>().facts.language = "de"; // for which there are no texts
    EXPECT_FALSE(Finish(EntryPoint::Boot()));
    Frames(60);
    EXPECT_EQ(TextOf("Title"), "Back soon");
    EXPECT_EQ(TextOf("Retry"), "Try again");
}

TEST_F(Start, WithoutAnAnswerThePlayerCanTryAgain)
{
    answers.set_value();
    status = 503;
    const auto boot = EntryPoint::Boot();
    RunUntil([&] {
        Frame(WebRequestSender::IsIdle() ? 0.01 : 0);
        return TextOf("Title") == "No connection";
    });
    Frames(60);
    Look("no-answer");
    status = 200;
    TapOn("Retry");
    EXPECT_TRUE(Finish(boot));
}

TEST_F(Start, TellsThatTheRegionIsNotServed)
{
    answers.set_value();
    status = 451;
    EXPECT_FALSE(Finish(EntryPoint::Boot()));
    Frames(60);
    Look("region");
    EXPECT_EQ(TextOf("Title"), "Not here yet");
    EXPECT_EQ(TextOf("Retry"), "(none)"); // trying again wouldn't help
}

TEST_F(Start, ADamagedFileIsReportedWithAWayOut)
{
    answers.set_value();
    const auto folder = std::filesystem::temp_directory_path() / ("kelto-damaged-" + std::to_string(getpid()));
    std::filesystem::copy(GameDataFolders::BesideProgram(), folder);
    std::filesystem::resize_file(folder / "HeroData.bin", 100);
    GameDataService::SetFolders({.BuiltIn = folder});
    EXPECT_FALSE(Finish(EntryPoint::Boot()));
    Frames(60);
    Look("damaged");
    EXPECT_EQ(TextOf("Title"), "Something is damaged");
    EXPECT_EQ(TextOf("Reset"), "Try again");
    std::filesystem::remove_all(folder);
}

TEST_F(Start, SaysSomethingWithoutAnyTexts)
{
    answers.set_value();
    const auto folder = std::filesystem::temp_directory_path() / ("kelto-mute-" + std::to_string(getpid()));
    std::filesystem::copy(GameDataFolders::BesideProgram(), folder);
    std::filesystem::resize_file(folder / "StringData.bin", 100);
    GameDataService::SetFolders({.BuiltIn = folder});
    EXPECT_FALSE(Finish(EntryPoint::Boot()));
    Frames(60);
    Look("mute");
    EXPECT_EQ(TextOf("Title"), "Error");
    EXPECT_EQ(TextOf("Reset"), "Retry");
    std::filesystem::remove_all(folder);
}

TEST_F(Start, ReportsAnUnwritableFolder)
{
    answers.set_value();
    Settings settings = Settings::Current();
    settings.DataFolder = GameDataFolders::BesideProgram() / "HeroData.bin/kelto"; // below a file
    Settings::Use(settings);
    engine->Part<engine::Folders>().writable = settings.DataFolder;
    EXPECT_FALSE(Finish(EntryPoint::Boot()));
    Frames(60);
    Look("folder");
    EXPECT_EQ(TextOf("Title"), "That didn't work");
    EXPECT_NE(TextOf("Body").find(settings.DataFolder), std::string::npos) << TextOf("Body");
    EXPECT_EQ(TextOf("Reset"), "Try again");
}

TEST_F(Start, RestartsInTheSameEngineAsOftenAsNeeded)
{
    answers.set_value();
    // The program's events outlive the services.
    const auto lasting = Make<LastingEvents>();
    for (int run = 0; run < 3; run++)
    {
        ASSERT_TRUE(Finish(EntryPoint::Boot()));
        auto* audio = ServicesManager::Get<AudioManager>();
        if (run == 0) audio->ChangeMusicVolume(0.3f);
        EXPECT_FLOAT_EQ(audio->GetMusicVolume(), 0.3f);
        EXPECT_EQ(engine->Part<engine::Screen>().IsFullScreen(), run > 0);
        The<QualitySettingsService>().SetFullScreenModePreference(FullScreenMode::FullScreenWindow);
        const std::string session = EntryPoint::GetLoadingSessionId();
        EntryPoint::RestartGame();
        EXPECT_TRUE(EntryPoint::IsRestartAskedFor());
        EntryPoint::EndRun(*engine);
        EXPECT_FALSE(EntryPoint::IsRestartAskedFor());
        EXPECT_EQ(FlowCore::RunningCount(), 0u);
        EXPECT_NE(EntryPoint::GetLoadingSessionId(), session);
        ServicesManager::Share<EventManager>(lasting.get());
        Begin();
    }
}
