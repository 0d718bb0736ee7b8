#include "ZorvikCore/ClosestWord.h"
#include <gtest/gtest.h>

TEST(ClosestWord, IsNamedOnlyIfItIsLikely)
{
    const std::vector<std::string> known{"Size", "Kind", "MaxHealth", "hero_thorn_archer"};
    EXPECT_EQ(DidYouMean("sise", known), " (did you mean Size?)");
    EXPECT_EQ(DidYouMean("MaxHelath", known), " (did you mean MaxHealth?)");
    EXPECT_EQ(DidYouMean("hero_thorn_acher", known), " (did you mean hero_thorn_archer?)");
    EXPECT_EQ(DidYouMean("Color", known), "");
    EXPECT_EQ(DidYouMean("X", {"Y"}), "");
    EXPECT_EQ(DidYouMeanOneOf("sise", known), " (did you mean Size?)");
    EXPECT_EQ(DidYouMeanOneOf("Color", {"Size", "Kind"}), "; there are Size, Kind");
}
