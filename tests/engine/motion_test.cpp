#include "engine/assets/Template.h"
#include "engine/motion/Animator.h"
#include "engine/motion/ClipPlayer.h"
#include "engine/motion/TimelinePlayer.h"
#include "engine/ui/Image.h"
#include "tests/engine/InterfaceTest.h"
#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace engine;

namespace
{
std::string story;

std::string Story()
{
    return std::exchange(story, {});
}

// Receives the calls of clips and timelines.
class Hearer : public Component
{
    REFLECTED(Hearer)
  public:
    void OnHeard(const std::string& text) { story += text + " "; }

    // A section of a timeline that repeats until it is skipped.
    void OnLoopStart() { loopStart = Host()->Get<TimelinePlayer>()->Time(); }
    void OnLoopEnd()
    {
        story += "loop ";
        auto* player = Host()->Get<TimelinePlayer>();
        player->Pause();
        player->SetTime(loopStart);
        player->Play();
    }

    void OnPause()
    {
        story += "pause ";
        Host()->Get<TimelinePlayer>()->Pause();
    }

    double loopStart = 0;
};
REFLECT(Hearer, Component, Method(OnHeard), Method(OnLoopStart), Method(OnLoopEnd), Method(OnPause))

class Telling : public StateBehaviour
{
    REFLECTED(Telling)
  public:
    void OnEnter(Animator&) override { story += _name + "+ "; }
    void OnStep(Animator&, float time) override { story += _name + std::to_string(static_cast<int>(time * 100)) + " "; }
    void OnExit(Animator&) override { story += _name + "- "; }
    void OnDisabled(Animator&) override { story += _name + "off "; }
    void OnDestroyed(Animator&) override { story += _name + "x "; }

  private:
    std::string _name;
};
REFLECT(Telling, StateBehaviour, Field(_name))

class MotionTest : public InterfaceTest
{
  protected:
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kelto-motion-test" + std::to_string(getpid()));
    Assets& assets = engine->Part<Assets>();
    SceneObject* box = Box(canvas, "Box", {100, 100, 50, 50});
    SceneObject* part = Box(box, "Part", {0, 0, 10, 10});

    MotionTest()
    {
        std::filesystem::create_directories(folder);
        Write("test.clips.json", R"({
            "slide": { "tracks": { "move.x": "linear 0 0, 1 100", "Part: opacity": "linear 0 0, 1 1" },
                       "events": [ { "time": 0, "method": "OnHeard", "text": "begin" },
                                   { "time": 1, "method": "OnHeard", "text": "end" } ] },
            "turn": { "loops": true, "tracks": { "turn": "linear 0 0, 1 90" },
                      "events": [ { "time": 0.5, "method": "OnHeard", "text": "half" } ] },
            "raise": { "tracks": { "move.y": "0 40" }, "length": 1 },
            "come": { "tracks": { "move.y": "linear 0 -100, 1 0" } } })");
        Write("test.animators.json", R"({ "unit": { "states": [
            { "name": "idle", "behaviours": [ { "type": "Telling", "name": "i" } ] },
            { "name": "raised", "clip": "raise", "behaviours": [ { "type": "Telling", "name": "r" } ],
              "next": [ { "to": "idle", "blend": 0.5 } ] },
            { "name": "stunned", "clip": "turn", "next": [ { "to": "idle", "unless": "stunned" } ] } ],
            "fromAll": [ { "to": "stunned", "when": "stunned" }, { "to": "raised", "when": "jump" } ] },
            "calm": { "like": "unit", "states": [ { "name": "raised" } ] } })");
        box->Add<Hearer>();
    }

    ~MotionTest() override
    {
        engine->Close();
        std::filesystem::remove_all(folder);
        Story();
    }

    void Write(const char* file, const char* text)
    {
        std::ofstream(folder / file) << text;
        assets.AddFolder(folder);
    }

    // Returns how far the box has moved from its own place.
    Vec3 Moved() const { return box->WorldMatrix().origin - Vec3{-400, -400, 0}; }

    Animator* MakeAnimator()
    {
        auto* animator = box->Add<Animator>();
        animator->SetManual(true);
        animator->SetController(assets.LoadNow<AnimatorController>("unit").result);
        return animator;
    }

    TimelinePlayer* MakePlayer(const char* tracks)
    {
        Write("test.timeline.json", tracks);
        auto player = Make<TimelinePlayer>();
        player->SetTimeline(assets.LoadNow<Timeline>("test").result);
        auto* added = player.get();
        box->AddComponent(std::move(player));
        return added;
    }
};
} // namespace

