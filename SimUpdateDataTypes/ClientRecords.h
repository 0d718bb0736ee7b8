#pragma once
// What the client knows of each unit and hero. It collects these records from the frames; they are never sent.
#include "SimUpdateDataTypes/records_generated.h"

namespace frames
{
struct ClientCoreUnitStateT
{
    ::Vec3 Pos;
    ::Quat Rot;
    UnitStatsT UnitStats;
    UnitViewActivityDataT ActivityData;
};

struct ClientEnemyStateT
{
    sim::EntityHandle EntityHandle;
    ClientCoreUnitStateT State;
};

struct ClientDeployedHeroStateT
{
    sim::EntityHandle EntityHandle;
    ClientCoreUnitStateT State;
    HeroOnlyStatsT HeroStats;
    HeroAbilStateDataT AbilState;
};

struct ClientUndeployedHeroStateT
{
    ::HeroUniqueId HeroUniqueId;
    float CdPercent = 0; // 1 when the cooldown begins
    std::int32_t Cost = 0;
    float CdSeconds = 0; // whole seconds
};
} // namespace frames
