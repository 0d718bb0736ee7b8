#include "KeltoSimulation/units/UnitFactory.h"
#include "KeltoGameDataTypes/SimDefs.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoRules/SkillDefinitions.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "KeltoSimulation/units/StandInActions.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
UnitFactory::UnitFactory(ISimContext& context) : _context(context)
{
    LevelStartedEvent::RegisterListener<&UnitFactory::HandleBattleStart>(context.GetEventHub(), this);
}

std::unique_ptr<HeroUnit> UnitFactory::BuildHero(const HeroIdentity& hero)
{
    auto unit = std::make_unique<HeroUnit>(_context, hero.OwningPlayer->GetHostility(), hero);
    unit->SetActionControl(std::make_unique<StandInActions>(_context, *unit));
    return unit;
}

std::unique_ptr<CreepUnit> UnitFactory::BuildStandardEnemy(HostilityGroup team, const data::EnemyDataT& enemy,
                                                           std::uint32_t level)
{
    if (!_context.GetSkillDefs().GetActionData(enemy.AttackLogic))
    {
        Logger::Error("An enemy has no attack", Owner::Tag10, {{"enemy", enemy.Id}});
        return nullptr;
    }
    auto unit = std::make_unique<CreepUnit>(_context, team, enemy, level);
    unit->SetActionControl(std::make_unique<StandInActions>(_context, *unit));
    return unit;
}

float UnitFactory::NextPathOffset()
{
    const float variance = _context.GetGameDataProvider().GetResource<SO_SimDefs>()->PATH_OFFSET_VARIANCE;
    switch (std::exchange(_nextOffset, (_nextOffset + 1) % 3))
    {
    case 1: return variance / 2;
    case 2: return -variance / 2;
    default: return 0;
    }
}
} // namespace sim
