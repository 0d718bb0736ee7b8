// Heroes in the barracks, and what makes them stronger.
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "battle/hud/HeroInfoViewModel.h"
#include "engine/draw/Screen.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Pointers.h"
#include "net/ServerCommunicator.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/campaigns/TeamSelectScreen.h"
#include "ui/heroes/EquipmentDialogs.h"
#include "ui/heroes/EquipmentPanel.h"
#include "ui/heroes/HeroCosts.h"
#include "ui/heroes/HeroScreen.h"
#include "ui/heroes/HeroSkills.h"
#include "widgets/FloatyText.h"

namespace
{
struct HeroScreens : SampleScreens
{
    HeroService& heroes = The<HeroService>();

    void Give(const char* currency, int amount)
    {
        Finish(The<net::ServerCommunicator>().DebugGiveCurrency(currency, amount));
    }

    engine::SceneObject* Find(const char* path) { return On(director->GetCurrentScreen(), path); }
    engine::SceneObject* InDialog(const char* path) { return On(director->GetCurrentDialog(), path); }
    std::string TextOf(const char* path) { return Find(path)->Get<ZorvikText>()->Text(); }

    void TapFirst(const char* list, auto isIt)
    {
        for (const auto* cell : Find(list)->GetInChildren<heroes::EquipmentItemViewModel>())
            if (isIt(*cell->Item())) return TapOn(cell->Host());
        FAIL() << list;
    }

    // Taps the first free place in the price of a page, then this many of the heroes that may be consumed.
    void Choose(const std::string& page, int count)
    {
        const auto chips = Find((page + "/Costs").c_str())->GetInChildren<heroes::CostViewModel>();
        const auto place = std::ranges::find_if(chips, &heroes::CostViewModel::IsFreePlace);
        ASSERT_NE(place, chips.end());
        TapOn((*place)->Host());
        Settle("fusion");
        ASSERT_EQ(director->GetCurrentDialogKey(), "hero_fusion");
        const auto cards = InDialog("Panel/Content/Heroes")->GetInChildren<heroes::FusionListHeroCardViewModel>();
        for (int i = 0; i < count; i++) TapOn(cards.at(static_cast<std::size_t>(i))->Host());
        Settle("chosen");
        TapOn(InDialog("Panel/Buttons/Done"));
        Settle("page-chosen");
    }

    void Confirm()
    {
        ASSERT_EQ(director->GetCurrentDialogKey(), "confirmation");
        for (auto* button : director->GetCurrentDialog()->Host()->GetInChildren<ZorvikButton>())
            if (button->Host()->Name() == "Confirm") return TapOn(button->Host());
    }

    void HoldDown(const engine::SceneObject& tile)
    {
        const Vec2 finger = engine::LocalToScreen(tile, tile.LocalRect().Center()).value();
        Touch(engine::TouchPhase::Began, finger);
        Frame(1.1);
        Touch(engine::TouchPhase::Ended, finger);
    }

    // Waits for something that the page does after its dialog has closed, when no button is at work.
    template <class F>
    void WaitUntil(F holds)
    {
        EXPECT_TRUE(RunUntil([&] {
            Frame(0.01);
            return holds();
        }));
        Settle("waited");
    }

    int Balance(const char* currency) { return The<WalletService>().GetCurrency(currency); }

    HeroRecord Guard() { return heroes.GetHeroWithHighestScore("hero_tide_guard"); }
};
} // namespace

