#include "KeltoRules/Stats.h"
#include "tests/support/Support.h"

using namespace sim;

static float Combined(StatTypes stat, std::initializer_list<float> values)
{
    StatSum sum(stat);
    for (const float value : values) sum.Add(value);
    return sum.Total();
}

TEST(Stats, SourcesAddUpOrApplyToTheRemainder)
{
    const struct
    {
        StatTypes stat;
        std::initializer_list<float> values;
        float total;
    } cases[] = {
        {StatTypes::Armor, {}, 0},
        {StatTypes::Armor, {5, 5, 5}, 15},
        {StatTypes::Armor, {10, -25}, 0},
        {StatTypes::PercentDamageReduction, {0.3f, 0.3f}, 0.51f},
        {StatTypes::PercentDamageReduction, {0.8f, 0.9f}, 0.98f},
        {StatTypes::PercentDamageReduction, {1.5f}, 1},
        {StatTypes::PercentEvasion, {0.7f, 0.6f}, 1},
        {StatTypes::PercentMovementSlow, {0.7f, 0.6f}, 1.3f},
    };
    for (const auto& [stat, values, total] : cases)
        EXPECT_FLOAT_EQ(Combined(stat, values), total) << data::EnumNameStatTypes(stat);
}

TEST(Stats, CompositeStatsAreMadeOfBasicOnes)
{
    const struct
    {
        CompositeStatTypes stat;
        BasicStats from;
        float total;
    } cases[] = {
        {CompositeStatTypes::TotalArmor,
         {{StatTypes::Armor, 100}, {StatTypes::PercentArmorIncrease, 0.5f}, {StatTypes::PercentArmorReduction, 0.2f}},
         130},
        {CompositeStatTypes::TotalMoveSpeed, {{StatTypes::MoveSpeed, 2}, {StatTypes::PercentMovementSlow, 1.2f}}, 0},
        {CompositeStatTypes::TotalHealthChangePerSecond,
         {{StatTypes::HealthRegeneration, 2}, {StatTypes::HealthDecay, 5}},
         -3},
        {CompositeStatTypes::TotalDeployCooldown,
         {{StatTypes::DeployCooldownFlatIncrease, 30},
          {StatTypes::DeployCooldownFlatReduction, 5},
          {StatTypes::DeployCooldownPercentReduction, 0.2f}},
         20},
    };
    for (const auto& [stat, from, total] : cases)
    {
        StatContainer stats;
        stats.ResetStatsToStartingStats(from);
        EXPECT_FLOAT_EQ(stats.GetCompositeValue(stat), total);
    }
}

namespace
{
struct Unit : IStatOwner
{
    StatContainer stats{this};
    std::vector<std::pair<float, float>> healthChanges;

    void OnCompositeStatChanged(CompositeStatTypes stat, float previous, float value) override
    {
        if (stat == CompositeStatTypes::TotalHealth) healthChanges.emplace_back(previous, value);
    }
};
} // namespace

TEST(Stats, ContainersFollowASharedSource)
{
    const auto vigor = std::make_shared<StatValue>(StatTypes::PercentMaxHealthIncrease, 0.5f);
    Unit a, b;
    a.stats.ResetStatsToStartingStats({{StatTypes::MaxHealth, 100}});
    b.stats.ResetStatsToStartingStats({{StatTypes::MaxHealth, 200}});
    a.stats.AddExternalStatSource(vigor, 1);
    b.stats.AddExternalStatSource(vigor, 2);
    {
        StatContainer gone;
        gone.AddExternalStatSource(vigor, 1);
    }
    vigor->SetValue(0.25f);
    b.stats.RemoveStatSource(*vigor, 1);
    a.stats.RemoveStatSource(*vigor, 5);
    vigor->SetValue(1);
    using Changes = std::vector<std::pair<float, float>>;
    EXPECT_EQ(a.healthChanges, (Changes{{0, 100}, {100, 150}, {150, 125}, {125, 100}}));
    EXPECT_EQ(b.healthChanges, (Changes{{0, 200}, {200, 400}, {400, 300}, {300, 250}, {250, 400}}));

    // A reset forgets what was added, also in the totals.
    b.stats.ResetStatsToStartingStats({{StatTypes::MaxHealth, 200}});
    vigor->SetValue(0.5f);
    EXPECT_EQ(b.stats.GetCompositeValue(CompositeStatTypes::TotalHealth), 200);
}

TEST(Stats, AModifierAppliesToOneQueryOnly)
{
    StatContainer stats;
    stats.ResetStatsToStartingStats({{StatTypes::PercentArmorPierce, 0.4f}});
    stats.AddInternalStatSource(StatTypes::PercentArmorPierce, 0.1f, 2);
    EXPECT_FLOAT_EQ(stats.GetBasicStatWithMod(StatTypes::PercentArmorPierce, 0.3f), 0.9f);
    EXPECT_FLOAT_EQ(stats.GetBasicStatWithMod(StatTypes::PercentArmorPierce, 0.7f), 1);
    EXPECT_FLOAT_EQ(stats.GetBasicStat(StatTypes::PercentArmorPierce), 0.6f);
}

// Sums of floats depend on their order, and battles are replayed.
TEST(Stats, ANewSourceTakesThePlaceVacatedLast)
{
    const auto source = [](float value) { return std::make_shared<StatValue>(StatTypes::Armor, value); };
    const auto large = source(1e8f), small = source(5), negative = source(-1e8f);
    StatContainer stats;
    for (const auto& added : {large, small, negative}) stats.AddExternalStatSource(added, 1);
    EXPECT_EQ(stats.GetBasicStat(StatTypes::Armor), 8); // a float can't hold 100,000,005
    stats.RemoveStatSource(*small, 1);
    stats.RemoveStatSource(*negative, 1);
    stats.AddExternalStatSource(small, 1);
    stats.AddExternalStatSource(negative, 1);
    EXPECT_EQ(stats.GetBasicStat(StatTypes::Armor), 5);
}
