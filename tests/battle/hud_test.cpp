// The battle's screen, played by hand.
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "battle/client/GameEvents.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/hud/HeroBuildButton.h"
#include "battle/hud/RunningBattle.h"
#include "battle/visuals/CombatFloatyService.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/VfxService.h"
#include "engine/audio/Audio.h"
#include "engine/device/Application.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Rectangles.h"
#include "engine/world/Camera.h"
#include "net/ConnectionEvents.h"
#include "net/above/ILogin.h"
#include "shell/OverlayManager.h"
#include "tests/support/SampleGameTest.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/FloatingMessage.h"
#include "widgets/FloatyText.h"
#include "widgets/GenericDialog.h"

using namespace battle;
using engine::TouchPhase;

class BattleScreen : public SampleGame
{
  protected:
    void Play(const std::string& level)
    {
        const auto result = Finish(DebugCommand::RunLine("Play Level: " + level));
        ASSERT_TRUE(result->success) << result->text;
        Wait(4);
    }

    void Picture(const char* name)
    {
        if (const char* folder = std::getenv("SHOTS"))
            engine->Part<engine::Screen>().TakePicture().SavePng(std::string(folder) + "/" + name + ".png");
    }

    static void PrintMistakes()
    {
        for (const auto& line : TestLog::Get().lines)
            if (line.type != LogType::Info)
            {
                std::cerr << "! " << line.message;
                for (const auto& [name, value] : line.fields) std::cerr << "  " << value;
                std::cerr << "\n";
            }
    }

    static engine::SceneObject* On(const char* path)
    {
        return The<ScreenDirector>().GetCurrentScreen()->Host()->FindChild(path);
    }

    static std::string TextOn(const char* path) { return On(path)->Get<ZorvikText>()->Text(); }

    static Vec2 Middle(const engine::SceneObject& object)
    {
        return engine::LocalToScreen(object, object.LocalRect().Center()).value();
    }

    static Vec2 Middle(Int2 tile)
    {
        const auto* camera = The<GameplayCameraService>().LevelMainCamera();
        const Vec3 point = camera->ToScreen(Battle::View().GetMapView()->GetTile(tile)->GetWorldPosition());
        return {point.x, point.y};
    }

    static HeroBuildButton* ButtonOf(const std::string& heroId)
    {
        for (auto* button : On("Sidebar")->GetInChildren<HeroBuildButton>(engine::Inactive::Include))
            if (button->GetBoundPlayerHero()->State().Progress.Id == heroId) return button;
        return nullptr;
    }

    void Drag(Vec2 from, Vec2 to)
    {
        Touch(TouchPhase::Began, from);
        for (int i = 1; i <= 8; i++) Move(Lerp(from, to, static_cast<float>(i) / 8));
        Move(to);
    }

    void Move(Vec2 to)
    {
        input.Touch(1, TouchPhase::Moved, to);
        Frame(0.02);
    }

    void Release(Vec2 at)
    {
        input.Touch(1, TouchPhase::Ended, at);
        Frame(0.02);
    }

    void TapOn(const char* path) { Tap(Middle(*On(path))); }

    // Returns the first tile that accepts the hero, from x = 3 on.
    static Int2 TileFor(const HeroGameplayView& hero)
    {
        const LevelMapView& map = *Battle::View().GetMapView();
        for (const TileView& tile : map.GetTiles())
            if (tile.GetCoord().x >= 3 && map.CanPlaceHero(tile.GetCoord(), hero)) return tile.GetCoord();
        ADD_FAILURE() << "there is no tile for the hero";
        return {};
    }

    // Drags the hero with the finger: out of the row, onto the tile, and turned.
    Int2 Place(HeroGameplayView& hero, Vec2 turn)
    {
        const Int2 tile = TileFor(hero);
        Drag(Middle(*ButtonOf(hero.State().Progress.Id)->Host()), FingerFor(tile));
        EXPECT_EQ(Battle::State(), GameState::PlacingHero);
        Picture("drag");
        Release(FingerFor(tile));
        EXPECT_EQ(Battle::State(), GameState::HeroRotationSelection);
        Wait(0.3);
        const Vec2 wheel = Middle(*On("Rotation"));
        Drag(wheel, wheel + turn);
        Picture("turn");
        Release(wheel + turn);
        Wait(1.5);
        return tile;
    }

    // The finger stays a little in front of the tile.
    static Vec2 FingerFor(Int2 tile) { return Middle(tile) + Vec2{0, -20}; }
};

