#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoRules/AutoPlayLog.h"
#include "KeltoRules/BattleLog.h"
#include "battle/game/AutoPlayService.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DropDown.h"
#include "net/ServerCommunicator.h"
#include "net/above/ILogin.h"
#include "services/above/IBattle.h"
#include "services/campaigns/Campaigns.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/store/StoreService.h"
#include "services/wallet/WalletService.h"
#include "shell/above/ICampaignScreens.h"
#include "tests/support/SampleScreensTest.h"
#include "tests/support/Tutorials.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/campaigns/EnemyInfoCell.h"
#include "ui/campaigns/HeroSelectMultScreen.h"
#include "ui/campaigns/StarProgression.h"
#include "ui/campaigns/TeamEditing.h"
#include "ui/campaigns/TeamSelectScreen.h"
#include "widgets/CurrencyWidget.h"
#include "widgets/FloatyText.h"
#include "widgets/NavigationController.h"
#include "widgets/TooltipManager.h"

using namespace engine;
using namespace campaigns;

namespace
{
class CampaignTest : public SampleScreens
{
  protected:
    WorldService& world = The<WorldService>();
    HeroService& heroes = The<HeroService>();
    WalletService& wallet = The<WalletService>();

    ScreenController* Screen() const { return director->GetCurrentScreen(); }
    std::string Key() const { return director->GetCurrentScreenKey(); }
    SceneObject* At(const std::string& path) const { return Screen()->Host()->FindChild(path); }
    std::string Text(const std::string& path) const { return At(path)->Get<ZorvikText>()->Text(); }

    void Tap(const std::string& path, const char* name)
    {
        ASSERT_TRUE(At(path)) << path;
        TapOn(At(path));
        Settle(name);
    }

    void TapTwice(const std::string& path, const char* name)
    {
        const SceneObject* object = At(path);
        ASSERT_TRUE(object) << path;
        const Vec2 place = LocalToScreen(*object, object->LocalRect().Center()).value();
        InterfaceTest::Tap(place);
        InterfaceTest::Tap(place);
        Settle(name);
    }

    void Open(Task<> opening, const char* name)
    {
        Finish(std::move(opening));
        Settle(name);
    }

    void CloseDialog()
    {
        if (director->GetCurrentDialog()) Open(director->PopAllDialogs(false), "closed");
    }

    // Returns the row ids of the heroes in the default team.
    std::vector<std::string> Team() const
    {
        std::vector<std::string> ids;
        for (const HeroUniqueId& id : heroes.GetDefaultTeam()->HeroUniqueIds)
        {
            const HeroRecord hero = heroes.GetHero(id);
            ids.push_back(hero ? hero->HeroId : "who has gone");
        }
        return ids;
    }

    void SaveTeam(const std::vector<std::string>& heroIds)
    {
        Finish(heroes.CreateMissingPvETeams());
        HeroUniqueIds ids;
        for (const auto& id : heroIds) ids.push_back(heroes.GetHeroWithHighestScore(id)->HeroUniqueId);
        const TeamRecord team = heroes.GetDefaultTeam();
        ASSERT_TRUE(Finish(heroes.SetTeam(team->Id, team->Name, team->TeamSlot, ids)));
    }

    // Adds a healer to the guard's team, and loses the connection while the team is being saved.
    void AddHealerWithoutALine()
    {
        SaveTeam({"hero_tide_guard"});
        Open(TeamSelectScreen::Show("level_1_1"), "line-team");
        Tap("Buttons/Quick", "line-choosing");
        TapHero("hero_dawn_cleric", "line-chosen");
        MakeTrouble("down");
        TapOn(At("Done"));
    }

    std::vector<std::string> Shown(const char* below) const
    {
        std::vector<std::string> ids;
        for (const auto* cell : At(below)->GetInChildren<heroes::HeroThumbnailCell>()) ids.push_back(cell->GetHeroId());
        return ids;
    }

    void TapHero(const std::string& heroId, const char* name)
    {
        for (const auto* cell : Screen()->Host()->GetInChildren<heroes::HeroThumbnailCell>())
            if (cell->GetHeroId() == heroId)
            {
                TapOn(cell->Host());
                return Settle(name);
            }
        ADD_FAILURE() << heroId << " isn't in view";
    }
};

using Names = std::vector<std::string>;
} // namespace

