#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "battle/visuals/HeroBarracksView.h"
#include "net/ServerCommunicator.h"
#include "services/above/TutorialEvents.h"
#include "services/collectibles/NftService.h"
#include "services/heroes/HeroService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/Tagger.h"
#include "ui/collectibles/HeroPreviewScreen.h"
#include "ui/collectibles/SummonResultsScreenController.h"
#include "ui/collectibles/SummonResultsView.h"
#include "ui/collectibles/SummonScreen.h"
#include "ui/collectibles/spare/SummonResultsScreen.h"
#include "ui/collectibles/spare/SummonedHeroCells.h"
#include "ui/collectibles/spare/SummoningScreen.h"
#include "ui/collectibles/spare/TimelineTracks.h"
#include <filesystem>
#include <fstream>

using namespace engine;
using collectibles::HeroPreviewScreen;
using collectibles::SummonResultsScreenController;

namespace
{
struct Witness : Object
{
    int heroes = 0;
    void OnShown() { heroes++; }
};

class Summon : public SampleScreens
{
  protected:
    Owned<Witness> witness = Make<Witness>();

    Summon() { TutorialEvents::SummonedHeroShown::RegisterListener<&Witness::OnShown>(witness.get()); }

    void Open(const char* book, const char* hero)
    {
        gamemsg::RewardT reward;
        reward.Id = hero;
        Finish(SummonResultsScreenController::Show(book, std::make_shared<const gamemsg::RewardT>(reward)));
        Settle("book");
    }

    const SceneObject* Part(const char* path) const { return On(director->GetCurrentScreen(), path); }

    void Choose(const char* book)
    {
        TapOn(The<TagRegistry>().Find(Tag::Summon_Tome, book)->Host());
        Settle(book);
    }

    bool IsHeroThere() const
    {
        const auto* screen = dynamic_cast<SummonResultsScreenController*>(director->GetCurrentScreen());
        const auto* hero = screen->View()->GetBarracksView();
        return hero && hero->Host()->Active();
    }
};
} // namespace

TEST_F(Summon, ABookOpensAndItsHeroAppearsOnce)
{
    auto* heroes = ServicesManager::Get<HeroService>();
    for (const HeroRecord& hero : heroes->GetHeroes("hero_moss_healer")) Finish(heroes->BurnVarno(hero->HeroUniqueId));
    Open("moss_book", "hero_moss_healer");
    Wait(8); // the book waits for as long as the player likes
    EXPECT_FALSE(IsHeroThere());
    EXPECT_FALSE(Part("Skip")->Active());
    Finish(ShowRoute("ui-screen-settings")); // meanwhile the player looks elsewhere
    Settle("settings");
    Finish(director->PopScreen());
    Settle("book_again");

    TapOn(Part("Tome"));
    Wait(2);
    EXPECT_FALSE(IsHeroThere());
    Wait(2);
    EXPECT_TRUE(IsHeroThere());
    Settle("hero");
    EXPECT_EQ(witness->heroes, 1);
    EXPECT_TRUE(Part("Hero/New")->Active());
    TapOn(Part("Hero/Collect"));
    Settle("collected");
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
}

TEST_F(Summon, ThePlayerCanSkipToTheHeroAtAnyMoment)
{
    for (const double moment : {0.1, 1.5, 3.3})
    {
        witness->heroes = 0;
        Open("legendary_tome", "hero_tide_dancer");
        TapOn(Part("Tome"));
        Wait(moment);
        ASSERT_TRUE(Part("Skip")->Active());
        TapOn(Part("Skip"));
        Wait(0.3);
        EXPECT_TRUE(IsHeroThere()) << moment;
        EXPECT_FALSE(Part("Skip")->Active());
        Wait(3);
        EXPECT_EQ(witness->heroes, 1) << moment;
        EXPECT_TRUE(Part("Hero/Double")->Active()) << "nobody says what a double is good for";
        TapOn(Part("Hero/Collect"));
        Settle("welcomed");
        EXPECT_EQ(director->GetCurrentScreenKey(), "home");
    }
}