TEST_F(HeroScreens, LessonsRaiseAHero)
{
    const CurrencyPairs price = Hero::GetCostToLevelUp(*Guard(), 4);
    for (const auto& [currency, amount] : price) Give(currency.c_str(), amount);
    ShowRoute("ui-screen-barracks").Forget();
    Settle("barracks");
    ASSERT_EQ(director->GetCurrentScreenKey(), "barracks");
    const auto tiles = director->GetCurrentScreen()->Host()->GetInChildren<heroes::HeroThumbnailCell>();
    const auto guard = std::ranges::find(tiles, "hero_tide_guard", &heroes::HeroThumbnailCell::GetHeroId);
    ASSERT_NE(guard, tiles.end());
    EXPECT_TRUE((*guard)->HasProgression());
    TapOn((*guard)->Host());
    Settle("hero");
    ASSERT_EQ(director->GetCurrentScreenKey(), "hero");

    TapOn(Find("Column/Tabs/level_up"));
    Settle("level-up");
    auto* slider = Find("Column/Panel/LevelUp/Steps/Slider")->Get<engine::Slider>();
    TapOn(Find("Column/Panel/LevelUp/Steps/Plus"));
    Settle("one-more-level");
    EXPECT_EQ(slider->Value(), slider->Minimum() + 1);
    slider->SetValue(slider->Maximum());
    Settle("more-levels");
    TapOn(Find("Column/Panel/LevelUp/Steps/LevelUp"));
    Settle("raised");
    EXPECT_EQ(Guard()->Level, 4);
    EXPECT_TRUE(TextOf("Column/Panel/LevelUp/Level").starts_with("Level 4"));
    for (const auto& [currency, amount] : price) EXPECT_EQ(Balance(currency.c_str()), 0) << currency;
    EXPECT_FALSE(Find("Column/Tabs/level_up/Badge")->Active());

    TapOn(Find("Column/Tabs/skills"));
    Settle("skills");
    TapOn(Find("Column/Tabs/stats"));
    Settle("stats");
    TapOn(Find("Stage/Next"));
    Settle("next");
    TapOn(Find("Back"));
    Settle("back");
    TapOn(Find("Codex/Off"));
    Settle("codex");
    TapOn(director->GetCurrentScreen()->Host()->GetInChildren<heroes::HeroThumbnailCell>().front()->Host());
    Settle("codex-hero");
    EXPECT_EQ(director->GetCurrentScreenKey(), "codex_hero");
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(HeroScreens, ARankThatBringsATalentStrengthensTheAbilityToo)
{
    HeroInstance guard = *Guard();
    const auto tell = [&] { return heroes::GetSkillForSlot(guard, battle::SkillSlots::Ability)->Description; };
    const std::string before = tell();
    guard.Skill = 2;
    EXPECT_NE(tell(), before);
}

TEST_F(HeroScreens, AnAscensionConsumesAnotherOfTheFamily)
{
    const HeroRecord mage = heroes.GetHeroWithHighestScore("hero_ember_mage");
    for (const auto& [currency, amount] :
         Parsing::ParseAscensionRequirements(mage->HeroId, *Hero::GetAscensionData(*mage)))
        Give(currency.c_str(), amount);
    heroes::HeroScreen::ShowBarracksView(heroes.GetAllOwnedHeroes(), 2, NavigationInstruction::From("ascension"))
        .Forget();
    Settle("ascension");
    Choose("Column/Panel/Ascension", 1);
    TapOn(Find("Column/Panel/Ascension/Step/Button"));
    Settle("ask-ascension");
    Confirm();
    WaitUntil([&] { return heroes.GetHero(mage->HeroUniqueId)->Ascension == 1; });
    Settle("ascended");
    EXPECT_FALSE(heroes.GetHeroWithHighestScore("hero_ember_knight"));
}

TEST_F(HeroScreens, AnEvolutionConsumesTheChosenHeroes)
{
    const HeroRecord knight = heroes.GetHeroWithHighestScore("hero_ember_knight");
    auto* server = ServicesManager::Get<net::ServerCommunicator>();
    Finish(server->DebugSetHeroProgression(knight->HeroUniqueId,
                                           Hero::GetLevelCap(Hero::GetHeroData(knight->HeroId), knight->Evolution), 0,
                                           knight->Evolution, 1));
    Give("soft_currency", 1'000'000);
    const int needed = Hero::GetNextEvolutionData(*knight)->HeroCost;
    const auto before = std::ssize(heroes.GetAllOwnedHeroes());
    heroes::HeroScreen::ShowBarracksView({knight}, 0, NavigationInstruction::From("evolution")).Forget();
    Settle("evolution");
    Choose("Column/Panel/Evolution", needed);
    TapOn(Find("Column/Panel/Evolution/Step/Button"));
    Settle("ask-evolution");
    Confirm();
    WaitUntil([&] { return heroes.GetHero(knight->HeroUniqueId)->Evolution == knight->Evolution + 1; });
    Settle("evolved");
    EXPECT_EQ(std::ssize(heroes.GetAllOwnedHeroes()), before - needed);
}

TEST_F(HeroScreens, ALongPressOnATileShowsTheHero)
{
    campaigns::TeamSelectScreen::Show("level_1_1").Forget();
    Settle("team");
    TapOn(Find("Team/Places/Place1/Empty"));
    Settle("picker");
    const auto tiles = director->GetCurrentScreen()->Host()->GetInChildren<heroes::HeroThumbnailCell>();
    ASSERT_FALSE(tiles.empty());
    const std::string picker = director->GetCurrentScreenKey();
    HoldDown(*tiles.front()->Host());
    Settle("pressed");
    EXPECT_EQ(director->GetCurrentScreenKey(), "hero");
    TapOn(Find("Back"));
    Settle("picker-again");
    EXPECT_EQ(director->GetCurrentScreenKey(), picker);
}

TEST_F(HeroScreens, ATeamKnowsWhichHeroesWereLockedOrDismantledMeanwhile)
{
    campaigns::TeamSelectScreen::Show("level_1_1").Forget();
    Settle("whole-team");
    const auto* screen = director->GetCurrentScreen();
    const auto* tile = screen->Host()->GetInChildren<heroes::HeroThumbnailCell>().front();
    const HeroUniqueId gone = tile->GetUniqueId();
    HoldDown(*tile->Host());
    Settle("one-of-them");
    TapOn(Find("Head/Lock"));
    Settle("one-of-them-locked");
    TapOn(Find("Back"));
    Settle("team-with-a-lock");
    EXPECT_TRUE(tile->IsHeroLocked());

    HoldDown(*tile->Host());
    Settle("one-of-them-again");
    TapOn(Find("Head/Lock"));
    Settle("one-of-them-unlocked");
    TapOn(Find("Column/Panel/Info/Dismantle"));
    Settle("ask-to-dismantle-him");
    TapOn(InDialog("Panel/Buttons/Burn"));
    Settle("team-without-him");
    ASSERT_EQ(director->GetCurrentScreen(), screen);
    for (const auto* other : screen->Host()->GetInChildren<heroes::HeroThumbnailCell>())
        EXPECT_NE(other->GetUniqueId(), gone);
    for (const std::string& id : heroes.GetAllNonAutoTeamIds()) // matches begin with the saved teams
        EXPECT_EQ(std::ranges::count(heroes.GetTeam(id)->HeroUniqueIds, gone), 0) << id;
}

TEST_F(HeroScreens, GearIsPutOnRaisedAndTakenOff)
{
    auto* server = ServicesManager::Get<net::ServerCommunicator>();
    for (int i = 0; i < 12; i++) Finish(server->DebugGiveReward("equipment gear_vigor"));
    Give("soft_currency", 1000);
    const HeroRecord guard = Guard();
    heroes::HeroScreen::ShowBarracksView({guard}, 0, NavigationInstruction::From("equipment")).Forget();
    Settle("gear");
    const auto* gear = ServicesManager::Get<EquipmentService>();
    const EquipmentRecord piece = gear->GetAllEquipment().front();
    const std::string page = "Equipment/Column/Panel/";
    const auto isIt = [&](const auto& item) { return item.Piece && item.Piece->Id == piece->Id; };
    TapFirst("Equipment/Places", [&](const auto& item) { return item.Slot == piece->Slot; });
    Settle("gear-place");
    TapFirst((page + "Bag").c_str(), isIt);
    Settle("gear-chosen");
    TapOn(Find((page + "Card1/Wear").c_str()));
    Settle("gear-worn");
    EXPECT_EQ(gear->GetWearer(piece->Id), guard->HeroUniqueId);
    TapOn(Find("Column/Tabs/stats"));
    Settle("gear-in-stats");
    const auto stats = Find("Column/Panel/Stats")->GetInChildren<heroes::HeroStatViewModel>();
    const bool isSeen = std::ranges::any_of(stats, [](const auto* stat) { return !stat->FutureValue().empty(); });
    EXPECT_TRUE(isSeen || piece->PrimaryStat == data::StatTypes::PercentAttackDamageIncrease) // less than one point
        << static_cast<int>(piece->PrimaryStat);
    TapOn(Find("Column/Tabs/equipment"));
    Settle("gear-worn-still");
    for (const auto* place : Find("Equipment/Places")->GetInChildren<heroes::EquipmentItemViewModel>())
    {
        const auto slot = place->Item()->Slot;
        EXPECT_EQ(place->HasChoice(), slot != piece->Slot && !gear->GetAllEquipmentForSlot(slot).empty());
    }

    const int score = Guard()->HeroScore;
    TapOn(Find((page + "Card1/LevelUp").c_str()));
    Settle("gear-raise");
    ASSERT_EQ(director->GetCurrentDialogKey(), "equipment_levelup");
    const auto fodder = InDialog("Panel/Content/Fodder")->GetInChildren<heroes::EquipmentItemViewModel>();
    for (int i = 0; i < 4; i++) TapOn(fodder.at(static_cast<std::size_t>(i))->Host());
    Settle("gear-fodder");
    const engine::SceneObject* dialog = director->GetCurrentDialog()->Host();
    const std::string promised = dialog->GetInChildren<heroes::EquipmentLevelUpViewModel>().front()->LevelUpCountText();
    TapOn(InDialog("Panel/Buttons/LevelUp"));
    Settle("gear-raised");
    const int level = gear->GetEquipment(piece->Id)->Level;
    EXPECT_GT(level, 1);
    EXPECT_EQ("+ " + std::to_string(level - 1), promised);
    EXPECT_EQ(gear->GetInventoryCount(), 8);
    TapOn(InDialog("Panel/Header/Close"));
    Settle("gear-again");
    EXPECT_GT(Guard()->HeroScore, score);

    // Other pieces are compared with the worn one.
    if (!gear->GetAllEquipmentForSlot(piece->Slot).empty()) TapFirst("Equipment/Places", isIt);
    Settle("gear-own");
    TapOn(Find((page + "Card1/Wear").c_str()));
    Settle("gear-ask-off");
    ASSERT_EQ(director->GetCurrentDialogKey(), "equipment_unequip");
    TapOn(InDialog("Panel/Buttons/Unequip"));
    WaitUntil([&] { return !director->GetCurrentDialog(); });
    Settle("gear-off");
    EXPECT_FALSE(gear->IsEquipped(piece->Id));

    TapOn(Find((page + "Card1/Dismantle").c_str()));
    Settle("gear-ask-dismantle");
    ASSERT_EQ(director->GetCurrentDialogKey(), "nft_dismantle_confirmation");
    TapOn(InDialog("Panel/Buttons/Burn"));
    Settle("gear-dismantled");
    EXPECT_FALSE(gear->GetEquipment(piece->Id));
}

TEST_F(HeroScreens, APieceThatIsSoldMeanwhileIsNoLongerRaised)
{
    Finish(ServicesManager::Get<net::ServerCommunicator>()->DebugGiveReward("equipment gear_vigor"));
    const EquipmentRecord piece = ServicesManager::Get<EquipmentService>()->GetAllEquipment().front();
    heroes::EquipmentLevelUpDialog::Show(piece);
    Settle("raise");
    ASSERT_EQ(director->GetCurrentDialogKey(), "equipment_levelup");
    EquipmentRemoved::Fire(piece->Id);
    Settle("sold");
    EXPECT_EQ(director->GetCurrentDialogKey(), "");
}

TEST_F(HeroScreens, APieceThatReachesItsHighestLevelAsksForNoMoreExperience)
{
    Finish(ServicesManager::Get<net::ServerCommunicator>()->DebugGiveReward("equipment gear_vigor"));
    const EquipmentRecord piece = ServicesManager::Get<EquipmentService>()->GetAllEquipment().front();
    const auto progress = heroes::EquipmentProgress::Of(*piece, 1'000'000);
    EXPECT_EQ(piece->Level + progress.levelsGained, EquipmentService::GetEquipmentMaxLevel(*piece));
    EXPECT_EQ(progress.needed, 0);
}

TEST_F(HeroScreens, GearIsInReachOnEveryWideScreen)
{
    heroes::HeroScreen::ShowBarracksView({Guard()}, 0, NavigationInstruction::From("equipment")).Forget();
    Settle("gear");
    for (const Vec2 size : {Vec2{2400, 1080}, Vec2{2048, 1536}})
    {
        engine->Part<engine::Screen>().SetSize(size);
        Settle("turned");
        const auto places = Find("Equipment/Places")->GetInChildren<heroes::EquipmentItemViewModel>();
        EXPECT_EQ(places.size(), 4u);
        for (const auto* place : places)
        {
            const auto& tile = *place->Host();
            std::vector<engine::SceneObject*> hits;
            engine::Pointers::HitTest(engine::LocalToScreen(tile, tile.LocalRect().Center()).value(), hits);
            EXPECT_TRUE(!hits.empty() && (hits.front() == &tile || hits.front()->IsBelow(tile))) << size.x;
        }
    }
}

TEST_F(HeroScreens, APieceIsComparedWithTheWornOneBeforeItTakesItsPlace)
{
    auto* server = ServicesManager::Get<net::ServerCommunicator>();
    const auto* gear = ServicesManager::Get<EquipmentService>();
    while (gear->GetAllEquipmentForSlot(data::EquipmentSlot::Weapon).size() < 2)
        Finish(server->DebugGiveReward("equipment gear_vigor"));
    Give("soft_currency", 1000);
    const HeroRecord guard = Guard();
    heroes::HeroScreen::ShowBarracksView({guard}, 0, NavigationInstruction::From("equipment")).Forget();
    Settle("weapons");
    const auto weapons = gear->GetAllEquipmentForSlot(data::EquipmentSlot::Weapon);
    const auto tap = [&](const EquipmentRecord& piece) {
        TapFirst("Equipment/Column/Panel/Bag",
                 [&](const auto& item) { return item.Piece && item.Piece->Id == piece->Id; });
        Settle("weapon-chosen");
    };
    tap(weapons[0]);
    TapOn(Find("Equipment/Column/Panel/Card1/Wear"));
    Settle("weapon-worn");
    tap(weapons[1]);
    Settle("compared");
    EXPECT_EQ(TextOf("Equipment/Column/Panel/Card2/Set/Text"), "Vigor");
    TapOn(Find("Equipment/Column/Panel/Card2/Wear"));
    Settle("ask-swap");
    ASSERT_EQ(director->GetCurrentDialogKey(), "equipment_swap");
    TapOn(InDialog("Panel/Buttons/Swap"));
    Settle("swapped");
    EXPECT_FALSE(gear->IsEquipped(weapons[0]->Id));
    EXPECT_EQ(gear->GetWearer(weapons[1]->Id), guard->HeroUniqueId);
    tap(weapons[0]);
    EXPECT_TRUE(Find("Equipment/Column/Panel/Card2")->Active());
    TapOn(Find("Equipment/Column/Panel/Card1/Wear"));
    Settle("ask-worn-off");
    TapOn(InDialog("Panel/Buttons/Unequip"));
    Settle("worn-off");
    EXPECT_FALSE(Find("Equipment/Column/Panel/Card2")->Active()); // nothing is left to compare with
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(HeroScreens, ADismantledHeroIsReplacedByTheNextButOne)
{
    const HeroRecords all = heroes.GetAllOwnedHeroes();
    heroes::HeroScreen::ShowOne(all[0]).Forget();
    Settle("alone");
    heroes::HeroScreen::ShowBarracksView(all, 0).Forget();
    Settle("shown");
    TapOn(Find("Column/Panel/Info/Dismantle"));
    Settle("ask-dismantle");
    ASSERT_EQ(director->GetCurrentDialogKey(), "nft_dismantle_confirmation");
    TapOn(InDialog("Panel/Buttons/Burn"));
    Settle("dismantled");
    EXPECT_FALSE(heroes.GetHero(all[0]->HeroUniqueId));
    const auto* view = director->GetCurrentScreen()->Host()->Get<heroes::HeroViewModel>();
    EXPECT_EQ(view->Hero()->HeroUniqueId, all[2]->HeroUniqueId);
    TapOn(Find("Stage/Previous"));
    Settle("first");
    TapOn(Find("Stage/Previous"));
    Settle("before");
    EXPECT_EQ(view->Hero()->HeroUniqueId, all.back()->HeroUniqueId);
    TapOn(Find("Back"));
    Settle("home-again");
    EXPECT_EQ(director->GetCurrentScreenKey(), "home"); // the page with only this hero has closed
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(HeroScreens, AHeroDismantledOnAnotherDeviceLeavesItsPageWithTheNextSession)
{
    const HeroRecords all = heroes.GetAllOwnedHeroes();
    heroes::HeroScreen::ShowBarracksView({all[0], all[1]}, 0).Forget();
    Settle("two");
    const auto renew = [&](const char* name) {
        auto& server = The<net::ServerCommunicator>(); // each session has its own
        server.SetCanRetryNetworkErrors();
        server.DebugForceExpireSession();
        server.SendPing().Forget();
        WaitOnSlowLine(5);
        Settle(name);
    };
    renew("two-renewed");
    EXPECT_TRUE(Find("Stage/Next")->Active());
    Finish(The<net::ServerCommunicator>().BurnVarno(all[0]->HeroUniqueId));
    renew("one-renewed");
    const auto* view = director->GetCurrentScreen()->Host()->Get<heroes::HeroViewModel>();
    ASSERT_TRUE(view);
    EXPECT_EQ(view->Hero()->HeroUniqueId, all[1]->HeroUniqueId);
    Finish(The<net::ServerCommunicator>().BurnVarno(all[1]->HeroUniqueId));
    renew("nobody-renewed");
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
}

TEST_F(HeroScreens, AHeroLockedAfterItWasChosenIsntConsumed)
{
    const HeroRecord knight = heroes.GetHeroWithHighestScore("hero_ember_knight");
    Finish(The<net::ServerCommunicator>().DebugSetHeroProgression(
        knight->HeroUniqueId, Hero::GetLevelCap(Hero::GetHeroData(knight->HeroId), knight->Evolution), 0,
        knight->Evolution, 1));
    Give("soft_currency", 1'000'000);
    HeroRecords others = heroes.GetAllOwnedHeroes();
    std::erase_if(others, [&](const HeroRecord& hero) { return hero->HeroUniqueId == knight->HeroUniqueId; });
    others.insert(others.begin(), heroes.GetHero(knight->HeroUniqueId));
    heroes::HeroScreen::ShowBarracksView(others, 0, NavigationInstruction::From("evolution")).Forget();
    Settle("before-choice");
    Choose("Column/Panel/Evolution", Hero::GetNextEvolutionData(*knight)->HeroCost);
    const auto* evolve = Find("Column/Panel/Evolution/Step/Button")->Get<ZorvikButton>();
    ASSERT_TRUE(evolve->Interactable());

    // The player looks at all other heroes, and locks them.
    TapOn(Find("Column/Tabs/info"));
    for (std::size_t i = 1; i < others.size(); i++)
    {
        TapOn(Find("Stage/Next"));
        Settle("another");
        TapOn(Find("Head/Lock"));
        Settle("another-locked");
    }
    TapOn(Find("Stage/Next"));
    Settle("himself");
    TapOn(Find("Column/Tabs/evolution"));
    Settle("nobody-is-chosen");
    EXPECT_FALSE(evolve->Interactable());
}

TEST_F(HeroScreens, AllRanksAreShownBeforeTheyAreReached)
{
    Finish(The<net::ServerCommunicator>().DebugSetHeroProgression(Guard()->HeroUniqueId, 40, 6, 6, 5));
    heroes::HeroScreen::ShowBarracksView({Guard()}, 0, NavigationInstruction::From("skills")).Forget();
    Settle("skills");
    TapOn(Find("Column/Panel/Skills/Preview"));
    Settle("ranks");
    EXPECT_EQ(director->GetCurrentDialogKey(), "rank_up");
    const auto rows = director->GetCurrentDialog()->Host()->GetInChildren<heroes::HeroSkillItemViewModel>();
    const auto chosen = std::ranges::find_if(rows, &heroes::HeroSkillItemViewModel::IsSelected);
    ASSERT_NE(chosen, rows.end());
    const auto& row = *(*chosen)->Host();
    std::vector<engine::SceneObject*> hits;
    engine::Pointers::HitTest(engine::LocalToScreen(row, row.LocalRect().Center()).value(), hits);
    EXPECT_TRUE(!hits.empty() && (hits.front() == &row || hits.front()->IsBelow(row))); // even the last one is in view
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(HeroScreens, LockedHeroesStay)
{
    Finish(The<net::ServerCommunicator>().DebugGiveReward("equipment gear_vigor"));
    const HeroRecord guard = Guard();
    heroes::HeroScreen::ShowBarracksView({guard}, 0).Forget();
    Settle("unlocked");
    TapOn(Find("Head/Lock"));
    Settle("locked");
    EXPECT_TRUE(Guard()->Locked);
    TapOn(Find("Column/Panel/Info/Dismantle"));
    Settle("locked-dismantle");
    EXPECT_EQ(director->GetCurrentDialogKey(), "generic_dialog");
    Finish(director->GetCurrentDialog()->PopDialog(true));
    Settle("told");

    const auto* gear = ServicesManager::Get<EquipmentService>();
    const std::string id = gear->GetAllEquipment().back()->Id;
    const auto isIt = [&](const auto& item) { return item.Piece && item.Piece->Id == id; };
    TapOn(Find("Column/Tabs/equipment"));
    Settle("locked-gear-page");
    TapFirst("Equipment/Places", [&](const auto& item) { return item.Slot == gear->GetEquipment(id)->Slot; });
    Settle("locked-gear-place");
    TapFirst("Equipment/Column/Panel/Bag", isIt);
    Settle("locked-gear-piece");
    TapOn(Find("Equipment/Column/Panel/Card1/Lock"));
    Settle("locked-gear");
    EXPECT_TRUE(gear->GetEquipment(id)->Locked);
    TapOn(Find("Equipment/Column/Panel/Card1/Wear")); // a worn one can be unlocked too
    Settle("locked-gear-worn");
    TapOn(Find("Equipment/Column/Panel/Card1/Lock"));
    Settle("unlocked-gear");
    EXPECT_FALSE(gear->GetEquipment(id)->Locked);
    const auto messages = director->GetCurrentScreen()->Host()->GetInChildren<FloatyText>();
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(messages[0]->Host()->GetInChildren<engine::Label>()[0]->Text(), Translate("desc_unlocked"));
    EXPECT_TRUE(gear->IsEquipped(id));
    TapOn(Find("Equipment/Column/Panel/Hide"));
    Settle("closed-bag");
    Give("soft_currency", 10); // an update doesn't open it again
    Settle("closed-bag-still");
    EXPECT_FALSE(Find("Equipment/Column/Panel/Bag")->Active());
    TapFirst("Equipment/Places", isIt);
    Settle("opened-bag");
    EXPECT_TRUE(Find("Equipment/Column/Panel/Bag")->Active());
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(HeroScreens, ADoubleTapPaysOnce)
{
    Give("xp_currency", 100);
    Give("soft_currency", 1000);
    const int lessons = Balance("xp_currency");
    const int price = Hero::GetCostToLevelUp(*Guard(), 2).front().quantity;
    heroes::HeroScreen::ShowBarracksView({Guard()}, 0, NavigationInstruction::From("level_up")).Forget();
    Settle("level-page");
    for (int i = 0; i < 3; i++) TapOn(Find("Column/Panel/LevelUp/Steps/LevelUp"));
    Settle("raised-once");
    EXPECT_EQ(Guard()->Level, 2);
    EXPECT_EQ(Balance("xp_currency"), lessons - price);
}

TEST_F(HeroScreens, ASecondTapAsksNoSecondQuestion)
{
    const HeroRecord knight = heroes.GetHeroWithHighestScore("hero_ember_knight");
    Finish(The<net::ServerCommunicator>().DebugSetHeroProgression(
        knight->HeroUniqueId, Hero::GetLevelCap(Hero::GetHeroData(knight->HeroId), knight->Evolution), 0,
        knight->Evolution, 1));
    Give("soft_currency", 1'000'000);
    heroes::HeroScreen::ShowBarracksView({knight}, 0, NavigationInstruction::From("evolution")).Forget();
    Settle("evolution-page");
    Choose("Column/Panel/Evolution", Hero::GetNextEvolutionData(*knight)->HeroCost);
    for (int i = 0; i < 3; i++) TapOn(Find("Column/Panel/Evolution/Step/Button"));
    Settle("asked-once");
    Confirm();
    Confirm();
    WaitUntil([&] { return heroes.GetHero(knight->HeroUniqueId)->Evolution == knight->Evolution + 1; });
    EXPECT_FALSE(director->GetCurrentDialog());
    EXPECT_EQ(TestLog::Complaints(), "");
}

// The session ends before the player taps, twice each time.
TEST_F(HeroScreens, AnExpiredSessionImprovesNobodyTwice)
{
    const auto expire = [] {
        auto* server = ServicesManager::Get<net::ServerCommunicator>();
        server->SetCanRetryNetworkErrors();
        server->DebugForceExpireSession();
    };
    const auto give = [&](const CurrencyPairs& price) {
        for (const auto& [currency, amount] : price) Give(currency.c_str(), 3 * amount);
    };
    const auto open = [&](const HeroRecord& hero, const char* tab) {
        heroes::HeroScreen::ShowBarracksView({hero}, 0, NavigationInstruction::From(tab)).Forget();
        Settle(tab);
    };
    const auto tapTwice = [&](const char* path) {
        WaitUntil([&] { return director->IsInputEnabled(); }); // a heartbeat may have noticed it first
        for (int i = 0; i < 2; i++) TapOn(Find(path));
    };
    const auto waitFor = [&](const HeroRecord& before) { // there are no heroes until the session is renewed
        WaitUntil([&] {
            const HeroRecord now = heroes.GetHero(before->HeroUniqueId);
            return now && (now->Level != before->Level || now->Skill != before->Skill ||
                           now->Ascension != before->Ascension || now->Evolution != before->Evolution);
        });
    };

    const CurrencyPairs lesson = Hero::GetCostToLevelUp(*Guard(), 2);
    give(lesson);
    open(Guard(), "level_up");
    const int lessons = Balance("xp_currency");
    const HeroRecord guard = Guard();
    expire();
    tapTwice("Column/Panel/LevelUp/Steps/LevelUp");
    waitFor(guard);
    EXPECT_EQ(Guard()->Level, 2);
    EXPECT_EQ(Balance("xp_currency"), lessons - lesson.front().quantity);

    const heroes::HeroSkillRecord skill = heroes::GetNextRankSkill(*Guard());
    for (const heroes::CostRecord& cost : skill->Cost) Give(cost->Id.c_str(), 3 * cost->QuantityNeeded);
    open(Guard(), "skills");
    const HeroRecord raised = Guard();
    expire();
    tapTwice("Column/Panel/Skills/RankUp");
    waitFor(raised);
    EXPECT_EQ(Guard()->Skill, 2);

    const HeroRecord mage = heroes.GetHeroWithHighestScore("hero_ember_mage");
    give(Parsing::ParseAscensionRequirements(mage->HeroId, *Hero::GetAscensionData(*mage)));
    const std::size_t all = heroes.GetAllOwnedHeroes().size();
    open(mage, "ascension");
    Choose("Column/Panel/Ascension", 1);
    expire();
    tapTwice("Column/Panel/Ascension/Step/Button");
    Settle("expired-question");
    Confirm();
    waitFor(mage);
    EXPECT_EQ(heroes.GetHero(mage->HeroUniqueId)->Ascension, 1);
    EXPECT_EQ(heroes.GetAllOwnedHeroes().size(), all - 1);

    const HeroRecord blade = heroes.GetHeroWithHighestScore("hero_night_blade");
    Finish(The<net::ServerCommunicator>().DebugSetHeroProgression(
        blade->HeroUniqueId, Hero::GetLevelCap(Hero::GetHeroData(blade->HeroId), blade->Evolution), 0, blade->Evolution,
        1));
    Finish(The<net::ServerCommunicator>().DebugGiveReward("hero hero_ember_knight"));
    Finish(The<net::ServerCommunicator>().DebugGiveReward("hero hero_ember_knight"));
    Give("soft_currency", 1'000'000);
    const int needed = Hero::GetNextEvolutionData(*blade)->HeroCost;
    const HeroRecord grown = heroes.GetHero(blade->HeroUniqueId);
    open(blade, "evolution");
    const auto before = std::ssize(heroes.GetAllOwnedHeroes());
    Choose("Column/Panel/Evolution", needed);
    expire();
    tapTwice("Column/Panel/Evolution/Step/Button");
    Settle("expired-evolution");
    Confirm();
    waitFor(grown);
    EXPECT_EQ(heroes.GetHero(blade->HeroUniqueId)->Evolution, blade->Evolution + 1);
    EXPECT_EQ(std::ssize(heroes.GetAllOwnedHeroes()), before - needed);
    EXPECT_EQ(director->GetCurrentScreenKey(), "hero");
}
