#pragma once
// Compares numbers for conditions in the game data. Numbers that hardly differ count as equal.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Numbers.h"

namespace sim
{
struct GameDataCompareUtility
{
    static constexpr bool PassesCompare(data::DataProcessorCompareTypes compare, float a, float b)
    {
        using enum data::DataProcessorCompareTypes;
        const bool isEqual = ApproxEqual(a, b);
        switch (compare)
        {
        case Equal: return isEqual;
        case NotEqual: return !isEqual;
        case GreaterThan: return !isEqual && a > b;
        case LessThan: return !isEqual && a < b;
        case GreaterThanOrEqual: return isEqual || a > b;
        case LessThanOrEqual: return isEqual || a <= b;
        }
        return false;
    }
};
} // namespace sim
