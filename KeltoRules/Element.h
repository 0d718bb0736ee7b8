#pragma once
// Knows which element beats which.
//
//     damage *= Element::GetDamageMultiplier(gameData, attacker, target);
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"

namespace data
{
struct ElementsDataT;
}

namespace sim
{
struct Element
{
    enum class Effectiveness : std::int32_t
    {
        Strong,
        Weak,
        Neutral
    };

    static const data::ElementsDataT* GetData(const IGameDataProvider& gameData, data::ElementSystemTypes element);
    static Effectiveness GetDamageEffectiveness(const IGameDataProvider& gameData, data::ElementSystemTypes from,
                                                data::ElementSystemTypes to);
    static float GetDamageMultiplier(const IGameDataProvider& gameData, data::ElementSystemTypes from,
                                     data::ElementSystemTypes to);

    // Returns the element that is strong against the target; None if no element is.
    static data::ElementSystemTypes GetCounterTo(const IGameDataProvider& gameData, data::ElementSystemTypes target);

    // Returns the element for a word such as " Fire"; None for any other word, including "neutral".
    static data::ElementSystemTypes Cast(std::string_view name);
};
} // namespace sim
