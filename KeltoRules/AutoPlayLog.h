#pragma once
// A battle in the form in which it can be played again by itself: the player's commands, and the deaths by which the
// repetition notices that it goes another way.
#include "KeltoRules/HeroSnapshot.h"
#include "ZorvikCore/Vectors.h"
#include <optional>

namespace sim
{
// A moment of a battle with one lane.
struct CombatStepTimestamp
{
    std::string stepId;
    int stepTimeMs = 0; // since the step began
};

// Each command of players that changes a battle has its type here, or the repetition goes another way. The
// AutoPlayLogRecorder writes them down, the AutoPlayDirector gives them again.
struct AutoPlayClientCommand
{
    enum class CommandType : std::int32_t
    {
        Deploy,
        Sell,
        Ability, // uses the ability, or calls it off while it runs
        Gadget,
        Boost
    };

    CombatStepTimestamp timestamp;
    CommandType type{};
    Int2 tile;                   // where the hero is deployed, or the gadget stands
    data::Facing facing{};       // of a deployed hero
    ::HeroUniqueId heroUniqueId; // of all but gadgets
};

struct UnitDeathLog
{
    CombatStepTimestamp timestamp;
    std::string unitId; // of the hero's or enemy's row
    bool isHero = false;
    int lifetimeMs = 0;
    std::uint32_t spawnId = 0; // of an enemy
};

struct AutoplayLog
{
    std::vector<AutoPlayClientCommand> commands;
    std::vector<UnitDeathLog> deaths;
    std::vector<int> waveCompletionTimes; // milliseconds, by the main time stream
    std::optional<int> randomizationSeed;
};

// The log of a battle that was recorded just now, with what it was played with.
struct AutoplaySimLog : AutoplayLog
{
    std::string levelId;
    std::vector<HeroSnapshot> heroesUsed; // all that the player brought
    std::vector<Text> enemyIds;           // of everything that the level spawns, repeats included
    std::vector<Text> gadgetIds, runeIds; // on the map
};
} // namespace sim
