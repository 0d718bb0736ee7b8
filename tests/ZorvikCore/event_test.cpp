#include "ZorvikCore/Delegate.h"
#include "tests/support/Support.h"
#include <stdexcept>

namespace
{
std::string heard;

struct Record
{
    int value = 0;
};

struct Updated : Event<Updated, const Record&>
{
};

struct Removed : Event<Removed, const Record&>
{
};

struct Asked : AsyncEvent<Asked, int>
{
};

struct Base
{
    virtual ~Base() = default;
    int padding = 1;
};

struct Listener : Base, Object
{
    char name;
    Listener* removes = nullptr;
    Owned<Listener>* destroys = nullptr;

    explicit Listener(char n) : name(n) {}

    void Listen() { Updated::RegisterListener<&Listener::On>(this); }
    void Leave() { Updated::UnregisterListener<&Listener::On>(this); }

    void On(const Record& record)
    {
        heard += name;
        if (removes) std::exchange(removes, nullptr)->Leave();
        if (destroys) destroys->reset();
        if (record.value > 0) Updated::Fire({record.value - 1});
    }

    [[gnu::noinline]] void Throw(const Record&)
    {
        heard += '!';
        throw std::runtime_error("boom");
    }

    Task<> Answer(int frames)
    {
        for (int i = 0; i < frames; i++) co_await NextFrame();
        heard += name;
        if (name == 'A') throw std::runtime_error("boom");
    }
};

class Events : public testing::Test
{
  protected:
    Owned<Listener> a = Make<Listener>('A'), b = Make<Listener>('B'), c = Make<Listener>('C'), d = Make<Listener>('D');

    std::string Fire(int value = 0)
    {
        heard.clear();
        Updated::Fire({value});
        return heard;
    }
};
} // namespace

TEST_F(Events, ReachTheirListenersInOrder)
{
    a->Listen();
    b->Listen();
    c->Listen();
    a->Listen(); // a second registration has no effect
    EXPECT_EQ(Fire(), "ABC");
    b->Leave();
    d->Listen();
    EXPECT_EQ(Fire(), "ADC"); // the place vacated last is taken first
    EXPECT_FALSE(Removed::HasListeners());
    EXPECT_EQ(Fire(1), "AADCDADCCADC"); // each listener fires the event again
}

TEST_F(Events, StillReachListenersRemovedMeanwhileButNotDestroyedOnes)
{
    a->Listen();
    b->Listen();
    c->Listen();
    a->removes = b.get();
    EXPECT_EQ(Fire(), "ABC");
    EXPECT_EQ(Fire(), "AC");
    a->destroys = &c;
    EXPECT_EQ(Fire(), "A");
    a.reset();
    EXPECT_FALSE(Updated::HasListeners());
}

TEST_F(Events, ThatThrowAreLoggedAndStopNobody)
{
    Updated::RegisterListener<&Listener::Throw>(a.get());
    b->Listen();
    heard.clear();
    EXPECT_FALSE(Updated::Fire({}));
    EXPECT_EQ(heard, "!B");
    const auto lines = TestLog::Lines("Exception during event callback");
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0].Field("eventName"), "Updated");
    EXPECT_NE(lines[0].Field("miniStack").find("Listener::Throw"), std::string::npos) << lines[0].Field("miniStack");
    EXPECT_LE(lines[0].Field("miniStack").size(), 256u);
}

TEST_F(Events, AwaitEachListenerBeforeTheNext)
{
    Asked::RegisterListener<&Listener::Answer>(a.get());
    Asked::RegisterListener<&Listener::Answer>(b.get());
    heard.clear();
    const auto fired = Asked::Fire(1);
    MainLoop::Frame();
    EXPECT_EQ(heard, "A");
    EXPECT_FALSE(RunFlow(fired));
    EXPECT_EQ(heard, "AB");
    EXPECT_EQ(TestLog::Lines("Exception during event callback").size(), 1u);
}

TEST_F(Events, NeedTheEventManager)
{
    a->Listen();
    ServicesManager::Delete<EventManager>();
    EXPECT_FALSE(Updated::HasListeners());
    b->Listen();
    EXPECT_EQ(TestLog::Lines("Not registering event because the event manager hasn't been created").size(), 1u);
    ServicesManager::Set<EventManager>(Make<EventManager>());
    EXPECT_EQ(Fire(), "");
    a->Listen();
    EXPECT_EQ(Fire(), "A");
    Updated::RegisterListener<&Listener::On>(static_cast<Listener*>(nullptr));
    EXPECT_EQ(TestLog::Lines("Not registering a null callback.").size(), 1u);
}

TEST(Delegates, DoNothingOnceTheirOwnerIsGone)
{
    struct Counter : Object
    {
        int sum = 0;
        int Add(int n) { return sum += n; }
    };

    auto counter = Make<Counter>();
    const auto add = Delegate<int(int)>::To<&Counter::Add>(counter.get());
    const Delegate<int(int)> twice{counter.get(), [&](int n) { return counter->Add(2 * n); }};
    EXPECT_EQ(add(1), 1);
    EXPECT_EQ(twice(1), 3);
    EXPECT_EQ(add, Delegate<int(int)>::To<&Counter::Add>(counter.get()));
    EXPECT_NE(add, twice);
    counter.reset();
    EXPECT_FALSE(add);
    EXPECT_EQ(twice(1), 0);
}