TEST(Curves, AreSmoothStraightOrStepped)
{
    const struct
    {
        const char* text;
        float time, value;
    } cases[] = {
        {"", 1, 0},
        {"1 5", 0, 5},
        {"0 0, 1 10", -1, 0},
        {"0 0, 1 10", 0.5f, 5},
        {"0 0, 1 10", 2, 10},
        {"linear 0 0, 1 10, 2 0", 1.25f, 7.5f},
        {"0 0 10, 1 10", 1, 10},
        {"step 0 1, 1 2", 0.99f, 1},
        {"step 0 1, 1 2", 1, 2},
        {"0 0, 1 10, 2 10", 1.5f, 10}, // never beyond its keys
    };
    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.text);
        Curve curve, again;
        ASSERT_TRUE(Curve::FromText(test.text, curve));
        EXPECT_FLOAT_EQ(curve.At(test.time), test.value);
        ASSERT_TRUE(Curve::FromText(curve.ToText(), again));
        EXPECT_EQ(again, curve);
    }
    Curve curve;
    for (const char* text : {"1", "a b", "0 0, 0 1", "0 1,", "0 0 0 0 0"}) EXPECT_FALSE(Curve::FromText(text, curve));
    ColorCurve colors;
    ASSERT_TRUE(ColorCurve::FromText("0 #000, 1 #fff", colors));
    EXPECT_FLOAT_EQ(colors.At(0.25f).g, 0.25f);
}

TEST_F(MotionTest, ClipsMoveWhatTheyNameAndCallTheirEvents)
{
    auto* player = box->Add<ClipPlayer>();
    player->Play(assets.LoadNow<Clip>("slide").result);
    EXPECT_EQ(part->Get<GroupFader>()->Opacity(), 0); // the clip's start is shown at once
    EXPECT_TRUE(player->IsPlaying());
    Frame(0.2); // the clip starts in this frame, however long the last one took
    EXPECT_EQ(Moved(), (Vec3{}));
    Frame(0.2);
    Frame(0.2);
    EXPECT_FLOAT_EQ(Moved().x, 40);
    EXPECT_EQ(box->GetAnchoring().anchoredPosition, (Vec2{100, 100})); // its own place stays
    EXPECT_FLOAT_EQ(part->Get<GroupFader>()->Opacity(), 0.4f);
    EXPECT_EQ(Story(), "begin ");
    for (int i = 0; i < 4; i++) Frame(0.2);
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_FLOAT_EQ(Moved().x, 100);
    EXPECT_EQ(Story(), "end ");

    player->Play(assets.LoadNow<Clip>("turn").result);
    for (int i = 0; i < 10; i++) Frame(0.2);
    EXPECT_TRUE(player->IsPlaying());
    EXPECT_EQ(Story(), "half half ");
}

TEST_F(MotionTest, NothingPlaysOnSleepingObjects)
{
    const Ref<ClipPlayer> player = box->Add<ClipPlayer>();
    const auto slide = assets.LoadNow<Clip>("slide").result;
    player->Play(slide);
    box->SetActive(false);
    EXPECT_FALSE(player->IsPlaying());
    player->Play(slide);
    EXPECT_FALSE(player->IsPlaying());
    box->SetActive(true);
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_FLOAT_EQ(Moved().x, 100) << "nobody stays halfway";
    DestroyNow(box);
    EXPECT_FALSE(player);
}

TEST_F(MotionTest, PartsComeInOneAfterTheOtherAndStandStillAfterwards)
{
    Write("list.template.json", R"({ "anchors": "fill", "components": [
            { "type": "Cascade", "clip": "come", "first": 1, "gap": 0.2 } ],
        "children": [ { "name": "Ground" }, { "name": "A" }, { "name": "B" }, { "name": "C" } ] })");
    SceneObject* list = Copy(*assets.LoadNow<Template>("list").result->Root(), canvas);
    const auto moved = [&] {
        std::vector<int> places;
        for (std::size_t i = 0; i < 4; i++)
            places.push_back(static_cast<int>(std::lround(list->Child(i)->WorldMatrix().origin.y)));
        return places;
    };
    Frame();
    EXPECT_EQ(moved(), (std::vector{0, -100, -100, -100}));
    for (int i = 0; i < 3; i++) Frame();
    EXPECT_EQ(moved(), (std::vector{0, -70, -90, -100}));
    list->Child(1)->SetActive(false);                                             // a card that isn't needed yet
    list->Child(2)->Get<ClipPlayer>()->Play(assets.LoadNow<Clip>("turn").result); // one that is pressed
    for (int i = 0; i < 20; i++) Frame();
    list->Child(1)->SetActive(true);
    EXPECT_EQ(moved(), (std::vector{0, 0, 0, 0}));
}

