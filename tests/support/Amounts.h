#pragma once
// Prices and rewards as the sample's game data have them: whoever balances the game changes no test.
//
//     const auto reward = AmountsIn(Quest::GetData("quest_daily_login")->Reward);
//     EXPECT_EQ(Has("hard_currency"), gems + reward.at("hard_currency")); // fails if it brings none
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include <cstdlib>
#include <map>
#include <sstream>

using Amounts = std::map<std::string, int>; // by the id of the currency

inline void Add(Amounts& total, const Amounts& more, int times = 1)
{
    for (const auto& [currency, amount] : more) total[currency] += times * amount;
}

// Reads "energy 5" or "currency soft_currency 100, currency hard_currency 5": each number counts for the word before it.
inline Amounts AmountsIn(const std::string& text)
{
    Amounts amounts;
    std::istringstream words(text);
    for (std::string id, word; words >> word; id = word)
        if (const int amount = std::atoi(word.c_str())) amounts[id] += amount;
    return amounts;
}

inline Amounts AmountsIn(const std::vector<Text>& rewards)
{
    Amounts amounts;
    for (const Text& reward : rewards) Add(amounts, AmountsIn(reward));
    return amounts;
}

// Returns what the first victory with three stars brings, less what the battle costs.
inline Amounts FirstVictory(const data::LevelDataT& level)
{
    Amounts amounts;
    for (const auto* rewards : {&level.FirstClearRewards, &level.ThreeStarRewards, &level.RegularRewards})
        Add(amounts, AmountsIn(*rewards));
    Add(amounts, AmountsIn(level.Cost), -1);
    return amounts;
}
