#include "KeltoRules/Element.h"
#include "KeltoGameDataTypes/SimDefs.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Words.h"

namespace sim
{
using data::ElementSystemTypes;

const data::ElementsDataT* Element::GetData(const IGameDataProvider& gameData, ElementSystemTypes element)
{
    return gameData.GetItem<SO_ElementsData>(ToLower(data::EnumNameElementSystemTypes(element)));
}

Element::Effectiveness Element::GetDamageEffectiveness(const IGameDataProvider& gameData, ElementSystemTypes from,
                                                       ElementSystemTypes to)
{
    const auto* row = GetData(gameData, from);
    if (row && row->CounterStrong == to) return Effectiveness::Strong;
    if (row && row->CounterWeak == to) return Effectiveness::Weak;
    return Effectiveness::Neutral;
}

float Element::GetDamageMultiplier(const IGameDataProvider& gameData, ElementSystemTypes from, ElementSystemTypes to)
{
    const auto* defs = gameData.GetResource<SO_SimDefs>();
    if (!defs) return 1;
    switch (GetDamageEffectiveness(gameData, from, to))
    {
    case Effectiveness::Strong: return defs->COUNTER_STRONG_MULT;
    case Effectiveness::Weak: return defs->COUNTER_WEAK_MULT;
    default: return 1;
    }
}

ElementSystemTypes Element::GetCounterTo(const IGameDataProvider& gameData, ElementSystemTypes target)
{
    if (const auto* elements = gameData.GetResource<SO_ElementsData>())
        for (const auto key : elements->GetKeys())
            if (elements->GetItem(key)->CounterStrong == target) return Cast(key);
    return ElementSystemTypes::None;
}

ElementSystemTypes Element::Cast(std::string_view name)
{
    const std::string word = ToLower(Trim(name));
    for (const auto element : {ElementSystemTypes::Fire, ElementSystemTypes::Nature, ElementSystemTypes::Water,
                               ElementSystemTypes::Light, ElementSystemTypes::Dark})
        if (word == ToLower(data::EnumNameElementSystemTypes(element))) return element;
    return ElementSystemTypes::None;
}
} // namespace sim
