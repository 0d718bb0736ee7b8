#include "KeltoSimulation/units/PassivesController.h"
#include "KeltoSimulation/combat/StatusEffects.h"
#include "KeltoSimulation/skills/PassiveSkills.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/IUnit.h"

namespace sim
{
PassivesController::PassivesController(ISimContext& context, IUnit& unit) : _context(context), _unit(unit)
{
    EventHub& hub = context.GetEventHub();
    StatusEffectAppliedEvent::RegisterListener<&PassivesController::HandleStatusEffectApplied>(hub, this);
    StatusEffectExpiredEvent::RegisterListener<&PassivesController::HandleStatusEffectExpired>(hub, this);
}

void PassivesController::AddInnate(const std::string& key, const PassiveData* script, const data::TraitsDataT* trait)
{
    if (script && std::ranges::find(_innate, key, &Innate::key) == _innate.end())
        _innate.push_back({key, script, trait});
}

void PassivesController::StartInnate()
{
    for (const Innate& innate : _innate)
        if (const auto* context = _context.GetSkillContextSystem().StartPassive(*innate.script, _unit.GetEntityHandle(),
                                                                                nullptr, innate.trait))
            _passives.push_back({innate.key, context->GetHandle()});
}

UnitPassiveSkillContext* PassivesController::GetContext(const Passive& passive) const
{
    return static_cast<UnitPassiveSkillContext*>(_context.GetSkillContextSystem().GetActiveContext(passive.context));
}

UnitPassiveSkillContext* PassivesController::GetActivePassive(std::string_view key) const
{
    for (const Passive& passive : _passives)
        if (passive.key == key && !passive.isEnding) return GetContext(passive);
    return nullptr;
}

// Updates the passives, any of which may add others or end them all.
void PassivesController::UpdateActivity(float dt)
{
    std::erase_if(_passives, [this](const Passive& passive) { return !GetContext(passive); });
    for (std::size_t i = _passives.size(); i-- > 0;)
        if (i < _passives.size())
            if (UnitPassiveSkillContext* context = GetContext(_passives[i])) context->Advance(dt);
    for (std::size_t i = 0; i < _passives.size(); i++)
        if (_passives[i].isEnding)
            if (UnitPassiveSkillContext* context = GetContext(_passives[i])) context->RunExpireLogic();
}

void PassivesController::Reset()
{
    while (!_passives.empty())
    {
        const SkillContextHandle context = _passives.back().context;
        _passives.pop_back();
        _context.GetSkillContextSystem().ExpireContext(context);
    }
}

void PassivesController::HandleStatusEffectApplied(IUnit& unit, StatusEffectApplication& application)
{
    const StatusEffectDefinition& effect = application.GetDefinition();
    if (&unit != &_unit || !effect.PassiveSkillLogic || GetActivePassive(effect.Id)) return;
    const auto* context =
        _context.GetSkillContextSystem().StartPassive(*effect.PassiveSkillLogic, unit.GetEntityHandle(), &application);
    if (!context) return;
    const bool hasExpired = !unit.GetStatusEffects().IsAffectedBy(effect); // its first steps may have ended it
    _passives.push_back({effect.Id, context->GetHandle(), hasExpired});
}

void PassivesController::HandleStatusEffectExpired(IUnit& unit, StatusEffectApplication& application)
{
    if (&unit != &_unit) return;
    for (Passive& passive : _passives)
        if (passive.key == application.GetDefinition().Id) passive.isEnding = true;
}
} // namespace sim
