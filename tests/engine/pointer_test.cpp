#include "engine/ui/Spotlight.h"
#include "tests/engine/InterfaceTest.h"

using namespace engine;

namespace
{
std::string story;

std::string Story()
{
    return std::exchange(story, {});
}

class Listener : public Component
{
  protected:
    void Tell(const char* what) const { story += Host()->Name() + "." + what + " "; }
};

class Pressed : public Listener, public IPointerDown, public IPointerUp, public IPointerClick
{
  public:
    bool hides = false;

    void OnPointerDown(PointerEvent&) override
    {
        Tell("down");
        if (hides) Host()->SetActive(false);
    }
    void OnPointerUp(PointerEvent&) override { Tell("up"); }
    void OnPointerClick(PointerEvent&) override { Tell("click"); }
};

class Dragged : public Listener, public IBeginDrag, public IDrag, public IEndDrag
{
  public:
    bool passesOn = false;

    void OnBeginDrag(PointerEvent&) override { Tell("begin"); }
    void OnDrag(PointerEvent& event) override
    {
        Tell("drag");
        if (passesOn) PassOn<&IDrag::OnDrag>(*this, event);
    }
    void OnEndDrag(PointerEvent&) override { Tell("end"); }
};

class Left : public Listener, public IPointerExit
{
  public:
    void OnPointerExit(PointerEvent&) override { Tell("exit"); }
};

class Nothing : public Component, public IPointerFilter
{
  public:
    bool IsRaycastLocationValid(Vec2) const override { return false; }
};

class PointerTest : public InterfaceTest
{
  protected:
    SceneObject* list = Box(canvas, "list", {0, 0, 400, 1000});
    SceneObject* button = Box(list, "button", {100, 100, 200, 100});
    SceneObject* icon = Box(button, "icon", {10, 10, 80, 80});

    PointerTest()
    {
        list->Add<Dragged>();
        button->Add<Pressed>();
    }

    ~PointerTest() override { Story(); }

    std::string Hits(Vec2 point)
    {
        std::vector<SceneObject*> hits;
        Pointers::HitTest(point, hits);
        std::string names;
        for (const SceneObject* hit : hits) names += hit->Name() + " ";
        return names;
    }
};
} // namespace

TEST_F(PointerTest, AButtonInAListClicksUntilItIsDragged)
{
    Tap({150, 150});
    EXPECT_EQ(Story(), "button.down button.up button.click ");

    Touch(TouchPhase::Began, {150, 150});
    Touch(TouchPhase::Moved, {150, 159}); // a finger trembles
    EXPECT_EQ(Story(), "button.down ");
    Touch(TouchPhase::Moved, {150, 170});
    EXPECT_EQ(Story(), "list.begin button.up list.drag ");
    Touch(TouchPhase::Ended, {150, 180});
    EXPECT_EQ(Story(), "list.drag list.end ");

    // An object that handles both is not cancelled by its own drag, and may hand the drag on.
    button->Add<Dragged>()->passesOn = true;
    Touch(TouchPhase::Began, {150, 150});
    Touch(TouchPhase::Moved, {150, 180});
    Touch(TouchPhase::Ended, {150, 180});
    EXPECT_EQ(Story(), "button.down button.begin button.drag list.drag button.up button.click button.end ");
}

TEST_F(PointerTest, AFingerThatStaysClicksWhatSlidesAway)
{
    SceneObject* next = Box(list, "next", {100, 200, 200, 100});
    next->Add<Pressed>();
    Touch(TouchPhase::Began, {150, 150});
    for (SceneObject* item : {button, next})
        item->SetAnchoredPosition(item->GetAnchoring().anchoredPosition - Vec2{0, 100});
    Touch(TouchPhase::Ended, {150, 150});
    EXPECT_EQ(Story(), "button.down button.up button.click ");
}

