#include "ZorvikCore/Places.h"
#include "tests/support/Support.h"

template <class Table>
static std::string Order(const Table& table)
{
    std::string text;
    for (const auto& item : table)
        if constexpr (requires { item.key; })
            text += item.key;
        else
            text += item;
    return text;
}

TEST(Places, ANewEntryTakesTheOneVacatedLast)
{
    PlaceSet<char> set;
    PlaceMap<char, int> map;
    for (char c : std::string("abcdefghij"))
    {
        EXPECT_TRUE(set.Add(c));
        EXPECT_FALSE(set.Add(c));
        map[c] = c;
    }
    for (char c : std::string("cg"))
    {
        EXPECT_TRUE(set.Remove(c));
        EXPECT_FALSE(set.Remove(c));
        map.Remove(c);
    }
    for (char c : std::string("XYZ"))
    {
        set.Add(c);
        map.Add(c, 0);
    }
    EXPECT_EQ(Order(set), "abYdefXhijZ");
    EXPECT_EQ(Order(map), "abYdefXhijZ");
    EXPECT_EQ(map.At('h'), 'h');
    EXPECT_THROW(map.At('c'), std::out_of_range);

    set.Remove('b');
    set.ForgetVacancies();
    set.Add('W');
    EXPECT_EQ(Order(set), "aYdefXhijZW");
}

TEST(Places, AnEmptiedSetStartsOverAndAMapDoesNot)
{
    PlaceSet<char> set;
    PlaceMap<char, int> map;
    for (char c : std::string("ab"))
    {
        set.Add(c);
        map.Add(c, 0);
    }
    for (char c : std::string("ab"))
    {
        set.Remove(c);
        map.Remove(c);
    }
    for (char c : std::string("cd"))
    {
        set.Add(c);
        map.Add(c, 0);
    }
    EXPECT_EQ(Order(set), "cd");
    EXPECT_EQ(Order(map), "dc");
}
