#include "ZorvikCore/OrderedDictionary.h"
#include "ZorvikCore/PriorityQueue.h"
#include "ZorvikCore/ReadOnlyDictionary.h"
#include "ZorvikCore/Sort.h"
#include "tests/support/Support.h"
#include <algorithm>
#include <numeric>

namespace
{
struct Entry
{
    char name;
    int number;
};

struct ByNumber
{
    bool operator()(const Entry& a, const Entry& b) const { return a.number < b.number; }
};

// Makes entries A, B, C... with these numbers.
std::vector<Entry> Entries(const std::vector<int>& numbers)
{
    std::vector<Entry> entries;
    for (int number : numbers) entries.push_back({static_cast<char>('A' + entries.size()), number});
    return entries;
}

template <class Entries>
std::string Names(const Entries& entries)
{
    std::string names;
    for (const auto& entry : entries)
        if constexpr (requires { entry.key; })
            names += entry.key;
        else
            names += entry.name;
    return names;
}
} // namespace

TEST(OrderedDictionary, AddingAgainMovesAnEntryLastAndSettingDoesNot)
{
    OrderedDictionary<std::string, int> ages;
    for (const char* name : {"a", "b", "c"}) ages.Add(name, 1);
    ages.Set("b", 2);
    EXPECT_EQ(Names(ages), "abc");
    ages.Add("a", 3);
    ages.Set("d", 4);
    EXPECT_EQ(Names(ages), "bcad");
    EXPECT_EQ(ages.Get("a"), 3);
    EXPECT_EQ(ages.Get("b"), 2);

    EXPECT_TRUE(ages.Remove("c"));
    EXPECT_FALSE(ages.Remove("c"));
    EXPECT_EQ(ages.Get("c"), 0);
    EXPECT_EQ(ages.Find("c"), nullptr);
    EXPECT_EQ(Names(ages), "bad");
    EXPECT_EQ(ages.Count(), 3u);
}

TEST(ReadOnlyDictionary, ShowsLaterChanges)
{
    PlaceMap<std::string, float> values;
    const ReadOnlyDictionary<std::string, float> view = values;
    values["x"] = 1;
    values["y"] = 2;
    EXPECT_EQ(Names(view), "xy");
    ASSERT_TRUE(view.Find("y"));
    EXPECT_EQ(*view.Find("y"), 2);
}

TEST(PriorityQueue, EqualItemsLeaveInTheOrderOfTheHeap)
{
    const std::pair<std::vector<int>, const char*> cases[] = {
        {{5, 3, 8, 1}, "DBAC"},
        {{0, 0, 0, 0, 0}, "AEDCB"},
        {{0, 1, 0, 2, 1}, "ACBED"},
        {{7}, "A"},
    };
    for (const auto& [numbers, order] : cases)
    {
        PriorityQueue<Entry, ByNumber> queue;
        queue.EnqueueRange(Entries(numbers));
        std::vector<Entry> taken;
        while (!queue.Empty()) taken.push_back(queue.Dequeue());
        EXPECT_EQ(Names(taken), order);
        EXPECT_THROW(queue.Peek(), std::logic_error);
        EXPECT_THROW(queue.Dequeue(), std::logic_error);
    }
}

// Recorded battles depend on the order of equal items.
TEST(Sorting, EqualItemsHaveAFixedOrder)
{
    struct Case
    {
        std::vector<int> numbers;
        const char* sorted;
        const char* stable;
    };
    const Case cases[] = {
        {{1, 1}, "AB", "AB"},
        {{1, 1, 0}, "CBA", "CAB"},
        {{1, 1, 0, 0}, "CDAB", "CDAB"},
        {{2, 1, 0, 2, 1, 0, 2, 1, 0, 2, 1, 0, 2, 1, 0, 2}, "CFILOBEHKNADGJMP", "CFILOBEHKNADGJMP"},
        {{2, 1, 0, 2, 1, 0, 2, 1, 0, 2, 1, 0, 2, 1, 0, 2, 1, 0, 2, 1}, "CRFILOTBEQHKNPJSGDMA", "CFILORBEHKNQTADGJMPS"},
    };
    for (const auto& c : cases)
    {
        auto sorted = Entries(c.numbers), stable = sorted;
        Sort(sorted, ByNumber());
        StableSort(stable, ByNumber());
        EXPECT_EQ(Names(sorted), c.sorted);
        EXPECT_EQ(Names(stable), c.stable);
        for (std::size_t wanted = 0; wanted <= c.numbers.size(); wanted++)
        {
            auto first = Entries(c.numbers);
            SortFirst(first, wanted, ByNumber());
            EXPECT_EQ(Names(first).substr(0, wanted), Names(sorted).substr(0, wanted));
        }
    }
}

// The comparer chooses the numbers during sorting, always to the disadvantage of the pivot. A plain quicksort would
// need about n * n / 4 comparisons for the resulting list.
TEST(Sorting, NoListIsSlow)
{
    const int count = 4000;
    std::vector<int> numbers(count, count), items(count);
    std::iota(items.begin(), items.end(), 0);
    int next = 0, pivot = 0;
    Sort(items, [&](int a, int b) {
        if (numbers[a] == count && numbers[b] == count) numbers[a == pivot ? a : b] = next++;
        if (numbers[a] == count) pivot = a;
        if (numbers[b] == count) pivot = b;
        return numbers[a] < numbers[b];
    });

    int comparisons = 0;
    Sort(numbers, [&](int a, int b) { return ++comparisons, a < b; });
    EXPECT_TRUE(std::ranges::is_sorted(numbers));
    EXPECT_LT(comparisons, 400'000);
}

TEST(Sorting, AComparerThatContradictsItselfLosesNothing)
{
    std::vector<int> items(1000);
    std::iota(items.begin(), items.end(), 0);
    const auto all = items;
    Sort(items, [](int, int) { return true; });
    Sort(items, [](int a, int b) { return (a * 7 + b * 13) % 5 < 2; });
    EXPECT_TRUE(std::ranges::is_permutation(items, all));
}
