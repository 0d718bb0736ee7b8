#include "KeltoSimulation/battle/AiUtility.h"
#include "KeltoGameDataTypes/AiLogic.h"
#include "KeltoGameDataTypes/schema/ailogic_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/matches_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/DataSets.h"
#include "KeltoSimulation/SimRandom.h"
#include "ZorvikCore/Utf8.h"
#include <algorithm>

namespace sim
{
std::optional<std::string> AiUtility::TryGenAiLogicIdFromSeed(std::string_view gameplayLevelId, int tier,
                                                              const IGameDataProvider& gameData,
                                                              std::optional<std::string_view> seed)
{
    const std::vector<Text>* candidates = nullptr;
    if (const auto* bots = gameData.GetItem<SO_MatchmakingBotsData>(gameplayLevelId))
        for (const data::MatchmakingBotsDataT& row : *bots)
            if (row.TierId == tier) candidates = &row.LogicIds;
    if (!candidates || candidates->empty()) return {};

    std::optional<int> number;
    if (seed)
    {
        std::uint32_t sum = 0;
        for (const char16_t unit : ToUtf16(*seed)) sum += unit;
        number = static_cast<int>(sum);
    }
    const int index = SimRandom(number).Range(0, static_cast<int>(candidates->size()));
    const std::string& id = (*candidates)[static_cast<std::size_t>(index)];
    if (id.empty()) return {};
    return id;
}

std::vector<HeroSnapshot> AiUtility::ExtractTeamFromLogicId(std::string_view logicId, const IGameDataProvider& gameData)
{
    std::vector<HeroSnapshot> team;
    const auto* logic = Needed<SO_AiLogic>(gameData).GetAiLogic(logicId);
    if (!logic) return team;
    for (const data::PlacementT& placement : logic->Placements)
    {
        const Text& id = placement.HeroId;
        if (std::ranges::find(team, id, &HeroSnapshot::Id) != team.end()) continue;
        const data::HeroDataT* row = HeroUtility::GetHeroData(id, gameData);
        if (!row) continue;
        const auto progress = std::ranges::find(logic->Progressions, id, &data::ProgressionT::HeroId);
        if (progress == logic->Progressions.end())
            team.push_back(HeroUtility::CreateFake(id, 1, 0, row->NatStar, 1));
        else
            team.push_back(HeroUtility::CreateFake(id, progress->Level, progress->Asc,
                                                   std::max(progress->Evo, row->NatStar),
                                                   std::max(progress->Skill, 1)));
    }
    return team;
}
} // namespace sim
