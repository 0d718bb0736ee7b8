#pragma once
// Hints for players who get stuck. "NAME.hint.json" says what is counted, and from when on which tutorial helps:
//
//     { "contingencyType": "HeroDragWithoutDeploymentPoints", "trigger": 3, "tutorialAddressableId": "hint_points" }
//
// battle/above/Contingencies.h tells what players get wrong. A part of a tutorial listens for some of these mistakes
// until the battle ends.
#include "battle/above/Contingencies.h"
#include "tutorial/TutorialRun.h"
#include "tutorial/parts/Waits.h"

namespace tutorial
{
enum class TileDirections // bits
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
    TileDirections restrictions{}; // the rule holds for tiles that lie beyond it on these sides; without any, for all
    float value = 1;
};

struct TileRestrictionList
{
    RECORD(TileRestrictionList)
    std::vector<TileRestrictions> tileRestrictions; // the first that fits holds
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
    float trigger = 1;                     // the count that brings the hint
    float decayRate = 0.1f, decayWait = 1; // the count falls by decayRate every decayWait seconds
    float min = 0;
    int playableNTimes = 1; // 0: as often as the hint is needed
    float lifetime = 0;     // seconds of the battle
    bool hasLimitedLifetime = false;
    int deactivatesAfterNHeroPlacements = 0;
    bool obeysRefractoryPeriod = true; // not right after another hint
    bool instantTriggers = false;      // of no effect
    bool ignoresLastWaveDisable = false;
    TileRestrictionList tileRestrictionsList;
    std::optional<EnemyFilterType> enemyFilterType;
    HeroFilterType heroFilterType;
    TeamFilterType teamFilterType;
    int playableNTimesPerAccount = 0;
    ForceEndTutorialStyles forceEndTutorialStyle = ForceEndTutorialStyles::Combat;
    bool respectsDisabledByCurrentGameState = false;
    bool deploymentPointsChangedRequiresDeployableHeroes = true;
    Int2 tile; // of EnemyOnTile
};

struct ContingencyPair
{
    RECORD(ContingencyPair)
    std::string contingencyAddressable;
    bool enabled = true; // false: the hint ends, whichever part began it
};

struct SetContingency : StepPart
{
    RECORD(SetContingency)
    std::vector<ContingencyPair> pairs; // when several are due in one frame, the first of them plays
};
} // namespace tutorial
