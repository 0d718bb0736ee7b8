#include "KeltoSimulation/units/UnitFactory.h"
#include "KeltoGameDataTypes/SimDefs.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/herostats_generated.h"
#include "KeltoRules/Equipment.h"
#include "KeltoRules/HeroStatsUtility.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoRules/SkillDefinitions.h"
#include "KeltoSimulation/DataSets.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/skills/EntityAction.h"
#include "KeltoSimulation/units/ActionController.h"
#include "KeltoSimulation/units/AttackTiming.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
using data::ActionSlots;

UnitFactory::UnitFactory(ISimContext& context) : _context(context)
{
    LevelStartedEvent::RegisterListener<&UnitFactory::HandleBattleStart>(context.GetEventHub(), this);
}

std::unique_ptr<HeroUnit> UnitFactory::BuildHero(const HeroIdentity& hero)
{
    const SkillDefinitionLibrary& skills = _context.GetSkillDefs();
    const auto* rank = HeroStatsUtility::GetHeroStatsSkillRankData(*hero.HeroInstance, _context.GetGameDataProvider());
    const ActionData* attack = skills.GetActionData(hero.HeroData->AutoAttack);
    const ActionData* ability = rank ? skills.GetActionData(rank->AbilityDef) : nullptr;
    if (!attack || !ability)
        throw std::invalid_argument("A hero lacks its attack or ability: " + hero.HeroInstance->Id.Str());

    auto unit = std::make_unique<HeroUnit>(_context, hero.OwningPlayer->GetHostility(), hero);
    auto control = std::make_unique<HeroActionController>(_context, *unit);
    const float deployDuration = Needed<SO_SimDefs>(_context.GetGameDataProvider()).HERO_DEPLOY_ACTION_DURATION;
    AddAction(*control, *unit, ActionSlots::Death, GetTimedAction("death", hero.HeroData->DeathDuration));
    AddAction(*control, *unit, ActionSlots::Deploy, GetTimedAction("deploy", deployDuration));
    AddBasicAttack(*control, *unit, *attack);
    AddAction(*control, *unit, ActionSlots::CoreAbility, *ability).SetAsCamSequenceTrigger();
    AddSpecialActions(*control, *unit);
    unit->SetActionControl(std::move(control));
    AddPassives(*unit, *attack, *ability, *rank);
    return unit;
}

void UnitFactory::AddPassives(HeroUnit& unit, const ActionData& attack, const ActionData& ability,
                              const data::HeroStatsSkillRankDataT& rank)
{
    const IGameDataProvider& gameData = _context.GetGameDataProvider();
    const SkillDefinitionLibrary& skills = _context.GetSkillDefs();
    const HeroSnapshot& hero = *unit.GetHero().HeroInstance;
    PassivesController& passives = unit.GetPassives();
    passives.AddInnate("attack_passive", skills.GetPassiveData(attack.LinkedPassiveData));
    passives.AddInnate("abil_passive", skills.GetPassiveData(ability.LinkedPassiveData));
    passives.AddInnate("talent_1", skills.GetPassiveData(rank.Talent1Def));
    passives.AddInnate("talent_2", skills.GetPassiveData(rank.Talent2Def));

    const auto& traitIds = hero.Randomization.TraitIds;
    for (std::size_t i = 0; i < traitIds.size(); i++)
    {
        const auto* trait = gameData.GetItem<SO_TraitsData>(traitIds[i]);
        if (!trait || i >= TRAIT_REQUIRED_ASCENSION.size())
            Logger::Error("A hero can't have this trait", Owner::Tag10, {{"hero", hero.Id}, {"trait", traitIds[i]}});
        else if (hero.Ascension >= TRAIT_REQUIRED_ASCENSION[i])
            passives.AddInnate("trait_" + std::to_string(i + 1), skills.GetPassiveData(trait->ScriptId), trait);
    }
    for (const SetTypeResult& set : EquipmentUtility::GetSetBonusDataList(hero.EquipmentInfos, gameData, true))
        passives.AddInnate(set.setId, skills.GetPassiveData(gameData.GetItem<SO_EquipmentSets>(set.setId)->Ability));
}

