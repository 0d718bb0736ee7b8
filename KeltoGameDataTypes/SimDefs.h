#pragma once
// The tuning values of all battles:
//
//     const SO_SimDefs& defs = *gameData->GetResource<SO_SimDefs>();
//     damage *= 1 - armor / (armor + defs.ARMOR_DILUTION_VALUE);
#include "KeltoGameDataTypes/Families.h"

namespace data
{
struct SimDefsT;
}

class SO_SimDefs
{
  public:
    explicit SO_SimDefs(const data::SimDefsT& values);
    explicit SO_SimDefs(std::string&& file);

    // Damage multipliers, by the elements of attacker and target.
    const float COUNTER_STRONG_MULT;
    const float COUNTER_WEAK_MULT;

    const float ARMOR_DILUTION_VALUE; // with this much armor, a unit takes half the damage

    const float STALL_DISTANCE;       // tiles from the start of a path to where enemies wait
    const float PATH_OFFSET_VARIANCE; // tiles between the outermost tracks of enemies on the ground

    // Each deployment of a hero adds this share of its base cost to the cost of the next.
    const float HERO_REDEPLOY_COST_MULTIPLIER;
    const float PVP_HERO_REDEPLOY_COST_MULTIPLIER;
    const int HERO_REDEPLOY_COST_MAX;

    // In seconds.
    const float HERO_DEPLOY_ACTION_DURATION;
    const float CURRENCY_PROJECTILE_DELAY; // after the flight
    const float CURRENCY_PROJECTILE_DURATION;
    const float ACTION_CAM_MIN_SLO_DURATION;
};
