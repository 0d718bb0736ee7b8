#include "engine/device/Device.h"
#include "tests/toolkit/ToolkitTest.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/DevicePerformanceCapabilities.h"
#include "toolkit/ZorvikInput.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"

using namespace engine;

namespace
{
std::string steps;                        // of all test screens, as "a:preload"
std::string waitsAt, throwsAt, closesAt;  // one of these steps
std::optional<Completion<>> neverInTests; // what a waiting step waits for

template <class Base>
class Noting : public Base
{
  public:
    Task<> OnPreloadScreen(Any) override { return Do("preload"); }
    Task<> WillBeginScreen(Any) override { return Do("will-begin"); }
    Task<> ScreenWillAppear(bool isFirst) override { return Do(isFirst ? "will-appear" : "will-appear-again"); }
    Task<> OnBeginScreen(Any) override { return Do("begin"); }
    void ScreenDidAppear(bool isFirst) override { Note(isFirst ? "did-appear" : "did-appear-again"); }
    void ScreenGainedFocus() override { Note("focus"); }
    void ScreenLostFocus() override { Note("lost-focus"); }
    void ScreenDidHideDialogs() override { Note("no-dialogs"); }
    void ScreenWillDisappear() override { Note("will-disappear"); }
    void EndScreen() override { Note("end"); }

    void OnCreated() override { Note("created"); }
    void OnEnabled() override { Note("enabled"); }
    void OnStarted() override { Note("started"); }
    void OnDisabled() override { Note("disabled"); }

  private:
    void Note(const std::string& step)
    {
        const std::string name = this->ScreenKey() + ":" + step;
        steps += (steps.empty() ? "" : " ") + name;
        if (name == closesAt) The<ScreenDirector>().PopDialog("ui-screen-d").Forget();
        if (name == throwsAt) throw std::runtime_error(name);
    }

    Task<> Do(std::string step)
    {
        Note(step);
        if (waitsAt == this->ScreenKey() + ":" + step) co_await neverInTests->Get();
    }
};

class TestScreen : public Noting<ScreenController>
{
    REFLECTED(TestScreen)
};

class TestDialog : public Noting<ScreenDialogController>
{
    REFLECTED(TestDialog)
};

REFLECT(TestScreen, ScreenController)
REFLECT(TestDialog, ScreenDialogController)

class Screens : public ToolkitTest
{
  protected:
    ScreenDirector* director = nullptr;

    Screens()
    {
        engine->Part<AppLoopEventSource>();
        engine->Part<Device>().facts.system = "Android OS 12 / API-31 (S)";
        ServicesManager::Set<ZorvikInput>(Make<ZorvikInput>());
        ServicesManager::Set<DevicePerformanceCapabilities>(Make<DevicePerformanceCapabilities>());
        for (const std::string key : {"a", "b", "c"})
            AddTemplate("ui-screen-" + key,
                        R"({ "anchors": "fill", "components": [ { "type": "TestScreen", "ScreenKey": ")" + key +
                            "\" } ] }");
        for (const std::string key : {"d", "e"})
            AddTemplate("ui-screen-" + key, R"({ "anchors": "center", "size": [200, 200], "components": [
                { "type": "TouchArea" }, { "type": "TestDialog", "ScreenKey": ")" +
                                                key + "\" } ] }");
        director = ServicesManager::Set<ScreenDirector>(Make<ScreenDirector>());
        EXPECT_TRUE(Finish(director->Load()));
        waitsAt = throwsAt = closesAt = steps = "";
        neverInTests.emplace();
    }

    ~Screens() override
    {
        ServicesManager::Delete<ScreenDirector>();
        neverInTests.reset();
    }

    template <class T>
    T Finish(Task<T> task)
    {
        for (int i = 0; i < 500 && task.IsRunning(); i++) Frame(0.01);
        EXPECT_FALSE(task.IsRunning());
        return task.Get();
    }

    void Push(const char* address) { Finish(director->PushScreenWithAddress(address)); }
    void PushDialog(const char* address) { Finish(director->PushDialogWithAddress(address)); }

