#pragma once
// Calculates formulas of the game data: numbers, {variables}, + - * / and parentheses.
//
//     float weight = 0;
//     FormulaCalculator::Calculate("1.5 * {Level}", weight, [&](const std::string& name, float& value) {
//         value = level;
//         return name == "level";                       // names arrive in lower case
//     }, true);
//
// Beware: operators have four ranks, first * then / then + then -. So 6/2*3 is 1 and 5-2+1 is 2; equal ones go from
// left to right. Game data relies on it.
#include <functional>
#include <string>

struct FormulaCalculator
{
    // False for a variable that it doesn't know.
    using VariableLookup = std::function<bool(const std::string& name, float& value)>;

    // False and 0 where the formula has a fault; it is logged on request.
    static bool Calculate(const std::string& formula, float& result, const VariableLookup& lookup, bool logErrors);
};
