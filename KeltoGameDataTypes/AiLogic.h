#pragma once
// The logic of computer players: which heroes they place where, in which order, and how strong those heroes are.
//
//     if (const data::AiLogicT* logic = opponents->GetAiLogic("bot_novice")) ...
//
// The members are in "KeltoGameDataTypes/schema/ailogic_generated.h".
#include "KeltoGameDataTypes/Families.h"

namespace data
{
struct AiLogicT;
}

class SO_AiLogic : data::DataSet<data::AiLogicT>
{
  public:
    using DataSet::DataSet;
    const std::vector<std::string_view>& GetIds() const { return GetKeys(); }
    const data::AiLogicT* GetAiLogic(std::string_view id) const { return GetItem(id); }
};