TEST_F(CampaignTest, ThePlayerCanReachTheFirstBattle)
{
    const int energy = wallet.GetCurrency("energy");
    SaveTeam({});
    Open(ShowRoute("ui-screen-battle_mode"), "modes");
    TapOn(On(director->GetCurrentDialog(), "Panel/Campaign"));
    Settle("chapters");
    Tap("Chapters/Viewport/Content/Chapter2", "chapter-locked");
    EXPECT_EQ(Key(), "chapter_select");
    Tap("Chapters/Viewport/Content/Chapter1", "map");
    EXPECT_EQ(Text("Info/Header/Title"), "1-1  The old gate");
    Tap("Info/Enemies/Enemy1", "who");
    const auto* who = director->GetCanvas()->Host()->GetInChildren<EnemyTooltipContainer>().front();
    EXPECT_GT(who->Host()->LocalRect().width, 400);
    EXPECT_EQ(who->Host()->Get<GroupFader>()->Opacity(), 1);
    Tap("Info/Buttons/Battle", "team");
    EXPECT_EQ(Key(), "team_select");
    Tap("Buttons/Play", "nobody");
    EXPECT_EQ(director->GetCurrentDialogKey(), "generic_dialog");
    CloseDialog();
    EXPECT_EQ(wallet.GetCurrency("energy"), energy);

    Tap("Team/Places/Place1/Empty", "picker");
    TapHero("hero_raven_witch", "picked");
    Tap("Done", "saved");
    EXPECT_EQ(Shown("Team"), Names{"hero_raven_witch"});
    EXPECT_EQ(Team(), Names{"hero_raven_witch"});
    Tap("Buttons/Play", "play");
    EXPECT_EQ(wallet.GetCurrency("energy"), energy - EnergyFor("level_1_1"));
}

TEST_F(CampaignTest, EveryKindOfEnemyHasAPlaceOnTheLevelsCard)
{
    Open(ServicesManager::Get<ICampaignScreens>()->ShowLevels("chapter_1_normal"), "map");
    const std::size_t places = At("Info/Enemies")->ChildCount();
    for (const char* chapter : {"chapter_1_expert", "chapter_2_normal", "chapter_2_expert", "challenge_tower"})
        for (const auto* level : Level::GetVisibleLevels(chapter))
            EXPECT_LE(campaigns::EnemiesOf(*level).size(), places) << level->Id.Str();
}

TEST_F(CampaignTest, AWinMovesTheFlagAndTheStarsBringGold)
{
    Win("level_1_1", 3);
    Win("level_1_2", 3);
    WorldService::SetLastLevelUnlockedInCampaign("chapter_1_normal", 1);
    auto* screens = ServicesManager::Get<ICampaignScreens>();
    Open(screens->ShowLevels("chapter_1_normal"), "map-won");
    EXPECT_EQ(Text("Info/Header/Title"), "1-3  Wings at dusk");
    const SceneObject* content = At("Map/Place")->Child(0)->FindChild("Content");
    ASSERT_TRUE(content) << At("Map/Place")->Child(0)->Name();
    const auto flagFrom = [&](const char* node) {
        return content->FindChild("Flag")->Position().x - content->FindChild(node)->Position().x;
    };
    EXPECT_LT(std::abs(flagFrom("Node2")), std::abs(flagFrom("Node3")));
    Frames(600);
    Settle("map-walked");
    EXPECT_LT(std::abs(flagFrom("Node3")), std::abs(flagFrom("Node2")));

    // A tap beside the panel closes it, which makes room for the stars.
    EXPECT_FALSE(At("Stars/Active/Bar")->Active());
    TapOn(At("Focus"));
    Settle("stars");
    EXPECT_FALSE(At("Info")->Active());
    ASSERT_TRUE(At("Stars/Active/Bar")->Active());
    const int gold = wallet.GetCurrency("soft_currency");
    const int reward = AmountsIn(Row<SO_StarRewardsData>("stars_normal_3")->Reward).at("soft_currency");
    TapOn(At("Stars/Active/Bar/Rewards")->Child(0));
    Settle("claimed");
    EXPECT_EQ(wallet.GetCurrency("soft_currency"), gold + reward);
    TapOn(At("Stars/Active/Bar/Rewards")->Child(0)); // only describes the reward
    Settle("claimed-again");
    EXPECT_EQ(wallet.GetCurrency("soft_currency"), gold + reward);
    TapOn(At("Stars/Active/Bar/Help"));
    Settle("stars-all");
    EXPECT_EQ(On(director->GetCurrentDialog(), "Panel/Normal")->GetInChildren<StarRewardsGroupListViewModel>().size(),
              2u);
    CloseDialog();

    // The stars stay, even while the level just tapped is still loading.
    screens->SelectLevel("level_1_1", true);
    EXPECT_FALSE(At("Info")->Active());
    At("Map")->Get<Button>()->clicked.Fire();
    Settle("stars-stay");
    EXPECT_FALSE(At("Info")->Active());
    EXPECT_TRUE(At("Stars/Active/Bar")->Active());

    // Navigates to another level of the open map.
    Open(screens->ShowLevels("chapter_1_normal", NavigationInstruction::From("level_1_1 | select")), "map-way");
    EXPECT_EQ(Text("Info/Header/Title"), "1-1  The old gate");
    EXPECT_EQ(Text("Info/Best"), "Best time 2:05");
    screens->SelectLevel("level_1_2", true);
    Settle("map-selected");
    EXPECT_EQ(Text("Info/Header/Title"), "1-2  Hard shells");
}

