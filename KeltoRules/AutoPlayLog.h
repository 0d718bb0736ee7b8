#pragma once
// A battle in the form in which it can be played again by itself: the player's commands, and the deaths by which the
// repetition notices that it goes another way.
#include "KeltoRules/HeroSnapshot.h"

namespace sim
{
// A moment of a battle, counted from the beginning of a combat step.
struct CombatStepTimestamp
{
    std::string stepId;
    int stepTimeMs = 0;
};

enum class CommandType : std::int32_t
{
    Deploy,
    Sell,
    Ability,
    Gadget,
    Boost
};

struct AutoPlayClientCommand
{
    CombatStepTimestamp stepTimestamp;
    CommandType commandType = CommandType::Deploy;
    int tileX = 0, tileY = 0; // of a hero that is deployed, and of a gadget
    data::Facing facing = data::Facing::NONE;
    ::HeroUniqueId heroUniqueId; // of all but gadgets
};

struct UnitDeathLog
{
    std::string unitId; // of the row of the hero or enemy
    bool isHero = false;
    CombatStepTimestamp stepTimestamp;
    int lifetimeMs = 0;
    std::uint32_t spawnId = 0; // of an enemy
};

struct AutoplaySimLog
{
    std::string levelId;
    std::vector<HeroSnapshot> heroesUsed; // all that the player had with them
    std::vector<Text> enemyIds;           // of everything that the level spawns, repeats included
    std::vector<Text> gadgetIds, runeIds; // on the map
    std::vector<AutoPlayClientCommand> loggedCommands;
    std::vector<UnitDeathLog> loggedDeaths;
    std::vector<int> waveCompletionTimes; // milliseconds since the battle began
    int randomizationSeed = 0;
};
} // namespace sim
