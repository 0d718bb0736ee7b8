#include "KeltoSimulation/skills/EntityAction.h"
#include "KeltoRules/GridRanges.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
EntityAction::EntityAction(ISimContext& context, IEntity& entity, const ActionData& data)
    : _context(context), _entity(entity), _actionData(data),
      _mana(data.UsesMana ? std::make_unique<ManaCollector>(context, *this, data.ManaConfig) : nullptr),
      _targets(data.AutoTargetsEntities() ? std::make_unique<TargetTracker>(context, entity, data) : nullptr),
      _phases(context, *this, _targets.get())
{
    LevelRestartedEvent::RegisterListener<&EntityAction::HandleRestart>(context.GetEventHub(), this);
    EntityEnteredPlay::RegisterListener<&EntityAction::HandleEntityEnterPlay>(context.GetEventHub(), this);
}

EntityAction::~EntityAction()
{
    _context.GetSkillContextSystem().ForgetSkill(*this);
}

void EntityAction::HandleEntityEnterPlay(EntityHandle entity)
{
    if (_context.GetEntitySystem().GetActiveEntity(entity) != &_entity) return;
    _ownerHandle = entity;
    _cooldown.SetCooldown(_context.GetEntitySystem().ExtractFloatData(entity, _actionData.Cooldown));
    const SkillHandle skill = _context.GetSkillContextSystem().RegisterSkill(*this, entity);
    if (!skill.IsValid()) return Logger::Error("Failed to register action", Owner::Tag10);
    _skillHandle = skill;
}

bool EntityAction::ReadyWithTargets() const
{
    return _entity.IsActionable() && !IsActive() && (!_mana || _mana->ManaReqsMet()) && _cooldown.IsReady() &&
           (!_targets || _actionData.PhaseData.UseTargetingBuffer || _targets->MeetsTargetingRequirements());
}

void EntityAction::Execute(const ActionExecutionParams& params)
{
    if (_targets) _targets->CancelOverrideTargeting();
    if (_targets && params.Target) _targets->OverrideTargeting(*params.Target);
    // Beginning an execution runs scripts, since they decide about critical hits.
    const CombatManager::Exchange exchange(_context.GetCombatManager(), _actionData.ScriptSourceId);
    if (!exchange.GoesOn() || IsActive() || (!params.IgnoreReqs && !ReadyWithTargets())) return;

    const TimeStreamHandle stream = _context.GetTimeSystem().GenerateTimeStream();
    const ActionContext* script =
        _context.GetSkillContextSystem().CreateActionContext(_skillHandle, stream, params.Crit);
    if (!script)
    {
        _context.GetTimeSystem().DestroyTimeStream(stream);
        return Logger::Error("Failed to create skill context", Owner::Tag10);
    }
    const SkillContextHandle context = script->GetHandle();
    if (IsActive()) return _context.GetSkillContextSystem().ExpireContext(context); // its script has begun the action
    _phases.Start(context);
    TryLaunchCamSequence(context, stream);
}

void EntityAction::TryLaunchCamSequence(SkillContextHandle context, TimeStreamHandle timeStream)
{
    if (!_isCamSequenceTrigger || _actionData.IsAutocast) return;
    if (_context.GetSimController().GetMode() != GameMode::SinglePlayer) return;
    _context.GetTimeSystem().SetIsolationTrigger({.Context = context,
                                                  .Action = _skillHandle,
                                                  .Hero = _ownerHandle,
                                                  .Linger = _actionData.SloMoExtensionData.RawValue},
                                                 {static_cast<HeroUnit&>(_entity).GetTimeStream(), timeStream});
}

void EntityAction::Update(float dt)
{
    _phases.Update(dt);
    if (_mana) _mana->Update(dt);
    const bool isReady = _cooldown.IsReady();
    if (isReady && !_cooldownWasReady) ActionCooldownReadyEvent::Fire(_context.GetEventHub(), *this);
    _cooldownWasReady = isReady;
    _cooldown.Update(dt);
}

void EntityAction::Reset()
{
    if (_mana) _mana->Reset();
    Interrupt();
}

std::optional<Vec2> EntityAction::GetPreferredDirection() const
{
    if (_actionData.LockTurning)
    {
        if (_entity.GetType() != EntityType::Hero) return Vec2{1, 0};
        return GridMath::GetFacingXZDirection(static_cast<const HeroUnit&>(_entity).GetSpawnedFacing());
    }
    const auto target = _phases.GetTargetLockPos();
    if (!target) return {};
    const Vec3 pos = _entity.GetPosition();
    return *target - Vec2{pos.x, pos.z};
}
} // namespace sim
