#include "ZorvikCore/Json.h"
#include "engine/effects/ParticleSystem.h"
#include "engine/effects/Trails.h"
#include "tests/engine/InterfaceTest.h"
#include <cmath>
#include <set>

using namespace engine;

namespace
{
class EffectsTest : public InterfaceTest
{
  protected:
    SceneObject* box = Box(canvas, "Box", {0, 0, 50, 50});
    SceneObject* below = Box(box, "Below", {0, 0, 10, 10});

    template <class T>
    static T* Add(SceneObject* object, const char* members)
    {
        auto effect = Make<T>();
        T* added = effect.get();
        EXPECT_TRUE(ReadJson(members, *added)) << members;
        object->AddComponent(std::move(effect));
        return added;
    }

    // Returns the number of quads on the screen.
    std::size_t Seen() { return engine->Part<Screen>().MakeList().Indices().size() / 6; }
};
} // namespace

TEST_F(EffectsTest, ParticlesComeFlyAndGoWheneverTheirObjectWakes)
{
    const Ref<ParticleSystem> sparks =
        Add<ParticleSystem>(box, R"({ "burst": 3, "rate": 10, "duration": 0.5, "life": "1" })");
    for (int i = 0; i < 2; i++)
        Add<ParticleSystem>(below, R"({ "delay": 0.2, "burst": 1, "duration": 0.1, "life": "2" })");
    Frame();
    EXPECT_EQ(Seen(), 3u);
    for (int i = 0; i < 5; i++) Frame();
    EXPECT_EQ(Seen(), 3u + 5 + 2);
    for (int i = 0; i < 11; i++) Frame();
    EXPECT_EQ(Seen(), 2u);
    EXPECT_FALSE(sparks->IsAlive(Reach::Alone));
    EXPECT_TRUE(sparks->IsAlive());

    box->SetActive(false);
    EXPECT_FALSE(sparks->IsAlive());
    box->SetActive(true);
    EXPECT_TRUE(sparks->IsAlive());
    EXPECT_EQ(Seen(), 3u);
    sparks->Stop();
    for (int i = 0; i < 12; i++) Frame();
    EXPECT_EQ(Seen(), 0u);
    EXPECT_FALSE(sparks->IsAlive());
    sparks->Play();
    EXPECT_EQ(Seen(), 3u);
    sparks->Clear();
    EXPECT_EQ(Seen(), 0u);
}

TEST_F(EffectsTest, PausedParticlesMoveOnlyByHand)
{
    auto* sparks = Add<ParticleSystem>(box, R"({ "burst": 1, "life": "1" })");
    sparks->Pause();
    box->SetActive(false); // as when an effect is pooled
    box->SetActive(true);
    sparks->Restart();
    for (int i = 0; i < 20; i++) Frame();
    EXPECT_EQ(Seen(), 1u);
    sparks->SetVisible(false);
    sparks->Advance(0.9f);
    EXPECT_EQ(Seen(), 0u);
    sparks->SetVisible(true);
    EXPECT_EQ(Seen(), 1u);
    sparks->Advance(0.2f);
    EXPECT_EQ(Seen(), 0u);

    // A paused effect goes on, and doesn't start over, even if nothing more is to come.
    sparks->Restart();
    sparks->Advance(0.9f);
    WriteMember(sparks->Reflect(), "duration", 0.1f);
    sparks->Advance(0.05f);
    sparks->Play();
    EXPECT_EQ(Seen(), 1u);
    Frame();
    Frame();
    EXPECT_EQ(Seen(), 0u);

    // Effects don't move by themselves in a frame in which they were moved by hand.
    sparks->Play();
    sparks->Restart();
    Frame();
    for (int i = 0; i < 4; i++)
    {
        Frame(0);
        sparks->Advance(0.1f);
    }
    EXPECT_EQ(Seen(), 1u);
}

TEST_F(EffectsTest, ParticlesSurviveAnyTimeStep)
{
    auto* fire = Add<ParticleSystem>(box, R"({ "rate": 10, "duration": 1, "loops": true, "life": "1" })");
    auto* bang = Add<ParticleSystem>(box, R"({ "burst": 5, "life": "2" })");
    for (const float seconds : {1e7f, INFINITY})
    {
        bang->Restart();
        fire->Advance(seconds);
        bang->Advance(seconds);
        EXPECT_NEAR(static_cast<double>(Seen()), 10, 1);
        EXPECT_FALSE(bang->IsAlive(Reach::Alone));
    }
}

TEST_F(EffectsTest, ParticlesOfOneStepComeOneAfterAnother)
{
    auto* jet = Add<ParticleSystem>(box, R"({ "rate": 90, "life": "5", "speed": "100" })");
    jet->Pause();
    jet->Advance(0.1f);
    std::set<int> heights;
    for (const Vertex& vertex : engine->Part<Screen>().MakeList().Vertices())
        heights.insert(static_cast<int>(vertex.position.y * 10));
    EXPECT_GE(heights.size(), 8u);
}

TEST_F(EffectsTest, TrailsFollowAndFade)
{
    Add<LineTrail>(below, R"({ "width": 4, "life": 0.35 })");
    const auto walk = [&](int frames) {
        for (int i = 0; i < frames; i++)
        {
            below->SetAnchoredPosition(below->GetAnchoring().anchoredPosition + Vec2{10, 0});
            Frame();
        }
    };
    walk(6);
    EXPECT_EQ(Seen(), 3u);
    for (int i = 0; i < 5; i++) Frame();
    EXPECT_EQ(Seen(), 0u); // the object stands still

    auto* blade = Add<WeaponTrail>(box, R"({ "life": 0.35 })");
    blade->Activate(); // without its ends it shows nothing
    below->Get<LineTrail>()->SetEnabled(false);
    walk(2);
    EXPECT_EQ(Seen(), 0u);
    WriteMember(blade->Reflect(), "start", box);
    WriteMember(blade->Reflect(), "end", below);
    walk(6);
    EXPECT_EQ(Seen(), 3u);
    blade->FadeOut(0.25f);
    walk(2);
    EXPECT_EQ(Seen(), 3u);
    walk(2);
    EXPECT_EQ(Seen(), 0u);
}
