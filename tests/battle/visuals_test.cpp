// Effects and moving things in battles, one by one.
#include "battle/client/Grid.h"
#include "battle/client/TickManager.h"
#include "battle/spare/EntityAnimator.h"
#include "battle/spare/ProxyCollider.h"
#include "battle/visuals/AnimationStates.h"
#include "battle/visuals/EntityAnimation.h"
#include "battle/visuals/EventScheduler.h"
#include "battle/visuals/HeroBarracksView.h"
#include "battle/visuals/Scenery.h"
#include "battle/visuals/VfxService.h"
#include "engine/world/Chance.h"
#include "engine/world/World.h"
#include "tests/toolkit/ToolkitTest.h"

using namespace battle;

class Visuals : public ToolkitTest
{
  protected:
    engine::SceneObject* container = engine->ActiveScene()->AddRoot(Make<engine::SceneObject>("Effects"));
    VfxService& vfx = *ServicesManager::Set<VfxService>(Make<VfxService>(*container));
    Owned<engine::SceneObject> bone = Make<engine::SceneObject>("Bone");
    TransformMarker marker{bone.get()};

    Visuals()
    {
        engine->Part<engine::World>(); // moves cameras, then what follows them
        AddTemplate("glint", R"({ "name": "Glint" })");
        vfx.Spawn("glint", Fixed({}), {});
        Pass(0.3); // until it is loaded
        vfx.DisposeAllImmediate();
    }
    ~Visuals() override { ServicesManager::Delete<VfxService>(); }

    std::vector<Vec3> Seen() const
    {
        std::vector<Vec3> places;
        for (std::size_t i = 0; i < container->ChildCount(); i++)
            if (container->Child(i)->Active()) places.push_back(container->Child(i)->Position());
        return places;
    }

    void Pass(double seconds)
    {
        for (double time = 0; time < seconds - 0.001; time += 0.05) Frame(0.05);
    }
};

TEST_F(Visuals, EffectsComeAfterTheirDelayAndEndAfterTheirLifetime)
{
    vfx.Spawn("glint", Fixed({1, 2, 3}), {.lifetime = 1, .delay = 0.5f});
    Pass(0.4);
    EXPECT_TRUE(Seen().empty());
    Pass(0.4);
    EXPECT_EQ(Seen(), (std::vector<Vec3>{{1, 2, 3}}));
    Pass(1);
    EXPECT_TRUE(Seen().empty());
}

TEST_F(Visuals, AnEffectFollowsAndStaysWhereItsUnitLeft)
{
    const VfxId id = vfx.Spawn("glint", Following(marker, {0, 1, 0}), {});
    bone->SetPosition({5, 0, 0});
    Pass(0.2);
    EXPECT_EQ(Seen(), (std::vector<Vec3>{{5, 1, 0}}));
    marker.Expire();
    bone->SetPosition({9, 0, 0});
    Pass(0.1);
    EXPECT_EQ(Seen(), (std::vector<Vec3>{{5, 1, 0}}));
    vfx.Dispose(id);
    Pass(0.1);
    EXPECT_TRUE(Seen().empty());
}

TEST_F(Visuals, BattleEffectsStandStillInAPause)
{
    vfx.Spawn("glint", Fixed({}), {.lifetime = 1, .timeUpdateData = {TimeMode::ClientGameTick}});
    OnGameTick::Fire(0.5f);
    Pass(5);
    EXPECT_EQ(Seen().size(), 1u);
    OnGameTick::Fire(0.6f);
    Pass(0.1);
    EXPECT_TRUE(Seen().empty());
}

TEST_F(Visuals, ARestartKeepsOnlyWhatIsMarked)
{
    vfx.Spawn("glint", Fixed({1, 0, 0}), {});
    vfx.MarkPersistThroughLevelRestart(vfx.Spawn("glint", Fixed({2, 0, 0}), {}));
    Pass(0.1);
    EXPECT_EQ(Seen().size(), 2u);
    vfx.DisposeLevelVfx();
    Pass(0.1);
    EXPECT_EQ(Seen(), (std::vector<Vec3>{{2, 0, 0}}));
    vfx.Clear();
    EXPECT_TRUE(Seen().empty());
}

TEST_F(Visuals, MenusHaveEffectsAfterABattleThatHidItsOwn)
{
    vfx.SetActiveLevelVfx(false); // the battle's screen has gone
    vfx.Clear();
    vfx.Spawn("glint", Fixed({}), {});
    Pass(0.3);
    EXPECT_EQ(Seen().size(), 1u);
}