    static std::string Steps() { return std::exchange(steps, ""); }

    // Returns the visible screens and dialogs, from the bottom, and what keeps the player from touching them.
    std::string Shown()
    {
        Frames(1);
        std::string text;
        const auto* canvas = director->GetCanvas()->Host();
        for (const auto* screen : canvas->GetInChildren<ScreenController>())
            text +=
                screen->Host()->Parent()->Name() == "Screens" ? screen->ScreenKey() : "(" + screen->ScreenKey() + ")";
        if (canvas->FindChild("Screens/InputBlocker")->ActiveSelf()) text += " blocked";
        if (canvas->FindChild("Spinner")->ActiveSelf()) text += " loading";
        return text;
    }
};
} // namespace

TEST_F(Screens, ScreensTakeTheirStepsInOrder)
{
    Push("ui-screen-a");
    EXPECT_EQ(Steps(),
              "a:created a:enabled a:preload a:will-begin a:will-appear a:begin a:did-appear a:focus a:started");
    waitsAt = "b:will-begin";
    const auto push = director->PushScreenWithAddress("ui-screen-b");
    Frames(3);
    EXPECT_EQ(Shown(), "(b)a blocked loading"); // the screen runs in the staging area
    EXPECT_EQ(Steps(), "b:created b:enabled b:preload b:will-begin b:started");
    neverInTests->Set();
    Finish(push);
    EXPECT_EQ(Steps(), "b:will-appear a:lost-focus a:will-disappear a:disabled b:begin b:did-appear b:focus");
    EXPECT_EQ(Shown(), "b");
    EXPECT_EQ(director->GetCurrentScreenKey(), "b");

    Finish(director->PopScreen());
    EXPECT_EQ(Shown(), "a");
    EXPECT_EQ(Steps(), "b:lost-focus b:will-disappear b:end a:will-appear-again a:enabled a:did-appear-again a:focus "
                       "b:disabled");
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Screens, AReplacementLeavesTheScreenBelowAlone)
{
    for (const char* address : {"ui-screen-a", "ui-screen-b"}) Push(address);
    Steps();
    Finish(director->ReplaceCurrentScreenWithAddress("ui-screen-c"));
    EXPECT_EQ(Steps().find("a:"), std::string::npos); // that screen was hidden before
    EXPECT_EQ(director->IndexInAllStacks(director->GetCurrentScreen()), 1);
}

TEST_F(Screens, DialogsAreAwakeOnlyFromTheirBeginOn)
{
    Push("ui-screen-a");
    Frames(1);
    Steps();
    waitsAt = "d:begin";
    const auto push = director->PushDialogWithAddress("ui-screen-d");
    Frames(5);
    EXPECT_EQ(Steps(),
              "d:created d:enabled d:disabled d:preload a:lost-focus d:will-begin d:enabled d:begin d:started");
    neverInTests->Set();
    Finish(push);
    EXPECT_EQ(Steps(), "d:did-appear d:focus");

    PushDialog("ui-screen-e");
    EXPECT_EQ(Shown(), "ade");
    EXPECT_EQ(director->IndexInAllStacks(director->GetCurrentDialog()), 2);
    const auto& divider = *director->GetCanvas()->Host()->FindChild("Screens/Divider");
    EXPECT_EQ(divider.SiblingIndex() + 1, director->GetCurrentDialog()->Host()->SiblingIndex());
    Steps();

    Finish(director->PopDialog("ui-screen-d")); // the lower dialog closes
    EXPECT_EQ(Steps(), "d:lost-focus d:will-disappear d:end e:did-appear-again e:focus");
    Finish(director->PopDialog("ui-screen-d")); // no such dialog is open
    EXPECT_EQ(Steps(), "e:focus");
    Tap({30, 30}); // beside the dialog
    Frames(30);
    EXPECT_EQ(Shown(), "a");
    EXPECT_FALSE(divider.ActiveSelf());
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Screens, AScreenCantBeTouchedBeforeItBegins)
{
    Push("ui-screen-a");
    PushDialog("ui-screen-d"); // closes first, which releases its own blocker
    waitsAt = "b:begin";
    const auto push = director->PushScreenWithAddress("ui-screen-b");
    Frames(100);
    EXPECT_EQ(Shown(), "b blocked loading");
    neverInTests->Set();
    Finish(push);
    EXPECT_EQ(Shown(), "b");
}