TEST_F(CampaignTest, AMapOpenedWhileTheSessionIsRenewedShowsTheLevelAndTheStars)
{
    for (const char* level : {"level_1_1", "level_1_2"}) Win(level, 3);
    auto& server = The<net::ServerCommunicator>();
    server.SetCanRetryNetworkErrors();
    Open(The<ICampaignScreens>().ShowLevels("chapter_1_normal"), "map");
    Finish(director->PopScreen());
    server.DebugForceExpireSession();
    ASSERT_TRUE(RunUntil([&] {
        Frame(0.01);
        return !world.IsInited();
    }));
    Open(The<ICampaignScreens>().ShowLevels("chapter_1_normal"), "map-renewed");
    EXPECT_EQ(Text("Info/Header/Title"), "1-3  Wings at dusk");
    EXPECT_TRUE(At("Stars/Active")->Active());
}

TEST_F(CampaignTest, TheStarsRewardsAreStillThereWhenTheGameHasLoadedAgainForANewName)
{
    Win("level_1_1", 3);
    Open(ShowRoute("ui-screen-chapter_select"), "chapters");
    ASSERT_TRUE(At("Stars/Active")->Active());
    Open(ShowRoute("ui-screen-settings"), "settings");
    Finish(The<net::ServerCommunicator>().SetAccountNameAsync("Ada"));
    Open(director->PopScreen(), "chapters-again");
    EXPECT_TRUE(At("Stars/Active")->Active());
}

// As after a night: the first tap comes before the game has noticed that the session is over.
TEST_F(CampaignTest, AScreenOpenedAsTheSessionEndsIsComplete)
{
    Win("level_1_1", 3);
    auto& server = The<net::ServerCommunicator>();
    server.SetCanRetryNetworkErrors();
    Finish(WebRequestSender::SendHttpRequest({"GET", The<net::ILogin>().GameServerUrl() + "trouble/expired"}));
    server.SendPing().Forget();
    Open(ShowRoute("ui-screen-battle_mode"), "modes-expired");
    const SceneObject* quick = On(director->GetCurrentDialog(), "Panel/Quick/Button Text");
    EXPECT_EQ(quick->Get<ZorvikText>()->Text(), "Battle 1-2");
}

TEST_F(CampaignTest, HardChaptersOpenWithTheStory)
{
    Finish(The<net::ServerCommunicator>().DebugGiveCurrency("energy", 1000));
    auto* screens = ServicesManager::Get<ICampaignScreens>();
    const auto choose = [&](const char* path, std::size_t option, const char* name) {
        Tap(path, "difficulties");
        TapOn(director->GetCanvas()->Host()->GetInChildren<DropDownItem>().at(option)->Host());
        Settle(name);
    };
    Open(screens->ShowLevels("chapter_1_normal"), "normal");
    choose("Difficulty", 1, "hard-locked");
    EXPECT_EQ(At("Difficulty")->Get<DropDown>()->Value(), 0);
    EXPECT_EQ(Text("Info/Header/Title"), "1-1  The old gate");

    // The reason why a level is closed can be read in full, even near the edge of the display.
    TapOn(At("Focus"));
    Settle("map");
    TapOn(At("Map/Place")->Child(0)->FindChild("Content/Node2"));
    Settle("level-locked");
    const auto messages = Screen()->Host()->GetInChildren<FloatyText>();
    ASSERT_FALSE(messages.empty());
    const SceneObject& message = *messages[0]->Host();
    EXPECT_LE(message.LocalPosition().x + message.LocalRect().Right(), Screen()->Host()->LocalRect().Right());

    for (const std::string& level : Level::GetLevelIds("chapter_1_normal")) Win(level, 2);
    Open(screens->ShowLevels("dungeon_gold"), "mine");
    for (const char* level : {"level_2_1", "level_2_2"}) Win(level, 2);
    Open(screens->ShowLevels("equip_dungeon_forge"), "forge");
    EXPECT_EQ(At("Energy")->Get<CurrencyWidget>()->CurrencyId(), "equip_energy"); // what its battles cost
    Open(screens->ShowChapters("chapter_1_normal"), "chapters-open");
    choose("Difficulty", 1, "chapters-hard");
    Tap("Chapters/Viewport/Content/Chapter1", "map-hard");
    Open(director->PopScreen(), "chapters-hard-stars");
    EXPECT_TRUE(At("Stars/Active/Bar")->Active()); // although the map hid its own bar to make room for the panel
    Tap("Chapters/Viewport/Content/Chapter1", "map-hard");
    EXPECT_EQ(Text("Info/Header/Tag/Text"), "Hard");
    EXPECT_EQ(At("Difficulty")->Get<DropDown>()->Value(), 1);
    choose("Difficulty", 0, "map-normal");
    EXPECT_EQ(Text("Info/Header/Title"), "") << "all is won there";
}