TEST_F(BattleScreen, APlaceHasItsOwnMusic)
{
    const auto& audio = engine->Part<engine::Audio>();
    Play("dungeon_gold_1");
    EXPECT_TRUE(audio.IsPlaying("music-mine"));
    Play("level_1_1");
    EXPECT_TRUE(audio.IsPlaying("music-ingame"));
}

// As after a slow frame: all the input arrives at once.
TEST_F(BattleScreen, AHeroIsDraggedWithinOneFrame)
{
    Play("level_1_1");
    const Vec2 button = Middle(*ButtonOf("hero_thorn_archer")->Host());
    const Vec2 finger = FingerFor(TileFor(*ButtonOf("hero_thorn_archer")->GetBoundPlayerHero()));
    for (const bool byMouse : {false, true})
    {
        const auto tell = [&](TouchPhase phase, Vec2 position) {
            if (!byMouse) return input.Touch(1, phase, position);
            input.MoveMouse(position);
            if (phase != TouchPhase::Moved) input.SetButton(0, phase == TouchPhase::Began);
        };
        tell(TouchPhase::Began, button);
        for (int i = 1; i <= 4; i++) tell(TouchPhase::Moved, Lerp(button, finger, static_cast<float>(i) / 4));
        tell(TouchPhase::Ended, finger);
        Wait(0.3);
        EXPECT_EQ(Battle::State(), GameState::HeroRotationSelection) << byMouse;
        Tap(Middle(Int2{1, 1}));
        Wait(0.5);
    }
}

TEST_F(BattleScreen, AHeroIsDraggedOntoATileTurnedAndComes)
{
    Play("level_1_1");
    EXPECT_EQ(The<ScreenDirector>().GetCurrentScreenKey(), "level");
    Picture("begin");
    if (std::getenv("COMPLAIN")) PrintMistakes();
    HeroGameplayView& hero = *ButtonOf("hero_thorn_archer")->GetBoundPlayerHero();
    const int points = Battle::LocalPlayer()->DeploymentCurrency();

    const Vec2 sea{540, 300};
    Drag(Middle(*ButtonOf("hero_thorn_archer")->Host()), sea);
    Release(sea);
    Wait(0.5);
    Picture("no_tile");

    const Int2 tile = Place(hero, {120, 0});
    EXPECT_TRUE(hero.IsInPlay());
    EXPECT_EQ(hero.State().SpawnFacing, data::Facing::EAST);
    EXPECT_FALSE(ButtonOf("hero_thorn_archer")->Host()->Active());
    EXPECT_EQ(Battle::LocalPlayer()->DeploymentCurrency(), points - hero.State().HeroData->Cost);

    auto& picking = The<EntityPickingService>();
    picking.TrySelect(&hero);
    picking.DeselectAny(); // while its menu still fades in
    Wait(0.5);
    EXPECT_EQ(On("Menu")->Get<engine::GroupFader>()->Opacity(), 0);

    Tap(Middle(tile) + Vec2{0, 20});
    Wait(0.5);
    EXPECT_EQ(Battle::State(), GameState::ExaminingEntity);
    Picture("chosen");

    // The ability can't be used yet, and the button says why. Then the archer is sold.
    TapOn("Menu/Ability");
    Wait(0.3);
    Picture("refused");
    const auto* refusal = On("Menu/Ability/Hint");
    EXPECT_FALSE(refusal->GetInChildren<engine::Label>().empty());
    picking.DeselectAny();
    picking.TrySelect(&hero);
    EXPECT_TRUE(refusal->GetInChildren<engine::Label>().empty()); // it could seem to be about another hero
    Wait(0.5);
    TapOn("Menu/Sell/On/Label"); // the price is part of the button
    Wait(1);
    EXPECT_FALSE(hero.IsInPlay());
    EXPECT_TRUE(ButtonOf("hero_thorn_archer")->Host()->Active());
    EXPECT_EQ(Battle::State(), GameState::Normal);
    Picture("sold");
}

TEST_F(BattleScreen, AFingerBetweenTwoCardsTakesOneOfThem)
{
    Play("level_1_1");
    const Vec2 one = Middle(*ButtonOf("hero_thorn_archer")->Host()),
               other = Middle(*ButtonOf("hero_tide_guard")->Host());
    Drag((one + other) / 2, Middle(Int2{5, 5}));
    EXPECT_EQ(Battle::State(), GameState::PlacingHero);
}

