#include "KeltoRules/Events.h"
#include "tests/support/Support.h"

using namespace sim;

namespace
{
struct Listener : HubListener
{
    explicit Listener(std::string& log, char letter) : heard(log), name(letter) {}

    void Listen(EventHub& hub) { RoundStartEvent::RegisterListener<&Listener::On>(hub, this); }
    void Leave(EventHub& hub) { RoundStartEvent::UnregisterListener<&Listener::On>(hub, this); }

    void On(PlayerHandle, float)
    {
        heard += name;
        if (does) does();
    }

    std::string& heard;
    char name;
    std::function<void()> does;
};

class EventHubTest : public testing::Test
{
  protected:
    std::string Fire()
    {
        heard.clear();
        RoundStartEvent::Fire(hub, PlayerHandle(1), 0);
        return heard;
    }

    std::string heard;
    EventHub hub;
    Listener a{heard, 'a'}, b{heard, 'b'}, c{heard, 'c'}, d{heard, 'd'};
};
} // namespace

TEST_F(EventHubTest, ANewListenerTakesTheVacantPlace)
{
    for (Listener* listener : {&a, &b, &c, &a}) listener->Listen(hub);
    EXPECT_EQ(Fire(), "abc");
    b.Leave(hub);
    d.Listen(hub);
    EXPECT_EQ(Fire(), "adc");

    EventHub other;
    a.heard.clear();
    RoundStartEvent::Fire(other, PlayerHandle(1), 0);
    EXPECT_EQ(heard, "");
    hub.Dispose();
    EXPECT_EQ(Fire(), "");
    {
        EventHub soonGone;
        a.Listen(soonGone);
    }
    a.Listen(hub);
    EXPECT_EQ(Fire(), "a");
}

TEST_F(EventHubTest, AnEventReachesThoseWhoListenedWhenItFired)
{
    auto gone = std::make_unique<Listener>(heard, 'x');
    a.Listen(hub);
    b.Listen(hub);
    gone->Listen(hub);
    a.does = [&] {
        b.Leave(hub);
        d.Listen(hub);
        gone.reset();
    };
    EXPECT_EQ(Fire(), "ab") << "one that was destroyed can't be called";
    a.does = nullptr;
    EXPECT_EQ(Fire(), "ad");
}

TEST_F(EventHubTest, AListenerMayFireAndMayThrow)
{
    for (Listener* listener : {&a, &b, &c}) listener->Listen(hub);
    a.does = [&] {
        a.does = nullptr;
        RoundStartEvent::Fire(hub, PlayerHandle(1), 0);
    };
    b.does = [] { throw std::runtime_error("boom"); };
    EXPECT_EQ(Fire(), "aabcbc");
    const auto lines = TestLog::Lines("Exception during event callback");
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0].Field("eventName"), "RoundStartEvent");
}
