#include "ZorvikCore/BasicPool.h"
#include "tests/support/Support.h"

namespace
{
// The pooled objects are numbers, from 1 on; what happens to them is recorded.
class Pool : public testing::Test
{
  protected:
    int made = 0;
    std::string events;

    std::function<int()> Create()
    {
        return [this] { return ++made; };
    }

    std::function<void(int)> Note(const char* event)
    {
        return [this, event](int number) { events += event + std::to_string(number) + " "; };
    }
};

const char* const foreign = "Trying to return an object to the pool that was never part of the pool!";
} // namespace

TEST_F(Pool, GrowsWhenNothingIsAvailable)
{
    BasicPool<int> pool(Create(), Note("reset"), {}, 3, Note("expanded"));
    EXPECT_EQ(made, 3);
    for (int object : {3, 2, 1}) EXPECT_EQ(pool.Take(), object);
    EXPECT_EQ(events, "");
    EXPECT_EQ(pool.Take(), 4);
    EXPECT_EQ(events, "expanded3 ");
}

TEST_F(Pool, HandsOutWhatWasReturnedLast)
{
    BasicPool<int> pool(Create(), Note("reset"));
    for (int i = 0; i < 3; i++) pool.Take();
    pool.Return(1);
    pool.Return(2);
    pool.Return(2);
    pool.Return(7);
    EXPECT_EQ(TestLog::Lines(foreign).size(), 2u);
    EXPECT_EQ(events, "reset1 reset2 ");
    EXPECT_EQ(pool.Take(), 2);
    EXPECT_EQ(pool.Take(), 1);

    events.clear();
    pool.ReturnAll(); // taken in the order 3, 2, 1
    EXPECT_EQ(events, "reset1 reset2 reset3 ");
    for (int object : {3, 2, 1}) EXPECT_EQ(pool.Take(), object);
}

TEST_F(Pool, CleansUpOnlyWhenDisposed)
{
    BasicPool<int> pool(Create(), Note("reset"), Note("clean"), 4);
    pool.Take();
    pool.Take();
    pool.Dispose();
    EXPECT_EQ(events, "clean2 clean1 clean3 clean4 ");
    EXPECT_EQ(pool.Take(), 5);
}

TEST_F(Pool, WaitsForObjectsThatMustBeLoaded)
{
    std::vector<std::unique_ptr<Completion<int>>> loads;
    auto pool =
        std::make_unique<BasicPool<int>>([&] { return loads.emplace_back(std::make_unique<Completion<int>>())->Get(); },
                                         Note("reset"), BasicPool<int>::CleanupFunction(), Note("expanded"));

    const auto first = pool->TakeAsync(), second = pool->TakeAsync(), third = pool->TakeAsync();
    EXPECT_TRUE(first.IsRunning());
    loads[1]->Set(20);
    loads[0]->Set(10);
    EXPECT_EQ(first.Get() + second.Get(), 30);
    EXPECT_EQ(events, "expanded0 expanded1 ");

    loads[2]->Fail(std::make_exception_ptr(std::runtime_error("not found")));
    EXPECT_THROW(third.Get(), std::runtime_error);

    pool->Return(20);
    const CancellationSource cancelled;
    cancelled.Cancel();
    EXPECT_EQ(pool->TakeAsync(cancelled.Token()).Get(), 0);
    EXPECT_EQ(pool->TakeAsync().Get(), 20);
    EXPECT_EQ(TestLog::Complaints(), "");

    const auto late = pool->TakeAsync();
    pool.reset();
    loads[3]->Set(40);
    EXPECT_EQ(late.Get(), 40);
}

TEST_F(Pool, RefusesTheWrongWayOfTaking)
{
    BasicPool<int> pool(Create(), Note("reset")), loading([] { return DoneTask(1); }, Note("reset"));
    EXPECT_EQ(pool.TakeAsync().Get(), 0);
    EXPECT_EQ(loading.Take(), 0);
    EXPECT_EQ(TestLog::Complaints(), "BasicPool was setup using non-async functions. Use Take, instead.\n"
                                     "BasicPool was setup using async functions. Use TakeAsync, instead.\n");
    EXPECT_THROW(BasicPool<int>(std::function<int()>(), Note("reset")), std::invalid_argument);
}