TEST_F(BattleScreen, AHeroDroppedOnTheRowGoesBack)
{
    Play("level_1_1");
    HeroBuildButton& button = *ButtonOf("hero_thorn_archer");
    HeroGameplayView& hero = *button.GetBoundPlayerHero();
    Drag(Middle(*button.Host()), FingerFor(TileFor(hero)));
    // A second finger neither moves nor drops the hero.
    input.Touch(2, TouchPhase::Began, {900, 1000});
    Frame(0.02);
    input.Touch(2, TouchPhase::Ended, {900, 1000});
    Frame(0.02);
    EXPECT_EQ(Battle::State(), GameState::PlacingHero);
    Move({500, 100});
    Picture("cancel");
    Release({500, 100});
    EXPECT_EQ(Battle::State(), GameState::Normal);
    Wait(0.5);
    EXPECT_FALSE(hero.IsInPlay());
    EXPECT_TRUE(button.Host()->Active());

    // Turning the hero can be cancelled, too. The wheel stays over the hero when the phone is turned.
    const Int2 tile = TileFor(hero);
    Drag(Middle(*button.Host()), FingerFor(tile));
    Release(FingerFor(tile));
    const Vec2 size = engine->Part<engine::Screen>().Size();
    engine->Part<engine::Screen>().SetSize({size.y, size.x});
    Wait(0.2);
    const Vec2 wheel = Middle(*On("Rotation"));
    EXPECT_NEAR(wheel.x, Middle(tile).x, 2);
    EXPECT_NEAR(wheel.y, Middle(tile).y, 2);
    {
        const auto circle = The<ScreenDirector>().ShowLoadingCircle(true); // which lies above the wheel
        Wait(0.5);
        Drag(wheel, wheel + Vec2{120, 0});
        Release(wheel + Vec2{120, 0});
        Wait(1.5);
        EXPECT_EQ(Battle::State(), GameState::HeroRotationSelection);
    }
    Wait(0.5);
    TapOn("Rotation/Cancel");
    Wait(0.5);
    EXPECT_EQ(Battle::State(), GameState::Normal);
    EXPECT_FALSE(hero.IsInPlay());
}

TEST_F(BattleScreen, TheMenuOfAHeroAtTheSideStaysOnTheScreen)
{
    Play("level_1_3");
    HeroGameplayView& hero = *ButtonOf("hero_thorn_archer")->GetBoundPlayerHero();
    const Int2 tile = Place(hero, {120, 0});
    Tap(Middle(tile) + Vec2{0, 20});
    Wait(0.5);
    Picture("side");
    const float width = engine->Part<engine::Screen>().Size().x;
    for (const char* path : {"Menu/Sell", "Menu/Boost"})
    {
        EXPECT_GT(Middle(*On(path)).x, 50) << path;
        EXPECT_LT(Middle(*On(path)).x, width - 50) << path;
    }
}

// The battle is slowed down while a hero is selected, and its banner stays longer accordingly.
TEST_F(BattleScreen, TheBannerIsBehindTheMenuOfAHero)
{
    Play("level_1_3");
    HeroGameplayView& hero = *ButtonOf("hero_thorn_archer")->GetBoundPlayerHero();
    Tap(Middle(Place(hero, {120, 0})) + Vec2{0, 20});
    Wait(0.5);
    const auto& button = *On("Menu/Sell");
    const auto colour = [&] {
        const auto picture = engine->Part<engine::Screen>().TakePicture();
        const Vec2 at = Middle(button);
        return picture.ColorAt(static_cast<int>(at.x), picture.Height() - static_cast<int>(at.y)).ToText();
    };
    const std::string before = colour();
    On("Banner")->SetPosition(button.Position());
    GameEvents::StringVisualEvent::Fire("almost_there");
    Wait(3);
    Picture("banner");
    EXPECT_EQ(colour(), before);
}

TEST_F(BattleScreen, AnExplanationNearTheSideCanBeReadToItsEnd)
{
    for (const Vec2 size : {Vec2{1080, 1920}, Vec2{1920, 1080}})
    {
        engine->Part<engine::Screen>().SetSize(size);
        Play("level_1_2");
        Battle::Tell(Tag::Level_BaseHealth_Tooltip, "ui_tooltip_gate_health");
        Wait(0.2);
        Picture(size.x < size.y ? "explained" : "explained_wide");
        const auto texts = On("Header/Solo/Health")->GetInChildren<FloatyText>();
        ASSERT_EQ(texts.size(), 1u);
        const engine::SceneObject& text = *texts[0]->Host();
        const float width = text.GetInChildren<engine::Label>()[0]->PreferredSize().x;
        const float end = std::min(width / 2, text.LocalRect().Right());
        EXPECT_LT(engine::LocalToScreen(text, {end, 0})->x, size.x);
    }
}