TEST_F(MotionTest, AnimatorsBlendBetweenStatesWhenTheyAreStepped)
{
    Animator* animator = MakeAnimator();
    EXPECT_EQ(animator->CurrentState(), NameHash("idle"));
    Frame();
    EXPECT_EQ(Story(), ""); // it doesn't advance by itself
    animator->Step(0.25f);
    animator->CrossFade("no such state", 1);
    animator->CrossFade("raised", 0.5f);
    EXPECT_EQ(animator->CurrentState(), NameHash("raised"));
    animator->Step(0);
    EXPECT_EQ(Moved().y, 0);
    animator->Step(0.25f);
    EXPECT_FLOAT_EQ(Moved().y, 20);
    EXPECT_EQ(Story(), "i+ i25 i- r+ r0 r25 ");

    animator->SetSpeed(2);
    animator->SetEnabled(false); // Step advances it nevertheless
    Story();
    animator->Step(0.25f);
    EXPECT_FLOAT_EQ(Moved().y, 40);
    animator->Step(0.125f); // its end: back to idle within half a second
    EXPECT_EQ(Story(), "r75 r100 r- i+ ");
    animator->Step(0.125f);
    EXPECT_FLOAT_EQ(Moved().y, 20);
    animator->Play("idle");
    animator->Step(0);
    EXPECT_EQ(Moved().y, 0);

    animator->Play("raised", 1); // held at its end
    animator->Step(0);
    EXPECT_EQ(animator->CurrentState(), NameHash("raised"));
    EXPECT_FLOAT_EQ(Moved().y, 40);
    animator->SetSpeed(-1);
    animator->Play("raised", 1);
    animator->Step(0.25f);
    EXPECT_FLOAT_EQ(animator->NormalizedTime(), 0.75f);
}

TEST_F(MotionTest, FlagsPersistAndTriggersFireOnce)
{
    Animator* animator = MakeAnimator();
    const auto state = [&](float seconds) {
        animator->Step(seconds);
        return animator->CurrentState();
    };
    animator->SetFlag("stunned", true);
    EXPECT_EQ(state(0), NameHash("stunned"));
    EXPECT_EQ(state(2.5f), NameHash("stunned"));
    EXPECT_FLOAT_EQ(animator->NormalizedTime(), 2.5f);
    animator->SetFlag("stunned", false);
    EXPECT_EQ(state(0), NameHash("idle"));
    animator->SetTrigger("jump");
    EXPECT_EQ(state(0), NameHash("raised"));
    EXPECT_EQ(state(1), NameHash("idle"));
    EXPECT_EQ(state(5), NameHash("idle"));
    animator->SetTrigger("jump");
    animator->ResetTrigger("jump");
    EXPECT_EQ(state(0), NameHash("idle"));
}

TEST_F(MotionTest, AControllerCanOverrideTheStatesOfAnother)
{
    Animator* animator = MakeAnimator();
    animator->SetController(assets.LoadNow<AnimatorController>("calm").result);
    Story();
    animator->SetTrigger("jump");
    animator->Step(0);
    animator->Step(0.5f);
    EXPECT_EQ(animator->CurrentState(), NameHash("raised"));
    EXPECT_EQ(Moved().y, 0);
    EXPECT_EQ(Story(), "i+ i0 i- ");
    animator->SetFlag("stunned", true);
    animator->Step(0);
    EXPECT_EQ(animator->CurrentState(), NameHash("stunned"));
}

TEST_F(MotionTest, AnimatorsStartOverAfterSleeping)
{
    Animator* animator = MakeAnimator();
    animator->SetEnabled(false); // as in effects that are pooled and stepped by hand
    animator->Play("raised");
    animator->Step(0.5f);
    box->SetActive(false);
    animator->Step(0.5f);
    box->SetActive(true);
    EXPECT_EQ(animator->CurrentState(), NameHash("idle"));
    animator->Step(0);
    EXPECT_EQ(Moved().y, 0);

    box->SetActive(false);
    animator->Play("raised"); // a sleeping animator remembers its commands
    box->SetActive(true);
    EXPECT_EQ(animator->CurrentState(), NameHash("raised"));
    animator->SetEnabled(true);
    Story();
    DestroyNow(box);
    EXPECT_EQ(Story(), "ioff roff ix rx ");
}

