#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoGameDataTypes/SimDefs.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoRules/Element.h"
#include "KeltoSimulation/DataSets.h"
#include "KeltoSimulation/EnvSettings.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>
#include <cmath>

namespace sim
{
static constexpr int deepestExchange = 32; // real battles stay below 5

CombatManager::Exchange::Exchange(CombatManager& combat, std::string_view cause) : _combat(combat)
{
    if (++_combat._exchangeDepth <= deepestExchange || _combat._isEndless) return;
    _combat._isEndless = true;
    Logger::Error("Scripts answer each other without end", Owner::Tag10, {{"cause", std::string(cause)}});
}

CombatManager::Exchange::~Exchange()
{
    if (--_combat._exchangeDepth == 0) _combat._isEndless = false;
}

static std::string_view NameOf(const SkillContextBase* skill)
{
    return skill ? skill->GetHostSkillData().ScriptSourceId : std::string_view();
}

static float GetStat(const StatContainer& stats, StatTypes stat, std::optional<float> mod)
{
    return mod ? stats.GetBasicStatWithMod(stat, *mod) : stats.GetBasicStat(stat);
}

static float GetCritMult(const StatContainer& stats, const DamageMods& mods)
{
    return Max(0.0f, GetStat(stats, StatTypes::CritDamageMult, mods.CritDamageMult));
}

// Calls the function for each of the entity's processors, which may add and remove others.
template <class Function>
void CombatManager::ForEachProcessor(EntityHandle owner, Function function)
{
    for (std::size_t i = 0;; i++)
    {
        const auto* all = _processors.Find(owner);
        if (!all || i >= all->size()) return;
        function(*(*all)[i]);
    }
}

void CombatManager::ProcessOperation(const AttackData& attack)
{
    const Exchange exchange(*this, NameOf(attack.sourceContext));
    IUnit* target = _context.GetEntitySystem().GetActiveEntity<IUnit>(attack.targetHandle);
    IEntity* source = _context.GetEntitySystem().GetActiveEntity(attack.sourceHandle);
    if (!exchange.GoesOn() || !target || !source) return;
    IUnit* attacker = _context.GetEntitySystem().GetActiveEntity<IUnit>(attack.sourceHandle);

    // The reflected damage is a share of the full damage, no matter how much of it the target takes.
    if (attacker) attacker->ApplyDamage(attack.damage * target->GetStatValue(StatTypes::PercentDamageReflect));

    const IGameDataProvider& gameData = _context.GetGameDataProvider();
    const StatContainer& stats = source->GetStats();
    const float pierce =
        std::clamp(GetStat(stats, StatTypes::PercentArmorPierce, attack.damageMods.ArmorPierce), 0.0f, 1.0f);
    const float armor = (1 - pierce) * target->GetStats().GetCompositeValue(CompositeStatTypes::TotalArmor);
    float damage = attack.damage * (1 - armor / (armor + Needed<SO_SimDefs>(gameData).ARMOR_DILUTION_VALUE));
    if (attack.isCrit) damage *= GetCritMult(stats, attack.damageMods);
    if (attacker) damage *= Element::GetDamageMultiplier(gameData, attacker->GetElement(), target->GetElement());
    damage *= 1 - target->GetStatValue(StatTypes::PercentDamageReduction);

    CombatValue value{damage, attack.isCrit, attack.contextTags};
    SkillContextBase* skill = attack.sourceContext;
    if (skill) value.amount = skill->ProcessSkillDamage(attack.targetHandle, value);
    ForEachProcessor(attack.sourceHandle, [&](ICombatValueProcessor& processor) {
        value.amount = processor.ProcessOutgoingDamage(attack.targetHandle, skill, value);
    });
    ForEachProcessor(attack.targetHandle, [&](ICombatValueProcessor& processor) {
        value.amount = processor.ProcessIncomingDamage(attack.targetHandle, skill, value);
    });

    target->ApplyDamage(value.amount, skill ? skill->GetHandle() : SkillContextHandle());
    if (attacker) attacker->Heal(value.amount * attacker->GetStatValue(StatTypes::PercentLifesteal));
    AttackOperationResolvedEvent::Fire(_context.GetEventHub(), attack, value.amount);
}

void CombatManager::ProcessOperation(const HealData& heal)
{
    const Exchange exchange(*this, NameOf(heal.sourceContext));
    IUnit* target = _context.GetEntitySystem().GetActiveEntity<IUnit>(heal.targetHandle);
    IEntity* source = _context.GetEntitySystem().GetActiveEntity(heal.sourceHandle);
    if (!exchange.GoesOn() || !target || !source) return;

    CombatValue value{heal.healAmount, heal.isCrit, heal.contextTags};
    if (heal.isCrit) value.amount *= GetCritMult(source->GetStats(), heal.healMods);
    SkillContextBase* skill = heal.sourceContext;
    if (skill) value.amount = skill->ProcessSkillHeal(heal.targetHandle, value);
    ForEachProcessor(heal.sourceHandle, [&](ICombatValueProcessor& processor) {
        value.amount = processor.ProcessOutgoingHeal(heal.targetHandle, skill, value);
    });
    ForEachProcessor(heal.targetHandle, [&](ICombatValueProcessor& processor) {
        value.amount = processor.ProcessIncomingHeal(heal.targetHandle, skill, value);
    });

    target->Heal(value.amount);
    HealOperationResolvedEvent::Fire(_context.GetEventHub(), heal, value.amount);
}

void CombatManager::ProcessOperation(const BlockData& block)
{
    if (block.block)
        _blocking.TryBlock(block.hero, block.target);
    else
        _blocking.TryUnblock(block.target);
}

void CombatManager::ProcessOperation(const PlayerDamageData& damage)
{
    if (!damage.creep.IsValid()) return;
    CreepUnit* creep = _context.GetEntitySystem().GetActiveEntity<CreepUnit>(damage.creep);
    if (creep) creep->Destroy(DestroyType::Leaked);

    SimController& controller = _context.GetSimController();
    if (controller.GetMode() == GameMode::PlayerVsPlayer && _context.GetEnvSettings().PvpSettings.DebugPvp) return;
    Player& player = controller.GetPlayer(damage.player);
    const int health = player.GetHealth();
    player.Damage(damage.damage);
    PlayerDamageEvent::Fire(_context.GetEventHub(), player, player.GetHealth() - health, damage.pathId, creep);
}

void CombatManager::ProcessOperation(const SellData& sale)
{
    HeroUnit* hero = _context.GetEntitySystem().GetActiveEntity<HeroUnit>(sale.hero);
    if (!hero || hero->IsDead()) return; // also if it has just been sold
    hero->GetHero().OwningPlayer->GetCurrency().AnimateAddedCurrency(ComputeSellValue(*hero), hero->GetPosition(),
                                                                     data::DeploymentPointSource::Uncategorized);
    hero->Destroy(DestroyType::Sold);
}

int CombatManager::ComputeSellValue(HeroUnit& hero)
{
    const double more = std::trunc(hero.GetStatValue(StatTypes::SellValueIncrease));
    int value = ToInteger(hero.GetHero().HeroData->Sell + more);
    if (_context.GetSimController().GetWaveStarted() &&
        !hero.GetStatusEffects().CombatFlagActive(data::StatusCombatEffects::IgnoreSellPenalty))
        value = ToInteger(std::ceil(hero.GetCurrentPercentHealth() * static_cast<float>(value)));
    ForEachProcessor(hero.GetEntityHandle(),
                     [&](ICombatValueProcessor& processor) { value = processor.ProcessSellValue(value); });
    return value;
}

void CombatManager::WipeEnemies(const EntityHandles& creeps)
{
    const auto inPlay = _context.GetScratchLists().Take<CreepUnit*>();
    _context.GetEntitySystem().GetActiveEntities(*inPlay);
    for (CreepUnit* creep : *inPlay)
    {
        if (std::ranges::find(creeps, creep->GetEntityHandle()) == creeps.end()) continue;
        const Vec3 pos = creep->GetPosition();
        creep->TurnImmediate({0 - pos.x, 7 - pos.z});
        creep->Destroy(DestroyType::Wiped);
    }
}

// Processors

void CombatManager::AddProcessor(EntityHandle owner, ICombatValueProcessor& processor)
{
    _processors[owner].push_back(&processor);
}

void CombatManager::RemoveProcessor(EntityHandle owner, ICombatValueProcessor& processor)
{
    if (auto* all = _processors.Find(owner)) std::erase(*all, &processor);
}

float CombatManager::ProcessCritChanceValue(EntityHandle owner, float chance)
{
    ForEachProcessor(owner, [&](ICombatValueProcessor& processor) { chance = processor.ProcessCritChance(chance); });
    return chance;
}

bool CombatManager::TryEvade(EntityHandle target, SkillContextHandle from, data::LogicStepTypes step)
{
    const SkillContextBase* skill = _context.GetSkillContextSystem().GetActiveContext(from);
    if (!skill || !skill->IsOfAction() || skill->GetHostSkillSourceHandle() == target) return false;
    return _evasion.TryEvade(target, from, step);
}
} // namespace sim
