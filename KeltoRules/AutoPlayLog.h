#pragma once
// A recorded battle that can be replayed: the player's commands, and the deaths by which the replay notices that it
// diverges.
#include "KeltoRules/HeroSnapshot.h"
#include "ZorvikCore/Vectors.h"
#include <optional>

namespace sim
{
// A moment of a battle with one lane: a step of its wave script, and the time within that step.
struct CombatStepTimestamp
{
    std::string stepId;
    int stepTimeMs = 0; // since the step began
};

// Each player command that changes a battle needs a type here, or the replay diverges. The AutoPlayLogRecorder records
// them, the AutoPlayDirector replays them.
struct AutoPlayClientCommand
{
    enum class CommandType : std::int32_t
    {
        Deploy,
        Sell,
        Ability, // uses the ability, or cancels it while it runs
        Gadget,
        Boost
    };

    CombatStepTimestamp timestamp;
    CommandType type{};
    Int2 tile;                   // where the hero is deployed, or the gadget stands
    data::Facing facing{};       // the direction of a deployed hero
    ::HeroUniqueId heroUniqueId; // the hero; unset for gadgets
};

struct UnitDeathLog
{
    CombatStepTimestamp timestamp;
    std::string unitId; // the id of the hero's or enemy's row
    bool isHero = false;
    int lifetimeMs = 0;
    std::uint32_t spawnId = 0; // only set for enemies
};

struct AutoplayLog
{
    std::vector<AutoPlayClientCommand> commands;
    std::vector<UnitDeathLog> deaths;
    std::vector<int> waveCompletionTimes; // milliseconds, by the main time stream
    std::optional<int> randomizationSeed;
};

// The log of a battle that has just been recorded, with everything that took part in it.
struct AutoplaySimLog : AutoplayLog
{
    std::string levelId;
    std::vector<HeroSnapshot> heroesUsed; // the whole team that the player brought
    std::vector<Text> enemyIds;           // each kind of enemy in the level's wave script, once
    std::vector<Text> gadgetIds, runeIds; // on the map
};
} // namespace sim