TEST_F(CampaignTest, AClosedMineTellsWhenItOpensAndSellsAPass)
{
    for (const char* level : {"level_1_1", "level_1_2", "level_1_3", "level_1_4"}) Win(level, 2);
    auto& server = The<net::ServerCommunicator>();
    const auto pass = AmountsIn(Row<SO_CampaignData>("dungeon_gold")->UnlockCost);
    Finish(server.DebugGiveCurrency("hard_currency", pass.at("hard_currency")));
    const int untilTuesday = (2 - TimeService::UTCNow().DayOfWeek() + 7) % 7;
    Finish(server.DebugSetTimeOffset(untilTuesday + 7, 0, 0)); // for newcomers it is always open
    world.SetIgnoresSchedules(true);
    Open(ShowRoute("ui-screen-dungeon_select"), "mine-open-anyway");
    const auto* schedule = At("Chapters/Viewport/Content/Chapter1/Schedule");
    EXPECT_FALSE(schedule->Active());
    world.SetIgnoresSchedules(false);
    Wait(1.5);
    EXPECT_TRUE(schedule->Active());
    Settle("mine-closed");
    Tap("Chapters/Viewport/Content/Chapter1", "mine-pass");
    ASSERT_EQ(director->GetCurrentDialogKey(), "unlock_dungeon");
    TapOn(On(director->GetCurrentDialog(), "Panel/Buttons/Confirm"));
    Settle("mine-paid");
    Wait(1.5);
    Settle("mine-open");
    Tap("Chapters/Viewport/Content/Chapter1", "mine-inside");
    EXPECT_EQ(Key(), "level_select");
}

TEST_F(CampaignTest, TeamsAreChangedAndNoneIsLost)
{
    SaveTeam({"hero_tide_guard", "hero_thorn_archer"});
    Open(TeamSelectScreen::Show("level_1_1"), "two");
    EXPECT_EQ(Shown("Team"), (Names{"hero_tide_guard", "hero_thorn_archer"}));

    // Another hero may replace the guard.
    TapHero("hero_tide_guard", "replace");
    EXPECT_EQ(Shown("Heroes").front(), "hero_tide_guard");
    EXPECT_EQ(std::ranges::count(Shown("Heroes"), "hero_thorn_archer"), 0);

    // Shows the hero's ability, and leads to where the hero is improved.
    Tap("Info/Ability", "ability");
    EXPECT_EQ(The<TooltipManager>().CurrentTarget(), At("Info/Ability"));
    Tap("Info/LevelUp", "raised");
    EXPECT_NE(Key(), "hero_select_multiple");
    Open(director->PopScreen(), "back-at-the-choice");
    TapHero("hero_moss_healer", "replaced");
    Tap("Done", "saved");
    EXPECT_EQ(Team(), (Names{"hero_moss_healer", "hero_thorn_archer"}));

    // While a whole team is chosen, removing a hero makes room, and cancelling changes nothing.
    Tap("Buttons/Quick", "quick");
    TapHero("hero_moss_healer", "without");
    TapHero("hero_dawn_cleric", "with");
    Tap("Cancel", "canceled");
    EXPECT_EQ(Team(), (Names{"hero_moss_healer", "hero_thorn_archer"}));
    Tap("Buttons/Quick", "quick-again");
    Tap("Tools/Filter", "filters"); // whatever the filter, the team stays in view
    TapOn(On(director->GetCurrentDialog(), "Panel/Content/Elements/Light"));
    TapOn(On(director->GetCurrentDialog(), "Panel/Buttons/Confirm"));
    Settle("filtered");
    EXPECT_EQ(Shown("Heroes").front(), "hero_moss_healer");
    EXPECT_EQ(std::ranges::count(Shown("Heroes"), "hero_dawn_cleric"), 1);
    EXPECT_EQ(std::ranges::count(Shown("Heroes"), "hero_night_blade"), 0);
    TapHero("hero_moss_healer", "without-again");
    TapHero("hero_dawn_cleric", "with-again");
    Tap("Done", "quick-saved");
    EXPECT_EQ(Team(), (Names{"hero_thorn_archer", "hero_dawn_cleric"}));

    // The menu leads on to another level, and the player comes back from there.
    Open(TeamSelectScreen::Show("level_1_2"), "another-level");
    SaveTeam({"hero_moss_healer"});
    Open(director->PopScreen(), "first-level-again");
    EXPECT_EQ(Shown("Team"), (Names{"hero_moss_healer"}));

    // Fast second taps do nothing.
    const std::size_t teams = heroes.GetAllNonAutoTeamIds().size();
    TapTwice("Tabs/Tab2", "second-team");
    EXPECT_EQ(heroes.GetAllNonAutoTeamIds().size(), teams);
    CloseDialog();
    TapTwice("Tabs/Tab2", "second-team-name");
    Open(director->PopDialog("ui-screen-input_dialog", false, false), "second-team-unnamed");
    EXPECT_FALSE(director->GetCurrentDialog());
    TapTwice("Team/Places/Place8/Empty", "picker-once");
    Tap("Cancel", "back-at-once");
    EXPECT_EQ(Key(), "team_select");
}

