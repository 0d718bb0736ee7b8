// A real battle, as the player sees and touches it.
#include "KeltoRules/GridRanges.h"
#include "KeltoRules/SkillData.h"
#include "ZorvikCore/DebugCommand.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameEvents.h"
#include "battle/client/Positions.h"
#include "battle/client/SimInputService.h"
#include "battle/game/GameController.h"
#include "battle/visuals/EnemyPathVisuals.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/FrameDispatchers.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "battle/visuals/TileObjectViews.h"
#include "battle/visuals/VfxService.h"
#include "engine/world/Camera.h"
#include "tests/support/SampleGameTest.h"

using namespace battle;

class VisibleBattle : public SampleGame
{
  protected:
    VisibleBattle()
    {
        const auto played = Finish(DebugCommand::RunLine("Play Level: level_1_1"));
        EXPECT_TRUE(played && played->success);
        Wait(3); // until the camera is in its place
    }

    HeroGameplayView& Deploy(Int2 tile, data::Facing facing, std::string_view id = "hero_thorn_archer")
    {
        const auto& all = battle().GetLocalPlayerView()->GetViewList();
        HeroGameplayView& hero = **std::ranges::find_if(
            all, [id](const HeroGameplayView* one) { return one->State().Progress.Id.Str() == id; });
        SimInputService::Commands()->PurchaseHero(hero.State().Progress.HeroUniqueId, tile, facing);
        Wait(1);
        EXPECT_TRUE(hero.IsInPlay());
        return hero;
    }

    void ViewAbility(const HeroGameplayView& hero)
    {
        frames::ActionCamEventDataT ability;
        ability.SourceEntityHandle = hero.EntityHandle();
        ability.ActionSlotId = frames::ActionSlotId::CoreAbility;
        ability.ShouldTrigger = true;
        ClientActionCamEvent::Fire(ability);
        Wait(1);
        ASSERT_TRUE(The<GameplayCameraService>().InActionCamState());
    }

    SimViewService& battle() { return The<SimViewService>(); }

    // Counts the visible effects, without projectiles: spent ones are kept for the next shot, and show nothing.
    static std::size_t CountEffects()
    {
        const engine::SceneObject* effects = The<VfxService>().GetVfxContainer();
        std::size_t count = 0;
        for (std::size_t i = 0; i < effects->ChildCount(); i++)
            count += effects->Child(i)->Active() && effects->Child(i)->Name() != "Projectile";
        return count;
    }

    static Vec2 OnScreen(const HeroGameplayView& hero)
    {
        return OnScreen(hero.GetTransformMarker(data::EntityMarkers::HitLocation).GetPosition());
    }

    static Vec2 OnScreen(Vec3 place)
    {
        const Vec3 pixels = The<GameplayCameraService>().LevelMainCamera()->ToScreen(place);
        return {pixels.x, pixels.y};
    }
};

TEST_F(VisibleBattle, AHeroCanBeTappedAndTheCameraComesBack)
{
    HeroGameplayView& hero = Deploy({7, 6}, data::Facing::SOUTH);
    Wait(1);
    auto& picking = The<EntityPickingService>();
    const engine::Camera& camera = *The<GameplayCameraService>().LevelMainCamera();
    const Vec3 before = camera.Host()->Position();
    ASSERT_EQ(picking.EvaluateTap(OnScreen(hero)), &hero);
    EXPECT_TRUE(picking.TrySelect(&hero));
    hero.NotifyActionBindingChanged(data::ActionSlots::BasicAttack, "reaches nowhere"); // while its range is shown
    Wait(1.5);
    EXPECT_EQ(picking.GetSelected(), &hero);
    picking.DeselectAny();
    Wait(1.5);
    EXPECT_LT(Distance(camera.Host()->Position(), before), 0.1f);
}

