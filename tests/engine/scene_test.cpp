#include "engine/scene/Engine.h"
#include "tests/support/Support.h"
#include <functional>
#include <stdexcept>

using namespace engine;

namespace
{
std::string story;

struct Called : Event<Called>
{
};

int programStarts = 0;
const BeforeFirstScene countStart([] { programStarts++; });

class Teller : public Component, public IFrameStep, public ILateFrameStep
{
    REFLECTED(Teller)
  public:
    char name = '?';
    Ref<SceneObject> switchesOff;
    Ref<Component> friendly;
    std::vector<Ref<SceneObject>> friends;
    bool throws = false;
    std::function<void()> whenCreated, whenEnabled, inFrame, whenDisabled;

    void OnCreated() override
    {
        Tell("c");
        if (whenCreated) whenCreated();
        if (switchesOff) switchesOff->SetActive(false);
        if (throws) throw std::runtime_error("boom");
    }
    void OnEnabled() override
    {
        Tell("e");
        if (whenEnabled) whenEnabled();
        HearWhileEnabled<Called, &Teller::OnCalled>();
    }
    void OnStarted() override { Tell("s"); }
    void OnFrame() override
    {
        Tell("f");
        if (inFrame) std::exchange(inFrame, {})();
    }
    void OnLateFrame() override { Tell("l"); }
    void OnDisabled() override
    {
        Tell("d");
        if (whenDisabled) whenDisabled();
    }
    void OnDestroyed() override { Tell("x"); }

    Task<> Count(int* frames)
    {
        for (;;)
        {
            co_await NextFrame();
            ++*frames;
        }
    }

  private:
    void OnCalled() { Tell("h"); }
    void Tell(const char* what) { story += std::string(1, name) + what + " "; }
};
REFLECT(Teller, Component, Field(name), Field(switchesOff), Field(friendly), Field(friends), Field(throws))

std::string Story()
{
    return std::exchange(story, {});
}

class Scenes : public testing::Test
{
  protected:
    Owned<Engine> engine = Make<Engine>();
    Owned<SceneObject> tree = Object('A'); // A, with B below, with C below
    SceneObject *b = nullptr, *c = nullptr;

    Scenes()
    {
        b = tree->AddChild(Object('B'));
        c = b->AddChild(Object('C'));
        Story();
    }

    ~Scenes() override { engine->Close(); }

    static Owned<SceneObject> Object(char name)
    {
        auto object = Make<SceneObject>(std::string(1, name));
        object->Add<Teller>()->name = name;
        return object;
    }

    SceneObject* Enter() { return engine->ActiveScene()->AddRoot(std::move(tree)); }
};
} // namespace

TEST_F(Scenes, HearEventsWhileEnabled)
{
    Enter();
    Story();
    Called::Fire();
    EXPECT_EQ(Story(), "Ah Bh Ch ");
    b->SetActive(false);
    c->Get<Teller>()->whenDisabled = [] { Called::Fire(); };
    b->SetActive(true);
    Called::Fire();
    EXPECT_EQ(Story(), "Bd Cd Be Ce Ah Ch Bh "); // once each, in the places that had become free
    b->SetActive(false);
    EXPECT_EQ(Story(), "Bd Cd Ah "); // what is being disabled no longer hears anything

    c->Get<Teller>()->whenDisabled = {};
    c->Get<Teller>()->whenEnabled = [this] { c->SetActive(false); };
    b->SetActive(true);
    Called::Fire();
    EXPECT_EQ(Story(), "Be Ce Cd Ah Bh ");
}

TEST_F(Scenes, WakeStartAndEndInOrder)
{
    EXPECT_EQ(Story(), "");
    SceneObject* a = Enter();
    EXPECT_EQ(Story(), "Ac Bc Cc Ae Be Ce ");
    engine->Frame();
    EXPECT_EQ(Story(), "As Bs Cs Af Bf Cf Al Bl Cl ");
    b->SetActive(false);
    EXPECT_EQ(Story(), "Bd Cd ");
    engine->Frame();
    EXPECT_EQ(Story(), "Af Al ");
    b->SetActive(true);
    EXPECT_EQ(Story(), "Be Ce ");

    const Ref<SceneObject> was = a;
    Destroy(a);
    EXPECT_TRUE(was);
    engine->Frame();
    EXPECT_EQ(Story(), "Af Bf Cf Al Bl Cl Ad Bd Cd Ax Bx Cx ");
    EXPECT_FALSE(was);
}

