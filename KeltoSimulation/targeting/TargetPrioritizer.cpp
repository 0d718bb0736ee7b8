#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/skills/GameDataCompareUtility.h"
#include "KeltoSimulation/targeting/Targeting.h"
#include "KeltoSimulation/units/IUnit.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Sort.h"
#include <algorithm>

namespace sim
{
using data::AirGroundTypes;
using data::PriorityType;

static bool PermitsTeam(data::AllyEnemyTargetOptions wanted, HostilityGroup host, HostilityGroup team)
{
    using enum data::AllyEnemyTargetOptions;
    switch (wanted)
    {
    case Enemy: return IsAggressiveTowards(host, team);
    case Ally: return IsFriendlyTowards(host, team);
    case Both: return IsFriendlyTowards(host, team) || IsAggressiveTowards(host, team);
    }
    return false;
}

static data::HeroRoleFilters FilterOf(data::Role role)
{
    if (role < data::Role::Healer || role > data::Role::Specialist) return data::HeroRoleFilters::None;
    return static_cast<data::HeroRoleFilters>(1 << static_cast<int>(role));
}

static data::UnitElementFilters FilterOf(data::ElementSystemTypes element)
{
    using data::ElementSystemTypes, data::UnitElementFilters;
    switch (element)
    {
    case ElementSystemTypes::Fire: return UnitElementFilters::Fire;
    case ElementSystemTypes::Nature: return UnitElementFilters::Nature;
    case ElementSystemTypes::Water: return UnitElementFilters::Water;
    case ElementSystemTypes::Light: return UnitElementFilters::Light;
    case ElementSystemTypes::Dark: return UnitElementFilters::Dark;
    default: return UnitElementFilters::None;
    }
}

template <data::FlagSet Flags>
static bool Share(Flags a, Flags b)
{
    return (a & b) != Flags{};
}

static float HealthShare(const IUnit& unit)
{
    const float max = unit.GetMaxHealth();
    return max > 0 ? unit.GetCurrentHealth() / max : 0;
}

static bool IsDistance(PriorityType priority)
{
    return priority == PriorityType::ClosestToPosition || priority == PriorityType::FarthestFromPosition;
}

// Returns a unit's rank by one priority. The unit with the lowest rank comes first.
static float RankOf(PriorityType priority, const IUnit& unit, Vec3 reference)
{
    const auto preferring = [&](AirGroundTypes type) { return Share(unit.GetAirGroundType(), type) ? 0.0f : 1.0f; };
    switch (priority)
    {
    case PriorityType::None: return 0;
    case PriorityType::ClosestToPosition: return Distance(reference, unit.GetPosition());
    case PriorityType::FarthestFromPosition: return -Distance(reference, unit.GetPosition());
    case PriorityType::First: return unit.GetGoalDistance();
    case PriorityType::HighestRawHp: return -unit.GetCurrentHealth();
    case PriorityType::LowestRawHp: return unit.GetCurrentHealth();
    case PriorityType::HighestPercentHp: return -HealthShare(unit);
    case PriorityType::LowestPercentHp: return HealthShare(unit);
    case PriorityType::Grounded: return preferring(AirGroundTypes::Grounded);
    case PriorityType::Aerial: return preferring(AirGroundTypes::Aerial);
    }
    return 0;
}

static int Compare(PriorityType priority, float rankA, float rankB)
{
    const bool isHealth = priority >= PriorityType::HighestRawHp && priority <= PriorityType::LowestPercentHp;
    if (rankA == rankB || (isHealth && ApproxEqual(rankA, rankB))) return 0;
    return rankA < rankB ? -1 : 1;
}

bool TargetPrioritizer::Permits(const TargetFiltersData& wanted, HostilityGroup host, const IUnit& unit)
{
    const bool isHero = unit.GetType() == EntityType::Hero;
    const data::HeroDataT* hero = unit.GetHero().HeroData;

    if (!PermitsTeam(wanted.AllyEnemyTargeting, host, unit.GetTeam())) return false;
    if (wanted.UnitTypeTargeting == (isHero ? data::UnitTypeTargetOptions::Creep : data::UnitTypeTargetOptions::Hero))
        return false;
    if (isHero && wanted.HeroRoleTargeting != data::HeroRoleFilters::Everything &&
        !Share(wanted.HeroRoleTargeting, FilterOf(hero->Role)))
        return false;
    if (wanted.UnitElementFiltering != data::UnitElementFilters::Everything &&
        !Share(wanted.UnitElementFiltering, FilterOf(unit.GetElement())))
        return false;
    if (wanted.AirGroundTargeting != data::AirGroundTargetOptions::GroundAndAir)
    {
        const bool onGround = wanted.AirGroundTargeting == data::AirGroundTargetOptions::GroundOnly;
        if (!Share(unit.GetAirGroundType(), onGround ? AirGroundTypes::Grounded : AirGroundTypes::Aerial)) return false;
    }
    if (wanted.RespectInvisibility && unit.IsInvisible()) return false;
    if (isHero && wanted.HighLowTargeting != data::HighLowTargetOptions::LowAndHigh)
    {
        const bool low = wanted.HighLowTargeting == data::HighLowTargetOptions::LowOnly;
        if (!Share(hero->Placement, low ? data::EntityPlacementFlags::LOW : data::EntityPlacementFlags::HIGH))
            return false;
    }
    return std::ranges::all_of(wanted.ComparisonFilters, [&](const ComparisonFilter& filter) {
        return filter.StateToCompare != data::ExposedFloatEntityState::PercentHp ||
               (unit.GetMaxHealth() > 0 &&
                GameDataCompareUtility::PassesCompare(filter.CompareType, HealthShare(unit), filter.Value));
    });
}

void TargetPrioritizer::FilterAndPrioritize(ISimContext& context, HostilityGroup host, const TargetFiltersData& filters,
                                            int maxTargets, std::optional<Vec3> reference, EntityHandles& targets)
{
    if (maxTargets == 0) return targets.clear();
    const PriorityType primary = filters.TargetingPriority, secondary = filters.SecondaryPriority;
    const Vec3 from = reference.value_or(Vec3{});
    const auto units = context.GetScratchLists().Take<RankedUnit>();
    for (const EntityHandle target : targets)
        if (IUnit* unit = context.GetEntitySystem().GetActiveEntity<IUnit>(target);
            unit && Permits(filters, host, *unit))
            units->push_back({unit, RankOf(primary, *unit, from)});

    const std::size_t count = maxTargets < 0 ? units->size() : std::min<std::size_t>(units->size(), maxTargets);
    const auto isBefore = [&](const RankedUnit& a, const RankedUnit& b) {
        if (const int order = Compare(primary, a.rank, b.rank)) return order < 0;
        return secondary != PriorityType::None &&
               Compare(secondary, RankOf(secondary, *a.unit, from), RankOf(secondary, *b.unit, from)) < 0;
    };
    if (!reference && (IsDistance(primary) || IsDistance(secondary)))
        Logger::Warning("You tried to use a distance compare without ever providing a reference position.",
                        Owner::Tag10, {}, ReportingMethod::LocalOnly);
    else if (primary != PriorityType::None)
        SortFirst(*units, count, isBefore);
    units->resize(count);
    targets.clear();
    for (const RankedUnit& ranked : *units) targets.push_back(ranked.unit->GetEntityHandle());
}
} // namespace sim