TEST_F(VisibleBattle, AfterAnEarlyTapTheCameraShowsTheWholeLevel)
{
    auto& cameras = The<GameplayCameraService>();
    auto& picking = The<EntityPickingService>();
    const Vec3 before = cameras.LevelMainCamera()->Host()->Position();
    cameras.AssignCameras().Forget(); // as at the battle's beginning
    Frame(0.01);
    EXPECT_TRUE(picking.TrySelect(battle().GetMapView()->GetGadgets().front()));
    Wait(1);
    picking.DeselectAny();
    Wait(4);
    EXPECT_LT(Distance(cameras.LevelMainCamera()->Host()->Position(), before), 0.1f);
}

TEST_F(VisibleBattle, AHeroInFrontOfAnotherIsSelectedByItsFace)
{
    const HeroGameplayView& behind = Deploy({8, 4}, data::Facing::SOUTH, "hero_tide_guard");
    const HeroGameplayView& before = Deploy({8, 3}, data::Facing::SOUTH);
    Wait(1);
    for (const HeroGameplayView* hero : {&before, &behind})
    {
        const Vec3 face = Lerp(hero->GetPosition(), hero->Overhead().GetPosition(), 0.7f);
        EXPECT_EQ(The<EntityPickingService>().EvaluateTap(OnScreen(face)), hero);
    }
}

TEST_F(VisibleBattle, TilesHaveTheirRuneAndGadgetAndTheGrassHasNothing)
{
    const auto& picking = The<EntityPickingService>();
    const LevelMapView& map = *battle().GetMapView();
    ASSERT_FALSE(map.GetGadgets().empty());
    const GadgetView* ballista = map.GetGadgets().front();
    for (const float height : {0.0f, 1.1f}) // the archer's tile and her bow
        EXPECT_EQ(picking.EvaluateTap(OnScreen(ballista->GetPosition() + Vec3{0, height, 0})), ballista);
    const TileView* tile = nullptr;
    for (int x = 0; x < 12 && !tile; x++)
        for (int y = 0; y < 12 && !tile; y++)
            if (map.GetRuneOnTile({x, y})) tile = map.GetTile({x, y});
    ASSERT_TRUE(tile);
    EXPECT_EQ(picking.EvaluateTap(OnScreen(tile->GetWorldPosition())), map.GetRuneOnTile(tile->GetCoord()));
    EXPECT_EQ(picking.EvaluateTap({5, 400}), nullptr);
}

TEST_F(VisibleBattle, ABallistaMarksTheTilesThatItReaches)
{
    const GadgetView& ballista = *battle().GetMapView()->GetGadgets().front();
    const auto& marked = ballista.GetGridCoords()->GetCoordsSimple();
    const float reach = ballista.ActionData()->TargetingRadius + 0.25f; // half a bat, the slimmest enemy
    for (int x = -5; x <= 5; x++)
        for (int y = -5; y <= 5; y++)
            EXPECT_EQ(marked.Contains(Int2{x, y}), std::hypot(x, y) <= reach) << x << ", " << y;
}

TEST_F(VisibleBattle, HitsAreVisibleAndARestartLeavesNothingBehind)
{
    const HeroGameplayView& hero = Deploy({7, 6}, data::Facing::SOUTH);
    std::size_t most = 0;
    for (int i = 0; i < 300 && most < 3; i++, Wait(0.1)) most = std::max(most, CountEffects());
    EXPECT_GE(most, 3u); // an arrow, a hit, a path's sparks
    Finish(The<GameController>().RequestRestartLevel());
    Wait(0.5);
    EXPECT_FALSE(hero.IsInPlay());
    EXPECT_FALSE(hero.GetSceneObject()->Active());
    EXPECT_EQ(The<EntityPickingService>().GetSelected(), nullptr);
}

TEST_F(VisibleBattle, AFlinchingHeroReturnsEvenAfterAHitFromNowhere)
{
    HeroGameplayView& hero = Deploy({7, 6}, data::Facing::SOUTH);
    const auto away = [&] {
        return Distance(hero.GetTransformMarker(data::EntityMarkers::Root).GetPosition(), hero.GetPosition());
    };
    hero.StartBack({0.4f, 0, 0});
    Wait(0.05);
    EXPECT_GT(away(), 0.05f);
    hero.StartBack({});
    Wait(1);
    EXPECT_LT(away(), 0.001f);
}