TEST_F(Scenes, WhatIsSwitchedOffWhileWakingWaits)
{
    tree->Get<Teller>()->switchesOff = c;
    tree->Get<Teller>()->throws = true; // the others go on
    b->Get<Teller>()->SetEnabled(false);
    Enter();
    EXPECT_EQ(Story(), "Ac Bc Ae ");
    EXPECT_EQ(TestLog::Lines("Unhandled Client Exception").size(), 1u);
    b->Get<Teller>()->SetEnabled(true);
    c->SetActive(true);
    EXPECT_EQ(Story(), "Be Cc Ce ");
    c->SetActive(false);
    engine->Frame();
    EXPECT_EQ(Story(), "Cd As Bs Af Bf Al Bl ");
}

TEST_F(Scenes, WhatWakesInAFrameStepStartsBeforeItsOwnSteps)
{
    Enter()->Get<Teller>()->inFrame = [this] { b->SetActive(true); };
    b->SetActive(false); // like a dialog that is being prepared
    Story();
    engine->Frame();
    EXPECT_EQ(Story(), "As Af Be Ce Bs Cs Al Bl Cl ");
}

TEST_F(Scenes, WhatIsMovedAwayFromADyingObjectLivesOn)
{
    const Ref<SceneObject> a = Enter();
    a->Get<Teller>()->whenDisabled = [&] {
        b->SetParent(nullptr); // like an effect that returns to its pool
        a->SetActive(false);
        a->SetActive(true);
    };
    Story();
    DestroyNow(a.Get());
    EXPECT_FALSE(a);
    engine->Frame();
    EXPECT_EQ(Story(), "Ad Ax Bs Cs Bf Cf Bl Cl ");
}

TEST_F(Scenes, CopiesFollowTheirOwnReferences)
{
    const auto outside = Object('O');
    auto* teller = tree->Get<Teller>();
    teller->friendly = c->Get<Teller>();
    teller->friends = {b, outside.get()};
    Story();

    SceneObject* copy = Copy(*tree);
    const auto life = copy->Get<Teller>()->LifeToken();
    EXPECT_EQ(Story(), "Ac Bc Cc Ae Be Ce ");
    EXPECT_EQ(copy->Name(), "A(Clone)");
    const auto* copied = copy->Get<Teller>();
    EXPECT_EQ(copied->friendly.Get(), copy->FindChild("B/C")->Get<Teller>());
    EXPECT_EQ(copied->friends[0].Get(), copy->FindChild("B"));
    EXPECT_EQ(copied->friends[1].Get(), outside.get());
    EXPECT_EQ(Copy(*copy->FindChild("B"), copy)->Parent(), copy); // copies a live object
    EXPECT_FALSE(life.IsCancelled());
    DestroyNow(copy);
    EXPECT_TRUE(life.IsCancelled());
}

TEST_F(Scenes, CanBeClosedByWhatIsInThem)
{
    tree->Get<Teller>()->whenDisabled = [this] { engine->CloseScenes(); };
    const Ref<SceneObject> a = Enter(), other = engine->ActiveScene()->AddRoot(Object('O'));
    engine->CloseScenes();
    EXPECT_FALSE(a || other);
    EXPECT_EQ(engine->ActiveScene()->Roots().size(), 0u);
}

TEST_F(Scenes, MoveObjectsWithOrWithoutTheirPlace)
{
    SceneObject* a = Enter();
    a->SetLocalPosition({10, 0, 0});
    a->SetLocalScale({2, 2, 2});
    c->SetPosition({1, 2, 3});
    EXPECT_EQ(c->LocalPosition(), (Vec3{-4.5f, 1, 1.5f}));
    c->SetParent(nullptr, Keep::WorldPlace);
    EXPECT_EQ(c->LocalPosition(), (Vec3{1, 2, 3}));
    EXPECT_EQ(c->LocalScale(), (Vec3{2, 2, 2}));
    c->SetParent(a, Keep::LocalPlace);
    EXPECT_EQ(c->Position(), (Vec3{12, 4, 6}));
    EXPECT_EQ(c->SiblingIndex(), 1u);
    c->SetSiblingIndex(0);
    EXPECT_EQ(a->Child(0), c);
    Story();
    a->SetParent(c); // into its own child, which is refused
    EXPECT_EQ(a->Parent(), nullptr);
    c->SetParent(b);
    b->SetActive(false);
    EXPECT_EQ(Story(), "Bd Cd ");
}

