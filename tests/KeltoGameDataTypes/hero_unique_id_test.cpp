#include "KeltoGameDataTypes/runtime/HeroUniqueId.h"
#include "ZorvikCore/Any.h"
#include "ZorvikCore/Places.h"
#include "tests/support/Support.h"

TEST(HeroUniqueId, RefusesIdsOfTheHeroTable)
{
    EXPECT_THROW(HeroUniqueId("hero_fire"), std::invalid_argument);
    EXPECT_THROW(HeroUniqueId::CreateList({"a1", "b_2", "c3"}), std::invalid_argument);

    HeroUniqueId id("a1");
    EXPECT_FALSE(HeroUniqueId::FromText("_", id));
    EXPECT_EQ(Any(id).ToText(), "a1");
}

TEST(HeroUniqueId, ComparesByText)
{
    PlaceSet<HeroUniqueId> ids;
    for (const auto& id : HeroUniqueId::CreateList({"a1", "A1", "", nullptr, "a1"})) ids.Add(id);
    EXPECT_EQ(ids.Count(), 4u);
    EXPECT_TRUE(ids.Contains(HeroUniqueId()));

    EXPECT_TRUE(HeroUniqueId("a1").IsValid());
    EXPECT_FALSE(HeroUniqueId("").IsValid());
    EXPECT_FALSE(HeroUniqueId().IsValid());

    const std::vector<Text> texts{"b2", nullptr, ""};
    EXPECT_EQ(HeroUniqueId::CreateStringList(HeroUniqueId::CreateList(texts)), texts);
}