TEST_F(Summon, WhatCantBeLoadedBlocksNobody)
{
    Open("no_book", "hero_nobody");
    TapOn(Part("Tome"));
    Wait(6);
    TapOn(Part("Hero/Collect"));
    Settle("left");
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
}

TEST_F(Summon, ANewHeroIsPresentedUntilCollected)
{
    for (const bool wipe : {false, true})
    {
        const HeroPreview preview =
            HeroPreviewScreen::Show("hero_ember_mage", {.wipe = wipe, .collect = true, .exp2Amount = wipe ? 20 : 0});
        Finish(preview.covered);
        Wait(2);
        Settle(wipe ? "preview_wipe" : "preview");
        EXPECT_EQ(director->GetCurrentScreenKey(), "hero_preview");
        EXPECT_TRUE(preview.ended.IsRunning());
        EXPECT_EQ(Part("Column/Buttons/Exp2")->Active(), wipe);
        TapOn(Part("Column/Buttons/Collect"));
        Finish(preview.ended);
        Settle("seen");
        EXPECT_EQ(director->GetCurrentScreenKey(), "home");
    }
    const HeroPreview nobody = HeroPreviewScreen::Show("hero_nobody", {.wipe = true});
    EXPECT_TRUE(nobody.covered.IsDone() && nobody.ended.IsDone());
}

TEST_F(Summon, SeveralHeroesComeOneByOneAndStandTogether)
{
    auto* heroes = ServicesManager::Get<HeroService>();
    for (const HeroRecord& hero : heroes->GetHeroes("hero_moss_healer")) Finish(heroes->BurnVarno(hero->HeroUniqueId));
    collectibles::SummonResultsScreen::Rewards rewards;
    for (const char* id : {"hero_moss_healer", "hero_nobody", "hero_moss_healer", "hero_tide_dancer"})
        rewards.push_back(std::make_shared<gamemsg::RewardT>(
            gamemsg::RewardT{.RewardType = gamemsg::RewardType::Hero, .Amount = 1, .Id = id}));
    for (int i = 0; i < 20; i++)
    {
        const auto order = collectibles::SummonResultsScreen::ProcessRewards(rewards);
        ASSERT_EQ(order.size(), 3u);
        const auto first = std::ranges::find_if(
            order, [](const auto& result) { return result.tempInstance->HeroId == "hero_moss_healer"; });
        EXPECT_FALSE(first->isDupe);
    }

    Finish(collectibles::SummonResultsScreen::Show(rewards, true));
    Wait(6); // the book waits
    EXPECT_EQ(witness->heroes, 0);
    Settle("many_book");
    TapOn(Part("Tome"));
    Wait(1.5);
    Settle("many_orbs");
    for (int hero = 1; hero <= 3; hero++)
    {
        Wait(6);
        Settle(("many_" + std::to_string(hero)).c_str());
        EXPECT_EQ(witness->heroes, hero);
        TapOn(Part("Collect"));
    }
    Settle("many_all");
    ASSERT_TRUE(Part("All")->Active());
    TapOn(Part("All/Heroes")->Child(1));
    Wait(6);
    EXPECT_EQ(witness->heroes, 4); // the tapped hero is shown again
    EXPECT_FALSE(Part("All")->Active());
    TapOn(Part("Back"));
    Settle("many_again");
    EXPECT_TRUE(Part("All")->Active());
    TapOn(Part("Collect"));
    Settle("many_collected");
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
}

