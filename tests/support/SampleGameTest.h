#pragma once
// The sample's game without its screens: started, and logged in to a game server of its own.
//
//     Finish(The<StoreService>().RefreshActiveOfferIds());
//     Finish(DebugCommand::RunLine("Unlock all Levels"));
//     Win("level_1_1");
//
// Tests of screens begin with SampleScreensTest.h; for replies made by hand, see tests/net/GameServer.h.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/WebRequestSender.h"
#include "net/PlayerLaunch.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "shell/EntryPoint.h"
#include "shell/Settings.h"
#include "tests/support/Amounts.h"
#include "tests/toolkit/ToolkitTest.h"

class SampleGame : public ToolkitTest
{
  protected:
    static const char* Language() { return std::getenv("FRENCH") ? "fr" : "en"; }

    explicit SampleGame(const char* language = Language())
    {
        clock.SetUtcTicks(DateTime(2026, 1, 6, 20).Ticks()); // a Tuesday: weekends have events and offers of their own
        engine->Part<engine::Screen>().SetSize(SizeOfScreen());
        Settings settings = Settings::Load();
        settings.DataFolder.clear(); // each test starts from scratch
        settings.Device.system = "Android OS 12 / API-31 (S)";
        settings.Device.insetTop = 90;
        settings.Device.language = language;
        Settings::Use(settings);
        DebugCommand::Allow(true);
        WebRequestSender::MakeHttpClient("Test-Client");
        EntryPoint::InstallServices(*engine);
        const TaskResult start = Finish(EntryPoint::RunAllPhases());
        EXPECT_TRUE(start.success) << start.errorMessage;
    }

    ~SampleGame() override
    {
        engine->Close();
        ServicesManager::DeleteAll();
        WebRequestSender::DisposeHttpClient();
        DebugCommand::Allow(false);
    }

    // SIZE=1920x1080 in the environment runs everything on a wide screen, FRENCH=1 in the other language.
    static Vec2 SizeOfScreen()
    {
        int width = 1080, height = 1920;
        if (const char* size = std::getenv("SIZE")) std::sscanf(size, "%dx%d", &width, &height);
        return {static_cast<float>(width), static_cast<float>(height)};
    }

    // Requests to a server take real time, so the test's clock waits for them.
    template <class T>
    T Finish(Task<T> task)
    {
        RunUntil([&] {
            if (task.IsRunning()) Frame(WebRequestSender::IsIdle() ? oneFrame : 0);
            return !task.IsRunning();
        });
        EXPECT_TRUE(task.IsDone())
            << "the flow still waits, or has ended without a result: a refused request does that";
        return task.Get();
    }

    // Ends a battle as if it had been fought, with all heroes or with this team.
    std::shared_ptr<gamemsg::EndBattleResponseT> Win(const std::string& level, int stars = 3, HeroUniqueIds team = {})
    {
        auto& world = The<WorldService>();
        if (team.empty()) team = The<HeroService>().GetAllOwnedHeroUniqueIds();
        const auto start = Finish(world.StartBattle(level, false, team));
        EXPECT_EQ(start->Result, gamemsg::StartBattleResult::Started) << level;
        sim::BattleLog log{.levelId = level, .durationInSecs = 125};
        log.playerLogs.push_back({.playerId = "me", .won = true, .starsEarned = stars});
        return Finish(world.EndBattle(start->BattleId, "me", log));
    }

    // What battles and offers cost and bring, by the game data: PriceOf("offer_energy").at("hard_currency")
    static int EnergyFor(const char* level) { return AmountsIn(Level::GetLevelData(level)->Cost).at("energy"); }
    static Amounts PriceOf(const char* offer) { return AmountsIn(OfferRow(offer).Price); }
    static Amounts ItemsOf(const char* offer) { return AmountsIn(OfferRow(offer).Items); }
    static const data::StoreOfferDataT& OfferRow(const char* offer)
    {
        return *The<AbGameDataService>().GetItem<SO_StoreOfferData>(offer);
    }

    void MakeTrouble(const std::string& kind) // kinds: see SampleGameServer.h
    {
        const std::string trouble = net::PlayerLaunch::Address() + "/trouble/" + kind;
        EXPECT_EQ(Finish(WebRequestSender::SendHttpRequest({"GET", trouble}))->status, 200);
    }

    // Lets time pass. Requests to servers are answered then, too.
    void Wait(double seconds)
    {
        for (double time = 0; time < seconds; time += oneFrame)
        {
            RunUntil(&WebRequestSender::IsIdle);
            Frame(oneFrame);
        }
    }

    // Like Wait, but on a slow line: the clock runs on while replies are on their way.
    void WaitOnSlowLine(double seconds)
    {
        constexpr double step = 0.2;
        for (double time = 0; time < seconds; time += step, MainLoop::Sleep(0.001)) Frame(step);
    }
};