// The battle's screen stays until the next team is shown.
TEST_F(CampaignTest, AfterABattleTheNextTeamIsShownAndNotTheOneThatFought)
{
    SaveTeam({"hero_tide_guard", "hero_thorn_archer"});
    ASSERT_TRUE(Finish(DebugCommand::RunLine("Play Level: level_1_1 hero_sun_lancer"))->success);
    Wait(4);
    ASSERT_TRUE(Finish(DebugCommand::RunLine("Leave Battle: team"))->success);
    Wait(4);
    Settle("next-team");
    EXPECT_EQ(Key(), "team_select");
    EXPECT_EQ(At("Stage/Team")->ChildCount(), 2u);
}

TEST_F(CampaignTest, APlayerWhoseLastTeamHasGoneMakesAnother)
{
    SaveTeam({"hero_tide_guard", "hero_thorn_archer"});
    Open(TeamSelectScreen::Show("level_1_1"), "whole-team");
    for (const char* id : {"hero_tide_guard", "hero_thorn_archer", "hero_ember_knight", "hero_night_blade",
                           "hero_sun_lancer", "hero_ember_mage"}) // removed, as on another screen
    {
        HeroesRemoved::Fire({heroes.GetHeroWithHighestScore(id)->HeroUniqueId});
        Wait(0.1);
    }
    EXPECT_TRUE(heroes.GetAllNonAutoTeamIds().empty());
    Tap("Buttons/Quick", "quick-alone");
    TapHero("hero_moss_healer", "alone");
    Tap("Done", "saved-alone");
    EXPECT_EQ(Key(), "team_select");
    EXPECT_EQ(Shown("Team"), Names{"hero_moss_healer"});
    EXPECT_EQ(Team(), Names{"hero_moss_healer"});
}

TEST_F(CampaignTest, AnExpiredSessionLosesNoTeamAndDoublesNone)
{
    SaveTeam({"hero_tide_guard", "hero_thorn_archer"});
    const auto expire = [] { // each session has a communicator of its own
        auto& server = The<net::ServerCommunicator>();
        server.SetCanRetryNetworkErrors();
        server.DebugForceExpireSession();
    };
    Open(TeamSelectScreen::Show("level_1_1"), "before-expiry");
    const std::size_t teams = heroes.GetAllNonAutoTeamIds().size();

    expire();
    Finish(net::ServerCommunicator::NextSession());
    for (const char* tab : {"Tabs/Tab2", "Tabs/Tab1"}) Tap(tab, "chosen-expired");
    EXPECT_EQ(heroes.GetAllNonAutoTeamIds().size(), teams);

    expire();
    TapHero("hero_tide_guard", "replace-expired");
    TapHero("hero_moss_healer", "replaced-expired");
    expire();
    TapTwice("Done", "saved-expired");
    EXPECT_EQ(Key(), "team_select");
    EXPECT_EQ(Team(), (Names{"hero_moss_healer", "hero_thorn_archer"}));
    EXPECT_EQ(Shown("Team"), (Names{"hero_moss_healer", "hero_thorn_archer"}));

    TapOn(At("Tabs/Tab1"));
    Settle("name-expired");
    TapOn(On(director->GetCurrentDialog(), "Panel/Content/Input"));
    input.Type("Wolves");
    Frames(2);
    expire();
    TapOn(On(director->GetCurrentDialog(), "Panel/Buttons/Confirm"));
    Settle("renamed-expired");
    EXPECT_EQ(heroes.GetDefaultTeam()->Name, "Wolves");
    EXPECT_EQ(Team(), (Names{"hero_moss_healer", "hero_thorn_archer"}));
    EXPECT_EQ(heroes.GetAllNonAutoTeamIds().size(), teams);

    const int energy = wallet.GetCurrency("energy");
    expire();
    TapTwice("Buttons/Play", "play-expired");
    EXPECT_EQ(wallet.GetCurrency("energy"), energy - EnergyFor("level_1_1"));
}

