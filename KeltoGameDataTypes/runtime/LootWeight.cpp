#include "KeltoGameDataTypes/runtime/LootWeight.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "ZorvikCore/FormulaCalculator.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Words.h"

// In the formula, each variable is a number: its index in the list of parameters.
static int Weigh(const data::LootTableDataT& entry, int accountLevel)
{
    if (entry.WeightBonusFormula.Str().empty()) return entry.Weighting;
    float bonus = 0;
    const bool isGood = FormulaCalculator::Calculate(
        entry.WeightBonusFormula, bonus,
        [&](const std::string& name, float& value) {
            int index = 0;
            if (!StandardParser::ParseInt(name, index) || index < 0 ||
                static_cast<std::size_t>(index) >= entry.WeightBonusParameters.size())
                return false;
            const auto words = Split(entry.WeightBonusParameters[static_cast<std::size_t>(index)], " ");
            if (words.empty() || words[0] != "get_account_level") return false;
            value = static_cast<float>(accountLevel);
            return true;
        },
        true);
    return entry.Weighting + (isGood ? static_cast<int>(bonus) : 0);
}

std::vector<LootWeight> LootWeights(const std::vector<data::LootTableDataT>& table, int accountLevel,
                                    const std::function<bool(const std::string& conditions)>& areMet)
{
    std::vector<LootWeight> weights;
    for (const data::LootTableDataT& entry : table)
    {
        if (!areMet(entry.Conditionals)) continue;
        if (!weights.empty() && entry.Priority > weights[0].entry->Priority) continue;
        if (!weights.empty() && entry.Priority < weights[0].entry->Priority) weights.clear();
        weights.push_back({&entry, Weigh(entry, accountLevel)});
    }
    return weights;
}