TEST_F(Screens, OperationsRunOneAfterTheOtherInOrder)
{
    director->PushScreenWithAddress("ui-screen-a").Forget();
    director->PushScreenWithAddress("ui-screen-b").Forget();
    director->PopScreen().Forget();
    director->PushDialogWithAddress("ui-screen-d").Forget();
    director->PushDialogWithAddress("ui-screen-e").Forget();
    const auto last = director->PushScreenWithAddress("ui-screen-c");
    Finish(last);
    EXPECT_EQ(Shown(), "c");
    EXPECT_EQ(director->IndexInAllStacks(director->GetCurrentScreen()), 1);
    PushDialog("ui-screen-d");
    Finish(director->ReplaceRootScreenWithAddress("UI-screen-B"));
    EXPECT_EQ(Shown(), "b");
    EXPECT_EQ(director->IndexInAllStacks(director->GetCurrentScreen()), 0);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Screens, LeavingAScreenThatIsBeingReplacedKeepsTheNextOne)
{
    Push("ui-screen-a");
    Push("ui-screen-b");
    director->ReplaceRootScreenWithAddress("ui-screen-c").Forget();
    Finish(director->PopScreen());
    EXPECT_EQ(Shown(), "c");
}

TEST_F(Screens, AStepThatThrowsLeavesWhatWasShownInUse)
{
    Push("ui-screen-a");
    for (const char* step : {"b:preload", "b:will-begin", "b:will-appear", "d:preload", "d:will-begin"})
    {
        SCOPED_TRACE(step);
        throwsAt = step;
        const bool isDialog = step[0] == 'd';
        EXPECT_THROW(isDialog ? PushDialog("ui-screen-d") : Push("ui-screen-b"), std::runtime_error);
        EXPECT_EQ(Shown(), "a");
        const std::string noted = Steps(); // the screen got its focus back
        EXPECT_GE(static_cast<int>(noted.rfind("a:focus")), static_cast<int>(noted.rfind("a:lost-focus"))) << noted;
    }
    for (const char* step : {"a:lost-focus", "a:will-disappear", "b:did-appear", "b:end", "a:will-appear-again"})
    {
        SCOPED_TRACE(step);
        throwsAt = step; // is only logged
        Push("ui-screen-b");
        EXPECT_EQ(Shown(), "b");
        Finish(director->PopScreen());
        EXPECT_EQ(Shown(), "a");
    }
    throwsAt = "d:begin";
    PushDialog("ui-screen-d");
    EXPECT_TRUE(Steps().ends_with("d:did-appear d:focus")) << "it can be used, or closed";
}

TEST_F(Screens, AssetsAreLoadedBeforeTheScreen)
{
    AddTemplate("ui-screen-a", R"({ "anchors": "fill", "components": [ { "type": "TestScreen", "ScreenKey": "a",
        "AssetIdsToPreload": ["click", "atlas-roles[healer]"], "ThemesToPreload": ["dialog"] } ] })");
    waitsAt = "a:preload";
    const auto push = director->PushScreenWithAddress("ui-screen-a");
    Frames(10);
    EXPECT_TRUE(cache->IsLoaded("click") && cache->IsLoaded("atlas-roles[healer]") && cache->IsLoaded("panel"));
    neverInTests->Set();
    Finish(push);
    Finish(director->PopScreen());
    cache->UnloadUnused();
    EXPECT_FALSE(cache->IsLoaded("click") || cache->IsLoaded("atlas-roles[healer]"));
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Screens, AScreenThatCannotBeLoadedIsReportedOnce)
{
    std::string failed;
    director->OnScreenLoadFailed = [&failed](const std::string& address) { failed += address; };
    Push("ui-screen-a");
    Push("ui-screen-Missing");
    EXPECT_EQ(failed, "ui-screen-missing");
    EXPECT_EQ(TestLog::Lines("Screen Load Failed").size(), 1);
    PushDialog("ui-screen-b"); // isn't a dialog
    EXPECT_EQ(TestLog::Lines("Dialog Load Failed").size(), 1);
    EXPECT_EQ(Shown(), "a");
}