TEST_F(BattleScreen, AMessageAboutAButtonAtTheTopIsSeen)
{
    Play("level_1_2");
    FloatingMessage::Show(The<ScreenDirector>().GetCurrentScreen()->Host(), "ui_tooltip_cp_counter",
                          On("Buttons/Speed"));
    Wait(0.6);
    const auto texts = The<ScreenDirector>().GetCurrentScreen()->Host()->GetInChildren<FloatyText>();
    ASSERT_EQ(texts.size(), 1u);
    const engine::SceneObject& text = *texts[0]->Host();
    const float height = engine->Part<engine::Screen>().Size().y;
    EXPECT_LT(engine::LocalToScreen(text, {0, text.LocalRect().Top()})->y, height);
    EXPECT_GT(engine::LocalToScreen(text, {0, text.LocalRect().y})->y, height / 2);
}

TEST_F(BattleScreen, NumbersOfHitsAtOnceCanAllBeRead)
{
    Play("level_1_2");
    auto& floaties = The<CombatFloatyService>();
    const Vec3 place = Battle::View().GetMapView()->GetTile({3, 6})->GetWorldPosition();
    for (const char* number : {"11", "12", "13", "14", "15", "16"})
        floaties.Request(FloatyStyle::Battle, number, Fixed(place), {.size = 25, .lifetime = 2});
    Wait(0.3);
    Picture("numbers");
    std::vector<Vec2> places;
    const auto* canvas = The<ScreenDirector>().GetCanvas();
    for (const auto* number : canvas->Outermost().Host()->GetInChildren<FloatyText>())
        places.push_back(Middle(*number->Host()->GetInChildren<engine::Label>()[0]->Host()));
    ASSERT_GE(places.size(), 6u);
    for (std::size_t i = 0; i < places.size(); i++)
        for (std::size_t j = 0; j < i; j++) EXPECT_GT(Length(places[i] - places[j]), 20) << i << " on " << j;
}

TEST_F(BattleScreen, AnAbilityIsUsedOnceItIsReady)
{
    Play("level_1_1");
    HeroGameplayView& hero = *ButtonOf("hero_thorn_archer")->GetBoundPlayerHero();
    const Int2 tile = Place(hero, {0, 120});
    const auto mana = [&] { return hero.State().ManaProgressPercent; };
    for (int i = 0; i < 90 && mana() < 1; i++) Wait(1);
    Picture("ready");
    Tap(Middle(tile) + Vec2{0, 20});
    Wait(0.5);
    Picture("ready_menu");
    TapOn("Menu/Ability");
    Wait(0.5);
    Picture("used");
    for (int i = 0; i < 20 && mana() == 1; i++) Wait(0.5); // the hero waits for an enemy
    EXPECT_LT(mana(), 1);
    Picture("used_later");

    // The next time, the hero's menu is complete again, and works the same.
    Wait(6);
    Battle::Commands()->SetHeroCurManaPercent(hero.State().Progress.HeroUniqueId, 1);
    Wait(0.5);
    Tap(Middle(tile) + Vec2{0, 20});
    Wait(0.5);
    EXPECT_EQ(On("Menu/Sell")->Get<engine::GroupFader>()->Opacity(), 1);
    Picture("used_again");
    TapOn("Menu/Ability");
    for (int i = 0; i < 20 && mana() == 1; i++) Wait(0.5);
    EXPECT_LT(mana(), 1);
}

// The battle returns to its pace as soon as the camera has come back.
TEST_F(BattleScreen, AfterTheViewOfAnAbilityNoHeroIsSelected)
{
    Play("level_1_1");
    HeroGameplayView& hero = *ButtonOf("hero_thorn_archer")->GetBoundPlayerHero();
    const Int2 tile{7, 6};
    Battle::Commands()->PurchaseHero(hero.State().Progress.HeroUniqueId, tile, data::Facing::SOUTH);
    for (int i = 0; i < 30 && Battle::View().GetMainSimElapsedTime() < 15; i++) Wait(0.5); // until an enemy is in reach
    Battle::Commands()->SetHeroCurManaPercent(hero.State().Progress.HeroUniqueId, 1);
    Wait(0.2);
    Tap(Middle(tile) + Vec2{0, 20});
    Wait(0.5);
    TapOn("Menu/Ability");
    for (int i = 0; i < 20 && !Battle::InActionCamState(); i++) Wait(0.1);
    ASSERT_TRUE(Battle::InActionCamState());
    for (int i = 0; i < 50 && Battle::InActionCamState(); i++) Wait(0.1);
    Wait(0.1); // the menu hears of it a frame later
    EXPECT_EQ(The<EntityPickingService>().GetSelected(), nullptr);
}

