#pragma once
#include <string>
#include <vector>

// An amount of a currency: a price, a balance, or part of a reward.
struct CurrencyPair
{
    std::string id; // of its row in SO_CurrencyData
    int quantity = 0;

    friend bool operator==(const CurrencyPair&, const CurrencyPair&) = default;
};

using CurrencyPairs = std::vector<CurrencyPair>;