TEST_F(Summon, WhatAHeroCostsAndBringsIsShown)
{
    using collectibles::SummoningScreen;
    const auto& cleric = Row<SO_LootTableData>("heroes_ld_5")->front();
    EXPECT_EQ(SummoningScreen::GetHeroPullCurrencyAmount("hero_dawn_cleric", "exp2_currency"),
              AmountsIn(cleric.CurrencyKey).at("exp2_currency"));
    EXPECT_EQ(SummoningScreen::GetHeroPullCurrencyAmount("hero_nobody", "exp2_currency"), 0);
    Finish(SummoningScreen::Show());
    Settle("classic");
    auto* screen = dynamic_cast<SummoningScreen*>(director->GetCurrentScreen());
    ASSERT_TRUE(screen);
    // The player has no gems, but gold.
    const int price = PriceOf("offer_recruitment_tome").at("soft_currency");
    Finish(The<net::ServerCommunicator>().DebugGiveCurrency("soft_currency", 10 * price));
    const std::vector<std::string> offers{"offer_recruitment_tome", "offer_summoning_tome"};
    EXPECT_NE(screen->GetBaseSummonCost(offers).find(std::to_string(price)), std::string::npos);
    EXPECT_NE(SummoningScreen::GetMultiSummonCost(offers, 10, false).find(std::to_string(10 * price)),
              std::string::npos);
    EXPECT_EQ(screen->GetBaseSummonCost({}), "");
    EXPECT_EQ(TestLog::Lines("Invalid Summon currency options").size(), 1u);
}

TEST_F(Summon, AShopThatIsStillClosedHasAPadlock)
{
    Finish(ShowRoute("ui-screen-summon"));
    Settle("no_books");
    EXPECT_TRUE(Part("Shop/Lock")->Active());
    TapOn(Part("Shop"));
    Settle("no_merchant_yet");
    EXPECT_EQ(director->GetCurrentScreenKey(), "summon");
    Finish(director->PopAllDialogs(false));
    Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 2));
    Settle("merchant");
    TapOn(Part("Shop"));
    Settle("shop");
    EXPECT_EQ(director->GetCurrentScreenKey(), "shop");
    Finish(director->PopScreen());
    Settle("back");
    EXPECT_FALSE(Part("Shop/Lock")->Active());
}

TEST_F(Summon, AnOpenedBookIsGoneAndItsHeroIsThere)
{
    auto& server = The<net::ServerCommunicator>();
    for (int i = 0; i < 2; i++) Finish(server.DebugAwardNftTome("legendary_tome"));
    Settle("awarded");
    const auto* heroes = ServicesManager::Get<HeroService>();
    const std::size_t before = heroes->GetAllOwnedHeroes().size();
    for (int left = 1; left >= 0; left--)
    {
        Finish(ShowRoute("ui-screen-summon"));
        Settle("books");
        Choose("legendary_tome");
        const auto* shown = director->GetCurrentScreen()->Host()->Get<collectibles::SummonScreenViewModel>();
        const std::string title = shown->TomeTitle();
        TapOn(Part("Open"));
        TapOn(Part("Open")); // a fast second tap
        RunUntil([&] {
            Frame(0.01);
            const bool hasOpened = director->GetCurrentScreenKey() == "summon_results";
            EXPECT_TRUE(hasOpened || shown->TomeTitle() == title) << "another book takes its place too early";
            return hasOpened;
        });
        Settle("waits");
        EXPECT_EQ(The<NftService>().GetAllTomes().size(), static_cast<std::size_t>(left));
        Finish(director->PopScreen()); // without watching
        Settle("back");
        EXPECT_EQ(director->GetCurrentScreenKey(), "summon");
        Finish(director->PopScreen());
    }
    EXPECT_EQ(heroes->GetAllOwnedHeroes().size(), before + 2);
}