// No enemy is in reach yet, so the ability waits. Meanwhile the menu fades, and its buttons with it.
TEST_F(BattleScreen, AWaitingAbilityCanBeCancelled)
{
    Play("level_1_1");
    HeroGameplayView& hero = *ButtonOf("hero_thorn_archer")->GetBoundPlayerHero();
    const Int2 tile = Place(hero, {0, -120});
    Battle::Commands()->SetHeroCurManaPercent(hero.State().Progress.HeroUniqueId, 1);
    Wait(0.5);
    Tap(Middle(tile) + Vec2{0, 20});
    Wait(0.5);
    const Vec2 sell = Middle(*On("Menu/Sell"));
    TapOn("Menu/Ability");
    Wait(0.3);
    Tap(sell);
    Wait(1);
    EXPECT_TRUE(hero.IsInPlay());
    EXPECT_EQ(hero.State().AbilState, sim::HeroAbilState::Cancelable);

    Tap(Middle(tile) + Vec2{0, 20});
    Wait(0.5);
    TapOn("Menu/Ability");
    Wait(0.5);
    EXPECT_EQ(hero.State().AbilState, sim::HeroAbilState::Activateable);
    EXPECT_FALSE(On("SidebarHints")->GetInChildren<engine::Label>().empty()); // it says "Cancelled."
}

TEST_F(BattleScreen, AStunnedHerosButtonWaitsUntilItCanActAgain)
{
    Play("level_1_1");
    HeroGameplayView& hero = *ButtonOf("hero_thorn_archer")->GetBoundPlayerHero();
    const Int2 tile = Place(hero, {0, 120});
    Battle::Commands()->SetHeroCurManaPercent(hero.State().Progress.HeroUniqueId, 1);
    Wait(0.5);
    Tap(Middle(tile) + Vec2{0, 20});
    Wait(0.5);
    EXPECT_TRUE(On("Menu/Ability/Ready")->Active());
    Battle::Commands()->ApplyCustomStatusEffect(hero.EntityHandle(), {}, {}, data::StatusCombatEffects::Stun, 0.3f);
    Wait(1);
    EXPECT_FALSE(On("Menu/Ability/Ready")->Active());
    Picture("stunned");
    for (int i = 0; i < 10 && hero.State().IsStunned; i++) Wait(1); // the battle is slow while the menu is open
    Wait(0.5);
    EXPECT_TRUE(On("Menu/Ability/Ready")->Active());
}

TEST_F(BattleScreen, AFullTeamAndALentHeroHaveRoom)
{
    Play("level_1_4 hero_tide_guard hero_thorn_archer hero_ember_knight hero_moss_healer hero_night_blade "
         "hero_sun_lancer hero_raven_witch hero_dawn_cleric");
    const auto buttons = On("Sidebar")->GetInChildren<HeroBuildButton>();
    EXPECT_EQ(buttons.size(), 9u);
    Picture("full_row");
    const engine::Rect screen{0, 0, engine->Part<engine::Screen>().Size().x, engine->Part<engine::Screen>().Size().y};
    for (const auto* button : buttons)
    {
        const engine::Rect area = button->Host()->LocalRect();
        for (const Vec2 corner : {Vec2{area.x, area.y}, Vec2{area.Right(), area.Top()}})
            EXPECT_TRUE(screen.Contains(engine::LocalToScreen(*button->Host(), corner).value()));
    }
}

TEST_F(BattleScreen, ALentHeroThatThePlayerOwnsIsThereOnce)
{
    Play("level_1_4 hero_ember_mage hero_thorn_archer");
    EXPECT_EQ(On("Sidebar")->GetInChildren<HeroBuildButton>().size(), 2u);
}

