#pragma once
// Picks the computer opponent of a battle, and its heroes.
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
    // Picks one of the level's AI logics for the tier: at random without a seed, otherwise always the same one for the
    // same seed, even an empty seed. Returns nullopt if there is none.
    static std::optional<std::string> TryGenAiLogicIdFromSeed(std::string_view gameplayLevelId, int tier,
                                                              const IGameDataProvider& gameData,
                                                              std::optional<std::string_view> seed = {});

    // Returns all heroes that the logic places.
    static std::vector<HeroSnapshot> ExtractTeamFromLogicId(std::string_view logicId,
                                                            const IGameDataProvider& gameData);
};
} // namespace sim