std::unique_ptr<CreepUnit> UnitFactory::BuildStandardEnemy(HostilityGroup team, const data::EnemyDataT& enemy,
                                                           std::uint32_t level)
{
    const ActionData* attack = _context.GetSkillDefs().GetActionData(enemy.AttackLogic);
    if (!attack)
    {
        Logger::Error("An enemy has no attack", Owner::Tag10, {{"enemy", enemy.Id}});
        return nullptr;
    }
    auto unit = std::make_unique<CreepUnit>(_context, team, enemy, level);
    auto control = std::make_unique<EnemyActionController>(_context, *unit,
                                                           static_cast<data::CreepAttackStyles>(enemy.AttackStyle));
    AddAction(*control, *unit, ActionSlots::Death, GetTimedAction("death", 1));
    AddBasicAttack(*control, *unit, *attack);
    AddSpecialActions(*control, *unit);
    if (enemy.DeployDuration > 0)
        AddAction(*control, *unit, ActionSlots::Deploy, GetTimedAction("deploy", enemy.DeployDuration));
    unit->SetActionControl(std::move(control));
    return unit;
}

// Actions. They are updated in the order in which they are added here.

EntityAction& UnitFactory::AddAction(ActionController& control, Unit& unit, ActionSlots slot, const ActionData& data)
{
    auto action = std::make_unique<EntityAction>(_context, unit, data);
    EntityAction& added = *action;
    control.RegisterAction(slot, std::move(action));
    return added;
}

// Returns the timing of the unit's current basic attack.
static AttackTiming GetTiming(Unit& unit)
{
    const ActionPhaseController& attack =
        unit.GetActionControl().GetCurrentlyAssignedAction(ActionSlots::BasicAttack)->GetPhaseController();
    return AttackTiming(unit.GetStats().GetCompositeValue(CompositeStatTypes::TotalAttackSpeed),
                        attack.GetBaseExecutionDuration(), attack.GetBaseWindupDuration());
}

static void FollowAttackSpeed(EntityAction& attack, Unit& unit)
{
    attack.SetCustomCooldownFunc([&unit] { return GetTiming(unit).cooldown; });
}

void UnitFactory::AddBasicAttack(ActionController& control, Unit& unit, const ActionData& data)
{
    EntityAction& attack = AddAction(control, unit, ActionSlots::BasicAttack, data);
    FollowAttackSpeed(attack, unit);
    attack.GetPhaseController().SetSpeedSource([&unit] { return GetTiming(unit).playSpeed; });
}

void UnitFactory::AddSpecialActions(ActionController& control, Unit& unit)
{
    const auto* rows = _context.GetGameDataProvider().GetItem<SO_SpecialActionsData>(unit.GetDataId());
    if (!rows) return;
    for (const data::SpecialActionsDataT& row : *rows)
    {
        const ActionData* data = _context.GetSkillDefs().GetActionData(row.ScriptAddress);
        if (!data) continue;
        auto action = std::make_unique<EntityAction>(_context, unit, *data);
        if (data->ActionType == data::ActionTypes::BasicAttack) FollowAttackSpeed(*action, unit);
        control.RegisterAction(row.ActionSlot, std::move(action)); // unless the slot is taken
    }
}

// These actions live as long as the battle, which still uses the skill data of units that are gone.
const ActionData& UnitFactory::GetTimedAction(const char* name, float duration)
{
    const auto [action, isNew] = _timedActions.try_emplace({name, duration});
    if (isNew)
    {
        action->second.ScriptSourceId = name;
        action->second.PhaseData.WindupDuration = duration;
    }
    return action->second;
}

float UnitFactory::NextPathOffset()
{
    const float variance = Needed<SO_SimDefs>(_context.GetGameDataProvider()).PATH_OFFSET_VARIANCE;
    switch (std::exchange(_nextOffset, (_nextOffset + 1) % 3))
    {
    case 1: return variance / 2;
    case 2: return -variance / 2;
    default: return 0;
    }
}
} // namespace sim