TEST_F(CampaignTest, ATeamThatWaitedToBeSavedIsForgottenWhenSomebodyElsePlays)
{
    SaveTeam({"hero_tide_guard"});
    const TeamRecord team = heroes.GetDefaultTeam();
    auto& server = The<net::ServerCommunicator>();
    server.SetCanRetryNetworkErrors();
    server.DebugForceExpireSession();
    RunUntil([&] { return !heroes.AreTeamsKnown(); });
    const Task<> saving = campaigns::SaveTeam(*team);
    Finish(net::ServerCommunicator::ForceNewSession()); // the new session has new services
    EXPECT_FALSE(saving.IsRunning()) << "the loading circle would cover the game";
}

TEST_F(CampaignTest, HeroesThatHaveGoneDontComeBackToTheirTeam)
{
    SaveTeam({"hero_tide_guard", "hero_thorn_archer", "hero_moss_healer"});
    const auto dismiss = [this](const char* id) {
        Finish(heroes.BurnVarno(heroes.GetHeroWithHighestScore(id)->HeroUniqueId));
        Settle("dismissed");
    };
    Open(TeamSelectScreen::Show("level_1_1"), "three");
    Tap("Tabs/Tab1", "name");
    TapOn(On(director->GetCurrentDialog(), "Panel/Content/Input"));
    input.Type("Wolves");
    dismiss("hero_tide_guard");
    TapOn(On(director->GetCurrentDialog(), "Panel/Buttons/Confirm"));
    Settle("renamed");
    EXPECT_EQ(heroes.GetDefaultTeam()->Name, "Wolves");
    EXPECT_EQ(Team(), (Names{"hero_thorn_archer", "hero_moss_healer"}));

    dismiss("hero_thorn_archer");
    TapHero("hero_moss_healer", "replace-last");
    TapHero("hero_dawn_cleric", "replaced-last");
    Tap("Done", "saved-last");
    EXPECT_EQ(Team(), Names{"hero_dawn_cleric"});
}

// The server may have newer game data.
TEST_F(CampaignTest, AnUnknownHeroKeepsItsPlaceAndTheOthersFight)
{
    SaveTeam({"hero_tide_guard", "hero_thorn_archer"});
    HeroInstance later = *heroes.GetHeroWithHighestScore("hero_tide_guard");
    later.HeroId = "hero_of_tomorrow";
    HeroUpdated::Fire(std::make_shared<const HeroInstance>(later));
    Open(TeamSelectScreen::Show("level_1_1"), "tomorrow");
    EXPECT_EQ(Shown("Team"), Names{"hero_thorn_archer"});
    Tap("Team/Places/Place3/Empty", "tomorrow-picker");
    TapHero("hero_moss_healer", "tomorrow-picked");
    Tap("Done", "tomorrow-saved");
    EXPECT_EQ(Team(), (Names{"hero_of_tomorrow", "hero_thorn_archer", "hero_moss_healer"}));
    Tap("Buttons/Play", "tomorrow-play");
    Wait(1);
    EXPECT_TRUE(ServicesManager::Get<IBattle>()->IsRunning());
}

TEST_F(CampaignTest, ALessonsHeroesAreTheTeamThatFightsThere)
{
    Win("level_1_1", 3);
    Win("level_1_2", 3);
    SaveTeam({"hero_tide_dancer", "hero_moss_healer"});
    TutorialsEverywhere tutorials; // heroes are only prescribed where one explains them
    ServicesManager::Share<ITutorials>(&tutorials);
    Open(TeamSelectScreen::Show("level_1_3"), "lesson");
    EXPECT_EQ(Shown("Team"), (Names{"hero_thorn_archer", "hero_moss_healer"}));
    TapHero("hero_moss_healer", "lesson-replace");
    TapHero("hero_tide_guard", "lesson-replaced");
    TapTwice("Done", "lesson-chosen");
    EXPECT_EQ(Shown("Team"), (Names{"hero_thorn_archer", "hero_tide_guard"}));

    const int energy = wallet.GetCurrency("energy");
    Tap("Buttons/Play", "lesson-play");
    EXPECT_EQ(wallet.GetCurrency("energy"), energy - EnergyFor("level_1_3"));
    EXPECT_EQ(Team(), (Names{"hero_thorn_archer", "hero_tide_guard"}));
}

