#include "ZorvikCore/Cancellation.h"
#include "ZorvikCore/Change.h"
#include "tests/support/Support.h"
#include <latch>
#include <stdexcept>
#include <thread>

namespace
{
std::string story;

struct Guard
{
    const char* end;
    ~Guard() { story += end; }
};

struct Backend : Object
{
    Task<int> Load(int depth)
    {
        Guard guard{"l"};
        if (depth > 0) co_return 1 + co_await Load(depth - 1);
        co_await NextFrame();
        co_return 7;
    }

    Task<int> Fail()
    {
        co_await NextFrame();
        throw std::runtime_error("boom");
    }
};

struct Panel : Object
{
    Backend* backend;
    std::string title = "a title that is long enough for the heap";
    int result = 0;

    explicit Panel(Backend* b) : backend(b) {}

    Task<> Refresh()
    {
        Guard guard{"r"};
        result = co_await backend->Load(2);
        story += "R";
    }

    Task<> Explain()
    {
        try
        {
            result = co_await backend->Fail();
        }
        catch (const std::runtime_error& error)
        {
            story += error.what();
        }
    }

    Task<> Close(Owned<Panel>* place)
    {
        Guard guard{"c"};
        co_await NextFrame();
        place->reset();
        story += "x";
        title += " is still there";
        co_await NextFrame();
        story += "NEVER";
    }
};

Task<> Add(Task<int> task, int* sum)
{
    *sum += co_await task;
}

Task<> Tell(Task<int> task)
{
    try
    {
        co_await task;
    }
    catch (const FlowCancelled&)
    {
        story += "cancelled";
    }
}

Task<> Never(Task<> task)
{
    Guard guard{"n"};
    co_await task;
    story += "NEVER";
}

Task<> Count(FrameWait wait, int* count)
{
    for (;;)
    {
        co_await wait;
        ++*count;
    }
}

class Flows : public testing::Test
{
  protected:
    Owned<Backend> backend = Make<Backend>();
    Owned<Panel> panel = Make<Panel>(backend.get());

    void SetUp() override { story.clear(); }
};
} // namespace

TEST_F(Flows, GoThroughSeveralLevelsInOneFrame)
{
    const auto task = panel->Refresh();
    EXPECT_TRUE(task.IsRunning());
    MainLoop::Frame();
    EXPECT_TRUE(task.IsDone());
    EXPECT_EQ(panel->result, 9);
    EXPECT_EQ(story, "lllRr");
}

TEST_F(Flows, EndWithTheirObjectAndTellTheirAwaiters)
{
    const auto refresh = panel->Refresh();
    panel.reset();
    EXPECT_EQ(refresh.State(), FlowState::Cancelled);
    EXPECT_EQ(story, "r"); // the guard ran; the awaited flow goes on by itself
    MainLoop::Frame();
    EXPECT_EQ(story, "rlll");

    story.clear();
    const auto load = backend->Load(0);
    Tell(load).Forget();
    backend.reset();
    EXPECT_EQ(story, "lcancelled");
    Tell(load).Forget(); // long after the cancellation
    EXPECT_EQ(story, "lcancelledcancelled");
}

TEST_F(Flows, MayDestroyTheirOwnObject)
{
    const auto task = panel->Close(&panel);
    MainLoop::Frame();
    EXPECT_EQ(task.State(), FlowState::Cancelled);
    EXPECT_EQ(story, "xc");
}

TEST_F(Flows, MayLetGoOfTheirObjectInAGuard)
{
    struct Window : Object
    {
        struct Closing
        {
            Owned<Window>* place;
            ~Closing() { place->reset(); }
        };

        Task<> Show(Owned<Window>* place)
        {
            const Closing closing{place};
            co_await NextFrame();
        }
    };
    struct Desk
    {
        Owned<Window> window = Make<Window>();
    };

    auto desk = std::make_unique<Desk>();
    desk->window->Show(&desk->window).Forget();
    MainLoop::Frame();
    EXPECT_EQ(desk->window, nullptr);

    desk = std::make_unique<Desk>();
    desk->window->Show(&desk->window).Forget();
    desk.reset(); // the guard resets what is being destroyed
    MainLoop::Frame();
}

