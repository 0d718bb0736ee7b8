#include "engine_layer/StartupManager.h"
#include "engine_layer/TaskUtil.h"
#include "tests/support/Support.h"
#include <stdexcept>

namespace
{
std::string story;

struct Step : StartupTask
{
    char name;
    int weight = 1, completed = 0;
    bool atOnce = false, endsWhenCancelled = false;

    Step(char n, const std::vector<StartupTask*>& after = {}) : StartupTask(after), name(n) {}

    void OnStart() override
    {
        story += name;
        if (atOnce) Succeed();
    }
    void OnCancel() override
    {
        story += std::string("-") + name;
        if (endsWhenCancelled) Succeed();
    }
    int LoadingWeight() const override { return weight; }
    int LoadingWeightCompleted() const override { return completed; }

    void Succeed() { FinishSuccess(); }
    void Fail() { FinishError(4, "region"); }
};

struct Last : Step
{
    using Step::Step;
};

class Startup : public testing::Test
{
  protected:
    Owned<StartupManager> manager = Make<StartupManager>();
    int ended = 0;
    std::string result;

    void SetUp() override { story.clear(); }

    void Start(int limit = 0)
    {
        manager->StartTasks(
            [this](bool success, int code, const Any& data) {
                ended++;
                result = (success ? "ok " : "failed ") + std::to_string(code) + data.ToText();
            },
            limit);
    }
};
} // namespace

TEST_F(Startup, StartsWhatIsReadyFromTheEndAndThenWhatDependsOnIt)
{
    auto* a = manager->AddTask(Make<Step>('A'));
    auto* b = manager->AddTask(Make<Step>('B'));
    manager->AddTask(Make<Last>('C', std::vector<StartupTask*>{a, b}))->atOnce = true;
    Start();
    EXPECT_EQ(story, "BA");
    b->weight = 4;
    b->completed = 6;
    a->Succeed();
    EXPECT_FLOAT_EQ(manager->GetPercentDone(), 5.0f / 6);
    b->Succeed();
    EXPECT_EQ(story, "BAC");
    EXPECT_EQ(result, "ok 0");
    EXPECT_FLOAT_EQ(manager->GetPercentDone(), 1);

    EXPECT_EQ(manager->AddTask(Make<Step>('D')), nullptr);
    Start();
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(story, "BAC");
    EXPECT_EQ(TestLog::Lines("You can not start the startup task manager more than once").size(), 1u);
}

TEST_F(Startup, KeepsToTheLimitAndMeasuresTime)
{
    ManualClock clock;
    auto* a = manager->AddTask(Make<Last>('A'));
    auto* b = manager->AddTask(Make<Step>('B'));
    Start(1);
    EXPECT_EQ(story, "B");
    clock.Advance(1.5);
    b->Succeed();
    EXPECT_EQ(story, "BA");
    clock.Advance(0.5);
    a->Succeed();
    EXPECT_EQ(manager->TimeTakenInMs(), 2000);
    EXPECT_EQ(manager->GetTimeTakenInMSForTask<Last>(), 500);
}

TEST_F(Startup, ReportsTheFirstFailureAndCancelsTheRest)
{
    auto* a = manager->AddTask(Make<Step>('A'));
    auto* b = manager->AddTask(Make<Step>('B'));
    manager->AddTask(Make<Step>('C', std::vector<StartupTask*>{a}));
    a->endsWhenCancelled = true;
    Start();
    b->Fail();
    EXPECT_EQ(story, "BA-B-A-C");
    EXPECT_EQ(result, "failed 4region");
    a->Fail(); // its work went on
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(TestLog::Lines("A startup task is trying to be finished before it has been started").size(), 2u);
}

TEST(MainThreadContinuation, RunsWhateverTheEnd)
{
    Completion<int> answer;
    const auto told =
        TaskUtil::ContinueWithOnMainThread(answer.Get(), [](Task<int> task) { return task.Error() ? 1 : 2; });
    CancellationSource source;
    const auto dropped = TaskUtil::ContinueWithOnMainThread(answer.Get(), [](Task<int>) {}, source.Token());
    source.Cancel();
    answer.Fail(std::make_exception_ptr(std::runtime_error("boom")));
    EXPECT_TRUE(told.IsRunning());
    EXPECT_EQ(RunFlow(told), 1);
    EXPECT_EQ(dropped.State(), FlowState::Cancelled);
}