TEST_F(CampaignTest, AFullTeamKeepsItsSizeWhereTheLevelAddsAHero)
{
    Win("level_1_1", 3);
    Win("level_1_2", 3);
    Names team{"hero_ember_knight", "hero_moss_healer", "hero_night_blade", "hero_ember_mage",
               "hero_sun_lancer",   "hero_raven_witch", "hero_tide_guard",  "hero_dawn_cleric"};
    SaveTeam(team);
    TutorialsEverywhere tutorials;
    ServicesManager::Share<ITutorials>(&tutorials);
    Open(TeamSelectScreen::Show("level_1_3"), "full-team");
    EXPECT_EQ(Shown("Team").front(), "hero_thorn_archer"); // the cleric isn't shown
    TapHero("hero_thorn_archer", "full-replace");
    Tap("Done", "full-chosen");
    team.back() = "hero_thorn_archer";
    EXPECT_EQ(Team(), team);
}

TEST_F(CampaignTest, ATeamIsSavedOnceTheLineIsBack)
{
    The<net::ServerCommunicator>().SetCanRetryNetworkErrors();
    AddHealerWithoutALine();
    Wait(60);
    Reconnect();
    Settle("line-back");
    EXPECT_EQ(Team(), (Names{"hero_tide_guard", "hero_dawn_cleric"}));
    EXPECT_EQ(Shown("Team"), (Names{"hero_tide_guard", "hero_dawn_cleric"}));
    Tap("Tabs/Tab1", "line-name"); // the loading circle has gone
    EXPECT_TRUE(director->GetCurrentDialog());
}

TEST_F(CampaignTest, ATeamThatIsBeingSavedCanBeLeft)
{
    AddHealerWithoutALine();
    Wait(0.8);
    TapOn(At("Buttons/Play"));
    Wait(0.2);
    Finish(director->PopScreen());
    Wait(0.2);
    EXPECT_EQ(Key(), "home");
}

TEST_F(CampaignTest, AutoPlayShowsTheHeroesOfItsRecording)
{
    Win("level_1_1", 3);
    Win("level_1_2", 3);
    sim::AutoplaySimLog log;
    log.levelId = "level_1_2";
    log.heroesUsed.push_back(Hero::ConvertHeroInstanceToSnapshot(*heroes.GetHeroWithHighestScore("hero_moss_healer")));
    auto& server = The<net::ServerCommunicator>();
    Finish(server.SetAutoPlayLog(log));
    Finish(The<battle::AutoPlayService>().LoadLogs(&server));
    auto* screens = ServicesManager::Get<ICampaignScreens>();
    Open(screens->ShowLevels("chapter_1_normal", NavigationInstruction::From("level_1_2")), "auto-level");
    Tap("Info/Buttons/Auto", "auto-team");
    EXPECT_EQ(Key(), "team_select");
    EXPECT_EQ(Shown("Team"), Names{"hero_moss_healer"});
    Tap("Team/Places/Place1", "auto-fixed"); // the team can't be changed
    Tap("Team/Places/Place2", "auto-fixed");
    EXPECT_EQ(Key(), "team_select");
    const int energy = wallet.GetCurrency("energy");
    Tap("Buttons/Play", "auto-play");
    EXPECT_EQ(wallet.GetCurrency("energy"), energy - EnergyFor("level_1_2"));
}

TEST_F(CampaignTest, ABattleIsLeftQuietly)
{
    EXPECT_TRUE(Finish(DebugCommand::RunLine("Play Level: level_1_1"))->success);
    Wait(1);
    EXPECT_TRUE(Finish(DebugCommand::RunLine("Leave Battle: home"))->success);
    Settle("left-battle");
    EXPECT_EQ(Key(), "home");
    EXPECT_TRUE(TestLog::Lines("Unhandled Client Exception").empty());
}