TEST_F(Flows, ThatMovedEndWithTheirNewOwnerAndKeepTheMemoryOfTheOld)
{
    struct Talker : Object
    {
        std::string text = "a text that is long enough for the heap";
        Task<> Talk(Task<> answer)
        {
            co_await GoOnAfter{answer};
            story += text.back();
            co_await NextFrame();
            story += "NEVER";
        }
    };

    Completion<> answer;
    auto talker = Make<Talker>();
    auto scene = Make<Object>();
    talker->Talk(answer.Get()).Core()->MoveTo(*scene);
    scene.reset();
    talker.reset();
    MainLoop::Frame();
    answer.Set();
    EXPECT_EQ(story, "p");

    const auto refresh = panel->Refresh();
    Object* dead = (scene = Make<Object>()).get();
    scene.reset();
    refresh.Core()->MoveTo(*dead);
    EXPECT_EQ(refresh.State(), FlowState::Cancelled);
}

TEST_F(Flows, CanBeAwaitedByManyAndLate)
{
    const auto load = backend->Load(0);
    int sum = 0;
    std::vector<Task<>> waiters;
    for (int i = 0; i < 1000; i++) waiters.push_back(Add(load, &sum));
    waiters.erase(waiters.begin(), waiters.begin() + 500); // a flow goes on without its task
    MainLoop::Frame();
    EXPECT_EQ(sum, 7000);
    Add(load, &sum).Forget();
    EXPECT_EQ(sum, 7007);
}

TEST_F(Flows, FailuresReachTheWaiterOrElseTheLog)
{
    panel->Explain().Forget();
    MainLoop::Frame();
    EXPECT_EQ(story, "boom");
    EXPECT_EQ(TestLog::Complaints(), "");

    backend->Fail().Forget();
    MainLoop::Frame();
    EXPECT_EQ(TestLog::Lines("Unhandled Client Exception").size(), 1u);
}

TEST_F(Flows, RefuseToBeginOnOtherThreads)
{
    EXPECT_THROW(RunFlow(RunOnPool([this] { backend->Load(0).Forget(); })), std::logic_error);
    EXPECT_EQ(FlowCore::RunningCount(), 0u);
}

TEST_F(Flows, EndlessWaitsAreReleasedWithTheRun)
{
    auto never = std::make_unique<Completion<>>();
    Never(never->Get()).Forget();
    EXPECT_EQ(FlowCore::RunningCount(), 1u);
    MainLoop::EndRun();
    EXPECT_EQ(story, "n");
    EXPECT_EQ(FlowCore::RunningCount(), 0u);

    Never(never->Get()).Forget();
    never.reset(); // nobody can set it any more
    EXPECT_EQ(story, "nn");
}

TEST_F(Flows, LeaveNothingForTheNextRun)
{
    struct Service : Object
    {
        Task<> Serve()
        {
            struct Farewell
            {
                ~Farewell()
                {
                    MainLoop::Post([] { story += "NEVER"; });
                }
            } farewell;
            co_await NextFrame();
        }
    };

    const auto service = Make<Service>();
    service->Serve().Forget();
    std::atomic<bool> began = false, ended = false;
    RunOnPool([&] {
        began = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        ended = true;
    }).Forget();
    while (!began) std::this_thread::yield();
    MainLoop::EndRun();
    EXPECT_TRUE(ended); // what the pool's work uses may be destroyed now
    MainLoop::Frame();
    EXPECT_EQ(story, "");
}

TEST_F(Flows, AWaitMayOutlastItsObject)
{
    struct Dialog : Object
    {
        std::string title = "a title that is long enough for the heap";
        Task<> Press(Owned<Dialog>* place)
        {
            place->reset();
            co_await GoOnAfter{NextFrame()};
            title += "!"; // the object is dead, but not freed yet
            story += "answered";
            co_await NextFrame();
            story += "NEVER";
        }
    };

    auto dialog = Make<Dialog>();
    dialog->Press(&dialog).Forget();
    MainLoop::Frame();
    EXPECT_EQ(TheBin().Count(), 0u);
    EXPECT_EQ(story, "answered");
}

TEST_F(Flows, WaitForAllAndForTheFirst)
{
    Completion<int> a, b;
    const auto all = WhenAll(std::vector{a.Get(), b.Get()});
    const auto first = WhenAny(a.Get(), b.Get(), Delay(60));
    b.Set(2);
    EXPECT_EQ(first.Get(), 1u);
    EXPECT_TRUE(all.IsRunning());
    a.Fail(std::make_exception_ptr(std::runtime_error("boom")));
    EXPECT_THROW(all.Get(), std::runtime_error);
}

TEST_F(Flows, TheLatestRefreshWins)
{
    Turns turns;
    const auto first = turns.Next();
    const auto second = turns.Next();
    EXPECT_FALSE(first.IsLatest());
    EXPECT_TRUE(second.IsLatest());
}

