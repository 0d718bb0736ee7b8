#pragma once
// Defines a check for conditions in game data (see ConditionsChecker.h), beside the service that knows the answer:
//
//     // "has_currency soft_currency 100"
//     static const Condition hasCurrency{"has_currency", 2, [](const Condition::Arguments& arguments) {
//         ...
//         return std::optional(wallet && wallet->HasCurrency(arguments[0], amount));
//     }};
//
// Conditions can be checked from boot on. A wrong number of arguments is refused without calling the function.
#include <optional>
#include <string>
#include <vector>

class Condition
{
  public:
    using Arguments = std::vector<std::string>;
    using Holds = std::optional<bool> (*)(const Arguments& arguments); // empty if the condition is faulty

    static constexpr int anyCount = -1;

    Condition(std::string name, int argumentCount, Holds holds);
};
