// The built sample world, opened as the game opens it.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/HeroScore.h"
#include "KeltoGameDataTypes/runtime/StringDataUtility.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "tests/support/Amounts.h"
#include "tests/support/Support.h"

using namespace data;

namespace
{
struct Sample : testing::Test
{
    Owned<GameDataService> gameData = Make<GameDataService>();

    // Loads every family, so that a new one is covered as soon as it is added.
    void SetUp() override
    {
        std::vector<Task<bool>> loads;
        for (const Family* family : AllFamilies()) loads.push_back(gameData->LoadFamily(family, true));
        for (std::size_t i = 0; i < loads.size(); i++) ASSERT_TRUE(RunFlow(loads[i])) << AllFamilies()[i]->name;
        ASSERT_EQ(TestLog::Complaints(), "");
    }

    std::string TextOf(const Text& id, Language language) const
    {
        std::string text;
        StringDataUtility::GetLocalizedString(gameData->GetResource<SO_StringData>(), id, language, text);
        return text;
    }
};

struct InTheTomeGroup : Object, IHasAbDataConfig
{
    AbTests tests{AbTestTypes::StarterTome};
    const AbTests& GetActiveNonDefaultTestTypes() const override { return tests; }
};
} // namespace

TEST_F(Sample, HeroesCanBePlayedAndRaised)
{
    const auto& heroes = *gameData->GetResource<SO_HeroData>();
    const HeroDataT* mage = heroes.GetItem("hero_ember_mage");
    EXPECT_EQ(TextOf(mage->Name, Language::English), "Ember Mage");
    EXPECT_EQ(TextOf(mage->Name, Language::French), "Mage de braise");

    for (const std::string_view id : heroes.GetKeys())
    {
        const int stars = heroes.GetItem(id)->NatStar;
        int before = 0;
        for (int evolution = stars; evolution <= 6; evolution++)
        {
            const int cap = KeltoSystems::Hero::GetLevelCap(id, evolution, *gameData);
            const int score =
                KeltoSystems::HeroScore::CalculateVarnoScore(*gameData, id, evolution, cap, evolution, 1, {}, {});
            EXPECT_GT(score, before) << id << " at evolution " << evolution;
            before = score;
        }
    }
    EXPECT_EQ(TestLog::Complaints(), "") << "a constant is missing";
    const auto& levels = *gameData->GetResource<SO_HeroLevelData>()->GetItem("3");
    for (const char* currency : {"xp_currency", "soft_currency"})
        EXPECT_GT(AmountsIn(levels.at(1).HeroCost).at(currency), AmountsIn(levels.at(0).HeroCost).at(currency));
}

TEST_F(Sample, AccountsGetTheOffersOfTheirGroup)
{
    AbGameDataService abGameData(*gameData);
    const auto* everybodys = abGameData.GetItem<SO_StoreOfferData>("offer_starter");
    auto group = Make<InTheTomeGroup>();
    abGameData.SetAbTests(group.get());
    const auto* theirs = abGameData.GetItem<SO_StoreOfferData>("offer_starter");
    ASSERT_TRUE(everybodys && theirs);
    EXPECT_NE(theirs, everybodys);
    EXPECT_EQ(abGameData.GetDictionary<SO_StoreOfferData>().at("offer_starter"), theirs);
    group.reset();
    EXPECT_EQ(abGameData.GetItem<SO_StoreOfferData>("offer_starter"), everybodys);
}
