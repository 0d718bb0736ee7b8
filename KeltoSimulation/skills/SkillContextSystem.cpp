#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoRules/HeroVariables.h"
#include "KeltoSimulation/combat/StatusEffects.h"
#include "KeltoSimulation/skills/PassiveSkills.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
SkillContextSystem::SkillContextSystem(ISimContext& context) : _context(context)
{
    EventHub& hub = context.GetEventHub();
    EntityLeavingPlay::RegisterListener<&SkillContextSystem::HandleEntityLeavingPlay>(hub, this);
    LevelRestartedEvent::RegisterListener<&SkillContextSystem::HandleRestart>(hub, this);
    HeroProgModifiedEvent::RegisterListener<&SkillContextSystem::HandleHeroProgModified>(hub, this);
    context.GetTimeSystem().Subscribe(*this);
}

// Skills

SkillHandle SkillContextSystem::RegisterSkill(ISkill& skill, EntityHandle host)
{
    if (!skill.GetOwnerHandle().IsValid() || !skill.GetSourceEntityHandle().IsValid()) return {};
    const auto handle = _skillIds.Next([this](SkillHandle used) { return GetActiveSkill(used) != nullptr; });
    _skills[handle] = {.skill = &skill, .data = &skill.GetSkillData(), .host = host, .owner = skill.GetOwnerHandle()};
    _registered.push_back(handle);
    UpdateChargeData(handle);
    return handle;
}

void SkillContextSystem::ForgetSkill(const ISkill& skill)
{
    for (const SkillHandle handle : _registered)
    {
        Skill& known = _skills[handle];
        if (known.skill != &skill) continue;
        known.skill = nullptr;
        _someLeave = true;
    }
}

void SkillContextSystem::HandleEntityLeavingPlay(EntityHandle entity)
{
    for (const SkillHandle handle : _registered)
        if (Skill& skill = _skills[handle]; skill.host == entity) skill.isLeaving = _someLeave = true;
}

ISkill* SkillContextSystem::GetActiveSkill(SkillHandle handle) const
{
    const Skill* skill = _skills.Find(handle);
    return skill ? skill->skill : nullptr;
}

const SkillContextSystem::Skill& SkillContextSystem::Known(SkillHandle handle) const
{
    const Skill* skill = _skills.Find(handle);
    if (!skill || !skill->data) throw std::out_of_range("There is no such skill");
    return *skill;
}

// Contexts

template <class Context>
Context& SkillContextSystem::Take(Contexts& pool)
{
    if (pool.empty())
    {
        pool.push_back(_allContexts.emplace_back(std::make_unique<Context>(_context)).get());
        pool.back()->_pool = &pool;
    }
    auto& context = static_cast<Context&>(*pool.back());
    pool.pop_back();
    return context;
}

SkillContextHandle SkillContextSystem::Begin(SkillContextBase& context, SkillHandle skill)
{
    const auto handle = _contextIds.Next([this](SkillContextHandle used) { return GetActiveContext(used) != nullptr; });
    _contexts[handle] = &context;
    _active.push_back(&context);
    _skills[skill].contextCount++;
    return handle;
}

ActionContext* SkillContextSystem::CreateActionContext(SkillHandle owner, TimeStreamHandle timeStream,
                                                       ActionExecutionParams::CritMode crit)
{
    const ISkill* skill = GetActiveSkill(owner);
    if (!skill) return nullptr;
    auto& context = Take<ActionContext>(_unusedActions);
    context.Start(static_cast<const IAction&>(*skill), Begin(context, owner), timeStream, crit);
    return &context;
}

template <class Context>
Context* SkillContextSystem::Register(Contexts& pool, const PassiveData& script, EntityHandle owner,
                                      EntityHandle source)
{
    auto& context = Take<Context>(pool);
    context._skillData = &script;
    context._owner = owner;
    context._source = source;
    context._hostSkill = RegisterSkill(context, owner);
    if (context._hostSkill.IsValid()) return &context;
    pool.push_back(&context);
    Logger::Error("Failed to register passive skill", Owner::Tag10, {{"skillId", script.NameId}});
    return nullptr;
}

UnitPassiveSkillContext* SkillContextSystem::StartPassive(const PassiveData& script, EntityHandle unit,
                                                          const StatusEffectApplication* effect,
                                                          const data::TraitsDataT* trait)
{
    const EntityHandle source = effect ? effect->GetApplicationContext().sourceEntity : unit;
    auto* context = Register<UnitPassiveSkillContext>(_unusedPassives, script, unit, source);
    if (context) context->Start(Begin(*context, context->GetSkillHandle()), effect, trait);
    return context;
}

RuneTileSkillContext* SkillContextSystem::StartRune(const PassiveData& script, EntityHandle rune)
{
    auto* context = Register<RuneTileSkillContext>(_unusedRunes, script, rune, rune);
    if (context) context->Start(Begin(*context, context->GetSkillHandle()));
    return context;
}