TEST_F(Summon, ASessionThatEndsWhileABookOpensTakesNothing)
{
    auto& server = The<net::ServerCommunicator>();
    for (int i = 0; i < 2; i++) Finish(server.DebugAwardNftTome("legendary_tome"));
    Settle("awarded");
    const std::size_t before = The<HeroService>().GetAllOwnedHeroes().size();
    Finish(ShowRoute("ui-screen-summon"));
    Settle("books");
    Choose("legendary_tome");
    server.SetCanRetryNetworkErrors();
    server.DebugForceExpireSession();
    TapOn(Part("Open"));
    TapOn(Part("Open"));
    RunUntil([&] { return Frame(0.01), director->GetCurrentScreenKey() == "summon_results"; });
    Settle("expired");
    EXPECT_EQ(The<HeroService>().GetAllOwnedHeroes().size(), before + 1);
    EXPECT_EQ(The<NftService>().GetAllTomes().size(), 1u);
    Finish(director->PopScreen());
    Settle("another");
    TapOn(Part("Open"));
    RunUntil([&] { return Frame(0.01), director->GetCurrentScreenKey() == "summon_results"; });
    Settle("opened");
    EXPECT_EQ(The<HeroService>().GetAllOwnedHeroes().size(), before + 2);
}

TEST_F(Summon, ABookThatOpenedBeforeTheLineBrokeShowsItsHero)
{
    auto& server = The<net::ServerCommunicator>();
    Finish(server.DebugAwardNftTome("legendary_tome"));
    Settle("awarded");
    const std::size_t before = The<HeroService>().GetAllOwnedHeroes().size();
    Finish(ShowRoute("ui-screen-summon"));
    Settle("books");
    Choose("legendary_tome");
    server.SetCanRetryNetworkErrors();
    MakeTrouble("lost");
    TapOn(Part("Open"));
    Wait(7); // the request is sent four times
    Reconnect();
    Settle("reconnected");
    EXPECT_EQ(director->GetCurrentScreenKey(), "summon_results");
    EXPECT_FALSE(director->GetCurrentDialog());
    EXPECT_EQ(The<HeroService>().GetAllOwnedHeroes().size(), before + 1);
}

TEST_F(Summon, TimelinesRepeatTheirClipsAndGoBackAtMarkers)
{
    const struct
    {
        const char* tracks;
        double end; // after four and a half seconds, with repetitions
    } cases[] = {{R"({ "type": "TimeTrack", "clips": [ { "start": 1, "end": 2, "timesToLoop": 2 } ] })", 2.5},
                 {R"({ "type": "TimeTrack", "clips": [ { "start": 1, "end": 2, "timesToLoop": -1 } ] })", 1.5},
                 {R"({ "type": "SignalTrack", "markers": [ { "time": 3, "signal": "loop", "text": "1 2" } ] })", 2.5},
                 {R"({ "type": "SignalTrack", "markers": [ { "time": 3, "signal": "loop", "text": "1 0" } ] })", 4.5}};
    const auto folder = std::filesystem::temp_directory_path() / ("kelto-timelines-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    int number = 0;
    std::ofstream file(folder / "tests.timelines.json");
    for (const auto& each : cases)
        file << (number ? ", " : "{ ") << "\"test-" << number++ << R"(": { "length": 10, "tracks": [ )" << each.tracks
             << " ] }";
    file << " }";
    file.close();
    auto& assets = engine->Part<Assets>();
    assets.AddFolder(folder);
    for (int i = 0; i < number; i++)
    {
        SceneObject* object = engine->ActiveScene()->AddRoot(Make<SceneObject>("Timeline"));
        object->Add<collectibles::TimelineManager>();
        auto* player = object->Add<TimelinePlayer>();
        player->SetTimeline(assets.LoadNow<Timeline>("test-" + std::to_string(i)).result);
        player->Play();
        for (int frame = 0; frame < 450; frame++) Frame(0.01);
        EXPECT_NEAR(player->Time(), cases[i].end, 0.1) << cases[i].tracks;

        player->SetTime(6); // leaves an endless repetition
        for (int frame = 0; frame < 50; frame++) Frame(0.01);
        EXPECT_NEAR(player->Time(), 6.5, 0.1) << cases[i].tracks;
        Destroy(object);
    }
    std::filesystem::remove_all(folder);
}