// The battle takes a fallen hero off the map, and tells the screen: the view alone would hide it for good.
TEST_F(VisibleBattle, AHeroFallenAfterARestartStaysUntilTheBattleRemovesIt)
{
    auto& game = The<GameController>();
    game.EndGame(false, sim::BattleEndReason::Finished);
    Wait(5);
    Finish(game.RequestRestartLevel());
    Wait(1);
    const HeroGameplayView& hero = Deploy({7, 6}, data::Facing::SOUTH);
    frames::UnitDestroyedEventDataT death;
    death.DestroyedEntityHandle = hero.EntityHandle();
    ClientUnitDestroyedEvent::Fire(death);
    Wait(3);
    EXPECT_TRUE(hero.State().IsDead);
    EXPECT_TRUE(hero.IsInPlay());
}

TEST_F(VisibleBattle, BarsKeepTheirDistanceInTheViewOfAnAbility)
{
    const HeroGameplayView& hero = Deploy({7, 6}, data::Facing::SOUTH);
    const auto barToBody = [&hero] {
        const float feet = OnScreen(hero.GetPosition()).y;
        return (OnScreen(hero.Overhead().GetPosition()).y - feet) / (OnScreen(hero).y - feet);
    };
    const float before = barToBody();
    ViewAbility(hero);
    EXPECT_NEAR(barToBody() / before, 1, 0.1);
}

TEST_F(VisibleBattle, ARestartLeavesTheViewOfAnAbility)
{
    const HeroGameplayView& hero = Deploy({7, 6}, data::Facing::SOUTH);
    const auto& cameras = The<GameplayCameraService>();
    const Vec3 before = cameras.LevelMainCamera()->Host()->Position();
    ViewAbility(hero);
    Finish(The<GameController>().RequestRestartLevel());
    Wait(2);
    EXPECT_FALSE(cameras.InActionCamState());
    EXPECT_LT(Distance(cameras.LevelMainCamera()->Host()->Position(), before), 0.1f);
}

TEST_F(VisibleBattle, AnEffectsHandleServesAgainOnceItHasEnded)
{
    SimToClientVfxDispatcher dispatcher;
    frames::SimUpdateFrameT frame;
    frame.VfxStartDataItems.resize(1);
    frame.VfxStartDataItems[0].SimVfxCallHandle = sim::SimVfxCallHandle(60000);
    frame.VfxStartDataItems[0].AssetAddress = "vfx_stun";
    frame.VfxStartDataItems[0].TimestreamHandle = sim::MAIN_SIM_HANDLE;
    frame.VfxStartDataItems[0].Lifetime = 0.5f;
    for (int i = 0; i < 2; i++, Wait(1))
    {
        const std::size_t before = CountEffects();
        dispatcher.ProcessUpdate(frame);
        Wait(0.2);
        EXPECT_EQ(CountEffects(), before + 1);
    }
}

TEST_F(VisibleBattle, EarnedPointsLeaveNothingBehind)
{
    for (int i = 0; i < 20; i++)
    {
        frames::CurrencyProjectileEventDataT points;
        points.SourcePos = {3, 0, 5};
        ClientCurrencyProjectileEvent::Fire(points);
    }
    Wait(0.3);
    EXPECT_GE(CountEffects(), 20u);
    Wait(4);
    EXPECT_LT(CountEffects(), 5u);
}

TEST_F(VisibleBattle, APulseLooksAlongItsPathFromTheBeginning)
{
    auto* root = engine->ActiveScene()->AddRoot(Make<engine::SceneObject>("Visuals"));
    BuildMapPathVisuals(*root, *battle().GetMapView(), false);
    const sim::Path& path = *battle().GetMapView()->GetGroundPaths().front();
    GameEvents::ShowEnemyPathVisual::Fire({.path = &path, .element = data::ElementSystemTypes::Fire});
    const engine::SceneObject* pulse = root->FindChild("Path Visuals")->Child(0);
    EXPECT_GT(Dot(pulse->Forward(), Normalized(path.Points[1] - path.Points[0])), 0.99f);
}