void SkillContextSystem::StartProjectileSkill(const PassiveData& script, SkillContextBase& from,
                                              ProjectileHandle projectile, bool copyVariables)
{
    const EntityHandle source = from.GetValues().GetEntityVar(data::EntityContextVariables::SourceEntity);
    auto* context = Register<ProjectileSkillContext>(_unusedProjectiles, script, source, source);
    if (context) context->Start(Begin(*context, context->GetSkillHandle()), from, projectile, copyVariables);
}

SkillContextBase* SkillContextSystem::GetActiveContext(SkillContextHandle handle) const
{
    SkillContextBase* const* context = _contexts.Find(handle);
    return context ? *context : nullptr;
}

void SkillContextSystem::ExpireContext(SkillContextHandle handle)
{
    if (SkillContextBase* context = GetActiveContext(handle)) Expire(*context);
}

void SkillContextSystem::Expire(SkillContextBase& context)
{
    _contexts[context.GetHandle()] = nullptr;
    std::erase(_active, &context);
    Skill& skill = _skills[context.GetHostSkillHandle()];
    skill.contextCount--;
    if (!context.IsOfAction())
    {
        skill.skill = nullptr; // the context was also the skill
        _someLeave = true;
    }
    context.Expire();
    _expired.push_back(&context);
}

void SkillContextSystem::ProcessTime(float dt)
{
    for (SkillContextBase* context : _expired) context->_pool->push_back(context);
    _expired.clear();
    for (std::size_t i = _active.size(); i-- > 0;)
    {
        SkillContextBase& context = *_active[i];
        const bool isOver = context.ReadyToExpire() || !GetActiveSkill(context.GetHostSkillHandle());
        if (isOver && !context.HasOutstandingLogic()) Expire(context);
    }

    for (const SkillHandle handle : _regenerating)
    {
        const Skill& skill = _skills[handle];
        if (_context.GetEntitySystem().IsInPlay(skill.owner))
            SetChargeValue(handle, skill.charges + skill.chargesPerSecond * dt);
    }

    if (!std::exchange(_someLeave, false)) return;
    std::erase_if(_registered, [this](SkillHandle handle) {
        Skill& skill = _skills[handle];
        const bool isGone = !skill.skill || (skill.isLeaving && skill.contextCount == 0);
        if (isGone)
            skill.skill = nullptr;
        else if (skill.isLeaving)
            _someLeave = true;
        return isGone;
    });
    std::erase_if(_regenerating, [this](SkillHandle handle) { return !GetActiveSkill(handle); });
}

void SkillContextSystem::HandleRestart()
{
    for (const SkillHandle handle : _registered) _skills[handle].charges = 0;
    for (std::size_t i = _active.size(); i-- > 0;)
        if (_active[i]->_pool != &_unusedRunes) Expire(*_active[i]);
}

// Charges

void SkillContextSystem::UpdateChargeData(SkillHandle handle)
{
    Skill& skill = _skills[handle];
    skill.maxCharges = ToInteger(GetFloatDataValue(skill.owner, skill.data->MaxCharges));
    skill.chargesPerSecond = GetFloatDataValue(skill.owner, skill.data->ChargeRegenRate);
    SetChargeValue(handle, skill.charges);
    std::erase(_regenerating, handle);
    if (skill.chargesPerSecond != 0) _regenerating.push_back(handle);
}

float SkillContextSystem::GetFloatDataValue(EntityHandle owner, const FloatData& data) const
{
    if (!data.UseSkillProfileVariable) return data.RawValue;
    const HeroIdentity* hero = _context.GetEntitySystem().TryGetEntityInfo(owner);
    if (!hero || !*hero) return 0;
    return _context.GetVarSystem().TryGetFloatVar(data.VariableName, *hero->HeroInstance).value_or(0);
}

void SkillContextSystem::HandleHeroProgModified(HeroUnit& hero)
{
    for (const SkillHandle handle : _registered)
        if (_skills[handle].owner == hero.GetEntityHandle()) UpdateChargeData(handle);
}

void SkillContextSystem::SetChargeValue(SkillHandle handle, float value)
{
    Skill& skill = _skills[handle];
    skill.charges = Max(0.0f, Min(value, static_cast<float>(skill.maxCharges)));
}

float SkillContextSystem::GetChargeCount(SkillHandle handle) const
{
    const Skill* skill = _skills.Find(handle);
    return skill ? skill->charges : 0;
}

float SkillContextSystem::GetMaxCharges(SkillHandle handle) const
{
    const Skill* skill = _skills.Find(handle);
    return skill ? static_cast<float>(skill->maxCharges) : 0;
}
} // namespace sim