TEST_F(BattleScreen, AnEnemyShowsWhatItIs)
{
    struct Arrivals : Object
    {
        void OnEnemy(const frames::EnemySpawnInitDataT& enemy)
        {
            if (enemy.UnitId == "enemy_shellback") shellback = enemy.EntityHandle;
        }
        sim::EntityHandle shellback;
    } arrivals;
    Play("level_1_2");
    ClientEnemySpawnEvent::RegisterListener<&Arrivals::OnEnemy>(&arrivals);
    for (int i = 0; i < 100 && !arrivals.shellback.IsValid(); i++) Wait(0.5);
    Wait(2);
    Picture("newcomer");
    const auto* view = Battle::View().GetEntityViewManager().TryGetEnemyView(arrivals.shellback);
    ASSERT_TRUE(view);
    const auto* camera = The<GameplayCameraService>().LevelMainCamera();
    const Vec3 place = camera->ToScreen(view->GetPosition() + Vec3{0, 0.5f, 0});
    Tap({place.x, place.y});
    Wait(0.5);
    Picture("enemy");
    EXPECT_EQ(TextOn("Selected/Panel/Enemy/Name"), "Shellback");
    TapOn("Selected/Panel/Enemy/Class");
    Wait(0.5);
    Picture("enemy_class");
    TapOn("Selected/Panel/Close");
    Wait(0.5);
    EXPECT_FALSE(On("Selected/Panel")->Active());
    Tap(Middle(*ButtonOf("hero_thorn_archer")->Host()));
    Wait(0.5);
    Picture("hero_in_row");
    EXPECT_EQ(Battle::State(), GameState::ExaminingEntity);
    EXPECT_TRUE(On("Sidebar")->Active());
}

// An enemy defeated by a gadget counts too, though no hero did it.
TEST_F(BattleScreen, EveryEnemyThatIsGoneIsCounted)
{
    struct Arrivals : Object
    {
        void OnEnemy(const frames::EnemySpawnInitDataT& enemy) { latest = enemy.EntityHandle; }
        sim::EntityHandle latest;
    } arrivals;
    ClientEnemySpawnEvent::RegisterListener<&Arrivals::OnEnemy>(&arrivals);
    Play("level_1_1");
    for (int i = 0; i < 100 && !arrivals.latest.IsValid(); i++) Wait(0.5);
    const std::string all = TextOn("Header/Solo/Enemies/Text");
    const auto destroy = [&](frames::DestroyType type) {
        frames::UnitDestroyedEventDataT destroyed;
        destroyed.DestroyedEntityHandle = arrivals.latest;
        destroyed.DestroyType = type;
        ClientUnitDestroyedEvent::Fire(destroyed);
        return TextOn("Header/Solo/Enemies/Text");
    };
    EXPECT_EQ(destroy(frames::DestroyType::Wiped), all);
    EXPECT_EQ(destroy(frames::DestroyType::KilledInCombat),
              std::to_string(std::stoi(all) - 1) + all.substr(all.find(' ')));
}

// Whatever the player is doing, the new battle begins as the first one did, and heroes can be placed in it.
TEST_F(BattleScreen, ARestartWorksInEveryState)
{
    Play("level_1_1");
    HeroBuildButton& button = *ButtonOf("hero_thorn_archer");
    HeroGameplayView& hero = *button.GetBoundPlayerHero();
    const auto restart = [&](const char* state) {
        SCOPED_TRACE(state);
        Finish(The<GameController>().RequestRestartLevel());
        input.Touch(1, TouchPhase::Ended, {});
        Wait(2);
        Picture((std::string("restart_") + state).c_str());
        EXPECT_EQ(Battle::State(), GameState::Normal);
        EXPECT_FALSE(hero.IsInPlay());
        EXPECT_TRUE(button.Host()->Active());
        EXPECT_FALSE(On("Rotation")->Active());
        EXPECT_FALSE(On("CancelDrop/Area")->Active());
        EXPECT_FALSE(On("Selected/Panel")->Active());
        EXPECT_EQ(TextOn("Points/Text"), std::to_string(Battle::LocalPlayer()->DeploymentCurrency()));
    };
    const Vec2 row = Middle(*button.Host());
    Drag(row, FingerFor(TileFor(hero)));
    restart("placing");
    Drag(row, FingerFor(TileFor(hero)));
    Release(FingerFor(TileFor(hero)));
    EXPECT_EQ(Battle::State(), GameState::HeroRotationSelection);
    restart("turning");
    TapOn("Buttons/Pause");
    Wait(0.5);
    EXPECT_EQ(Battle::State(), GameState::Paused);
    restart("paused");
    const Int2 tile = Place(hero, {0, 120});
    Battle::Commands()->SetHeroCurManaPercent(hero.State().Progress.HeroUniqueId, 1);
    Wait(0.5);
    Tap(Middle(tile) + Vec2{0, 20});
    Wait(0.5);
    restart("examining");
    Place(hero, {0, 120});
    EXPECT_TRUE(hero.IsInPlay());
}