TEST_F(Visuals, NothingIsShownForAMissingTarget)
{
    EXPECT_FALSE(vfx.Spawn("glint", TargetingInfo()));
    EXPECT_FALSE(vfx.Spawn("", Fixed({})));
    vfx.Dispose({});
}

TEST_F(Visuals, CollidersThatComeNearAndLeaveAreReported)
{
    std::vector<std::string> told;
    auto* middle = container->AddChild(Make<engine::SceneObject>("Middle"));
    middle->Add<engine::BoxCollider>()->SetSize({4, 4, 4});
    auto* near = middle->Add<ProxyCollider>();
    near->OnColliderEnter = [&](engine::Collider& other) { told.push_back("+" + other.Host()->Name()); };
    near->OnColliderExit = [&](engine::Collider& other) { told.push_back("-" + other.Host()->Name()); };
    auto* guest = container->AddChild(Make<engine::SceneObject>("Guest"));
    guest->Add<engine::BoxCollider>();
    guest->SetPosition({9, 0, 0});
    Pass(0.1);
    EXPECT_TRUE(told.empty());
    guest->SetPosition({1, 0, 0});
    Pass(0.1);
    near->RecollectTargets();
    near->ReleaseCollider(*guest->Get<engine::Collider>());
    EXPECT_EQ(told, (std::vector<std::string>{"+Guest", "+Guest", "-Guest"}));
    near->SetCollisionMask(0);
    Pass(0.1);
    EXPECT_EQ(near->CheckOverlap(), 1);
    EXPECT_TRUE(near->GetOverlaps().empty());
}

// --- movements

class AnimatedVisuals : public Visuals
{
  protected:
    engine::Animator* animator = nullptr;

    void MakeModel(const std::string& behaviour)
    {
        const auto folder = std::filesystem::temp_directory_path() / ("kelto-visuals-" + std::to_string(getpid()));
        std::filesystem::create_directories(folder);
        std::ofstream(folder / "moves.animator.json")
            << R"({ "states": [ { "name": "attack", "length": 1, "behaviours": [ )" << behaviour
            << R"( ] }, { "name": "idle", "length": 1 } ] })";
        assets.AddFolder(folder);
        AddTemplate("model", R"({ "name": "Model", "components": [
            { "type": "HeroViewDataConfig", "turnRoot": "@", "animator": "@" },
            { "type": "Animator", "controller": "moves", "manual": true }, { "type": "HeroBarracksView" } ] })");
        const auto loaded = assets.LoadNow<engine::Template>("model");
        ASSERT_TRUE(loaded) << loaded.error;
        animator = engine::Copy(*loaded->Root(), nullptr)->Get<engine::Animator>();
        animator->Host()->Get<HeroBarracksView>()->Init();
        std::filesystem::remove_all(folder);
    }
};

TEST_F(AnimatedVisuals, AStateStartsItsEffectOnceAtItsMoment)
{
    MakeModel(
        R"({ "type": "AnimationVfxStateData", "VfxAddress": "glint", "ActivationTime": 0.5, "Offset": "0, 3, 0" })");
    Pass(0.4);
    EXPECT_TRUE(Seen().empty());
    Pass(0.4);
    EXPECT_EQ(Seen(), (std::vector<Vec3>{{0, 3, 0}}));
}

TEST_F(AnimatedVisuals, AStateThatEndsEarlyShowsItsEffectThen)
{
    MakeModel(R"({ "type": "AnimationVfxStateData", "VfxAddress": "glint", "ActivationTime": 0.5 })");
    Pass(0.1);
    animator->Play("idle");
    Pass(0.2);
    EXPECT_EQ(Seen().size(), 1u);
}

TEST_F(AnimatedVisuals, ATrailIsThereWhileTheWeaponSwings)
{
    MakeModel(R"({ "type": "WeaponTrailAnimationStateData", "VfxAddress": "glint", "ActiveDuration": "0.2, 0.6" })");
    Pass(0.1);
    EXPECT_TRUE(Seen().empty());
    Pass(0.3);
    EXPECT_EQ(Seen().size(), 1u);
    Pass(0.4);
    EXPECT_TRUE(Seen().empty());
}

TEST_F(AnimatedVisuals, ATrailGoesWithItsFigure)
{
    MakeModel(R"({ "type": "WeaponTrailAnimationStateData", "VfxAddress": "glint", "ActiveDuration": "0.2, 0.6" })");
    Pass(0.4);
    animator->Host()->SetActive(false);
    Pass(0.1);
    EXPECT_TRUE(Seen().empty());
}