TEST_F(PointerTest, ADoubleTapBelongsToWhatWasThereFirst)
{
    Tap({150, 150});
    Tap({150, 150}); // the same button gets both taps
    EXPECT_EQ(Story(), "button.down button.up button.click button.down button.up button.click ");

    SceneObject* opened = Box(canvas, "opened", {0, 0, 400, 1000});
    opened->Add<Pressed>();
    engine->Part<Pointers>().Select(opened); // a text field is ready to be typed in
    Tap({155, 150});
    EXPECT_EQ(Story(), "");
    EXPECT_EQ(engine->Part<Pointers>().Selected(), opened);
    Tap({155, 500});
    EXPECT_EQ(Story(), "opened.down opened.up opened.click ");
    Frame(0.4);
    Tap({155, 150});
    EXPECT_EQ(Story(), "opened.down opened.up opened.click ");
}

TEST_F(PointerTest, ReleasingElsewhereDoesNotClick)
{
    list->Get<Dragged>()->SetEnabled(false);
    Touch(TouchPhase::Began, {150, 150});
    Touch(TouchPhase::Ended, {600, 150}); // elsewhere
    EXPECT_EQ(Story(), "button.down button.up ");
    Touch(TouchPhase::Began, {150, 150});
    Touch(TouchPhase::Canceled, {150, 150});
    EXPECT_EQ(Story(), "button.down button.up ");
    Touch(TouchPhase::Began, {150, 150});
    Destroy(icon);
    Touch(TouchPhase::Ended, {150, 150}); // what was hit is gone, what was pressed is there
    EXPECT_EQ(Story(), "button.down button.up button.click ");
    button->Get<Pressed>()->hides = true;
    Tap({150, 150});
    EXPECT_EQ(Story(), "button.down ");
}

TEST_F(PointerTest, LeavingAnObjectIsReportedEvenDuringADrag)
{
    for (SceneObject* object : {list, button, icon}) object->Add<Left>();
    Touch(TouchPhase::Began, {150, 150});
    Touch(TouchPhase::Moved, {250, 150});
    EXPECT_EQ(Story(), "button.down icon.exit list.begin button.up list.drag ");
    Touch(TouchPhase::Moved, {500, 150});
    EXPECT_EQ(Story(), "button.exit list.exit list.drag ");
    Touch(TouchPhase::Moved, {150, 150});
    Touch(TouchPhase::Ended, {150, 150});
    EXPECT_EQ(Story(), "list.drag list.end icon.exit button.exit list.exit ");
}

TEST_F(PointerTest, ARestingPointerLeavesObjectsThatMoveAway)
{
    for (SceneObject* object : {list, button}) object->Add<Left>();
    input.MoveMouse({150, 150});
    Frame();
    Destroy(icon);
    Frame();
    Frame();
    EXPECT_EQ(Story(), "");
    button->SetAnchoredPosition({100, 500});
    Frame();
    EXPECT_EQ(Story(), "button.exit ");
}

TEST_F(PointerTest, OnlyVisibleReceiversAreHit)
{
    SceneObject* cover = Box(canvas, "cover", {0, 0, 1000, 1000});
    EXPECT_EQ(Hits({150, 150}), "cover icon button list ");
    EXPECT_EQ(Hits({150, 350}), "cover list ");
    Tap({150, 150}); // the cover swallows everything
    EXPECT_EQ(Story(), "");

    cover->Get<TouchArea>()->SetReceivesPointer(false);
    EXPECT_EQ(Hits({150, 150}), "icon button list ");
    icon->SetLocalScale({0, 0, 0}); // as before it pops up
    EXPECT_EQ(Hits({150, 150}), "button list ");
    button->Add<RectMask>();
    Box(button, "tall", {0, 0, 50, 500});
    EXPECT_EQ(Hits({120, 150}), "tall button list ");
    EXPECT_EQ(Hits({120, 350}), "list ");

    auto* fader = list->Add<GroupFader>();
    fader->SetTakesInput(false);
    EXPECT_EQ(Hits({250, 150}), "button list ");
    Tap({250, 150});
    EXPECT_EQ(Story(), "");
    fader->SetBlocksInput(false);
    EXPECT_EQ(Hits({250, 150}), "");
    fader->SetEnabled(false);
    Tap({250, 150});
    EXPECT_EQ(Story(), "button.down button.up button.click ");

    button->Add<Nothing>();
    EXPECT_EQ(Hits({250, 150}), "list ");
    SceneObject* above = engine->ActiveScene()->AddRoot(Make<SceneObject>("Above"));
    above->Add<Canvas>()->SetOrder(-1);
    Box(above, "lower", {0, 0, 5000, 5000});
    EXPECT_EQ(Hits({150, 150}), "list lower ");
    above->Get<Canvas>()->SetRenderMode(Canvas::Mode::Overlay);
    EXPECT_EQ(Hits({150, 150}), "lower list ");
    above->Get<Canvas>()->SetTakesPointer(false);
    canvas->Get<Canvas>()->SetEnabled(false);
    EXPECT_EQ(Hits({150, 150}), "");
}

