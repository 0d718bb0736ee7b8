#include "tests/support/Support.h"
#include "toolkit/StartupManager.h"
#include "toolkit/TaskUtil.h"
#include <stdexcept>

namespace
{
std::string story;
std::unique_ptr<Completion<TaskResult>> answers[3]; // of the steps a, b and c

template <int I>
Task<TaskResult> Step()
{
    story += static_cast<char>('a' + I);
    return answers[I]->Get();
}

struct Start : testing::Test
{
    const StartStep a{"test-a", &Step<0>, {.after = {"preload"}, .weight = 3}};
    const StartStep c{"test-c", &Step<2>, {.after = {"test-a", "test-b", "nobody"}}};
    const StartStep b{"test-b", &Step<1>, {.after = {"preload"}, .weight = 2, .completed = [] { return 1; }}};

    Start()
    {
        story.clear();
        for (auto& answer : answers) answer = std::make_unique<Completion<TaskResult>>();
    }
};
} // namespace
TEST_F(Start, RunsEachStepWhenAllBeforeItAreDone)
{
    const auto manager = Make<StartupManager>("preload");
    const auto run = manager->Run();
    EXPECT_EQ(story, "ab");
    EXPECT_EQ(c.Phase(), "preload");
    EXPECT_FLOAT_EQ(manager->GetPercentDone(), 1.0f / 6);
    answers[0]->Set(TaskResult::Success());
    EXPECT_FLOAT_EQ(manager->GetPercentDone(), 4.0f / 6);
    answers[1]->Set(TaskResult::Success());
    EXPECT_EQ(story, "abc");
    EXPECT_EQ(manager->GetCurrentTask(), &c);
    answers[2]->Set(TaskResult::Success());
    EXPECT_TRUE(RunFlow(run).success);
    EXPECT_FLOAT_EQ(manager->GetPercentDone(), 1);
}

TEST_F(Start, EndsAllOthersAtTheFirstFailureAndSaysWhichFailed)
{
    auto run = StartupManager::RunPhase("preload");
    answers[1]->Set(TaskResult::Failure("no region", TaskResult::unsupportedRegion));
    const TaskResult result = RunFlow(run);
    EXPECT_EQ(result.errorCode, 4);
    EXPECT_EQ(result.errorMessage, "test-b: no region");
    EXPECT_EQ(story, "ab");

    answers[1] = std::make_unique<Completion<TaskResult>>();
    run = StartupManager::RunPhase("preload"); // once more, and this time a step throws
    answers[0]->Fail(std::make_exception_ptr(std::runtime_error("boom")));
    EXPECT_FALSE(RunFlow(run).success);
}

TEST_F(Start, DoesNotHangOnStepsThatWaitForEachOther)
{
    const StartStep chicken{"test-chicken", &Step<0>, {.after = {"test-egg", "preload"}}};
    const StartStep egg{"test-egg", &Step<0>, {.after = {"test-chicken", "preload"}}};
    for (auto& answer : answers) answer->Set(TaskResult::Success());
    EXPECT_EQ(RunFlow(StartupManager::RunPhase("preload")).errorMessage, "preload: steps wait for each other");
}

TEST(MainThreadContinuation, AlsoRunsOnFailure)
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