TEST_F(BattleScreen, ABattleIsWon)
{
    Play("level_1_1");
    for (const char* id : {"hero_thorn_archer", "hero_night_blade"})
    {
        HeroGameplayView& hero = *ButtonOf(id)->GetBoundPlayerHero();
        while (!ButtonOf(id)->IsInteractable()) Wait(1);
        Place(hero, {0, 120});
    }
    TapOn("Buttons/Speed");
    for (int i = 0; i < 14 && !The<ScreenDirector>().GetCurrentDialog(); i++)
    {
        Wait(4);
        Picture(("fight" + std::to_string(i)).c_str());
    }
    EXPECT_EQ(The<ScreenDirector>().GetCurrentDialogKey(), "victory");
}

TEST_F(BattleScreen, AVictoryShowsItsStarsAndTheWayOn)
{
    Play("level_1_1");
    GameEvents::CombatDebugWinRequested::Fire("test");
    for (int i = 0; i < 8; i++)
    {
        Wait(0.7);
        Picture(("victory" + std::to_string(i)).c_str());
    }
    if (std::getenv("COMPLAIN")) PrintMistakes();
    EXPECT_EQ(The<ScreenDirector>().GetCurrentDialogKey(), "victory");
}

// There isn't enough energy for auto-play. Once there is, the player prefers to fight by hand.
TEST_F(BattleScreen, ThePlayerCanFightAgainByHand)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Play("level_1_2");
    GameEvents::CombatDebugWinRequested::Fire("test");
    Wait(8);
    Finish(DebugCommand::RunLine("Add Currency: energy -1000"));
    const auto tap = [](const char* button) {
        return Middle(*The<ScreenDirector>().GetCurrentDialog()->Host()->FindChild(button));
    };
    Tap(tap("Buttons/Row/Auto"));
    Wait(3);
    Picture("no_energy");
    Finish(The<ScreenDirector>().PopDialog("ui-screen-confirmation")); // not enough energy
    ASSERT_EQ(The<ScreenDirector>().GetCurrentDialogKey(), "victory");
    Finish(DebugCommand::RunLine("Add Currency: energy 50"));
    Tap(tap("Buttons/Row/Again"));
    Wait(4);
    Picture("by_hand");
    EXPECT_EQ(Battle::State(), GameState::Normal);
    EXPECT_FALSE(The<GameController>().GameStartedAsAuto());
}

TEST_F(BattleScreen, AfterTakingOverFromAutoPlayTheNextFightIsByHand)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Play("level_1_2");
    const auto winAndTap = [this](const char* button) {
        GameEvents::CombatDebugWinRequested::Fire("test");
        Wait(8);
        Tap(Middle(*The<ScreenDirector>().GetCurrentDialog()->Host()->FindChild(button)));
        Wait(4);
    };
    winAndTap("Buttons/Row/Auto");
    ASSERT_TRUE(The<GameController>().GameStartedAsAuto());
    TapOn("AutoPlay/Take");
    Wait(1);
    winAndTap("Buttons/Row/Again");
    EXPECT_EQ(Battle::State(), GameState::Normal);
    EXPECT_FALSE(The<GameController>().GameStartedAsAuto());
    EXPECT_TRUE(TestLog::Lines("Unhandled Client Exception").empty());
}

TEST_F(BattleScreen, ADefeatWaitsForATapAndLetsThePlayerTryAgain)
{
    Play("level_1_1");
    TapOn("Buttons/Speed");
    Wait(0.2);
    EXPECT_EQ(TextOn("Buttons/Speed/Text"), "2x");
    GameEvents::CombatQuitRequested::Fire("test");
    Wait(3);
    Picture("defeat");
    const auto* dialog = The<ScreenDirector>().GetCurrentDialog();
    const auto* again = dialog->Host()->FindChild("Buttons/Again");
    EXPECT_FALSE(again->Get<ZorvikButton>()->Interactable());
    Tap(Middle(*again)); // a tap on the button counts, too
    Wait(0.3);
    Tap(Middle(*again)); // a double tap doesn't pay for another battle
    Wait(1);
    Picture("defeat_buttons");
    EXPECT_TRUE(again->Get<ZorvikButton>()->Interactable());
    const std::string price = " " + std::to_string(EnergyFor("level_1_1"));
    EXPECT_TRUE(again->GetInChildren<ZorvikText>().front()->Text().ends_with(price));
    if (std::getenv("COMPLAIN")) PrintMistakes();
    EXPECT_EQ(The<ScreenDirector>().GetCurrentDialogKey(), "retry");

    Tap(Middle(*again));
    Wait(3);
    EXPECT_EQ(Battle::State(), GameState::Normal);
    EXPECT_EQ(TextOn("Buttons/Speed/Text"), "1x");
}

