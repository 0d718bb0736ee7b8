#pragma once
#include <string>
#include <vector>

// So much of a currency: a price, a balance, or what a reward brings.
struct CurrencyPair
{
    std::string id; // of its row in SO_CurrencyData
    int quantity = 0;

    friend bool operator==(const CurrencyPair&, const CurrencyPair&) = default;
};

using CurrencyPairs = std::vector<CurrencyPair>;
