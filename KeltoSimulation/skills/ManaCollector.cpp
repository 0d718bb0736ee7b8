#include "KeltoSimulation/skills/ManaCollector.h"
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoRules/HeroVariables.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/HeroUnit.h"

namespace sim
{
ManaCollector::ManaCollector(ISimContext& context, const IAction& host, const ManaConfig& config)
    : _context(context), _host(host), _config(config)
{
    ActionCastEvent::RegisterListener<&ManaCollector::HandleCast>(context.GetEventHub(), this);
    UnitHealthChangedEvent::RegisterListener<&ManaCollector::HandleHealthChanged>(context.GetEventHub(), this);
}

HeroUnit* ManaCollector::GetHero() const
{
    return _context.GetEntitySystem().GetActiveEntity<HeroUnit>(_host.GetOwnerHandle());
}

// What the ability costs

int ManaCollector::GetManaReq() const
{
    const HeroIdentity* hero = _context.GetEntitySystem().TryGetEntityInfo(_host.GetOwnerHandle());
    if (!_config.UseSkillProfileVarForManaCost || !hero || !*hero) return std::max(0, _config.StaticManaCost);
    const auto cost = _context.GetVarSystem().TryGetFloatVar(_config.ManaCostVarName, *hero->HeroInstance);
    return cost ? ToInteger(Max(0.0f, *cost)) : 100;
}

float ManaCollector::GetPercentMana() const
{
    const int needed = GetManaReq();
    return needed < 1 ? 1 : _curMana / static_cast<float>(needed);
}

bool ManaCollector::ManaReqsMet() const
{
    if (!_config.RequireChargeToCast) return GetPercentMana() >= 1;
    return _context.GetSkillContextSystem().GetChargeCount(_host.GetSkillHandle()) > 0;
}

void ManaCollector::Consume()
{
    if (_config.RequireChargeToCast)
        _context.GetSkillContextSystem().ChangeChargeCount(_host.GetSkillHandle(), -1);
    else
        _curMana = 0;
}

// Where mana comes from

void ManaCollector::Gain(float amount)
{
    SkillContextSystem& skills = _context.GetSkillContextSystem();
    const auto needed = static_cast<float>(GetManaReq());
    if (!(amount > 0) || _curMana >= needed) return;
    if (_config.ConvertManaToCharges && skills.IsMaxCharges(_host.GetSkillHandle())) return;
    HeroUnit* hero = GetHero();
    if (hero && hero->GetTimerPercent() > 0.0f) return;
    const float factor = hero ? hero->GetStatValue(StatTypes::ManaRegenMult) : 0;
    const float limit = _capPercent > 0 ? Min(needed, _capPercent * needed) : needed;
    _curMana = Max(0.0f, Min(limit, _curMana + factor * amount));
    if (!_config.ConvertManaToCharges || GetPercentMana() < 1) return;
    _curMana = 0;
    skills.ChangeChargeCount(_host.GetSkillHandle(), 1);
}

void ManaCollector::Update(float dt)
{
    const bool isSandbox = _context.GetSimController().GetGameplayLevelData().SandboxMode();
    Gain((isSandbox ? 100 : _config.ManaPerSecond) * dt);
}

void ManaCollector::AddMana(float gain)
{
    if (!(gain > 0)) return;
    Gain(gain);
    ManaGainSpecialEvent::Fire(_context.GetEventHub(), _host.GetSkillHandle(), gain);
}

void ManaCollector::BurnMana(float amount)
{
    if (!(amount > 0)) return;
    _curMana = Max(0.0f, _curMana - amount);
    ManaBurnEvent::Fire(_context.GetEventHub(), _host.GetSkillHandle(), amount);
}

// Gives mana once for each execution of the basic attack. A cast of the host itself consumes the mana or a charge.
void ManaCollector::HandleCast(SkillHandle skill, SkillContextHandle context)
{
    HeroUnit* hero = GetHero();
    const ISkill* cast = _context.GetSkillContextSystem().GetActiveSkill(skill);
    if (hero && cast && cast == hero->GetBasicAttack() && context != _lastBasicAttack)
    {
        Gain(_config.ManaPerBasicAttackCast);
        _lastBasicAttack = context;
    }
    if (cast == &_host) Consume();
}

void ManaCollector::HandleHealthChanged(EntityHandle unit, float previous)
{
    if (!(unit == _host.GetOwnerHandle())) return;
    const IUnit* owner = _context.GetEntitySystem().GetActiveEntity<IUnit>(unit);
    if (owner && owner->GetCurrentHealth() < previous) Gain(_config.ManaPerAttackReceived);
}
} // namespace sim
