#pragma once
// An ability script as the battle and the hero screens read it. Made once, never changed afterwards.
#include <string>

namespace sim
{
struct SkillData
{
    std::string InnateBonusStatsId; // the stat bonuses that the skill gives its owner; may be empty
};

struct ActionData : SkillData
{
};

struct PassiveData : SkillData
{
};
} // namespace sim
