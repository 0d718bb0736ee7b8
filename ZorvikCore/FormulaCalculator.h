#pragma once
// Calculates formulas of the game data: numbers, {variables}, + - * / and parentheses.
//
//     float weight = 0;
//     FormulaCalculator::Calculate("1.5 * {Level}", weight, [&](const std::string& name, float& value) {
//         value = level;
//         return name == "level";                       // names arrive in lower case
//     }, true);
//
// Beware: each operator has a precedence of its own, first * then / then + then -. So 6/2*3 is 1 and 5-2+1 is 2; equal
// operators go from left to right. Game data relies on it.
#include <functional>
#include <string>

struct FormulaCalculator
{
    // Sets the variable's value. Returns false for an unknown variable.
    using VariableLookup = std::function<bool(const std::string& name, float& value)>;

    // Returns false, with a result of 0, if the formula is faulty.
    static bool Calculate(const std::string& formula, float& result, const VariableLookup& lookup, bool logErrors);
};