// "Where from?" leads out of the battle, not to a screen above one that is over.
TEST_F(CampaignTest, APlayerWithTooFewGemsAfterABattleIsShownTheWayToThem)
{
    EXPECT_TRUE(Finish(DebugCommand::RunLine("Play Level: level_1_1"))->success);
    EXPECT_TRUE(Finish(DebugCommand::RunLine("Debug Win"))->success);
    for (int i = 0; i < 20 && director->GetCurrentDialogKey() != "victory"; i++) Wait(0.5);
    ASSERT_LT(wallet.GetCurrency("hard_currency"), PriceOf("offer_energy").at("hard_currency"));
    const auto purchase = ServicesManager::Get<StoreService>()->TryPurchase("offer_energy", "");
    const auto tap = [&](const char* button, const char* name) {
        TapOn(On(director->GetCurrentDialog(), button));
        Settle(name);
    };
    Settle("not-enough");
    tap("Panel/Buttons/Confirm", "where-from");
    EXPECT_EQ(director->GetCurrentDialogKey(), "material_info");
    tap("Panel/Content/Places/Place1/Go", "shown");
    EXPECT_EQ(Key(), "objectives");
    EXPECT_FALSE(director->GetCurrentDialog());
    EXPECT_FALSE(ServicesManager::Get<IBattle>()->IsRunning());
    Finish(director->PopScreen());
    EXPECT_EQ(Key(), "home");
}

TEST_F(CampaignTest, TheTowerShowsItsFloors)
{
    Finish(The<net::ServerCommunicator>().DebugGiveCurrency("energy", 1000));
    for (const char* level :
         {"level_1_1", "level_1_2", "level_1_3", "level_1_4", "level_2_1", "level_2_2", "level_2_3", "level_2_4"})
        Win(level, 3);
    Win("challenge_tower_1", 2);
    Settle("levels-gained");
    CloseDialog();
    const auto opening = The<ICampaignScreens>().ShowLevels("challenge_tower"); // as after its battle
    ASSERT_TRUE(RunUntil([&] {
        DailyRolloverEvent::Fire(); // it is midnight
        Frame(0.01);
        return !opening.IsRunning();
    }));
    Settle("tower");
    ASSERT_EQ(Key(), "challenge_mode");
    const SceneObject* floors = At("Floors/Viewport/Content");
    ASSERT_EQ(floors->ChildCount(), 3u);
    const auto title = [&](std::size_t floor) {
        return floors->Child(floor)->FindChild("Title")->Get<ZorvikText>()->Text();
    };
    EXPECT_EQ(title(0), "Floor 1  <sprite name=star><sprite name=star>");
    EXPECT_EQ(title(1), "Floor 2");
    EXPECT_TRUE(At("Info")->Active());
    const auto isShown = [&](const char* level) {
        return Text("Info/Header/Title") == Level::GetLevelNumberAndTitle(*Level::GetLevelData(level));
    };
    Open(NavigationController::DirectNavigationCheck(std::string("challenge_tower_3")), "tower-way");
    EXPECT_TRUE(isShown("challenge_tower_3"));
    TapOn(floors->Child(0));
    Settle("tower-floor");
    EXPECT_TRUE(isShown("challenge_tower_1"));
    Tap("Info/Buttons/Battle", "tower-team");
    EXPECT_EQ(Key(), "team_select");

    // The tower closes while the player chooses a team. The message waits for the tower's screen, and closes that one.
    for (const char* chapter : {"chapter_1_normal", "chapter_2_normal"})
        Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress(chapter, 0));
    DailyRolloverEvent::Fire();
    Settle("tower-closed");
    EXPECT_FALSE(director->GetCurrentDialog());
    Open(director->PopScreen(), "tower-told");
    ASSERT_EQ(Key(), "challenge_mode");
    ASSERT_TRUE(director->GetCurrentDialog());
    TapOn(On(director->GetCurrentDialog(), "Panel/Buttons/Confirm"));
    Settle("tower-left");
    EXPECT_EQ(Key(), "home");
}

TEST_F(CampaignTest, ChaptersAreListedInTheirOrder)
{
    const auto ids = [](data::LevelCategory category, data::Difficulty difficulty) {
        Names found;
        for (const auto* campaign : Campaigns::GetAllCampaignsForCategoryAndDifficulty(category, difficulty))
            found.push_back(campaign->Id);
        return found;
    };
    using enum data::LevelCategory;
    EXPECT_EQ(ids(Story, data::Difficulty::Hard), (Names{"chapter_1_hard", "chapter_2_hard"}));
    EXPECT_EQ(ids(Dungeon, data::Difficulty::Normal), Names{"dungeon_gold"});
    EXPECT_EQ(ids(Dungeon, data::Difficulty::Expert), Names{});
    data::LevelDataT level = *Level::GetLevelData("level_1_1");
    EXPECT_TRUE(Campaigns::DoesMeetRecomendations(level)); // the first team suffices
    level.PowerScore = 10000;
    EXPECT_FALSE(Campaigns::DoesMeetRecomendations(level));
}
