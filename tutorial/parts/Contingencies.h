#pragma once
// Hints for players who get stuck. "NAME.hint.json" says what is counted, and which tutorial plays at which count:
//
//     { "contingencyType": "HeroDragWithoutDeploymentPoints", "trigger": 3, "tutorialAddressableId": "hint_points" }
//
// battle/above/Contingencies.h lists what players get wrong. A part of a tutorial listens for some of these mistakes
// until the battle ends.
#include "battle/above/Contingencies.h"
#include "tutorial/TutorialRun.h"
#include "tutorial/parts/Waits.h"

namespace tutorial
{
enum class TileDirections // bit flags
{
    None = 0,
    North = 1,
    East = 2,
    South = 4,
    West = 8
};

struct TileRestrictions
{
    RECORD(TileRestrictions)
    Int2 tile;
    TileDirections restrictions{}; // the rule applies to tiles beyond `tile` on all these sides; None: to all tiles
    float value = 1;
};

struct TileRestrictionList
{
    RECORD(TileRestrictionList)
    std::vector<TileRestrictions> tileRestrictions; // the first match applies
    std::vector<std::string> whitelistHeroes;       // if any, only these heroes count, each once
};

struct HeroFilterType
{
    RECORD(HeroFilterType)
    std::vector<data::ElementSystemTypes> elements;
    std::vector<data::Role> roles;
    std::vector<std::string> heroIds;

    bool Passes(const std::string& heroId) const;
};

struct TeamFilterType
{
    RECORD(TeamFilterType)
    std::optional<HeroFilterType> heroFilter;
    int nRequiredToPass = 0;
    bool checksTeamIsFullAsPossible = false;
};

struct SO_Contingency : engine::Asset
{
    RECORD(SO_Contingency)
    std::string tutorialAddressableId;
    TutorialEvents::Contingency::ContingencyType contingencyType{};
    float trigger = 1;                     // the count that triggers the hint
    float decayRate = 0.1f, decayWait = 1; // the count falls by decayRate every decayWait seconds
    float min = 0;
    int playableNTimes = 1; // 0: as often as the hint is needed
    float lifetime = 0;     // in seconds of battle time
    bool hasLimitedLifetime = false;
    int deactivatesAfterNHeroPlacements = 0;
    bool obeysRefractoryPeriod = true; // doesn't play right after another hint
    bool instantTriggers = false;      // has no effect
    bool ignoresLastWaveDisable = false;
    TileRestrictionList tileRestrictionsList;
    std::optional<EnemyFilterType> enemyFilterType;
    HeroFilterType heroFilterType;
    TeamFilterType teamFilterType;
    int playableNTimesPerAccount = 0;
    ForceEndTutorialStyles forceEndTutorialStyle = ForceEndTutorialStyles::Combat;
    bool respectsDisabledByCurrentGameState = false;
    bool deploymentPointsChangedRequiresDeployableHeroes = true;
    Int2 tile; // for the type EnemyOnTile
};

struct ContingencyPair
{
    RECORD(ContingencyPair)
    std::string contingencyAddressable;
    bool enabled = true; // false: the hint ends, whichever part started it
};

struct SetContingency : StepPart
{
    RECORD(SetContingency)
    std::vector<ContingencyPair> pairs; // when several are due in one frame, the first of them plays
};
} // namespace tutorial
