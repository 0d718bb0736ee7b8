#pragma once
// What a word in the conditions of game data means, written beside the service that knows (see ConditionsChecker.h):
//
//     // "has_currency soft_currency 100"
//     static const Condition hasCurrency{"has_currency", 2, [](const Condition::Arguments& arguments) {
//         ...
//         return std::optional(wallet && wallet->HasCurrency(arguments[0], amount));
//     }};
//
// The checker is there from the boot on. A wrong number of arguments is refused before anybody is asked.
#include <optional>
#include <string>
#include <vector>

class Condition
{
  public:
    using Arguments = std::vector<std::string>;
    using Holds = std::optional<bool> (*)(const Arguments& arguments); // nothing for a faulty condition

    static constexpr int anyCount = -1;

    Condition(std::string name, int argumentCount, Holds holds);
};