TEST_F(MotionTest, TimelinesRepeatASectionUntilItIsSkipped)
{
    auto* player = MakePlayer(R"({ "length": 3, "tracks": [
        { "type": "SignalTrack", "markers": [
            { "time": 4, "method": "OnHeard", "text": "behind the end" },
            { "time": 2, "name": "Go", "signal": "skip-to", "method": "OnHeard", "text": "go" },
            { "time": 0.5, "method": "OnLoopStart" }, { "time": 1, "method": "OnLoopEnd" },
            { "time": 1, "method": "OnHeard", "text": "dropped" }, { "time": 2.1, "sound": "ding" },
            { "time": 3, "method": "OnHeard", "text": "last" } ] },
        { "type": "AnimationTrack", "name": "Moves", "clips": [ { "start": 2, "clip": "slide" } ] },
        { "type": "ActivationTrack", "object": "Part", "clips": [ { "start": 2, "end": 2.5 } ] } ] })");
    Ref<Hearer> hearer = box->Get<Hearer>();
    player->stopped.Add({hearer.Get(), [] { story += "stopped "; }});
    EXPECT_EQ(player->Duration(), 3);
    EXPECT_FALSE(part->ActiveSelf()); // the start of the timeline is shown at once
    Frame(0.25);
    for (int i = 0; i < 8; i++) Frame(0.25);
    EXPECT_EQ(Story(), "loop loop ");
    EXPECT_LT(player->Time(), 1);

    for (const Marker& marker : player->Tracks<SignalTrack>().front()->markers)
        if (marker.signal == "skip-to") player->SetTime(marker.time);
    Frame(0.25);
    EXPECT_EQ(Story(), "go ");
    EXPECT_FLOAT_EQ(Moved().x, 25);
    EXPECT_TRUE(part->ActiveSelf());
    for (int i = 0; i < 5; i++) Frame(0.25);
    EXPECT_EQ(TestLog::Lines("A sound is missing").size(), 1u);
    EXPECT_EQ(Story(), "last stopped ");
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_FLOAT_EQ(Moved().x, 100);
}

TEST_F(MotionTest, TimelinesResumeAfterAPauseMarker)
{
    auto* player = MakePlayer(R"({ "tracks": [ { "type": "SignalTrack", "markers": [
        { "time": 1, "method": "OnHeard", "text": "skipped" }, { "time": 2.1, "method": "OnPause" },
        { "time": 2.2, "method": "OnHeard", "text": "later" }, { "time": 3, "method": "OnHeard", "text": "last" } ] } ] })");
    player->SetInitialTime(2);
    EXPECT_EQ(player->Time(), 2);
    for (int i = 0; i < 5; i++) Frame(0.25);
    EXPECT_EQ(Story(), "pause ");
    EXPECT_NEAR(player->Time(), 2.1, 0.001);
    player->Play();
    for (int i = 0; i < 5; i++) Frame(0.25);
    EXPECT_EQ(Story(), "later last ");
    player->Play();
    EXPECT_EQ(player->Time(), 2);
}

TEST_F(MotionTest, AClipIsOverWhenTheNextBeginsEvenIfAFrameTookLong)
{
    auto* player = MakePlayer(R"({ "tracks": [ { "type": "AnimationTrack", "clips": [
        { "start": 0, "clip": "slide" }, { "start": 1.5, "clip": "raise" } ] } ] })");
    Frame(0.25);
    player->SetTime(1.75);
    player->Evaluate();
    EXPECT_EQ(Moved(), Vec3(100, 40, 0));
}

TEST_F(MotionTest, TimelinesShowStillsAndStopOnlyOnce)
{
    auto* player = MakePlayer(R"({ "tracks": [
        { "type": "AnimationTrack", "name": "Moves", "clips": [ { "start": 0, "clip": "slide" } ] } ] })");
    player->stopped.Add({box->Get<Hearer>(), [] { story += "stopped "; }});
    player->Pause();
    player->SetTime(0.5);
    player->Play();
    player->Pause();
    EXPECT_FLOAT_EQ(Moved().x, 50);
    for (int i = 0; i < 10; i++) Frame(0.25);
    EXPECT_FLOAT_EQ(Moved().x, 50);

    player->Tracks<AnimationTrack>().front()->clips.front().clip = assets.LoadNow<Clip>("raise").result;
    player->Rebuild();
    player->Play();
    EXPECT_FLOAT_EQ(Moved().y, 40);
    box->SetActive(false); // doesn't count as a stop
    EXPECT_EQ(Story(), "");
    player->SetTime(0.25);
    player->Play(); // starts as soon as the object wakes
    box->SetActive(true);
    EXPECT_EQ(player->Time(), 0.25);
    player->Stop();
    player->Stop();
    EXPECT_EQ(Story(), "stopped ");
}
