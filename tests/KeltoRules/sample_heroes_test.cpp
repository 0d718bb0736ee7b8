// The heroes of the sample world, as the screens show them.
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoRules/HeroStatsUtility.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoRules/HeroVariables.h"
#include "tests/support/SampleGameData.h"
#include "tests/support/Support.h"

using namespace sim;

TEST(SampleHeroes, GrowStrongerWithEveryStep)
{
    const SampleGameData gameData;
    const SkillDefinitionLibrary skills(gameData.GetResource<SO_SkillScripts>());
    const HeroVarSystem variables(gameData);
    const HeroRules rules{gameData, skills, variables};
    const auto health = [&](const HeroSnapshot& hero) {
        return HeroStatsUtility::GetCompositeStatForHero(CompositeStatTypes::TotalHealth, hero, rules);
    };

    HeroSnapshot guard{.Id = "hero_tide_guard", .Level = 10, .Evo = 1, .Skill = 1};
    const auto* stats = HeroUtility::GetHeroData(guard.Id, gameData);
    const float plain = health(guard);
    const float part = gameData.GetItem<SO_HeroScalingData>("scaling_1_1")->StatMaxPercent;
    EXPECT_NEAR(plain, std::lerp(stats->HealthBase, stats->HealthMax, part), 1);
    guard.Ascension = 3;
    EXPECT_FLOAT_EQ(health(guard), plain * 1.15f);
    guard.Randomization.TraitIds = {"trait_sturdy"};
    guard.EquipmentInfos = {{.set = "set_vigor"}, {.set = "set_vigor"}};
    EXPECT_FLOAT_EQ(health(guard), plain * 1.3f);

    for (const auto id : gameData.GetResource<SO_HeroData>()->GetKeys())
    {
        const auto* row = HeroUtility::GetHeroData(id, gameData);
        HeroSnapshot hero{.Id = id, .Skill = 1};
        float before = 0;
        for (hero.Evo = row->NatStar; hero.Evo <= HeroUtility::GetMaxEvolution(row->NatStar, gameData); hero.Evo++)
        {
            hero.Level = HeroUtility::GetLevelCap(row, hero.Evo, gameData);
            hero.Ascension = HeroUtility::GetMaxAscension(row->NatStar, hero.Evo, gameData);
            hero.Skill = HeroUtility::GetMaxSkillRank(row->NatStar, hero.Evo, hero.Ascension, gameData);
            EXPECT_GT(health(hero), before) << id << " at evolution " << hero.Evo;
            EXPECT_GT(HeroUtility::GetAdjustedCost(hero, rules), 0) << id;
            before = health(hero);
        }
    }
    EXPECT_EQ(TestLog::Complaints(), "");
}