TEST_F(Screens, ReportTheirLoadTime)
{
    ManualClock clock;
    waitsAt = "a:preload";
    const Task<> shown = director->PushScreenWithAddress("ui-screen-a");
    ASSERT_TRUE(RunUntil([] { return steps.ends_with(waitsAt); }));
    clock.Advance(6);
    neverInTests->Set();
    Finish(shown);
    const auto lines = TestLog::Lines("screen load time");
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0].Field("screenAssetLoadTime"), "0.0");
    EXPECT_EQ(lines[0].Field("preloadTime"), "6.0");
    EXPECT_EQ(lines[0].Field("totalTime"), "6.0");
    EXPECT_EQ(lines[0].method, ReportingMethod::LocalAndRemote);
}

TEST_F(Screens, ADialogMayCloseItselfInItsOwnSteps)
{
    Push("ui-screen-a");
    for (const char* step : {"d:preload", "d:begin", "d:did-appear", "d:focus", "d:will-disappear"})
    {
        SCOPED_TRACE(step);
        closesAt = step;
        PushDialog("ui-screen-d");
        if (closesAt == "d:will-disappear") Finish(director->PopDialog("ui-screen-d"));
        Frames(2);
        EXPECT_EQ(Shown(), "a");
    }
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Screens, ARestartDoesNotWaitForAStepThatNeverEnds)
{
    Push("ui-screen-a");
    waitsAt = "b:will-begin";
    director->PushScreenWithAddress("ui-screen-b").Forget();
    const auto waiting = director->PushDialogWithAddress("ui-screen-d");
    Frames(5);
    Frame(6);
    Frame();
    const auto lines = TestLog::Lines("A screen takes long, and nothing else can be shown");
    ASSERT_EQ(lines.size(), 1);
    EXPECT_EQ(lines[0].Field("screen") + " " + lines[0].Field("step"), "b will begin");

    Finish(director->GiveUpAllScreens());
    EXPECT_EQ(waiting.State(), FlowState::Cancelled);
    EXPECT_EQ(Shown(), "");
    waitsAt = "";
    Push("ui-screen-c");
    EXPECT_EQ(Shown(), "c");
}

TEST_F(Screens, ARestartLeavesNothingBehind)
{
    director->PushScreenWithAddress("ui-screen-a").Forget(); // still loading
    auto circle = director->ShowLoadingCircle();
    Finish(director->GiveUpAllScreens());
    circle.reset();
    EXPECT_TRUE(TestLog::Lines("Mismatched loading circle showing").empty());
    Frames(30);
    PushDialog("ui-screen-d"); // without a screen below it
    Finish(director->GiveUpAllScreens());
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(director->GetCurrentDialog(), nullptr);
}

TEST_F(Screens, CircleAndLocksAreCounted)
{
    director->RequestLoadingCircle(true);
    director->RequestLoadingCircle(true);
    director->RequestLoadingCircle(false);
    EXPECT_EQ(Shown(), " loading");
    director->AllowLoadingCircle(false);
    EXPECT_EQ(Shown(), "");
    director->AllowLoadingCircle(true);
    director->RequestLoadingCircle(false);
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(TestLog::Complaints(), "");
    director->RequestLoadingCircle(false);
    EXPECT_EQ(TestLog::Lines("Mismatched loading circle showing").size(), 1);
    {
        const auto circle = director->ShowLoadingCircle();
        EXPECT_EQ(Shown(), " loading");
    }
    EXPECT_EQ(Shown(), "");
}