// Waits for its turn: only one flow is busy at a time.
static Task<> Pass(std::shared_ptr<Change> change, std::shared_ptr<bool> isBusy, std::string name)
{
    while (*isBusy) co_await change->Next();
    *isBusy = true;
    story += name;
    co_await NextFrame();
    *isBusy = false;
    change->Tell();
    story += ".";
}

TEST_F(Flows, WaitForAChangeInTheOrderInWhichTheyCame)
{
    const auto change = std::make_shared<Change>();
    const auto isBusy = std::make_shared<bool>();
    const Task<> first = Pass(change, isBusy, "1"), second = Pass(change, isBusy, "2"),
                 third = Pass(change, isBusy, "3");
    MainLoop::Frame();
    EXPECT_EQ(story, "1."); // the flow that calls Tell finishes before the next one begins
    MainLoop::Frame();
    EXPECT_EQ(story, "1.2");
    for (int i = 0; i < 4; i++) MainLoop::Frame();
    EXPECT_EQ(story, "1.2.3.");

    auto gone = std::make_unique<Change>();
    const Task<> late = gone->Next();
    gone->Tell();
    gone.reset(); // before the waiters hear of it
    EXPECT_EQ(late.State(), FlowState::Cancelled);
    MainLoop::Frame();
}

TEST(Waits, FollowFramesRealTimeAndGameTime)
{
    ManualClock clock;
    MainLoop::Frame();
    int frames = 0, real = 0, game = 0;
    Count(NextFrame(), &frames).Forget();
    Count(Delay(1), &real).Forget();
    Count(GameDelay(0.9), &game).Forget();
    MainLoop::Frame();
    EXPECT_EQ(frames, 1); // never twice in a frame
    clock.Advance(1);     // in the game, a frame takes a quarter of a second at most
    MainLoop::Frame();
    EXPECT_EQ(real, 1);
    EXPECT_EQ(game, 0);
    for (int i = 0; i < 3; i++)
    {
        clock.Advance(0.25);
        MainLoop::Frame();
    }
    EXPECT_EQ(real, 1);
    EXPECT_EQ(game, 1);
    EXPECT_EQ(frames, 5);
}

TEST(Waits, PostedWorkRunsAfterTheCallAndStartsWaitsOfItsOwn)
{
    int count = 0;
    MainLoop::Post([&] { Count(NextFrame(), &count).Forget(); });
    EXPECT_EQ(FlowCore::RunningCount(), 0u);
    MainLoop::Frame();
    EXPECT_EQ(count, 0);
    MainLoop::Frame();
    EXPECT_EQ(count, 1);
}

TEST(Waits, ThePoolAnswersOnTheMainThread)
{
    EXPECT_EQ(RunFlow(RunOnPool([] { return MainLoop::IsMainThread() ? 1 : 2; })), 2);
    EXPECT_THROW(RunFlow(RunOnPool([] { throw std::runtime_error("boom"); })), std::runtime_error);
    EXPECT_TRUE(MainLoop::IsMainThread());
}

TEST(Waits, ThePoolWorksInParallel)
{
    for (int i = 0; i < 10; i++)
    {
        RunFlow(RunOnPool([] {})); // leaves an idle thread
        std::latch both(2);
        const auto meet = [&both] { both.arrive_and_wait(); };
        RunFlow(WhenAll(std::vector{RunOnPool(meet), RunOnPool(meet)}));
    }
}

TEST(Waits, AreCancelledByATokenFromAnyThread)
{
    Completion<int> never;
    CancellationSource source;
    const auto given = Unless(source.Token(), never.Get());
    EXPECT_TRUE(given.IsRunning());
    RunFlow(RunOnPool([source] { source.Cancel(); }));
    EXPECT_THROW(RunFlow(given), FlowCancelled);

    EXPECT_EQ(RunFlow(Unless(CancellationSource(60).Token(), DoneTask(3))), 3);
    EXPECT_THROW(RunFlow(Unless(CancellationSource(0.01).Token(), never.Get())), FlowCancelled);
    EXPECT_TRUE(CancellationSource(0.01).Token().WaitFor(20));
    EXPECT_FALSE(CancellationSource(1e12).Token().WaitFor(0.01));
}

TEST(Cancelling, MayDestroyItsSource)
{
    auto source = std::make_unique<CancellationSource>();
    bool called = false;
    CancellationToken::Registration second;
    CancellationToken::Registration first = source->Token().OnCancel([&] {
        first = {};
        second = {};
        source.reset();
    });
    second = source->Token().OnCancel([&] { called = true; });
    source->Cancel();
    EXPECT_FALSE(called);
}
