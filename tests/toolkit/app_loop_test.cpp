#include "engine/device/Application.h"
#include "engine/device/Preferences.h"
#include "engine/draw/Screen.h"
#include "tests/support/Support.h"
#include "toolkit/DevicePerformanceCapabilities.h"
#include "toolkit/ZorvikInput.h"

using namespace engine;

namespace
{
// Records what it hears.
struct Listener : Object
{
    std::string heard;
    bool sawBackgroundTime = false;

    Listener()
    {
        AppLoopEvents::OnUpdate::RegisterListener<&Listener::OnUpdate>(this);
        AppLoopEvents::OnApplicationFocus::RegisterListener<&Listener::OnFocus>(this);
        AppLoopEvents::OnApplicationFocusLost::RegisterListener<&Listener::OnFocusLost>(this);
        InputEvents::KeyDownEscape::RegisterListener<&Listener::OnEscape>(this);
        InputEvents::OnTouchDown::RegisterListener<&Listener::OnTouchDown>(this);
        InputEvents::OnTouchActive::RegisterListener<&Listener::OnTouchActive>(this);
        InputEvents::OnTouchUp::RegisterListener<&Listener::OnTouchUp>(this);
    }

    void OnUpdate() { heard += "frame "; }
    void OnFocus(bool focused) { heard += focused ? "focus " : "no-focus "; }
    void OnFocusLost() { sawBackgroundTime = AppLoopEventSource::LastBackgroundTime.has_value(); }
    void OnEscape() { heard += "escape "; }
    void OnTouchDown(int id, Vec2 at) { Add("down", id, at); }
    void OnTouchActive(int id, Vec2 at) { Add("active", id, at); }
    void OnTouchUp(int id, Vec2 at) { Add("up", id, at); }

    void Add(const char* what, int id, Vec2 at)
    {
        heard += what + std::to_string(id) + "@" + std::to_string(static_cast<int>(at.x)) + " ";
    }
};

class AppLoop : public testing::Test
{
  protected:
    Owned<Engine> engine = Make<Engine>();
    Input& input = engine->Part<Input>();
    Owned<Listener> listener;

    AppLoop()
    {
        engine->Part<AppLoopEventSource>();
        ServicesManager::Set<ZorvikInput>(Make<ZorvikInput>());
        listener = Make<Listener>();
    }

    ~AppLoop() override { engine->Close(); }

    std::string Frame()
    {
        listener->heard.clear();
        engine->Frame();
        return listener->heard;
    }
};
} // namespace

TEST_F(AppLoop, FramesKeysAndFocusAreEvents)
{
    EXPECT_EQ(Frame(), "frame ");
    input.SetKey(Key::Back, true);
    EXPECT_EQ(Frame(), "frame escape ");
    EXPECT_EQ(Frame(), "frame ");
    FocusChanged::Fire(false);
    FocusChanged::Fire(true);
    EXPECT_EQ(listener->heard, "frame no-focus focus ");
    EXPECT_TRUE(listener->sawBackgroundTime);
    EXPECT_GE(*AppLoopEventSource::LastResumeTime, *AppLoopEventSource::LastBackgroundTime);
}

TEST_F(AppLoop, TouchesAreFollowed)
{
    input.Touch(7, TouchPhase::Moved, {10, 0}); // the beginning of this touch was missed
    EXPECT_EQ(Frame(), "down7@10 active7@10 frame ");
    input.Touch(8, TouchPhase::Began, {50, 0});
    EXPECT_EQ(Frame(), "active7@10 down8@50 frame ");
    EXPECT_EQ(ZorvikInput::TryGetTouchId({30, 0}), 7); // 48 pixels are 0.4 inches here
    EXPECT_EQ(ZorvikInput::TryGetTouchId({97, 0}), 8);
    EXPECT_EQ(ZorvikInput::TryGetTouchId({98, 0}), std::nullopt);
    input.Touch(7, TouchPhase::Ended, {12, 0});
    EXPECT_EQ(Frame(), "up7@12 active8@50 frame ");
    EXPECT_EQ(Frame(), "active8@50 frame ");
}

TEST_F(AppLoop, WithoutATouchScreenTheMouseIsTouch0)
{
    input.MoveMouse({10, 0});
    input.SetButton(0, true);
    EXPECT_EQ(Frame(), "down0@10 frame ");
    input.MoveMouse({20, 0});
    EXPECT_EQ(Frame(), "active0@20 frame ");
    input.SetButton(0, false);
    EXPECT_EQ(Frame(), "up0@20 frame ");
    EXPECT_EQ(Frame(), "frame ");
}

TEST(DeviceClasses, AreMeasuredFromTheFacts)
{
    const auto engine = Make<Engine>();
    DeviceFacts phone;
    phone.system = "Android OS 12 / API-27 (S)";
    phone.model = "good phone";
    phone.processor = "ARMv8";
    phone.memoryMegabytes = 3072;
    const auto classOf = [&](auto change) {
        auto& facts = engine->Part<Device>().facts = phone;
        change(facts);
        return Make<DevicePerformanceCapabilities>()->GetDevicePerformanceModeTelemetryValue() +
               (" " + TestLog::Lines("Device Info:").back().Field("lowPerformanceReason"));
    };
    EXPECT_EQ(classOf([](auto&) {}), "high n/a");
    EXPECT_EQ(classOf([](auto& facts) { facts.graphics.tier = 2; }), "normal n/a");
    EXPECT_EQ(classOf([](auto& facts) { facts.graphics.maxTextureSize = 2047; }), "extremely low small textures");
    EXPECT_EQ(classOf([](auto& facts) { facts.memoryMegabytes = 3071; }), "low ram");
    EXPECT_EQ(classOf([](auto& facts) { facts.screenWidth = 800; }), "low low resolution");
    EXPECT_EQ(classOf([](auto& facts) { facts.system = "Android OS 8 / API-26 (O)"; }), "low os version");
    EXPECT_EQ(classOf([](auto& facts) { facts.system = "Linux 6.1.0"; }), "low invalid os version");
    EXPECT_EQ(classOf([](auto& facts) { facts.model = "samsung sm-a125f"; }), "low manual low perf");

    engine->Part<Preferences>().Set("performance_override", 4);
    EXPECT_EQ(classOf([](auto&) {}).substr(0, 13), "extremely low");
    engine->Close();
}

TEST(DeviceClasses, TheSafeAreaFollowsTheScreen)
{
    const auto engine = Make<Engine>();
    auto& device = engine->Part<Device>();
    device.facts.model = "samsung SM-G973F";
    const auto capabilities = Make<DevicePerformanceCapabilities>();
    engine->Part<Screen>().SetSize({1000, 2000});
    EXPECT_EQ(capabilities->GetScreenSafeArea(), (Rect{0, 0, 1000, 2000}));
    engine->Part<Screen>().SetSize({2000, 1000});
    device.facts.orientation = Orientation::LandscapeRight;
    EXPECT_EQ(capabilities->GetScreenSafeArea(), (Rect{71, 0, 1858, 1000}));
    engine->Close();
}