TEST_F(Screens, LocksAndTheCircleKeepTouchesFromScreensButNotFromOverlays)
{
    Push("ui-screen-a");
    SceneObject* overlay = canvas->AddChild(Make<SceneObject>("Overlay"));
    const auto touched = [&](SceneObject* parent) {
        struct Finger : TouchArea, IPointerClick
        {
            int taps = 0;
            void OnPointerClick(PointerEvent&) override { taps++; }
        };
        overlay->SetParent(parent);
        overlay->SetAnchoring({{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {}});
        auto* finger = overlay->Get<Finger>() ? overlay->Get<Finger>() : overlay->Add<Finger>();
        const int before = finger->taps;
        Frames(1);
        Tap({500, 500});
        return finger->taps > before;
    };
    SceneObject* screen = director->GetCurrentScreen()->Host();
    SceneObject* above = director->GetCanvas()->Host()->FindChild("Overlays");
    EXPECT_TRUE(touched(screen));
    {
        const auto circle = director->ShowLoadingCircle();
        EXPECT_FALSE(touched(screen));
        EXPECT_TRUE(touched(above));
    }
    director->DisableInputSystem();
    director->DisableInputSystem();
    director->EnableInput();
    EXPECT_FALSE(touched(screen));
    EXPECT_TRUE(touched(above));
    director->SetRaycasterEnable(true);
    EXPECT_TRUE(touched(screen)); // the later call wins
    director->EnableInput();
    EXPECT_TRUE(director->IsInputEnabled());
}

TEST_F(Screens, APressedButtonActsWhenTouchesAreOnAgain)
{
    auto* button = Open(R"({ "size": [300, 100], "components": [
        { "type": "ThemedZorvikButton", "ThemeName": "button-green" } ] })")
                       ->Get<ThemedZorvikButton>();
    int pressed = 0;
    button->SetActionCallback([&pressed] {
        pressed++;
        return DoneTask();
    });
    Frames(10);
    button->DoAction().Forget();
    director->DisableInputSystem(); // while the button moves
    Frames(50);
    EXPECT_EQ(pressed, 0);
    director->EnableInput();
    Frames(2);
    EXPECT_EQ(pressed, 1);
}

TEST_F(Screens, ScreensStayWithinTheSafeArea)
{
    Push("ui-screen-a");
    auto& device = engine->Part<Device>();
    device.facts.insetTop = 60;
    engine->Part<Screen>().SetSize({500, 1000});
    Frames(2);
    const auto& screen = *director->GetCurrentScreen()->Host();
    const float unitsPerPixel = 1 / director->GetCanvas()->ScaleFactor();
    EXPECT_EQ(screen.OffsetMin(), Vec2(0, 0));
    EXPECT_FLOAT_EQ(screen.OffsetMax().y, -60 * unitsPerPixel);
    Push("ui-screen-b");
    EXPECT_FLOAT_EQ(director->GetCurrentScreen()->Host()->OffsetMax().y, -60 * unitsPerPixel);

    // Dialogs stay there too, whether they were open before or not, except those that don't fill the screen.
    AddTemplate("ui-screen-e",
                R"({ "anchors": "fill", "components": [ { "type": "TestDialog", "ScreenKey": "e" } ] })");
    PushDialog("ui-screen-d");
    PushDialog("ui-screen-e");
    const auto& dialog = *director->GetCurrentDialog()->Host();
    EXPECT_FLOAT_EQ(dialog.OffsetMax().y, -60 * unitsPerPixel);
    device.facts.insetTop = 30;
    engine->Part<Screen>().SetSize({500, 1010});
    Frames(2);
    EXPECT_FLOAT_EQ(dialog.OffsetMax().y, -30 / director->GetCanvas()->ScaleFactor());
    Finish(director->PopDialog("ui-screen-e"));
    EXPECT_EQ(director->GetCurrentDialog()->Host()->LocalRect().Size(), Vec2(200, 200));
}
