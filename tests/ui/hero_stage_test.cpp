// A hero on its stage, and the panel beside one that has just been found.
#include "engine/assets/Template.h"
#include "engine/draw/Screen.h"
#include "engine/effects/ParticleSystem.h"
#include "engine/world/Camera.h"
#include "services/heroes/HeroService.h"
#include "tests/support/SampleScreensTest.h"
#include "ui/heroes/HeroPreviewController.h"
#include "ui/heroes/HeroScreen.h"

using namespace engine;

namespace
{
struct HeroStageTest : SampleScreens
{
    HeroRecord hero = The<HeroService>().GetHeroWithHighestScore("hero_tide_guard");

    heroes::ModelViewerCameraController* Rig()
    {
        heroes::ModelViewerCameraController* found = nullptr;
        engine->Walk(Inactive::Skip, [&](const SceneObject& object) {
            if (auto* rig = object.Get<heroes::ModelViewerCameraController>()) found = rig;
        });
        return found;
    }

    // Swipes over a fifth of the screen within a tenth of a second, and returns how far the hero turned.
    float SwipeAt(int framesPerSecond)
    {
        Rig()->Reset();
        const int frames = framesPerSecond / 10;
        Touch(TouchPhase::Began, {400, 1200});
        Frame(1.0 / framesPerSecond);
        for (int i = 1; i <= frames; i++)
        {
            Touch(TouchPhase::Moved, {400 + 216.f * static_cast<float>(i) / static_cast<float>(frames), 1200});
            Frame(1.0 / framesPerSecond);
        }
        const float yaw = Rig()->Yaw();
        Touch(TouchPhase::Ended, {616, 1200});
        Frame(1.0 / framesPerSecond);
        return yaw;
    }
};
} // namespace

TEST_F(HeroStageTest, ASwipeTurnsTheHeroAsFarOnAnyDisplay)
{
    heroes::HeroScreen::ShowBarracksView({hero}, 0).Forget();
    Settle("stage-front");
    const float turned = SwipeAt(60);
    EXPECT_NEAR(turned, 33, 5);
    EXPECT_NEAR(SwipeAt(120), turned, 1);
    Settle("stage-turned");
}

TEST_F(HeroStageTest, SparksStayWithTheHeroThatHasImproved)
{
    const auto& owned = The<HeroService>();
    const HeroRecord next = owned.GetHeroWithHighestScore("hero_moss_healer"); // on the same stage
    heroes::HeroScreen::ShowBarracksView({owned.GetHeroWithHighestScore("hero_thorn_archer"), next}, 0).Forget();
    Settle("stage-before");
    const SceneObject* sparks = Rig()->Host()->FindChild("Progress");
    const auto sparkles = [&] { return !sparks->GetInChildren<ParticleSystem>().empty(); };
    heroes::HeroEvolvedEvent::Fire();
    EXPECT_TRUE(RunUntil([&] { return Frame(oneFrame), sparkles(); }));
    TapOn(On(director->GetCurrentScreen(), "Stage/Next"));
    const auto* view = director->GetCurrentScreen()->Host()->Get<heroes::HeroViewModel>();
    EXPECT_TRUE(RunUntil([&] { return Frame(oneFrame), view->Hero()->HeroId == next->HeroId; }));
    EXPECT_FALSE(sparkles());
}

TEST_F(HeroStageTest, OnWideDisplaysTheHeroStandsBesideThePages)
{
    engine->Part<Screen>().SetSize({1920, 1080});
    heroes::HeroScreen::ShowBarracksView({hero}, 0).Forget();
    Settle("stage-wide");
    const SceneObject& column = *On(director->GetCurrentScreen(), "Column");
    EXPECT_GT(LocalToScreen(column, column.LocalRect().Center()).value().x, 1920 / 2);
    Camera* camera = Camera::Main();
    ASSERT_TRUE(camera);
    EXPECT_LT(camera->ToViewport(Rig()->GetModelRoot()->Position()).x, 0.45f);
}

TEST_F(HeroStageTest, StarsOfAFoundHeroAppearOneByOne)
{
    const auto panel = engine->Part<Assets>().LoadNow<Template>("panel-hero_preview");
    auto* preview = Copy(*panel->Root(), director->GetCanvas()->Host())->Get<heroes::HeroPreviewController>();
    const HeroRecord mage = The<HeroService>().GetHeroWithHighestScore("hero_ember_mage");
    preview->InitWithHeroData(mage, true);
    const Task<> reveal = preview->PlayHeroInfoReveal();
    Frames(60);
    EXPECT_FALSE(reveal.IsDone());
    Frames(90);
    Settle("preview");
    EXPECT_TRUE(reveal.IsDone());
    EXPECT_EQ(TestLog::Complaints(), "");
}