TEST_F(AnimatedVisuals, AMenuHeroShownAgainHasItsEffectsWhereItStands)
{
    MakeModel(R"({ "type": "AnimationVfxStateData", "VfxAddress": "glint", "ActivationTime": 0.5 })");
    animator->Host()->SetActive(false);
    animator->Host()->SetPosition({4, 0, 0});
    animator->Host()->SetActive(true);
    Pass(0.8);
    EXPECT_EQ(Seen(), (std::vector<Vec3>{{4, 0, 0}}));
}

TEST_F(AnimatedVisuals, AFigurePlaysWhatItHasAndFallsApartWhenItDies)
{
    MakeModel("");
    auto* shield = animator->Host()->AddChild(Make<engine::SceneObject>("Shield"));
    auto* figure = animator->Host()->Add<EntityAnimator>();
    figure->DisableOnDeath = {shield};
    EXPECT_EQ(figure->TryPlayAnimation({"jump", "idle"}), 1);
    EXPECT_TRUE(figure->IsInState("idle"));
    figure->PlayLevelUpAnim(); // without a level-up animation, it attacks
    EXPECT_TRUE(figure->InAttackAnim());
    figure->PlayDeathSequence();
    EXPECT_FALSE(shield->ActiveSelf());
    figure->Reset();
    EXPECT_TRUE(shield->ActiveSelf());
}

TEST(UnitMoves, AnActivityHasTheMovementOfItsPhase)
{
    using enum sim::UnitViewActivityState;
    const UnitAnimDriverData hit{PerformingAction, data::ActionSlots::BasicAttack, sim::ActionPhases::Windup, true};
    const auto crit = TryGetBoundAnim(hit, true);
    ASSERT_TRUE(crit);
    EXPECT_EQ(crit->state, engine::NameHash("crit"));
    const auto run = TryGetBoundAnim({.viewState = Moving}, false);
    ASSERT_TRUE(run);
    EXPECT_EQ(run->state, engine::NameHash("run"));
}

// --- time and weather

TEST(EventSchedulerTest, SeriesEndAndDuplicatesAreIgnored)
{
    EventScheduler scheduler;
    std::string story;
    const auto owner = Make<Object>();
    const auto tell = [&](const char* key, float time, int count) {
        scheduler.Schedule({.nextTime = time,
                            .interval = 1,
                            .maxCount = count,
                            .key = key,
                            .fire = {owner.get(), [&story, key](int n) { story += key + std::to_string(n) + " "; }}});
    };
    tell("a", 1, 2);
    tell("a", 1, 2);
    tell("b", 0.5f, 1);
    for (int i = 0; i < 50; i++) scheduler.AdvanceTime(0.1f);
    EXPECT_EQ(story, "b0 a0 a1 ");
}

TEST_F(Visuals, LightningOnlyBrightens)
{
    engine->Part<engine::Chance>().SetSeed(3);
    auto* rain = Open(R"({ "name": "Rain", "components": [ { "type": "RainController" } ] })")->Get<RainController>();
    float brightest = 0, darkest = 9;
    for (int i = 0; i < 400; i++)
    {
        Frame(0.02);
        brightest = std::max(brightest, rain->Lightning());
        darkest = std::min(darkest, rain->Lightning());
    }
    EXPECT_GT(brightest, 1.2f);
    EXPECT_EQ(darkest, 1);
    OnSetPrecipitationEnabled::Fire(false);
    EXPECT_FALSE(rain->Enabled());
}

TEST(Grids, NumberTheirSquaresAndKnowWhatLiesWithin)
{
    const Grid grid(2, {1, 0});
    EXPECT_EQ(grid.GetPositionForPoint({3.5f, 1}), (Int2{1, 0}));
    EXPECT_EQ(grid.GetPositionForPoint({-0.5f, 1}), (Int2{-1, 0}));
    EXPECT_EQ(grid.GetCenterForPosition({1, 0}), (Vec2{2, 1}));

    const sim::GridRange row({{0, 0}, {0, 1}, {0, 2}}), pair({{0, 0}, {0, 1}});
    EXPECT_TRUE(ContainsAsSubset(row, pair, {0, 1}, data::Facing::NORTH));
    EXPECT_FALSE(ContainsAsSubset(row, pair, {0, 2}, data::Facing::NORTH));
    EXPECT_FALSE(ContainsAsSubset(row, pair, {0, 1}, data::Facing::EAST)); // the row lies along x then
}