TEST_F(BattleScreen, AFingerMayRestOnAHeroWhileTheBattleGoes)
{
    Play("level_1_1");
    const Vec2 row = Middle(*ButtonOf("hero_thorn_archer")->Host());
    Touch(TouchPhase::Began, row);
    The<GameplayLoadingService>().Cleanup(false);
    Move(row + Vec2{400, 0});
    Release(row + Vec2{400, 0});
    EXPECT_TRUE(TestLog::Lines("Unhandled Client Exception").empty());
}

TEST_F(BattleScreen, NothingNewBeginsBetweenTheEndAndItsResult)
{
    Play("level_1_1");
    const auto* director = ServicesManager::Get<ScreenDirector>();
    HeroBuildButton& button = *ButtonOf("hero_thorn_archer");
    HeroGameplayView& hero = *button.GetBoundPlayerHero();
    GameEvents::CombatDebugWinRequested::Fire("test");
    Drag(Middle(*button.Host()), FingerFor(TileFor(hero)));
    EXPECT_EQ(Battle::State(), GameState::Normal);
    input.Touch(2, TouchPhase::Began, Middle(*On("Buttons/Quit")));
    Frame(0.02);
    input.Touch(2, TouchPhase::Ended, Middle(*On("Buttons/Quit")));
    Wait(8);
    Release({700, 1000}); // where there is no tile
    ASSERT_EQ(director->GetCurrentDialogKey(), "victory");
    EXPECT_FALSE(director->IsScreenOrDialogInStack("ui-screen-quit_game"));

    Tap(Middle(*director->GetCurrentDialog()->Host()->FindChild("Buttons/Row/Again")));
    Wait(4);
    Picture("after_the_end");
    EXPECT_FALSE(On("CancelDrop/Area")->Active());
    EXPECT_FALSE(Battle::Game().SelectedPlayerEntity());
    Place(hero, {0, 120});
    EXPECT_TRUE(hero.IsInPlay());
}

TEST_F(BattleScreen, AnotherBattleThatWasPaidForBeginsOnASlowServer)
{
    const auto trouble = [this](const char* kind) {
        const std::string server = The<net::ILogin>().GameServerUrl();
        Finish(WebRequestSender::SendHttpRequest({"GET", server + "trouble/" + kind}));
    };
    Play("level_1_1");
    GameEvents::CombatDebugWinRequested::Fire("test");
    Wait(8);
    const auto* buttons = The<ScreenDirector>().GetCurrentDialog()->Host()->FindChild("Buttons");
    const Vec2 again = Middle(*buttons->FindChild("Row/Again")), map = Middle(*buttons->FindChild("Map"));
    trouble("down");
    Tap(again);
    Frames(30);
    Tap(map);
    Frames(30);
    trouble("over");
    Wait(5);
    EXPECT_EQ(Battle::State(), GameState::Normal);
    EXPECT_EQ(The<ScreenDirector>().GetCurrentScreenKey(), "level");
}

TEST_F(BattleScreen, EnemiesWaitForAPlayerWhoIsAway)
{
    Play("level_1_1");
    const auto passes = [this] {
        const float before = Battle::View().GetMainSimElapsedTime();
        Wait(1);
        return Battle::View().GetMainSimElapsedTime() - before > 0.5f;
    };
    engine::FocusChanged::Fire(false); // the screen is locked, for example
    Wait(0.1);
    EXPECT_FALSE(passes());
    engine::FocusChanged::Fire(true);
    EXPECT_TRUE(passes());
    net::SessionExpired::Fire();
    Wait(0.1);
    EXPECT_FALSE(passes());
    net::SessionResumed::Fire();
    EXPECT_TRUE(passes());
    auto& overlays = The<OverlayManager>();
    overlays.ShowMaintenanceActiveOverlay(true).Forget();
    Wait(0.1);
    EXPECT_FALSE(passes());
    overlays.HideMaintenanceActiveOverlay();
    EXPECT_TRUE(passes());
    auto circle = The<ScreenDirector>().ShowLoadingCircle(); // as when the chat doesn't answer
    Wait(0.1);
    EXPECT_FALSE(passes());
    GenericDialog::Show("title_chat_disabled", "desc_chat_disabled");
    circle.reset();
    Wait(1);
    EXPECT_FALSE(passes());
    Finish(The<ScreenDirector>().PopAllDialogs(false));
    EXPECT_TRUE(passes());
}