TEST_F(Scenes, RectanglesHangBetweenTheirAnchors)
{
    SceneObject* a = Enter();
    a->SetAnchoring({.pivot = {0, 0}, .sizeDelta = {200, 100}});
    b->SetAnchoring({.anchorMin = {0, 0}, .anchorMax = {1, 0}, .pivot = {0.5f, 0}, .sizeDelta = {-20, 30}});
    EXPECT_EQ(b->LocalRect(), (Rect{-90, 0, 180, 30}));
    EXPECT_EQ(b->Position(), (Vec3{100, 0, 0}));
    EXPECT_EQ(b->OffsetMin(), (Vec2{10, 0}));
    a->SetSize({400, 100});
    EXPECT_EQ(b->LocalRect().width, 380);
    b->SetOffsets({0, 5}, {0, 15});
    EXPECT_EQ(b->LocalRect(), (Rect{-200, 0, 400, 10}));
    b->SetSize({100, 50});
    EXPECT_EQ(b->LocalRect().Size(), (Vec2{100, 50}));
}

TEST_F(Scenes, RectanglesKeepTheirPlaceUnderAnotherParent)
{
    SceneObject* a = Enter();
    a->SetAnchoring({.pivot = {0, 0}, .sizeDelta = {200, 100}});
    b->SetAnchoring({.anchorMin = {0, 0}, .anchorMax = {1, 0}, .pivot = {0, 0}, .sizeDelta = {0, 30}});
    SceneObject* other = engine->ActiveScene()->AddRoot(Make<SceneObject>("Other"));
    other->SetAnchoring({.pivot = {1, 1}, .anchoredPosition = {50, 70}, .sizeDelta = {400, 300}});
    other->SetLocalScale({2, 2, 2});

    const SceneObject* copy = Copy(*b, other, Keep::WorldPlace);
    b->SetParent(other, Keep::WorldPlace);
    for (const SceneObject* moved : {copy, static_cast<const SceneObject*>(b)})
    {
        EXPECT_EQ(moved->Position(), (Vec3{0, 0, 0}));
        EXPECT_EQ(moved->WorldScale(), (Vec3{1, 1, 1}));
        EXPECT_EQ(moved->LocalRect(), (Rect{0, 0, 200, 30}));
    }
}

TEST_F(Scenes, RoutinesEndWhenTheirComponentIsDisabled)
{
    auto* teller = tree->Get<Teller>();
    int routine = 0, flow = 0;
    teller->whenCreated = [&] { teller->StartRoutine(teller->Count(&routine)).Forget(); };
    Enter();
    const auto stopped = teller->StartRoutine(teller->Count(&routine));
    teller->Count(&flow).Forget();
    engine->Frame();
    EXPECT_EQ(routine, 2);
    Component::StopRoutine(stopped);
    engine->Frame();
    EXPECT_EQ(routine, 3);
    teller->SetEnabled(false);
    engine->Frame();
    EXPECT_EQ(routine, 3);
    EXPECT_EQ(flow, 3);
}

TEST_F(Scenes, AreRemovedButForWhatIsKept)
{
    Enter();
    SceneObject* kept = engine->ActiveScene()->AddRoot(Object('K'));
    engine->KeepAcrossScenes(kept);
    const auto loose = Object('L'); // it stays with its owner
    engine->KeepAcrossScenes(loose.get());
    EXPECT_EQ(engine->KeptObjects().Roots().size(), 1u);
    Story();
    engine->CloseScenes();
    EXPECT_EQ(Story(), "Ad Bd Cd Ax Bx Cx ");
    engine->Frame();
    EXPECT_EQ(Story(), "Ks Kf Kl ");
    engine->Close();
    EXPECT_EQ(Story(), "Kd Kx ");
    EXPECT_EQ(programStarts, 1);
}
