#include "ZorvikCore/Json.h"
#include "tests/support/Support.h"

namespace jsontest
{
enum class Quality
{
    Common,
    Rare
};
REFLECT_ENUM(Quality, Common, Rare)

struct Reward
{
    RECORD(Reward)
    std::string Item;
    Quality Quality = Quality::Common;
    std::int64_t Amount = 1;
};
REFLECT(Reward, void, Field(Item), Field(Quality), Field(Amount))

struct Offer
{
    RECORD(Offer)
    std::string Title = "Offer";
    std::optional<float> Discount;
    std::vector<Reward> Rewards;
    std::shared_ptr<Reward> Bonus;
    std::map<std::string, int> Limits;

    int Count() const { return static_cast<int>(Rewards.size()); }
};
REFLECT(Offer, void, Field(Title), Field(Discount), Field(Rewards), Field(Bonus), Field(Limits), Read(Count))
} // namespace jsontest

TEST(Json, WritesAndReadsRecords)
{
    jsontest::Offer offer;
    EXPECT_EQ(WriteJson(offer), R"({"Count":0,"Limits":{},"Rewards":[],"Title":"Offer"})");
    EXPECT_TRUE(ReadJson(R"({"Title":null,"Discount":0.5,"Rewards":[{"Item":"sword","Quality":"Rare"},{"Quality":1}],
                             "Bonus":{"Amount":9007199254740993},"Limits":{"day":3},"Unknown":[1]})",
                         offer));
    EXPECT_EQ(offer.Title, "Offer");
    EXPECT_EQ(offer.Discount, 0.5f);
    ASSERT_EQ(offer.Rewards.size(), 2u);
    EXPECT_EQ(offer.Rewards[1].Quality, jsontest::Quality::Rare);
    EXPECT_EQ(offer.Bonus->Amount, 9007199254740993);
    EXPECT_EQ(offer.Limits.at("day"), 3);
    EXPECT_NE(WriteJson(offer).find(R"("Rewards":[{"Amount":1,"Item":"sword","Quality":"Rare"})"), std::string::npos);
}

TEST(Json, NamesThePlaceOfAProblemAndReadsTheRest)
{
    jsontest::Offer offer;
    std::vector<std::string> problems;
    EXPECT_FALSE(ReadJson(R"({"Rewards":[{"Amount":"many","Item":"sword"}],"Title":"T","Discount":"half","Count":2,
                              "Other":1})",
                          offer, &problems));
    EXPECT_EQ(offer.Rewards.at(0).Item, "sword");
    EXPECT_EQ(offer.Title, "T");
    EXPECT_FALSE(offer.Discount);
    EXPECT_EQ(problems,
              (std::vector<std::string>{"Count: can't be set", "Discount: no float",
                                        "Other: unknown; there are Title, Discount, Rewards, Bonus, Limits, Count",
                                        "Rewards[0].Amount: no long"}));
    EXPECT_FALSE(ReadJson("{", offer));
}
