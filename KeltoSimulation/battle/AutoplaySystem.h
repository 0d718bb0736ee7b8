#pragma once
// Records battles, and plays recorded ones again.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/HeroUniqueId.h"
#include "KeltoRules/BattleEnums.h"
#include "KeltoSimulation/Forward.h"
#include "ZorvikCore/Vectors.h"
#include <optional>
#include <string>
#include <vector>

namespace sim
{
// A moment of a battle with one lane.
struct CombatStepTimestamp
{
    std::string stepId;
    int stepTimeMs = 0; // since the step began
};

struct AutoPlayClientCommand
{
    enum class CommandType : std::int32_t
    {
        Deploy,
        Sell,
        Ability,
        Gadget,
        Boost
    };

    CombatStepTimestamp timestamp;
    CommandType type{};
    Int2 tile;                 // where the hero is deployed, or the gadget stands
    data::Facing facing{};     // of a deployed hero
    HeroUniqueId heroUniqueId; // of all but gadgets
};

struct UnitDeathLog
{
    CombatStepTimestamp timestamp;
    std::string unitId; // of the hero's or enemy's row
    bool isHero = false;
    int lifetimeMs = 0;
    std::uint32_t spawnId = 0; // of an enemy
};

// A recorded battle.
struct AutoplayLog
{
    std::vector<AutoPlayClientCommand> commands;
    std::vector<UnitDeathLog> deaths;
    std::vector<int> waveCompletionTimes; // milliseconds, by the main time stream
    std::optional<int> randomizationSeed;
};

class AutoplaySystem
{
  public:
    explicit AutoplaySystem(ISimContext& context);

    // Before and after the lanes start.
    void PrepareAuto(const AutoplayLog& log, Player& player, LevelMap& map);
    void PrepareRecording(Player& player, LevelMap& map);
    void Start(int seed);

    void StopAutoPlay(); // the player takes over
    AutoState GetState() const;
};
} // namespace sim