TEST_F(PointerTest, AQuickTapIsNotLostBetweenFrames)
{
    input.Touch(7, TouchPhase::Began, {150, 150});
    input.Touch(7, TouchPhase::Ended, {150, 150});
    input.Touch(7, TouchPhase::Began, {250, 150});
    Frame();
    EXPECT_EQ(Story(), "button.down ");
    Frame();
    EXPECT_EQ(Story(), "button.up button.click ");
    Frame();
    EXPECT_EQ(Story(), "button.down ");
}

TEST_F(PointerTest, TwoFingersAndTheMouseAreThreePointers)
{
    input.Touch(1, TouchPhase::Began, {150, 150});
    input.Touch(2, TouchPhase::Began, {50, 500});
    input.MoveMouse({150, 160});
    Frame();
    input.Touch(2, TouchPhase::Moved, {50, 600});
    input.SetButton(0, true);
    Frame();
    input.Touch(1, TouchPhase::Ended, {150, 150});
    input.SetButton(0, false);
    Frame();
    EXPECT_EQ(Story(), "button.down button.down list.begin list.drag button.up button.click button.up button.click ");
}

namespace
{
class Watcher : public Component, public IFrameStep
{
  public:
    std::string seen;

    void OnFrame() override
    {
        const auto& input = Engine::Current()->Part<Input>();
        for (const int button : {0, 1})
            for (const bool is : {input.IsButtonDown(button), input.IsButtonHeld(button), input.IsButtonUp(button)})
                seen += is ? '1' : '0';
        seen += input.IsKeyDown(Key::Back) ? 'D' : input.IsKeyHeld(Key::Back) ? 'H' : '-';
        seen += input.Typed() + " ";
    }
};
} // namespace

TEST_F(PointerTest, InputIsNewForOneFrame)
{
    auto* watcher = canvas->Add<Watcher>();
    input.SetButton(1, true);
    input.SetButton(1, false);
    input.SetKey(Key::Back, true);
    Frame();
    input.Touch(3, TouchPhase::Began, {1, 2});
    input.SetKey(Key::Back, true); // the key repeats
    input.Type("ab\b");
    Frame();
    input.SetKey(Key::Back, false);
    Frame();
    input.Touch(3, TouchPhase::Ended, {5, 6});
    Frame();
    Frame();
    EXPECT_EQ(watcher->seen, "000110- 110001Dab\b 010000- 001000- 000000- ");
    EXPECT_EQ(input.PointerPosition(), (Vec2{5, 6}));

    input.Touch(1, TouchPhase::Began, {10, 10});
    input.Touch(2, TouchPhase::Began, {90, 90}); // a second finger doesn't point
    EXPECT_EQ(input.PointerPosition(), (Vec2{10, 10}));
}

TEST_F(PointerTest, SpotlightIsTouchedAboveWhatCoversItsTarget)
{
    SceneObject* target = Box(canvas, "Target", {100, 100, 200, 200});
    SceneObject* cover = Box(canvas, "Cover", {0, 0, 1000, 1000});
    auto* spotlight = cover->AddChild(Make<SceneObject>("Spotlight"))->Add<Spotlight>();
    std::vector<SceneObject*> hits;
    for (SceneObject* lit : {target, static_cast<SceneObject*>(nullptr)})
    {
        spotlight->SetTarget(lit);
        pointers.HitTest({150, 150}, hits);
        ASSERT_FALSE(hits.empty());
        EXPECT_EQ(hits.front(), lit ? target : cover);
    }
    spotlight->SetTarget(target);
    pointers.HitTest({500, 500}, hits);
    EXPECT_EQ(hits.front(), cover);
}
