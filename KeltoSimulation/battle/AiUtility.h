#pragma once
// Who plays the other side of a battle against the computer, and with which heroes.
//
//     if (const auto logic = AiUtility::TryGenAiLogicIdFromSeed(levelId, 0, gameData))
//         opponent = {.heroes = AiUtility::ExtractTeamFromLogicId(*logic, gameData), .aiLogicId = *logic};
#include "KeltoRules/HeroSnapshot.h"
#include <optional>
#include <string>

class IGameDataProvider;

namespace sim
{
struct AiUtility
{
    // An AI logic out of those that the level has for the tier: always the same for a seed, which may be an empty text,
    // and any without one. Nothing where there is none.
    static std::optional<std::string> TryGenAiLogicIdFromSeed(std::string_view gameplayLevelId, int tier,
                                                              const IGameDataProvider& gameData,
                                                              std::optional<std::string_view> seed = {});

    // All heroes that the logic places.
    static std::vector<HeroSnapshot> ExtractTeamFromLogicId(std::string_view logicId,
                                                            const IGameDataProvider& gameData);
};
} // namespace sim
