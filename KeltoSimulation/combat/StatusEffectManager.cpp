#include "KeltoRules/Events.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/combat/StatusEffects.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/frames/SimViewDataCollector.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include "KeltoSimulation/units/IUnit.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Sort.h"
#include <algorithm>

namespace sim
{
using data::StatusCombatEffects;

static constexpr double removedNow = std::numeric_limits<double>::lowest();
static constexpr double rounding = 0.001; // without it, effects that end with a tick might last one tick longer

double StatusEffectApplication::GetLastApplicationTime() const
{
    return _stacks.empty() ? removedNow : _stacks.back().startTime;
}

double StatusEffectApplication::GetEndTime() const
{
    double end = removedNow;
    for (const Stack& stack : _stacks) end = Max(end, stack.endTime);
    return end;
}

double StatusEffectManager::Now() const
{
    return _context.GetTimeSystem().ElapsedSimTime();
}

StatusEffectApplication* StatusEffectManager::Find(const StatusEffectDefinition& effect) const
{
    for (const auto& application : _active)
        if (application->_definition == &effect) return application.get();
    return nullptr;
}

bool StatusEffectManager::IsActive(const StatusEffectApplication& application) const
{
    return std::ranges::find(_active, &application, &std::unique_ptr<StatusEffectApplication>::get) != _active.end();
}

// Applying and ending effects

void StatusEffectManager::ApplyStatusEffect(const StatusEffectDefinition& effect,
                                            const StatusApplicationContext& source, int stacks, float duration)
{
    const CombatManager::Exchange exchange(_context.GetCombatManager(), effect.Id);
    if (!exchange.GoesOn() || stacks <= 0 || ApproxEqual(duration, 0) || _unit.IsDead()) return;
    if (StatusEffectApplication* current = Find(effect))
    {
        AddStacks(*current, source, stacks, duration);
        if (effect.StackTiming == data::StatusEffectStackTiming::Refreshing && IsActive(*current))
            Refresh(*current, duration);
    }
    else
    {
        StatusEffectApplication& begun = Begin(effect);
        AddStacks(begun, source, stacks, duration);
        if (IsActive(begun)) // its change of stats may have ended it
        {
            StartVfx(begun);
            StatusEffectAppliedEvent::Fire(_context.GetEventHub(), _unit, begun);
        }
    }
    if (effect.HasCombatEffect(StatusCombatEffects::Stun))
        StunApplicationEvent::Fire(_context.GetEventHub(), _unit, duration,
                                   CombatFlagActive(StatusCombatEffects::StunImmunity));
    UpdateCombatFlags();
    UpdateMorph();
}

StatusEffectApplication& StatusEffectManager::Begin(const StatusEffectDefinition& effect)
{
    if (_unused.empty()) _unused.push_back(std::make_unique<StatusEffectApplication>());
    StatusEffectApplication& application = *_active.emplace_back(std::move(_unused.back()));
    _unused.pop_back();
    application._definition = &effect;
    application._startTime = Now();
    return application;
}

// Renews an effect: all its stacks now end together, and never sooner than before.
void StatusEffectManager::Refresh(StatusEffectApplication& application, float duration)
{
    const double now = Now();
    const double end =
        duration < 0 ? StatusEffectApplication::endless : now + Max<double>(application.GetEndTime() - now, duration);
    for (auto& stack : application._stacks) stack.endTime = end;
    StatusEffectRefreshedEvent::Fire(_context.GetEventHub(), _unit, application);
}

void StatusEffectManager::Expire(StatusEffectApplication& application)
{
    const auto place = std::ranges::find(_active, &application, &std::unique_ptr<StatusEffectApplication>::get);
    if (place == _active.end()) return;
    _expired.push_back(std::move(*place));
    _active.erase(place);
    RemoveStacks(application, std::numeric_limits<double>::infinity());
    if (application._vfx.IsValid()) _context.GetSimViewCollectionSystem().StopVfx(std::exchange(application._vfx, {}));
    UpdateCombatFlags();
    UpdateMorph();
    StatusEffectExpiredEvent::Fire(_context.GetEventHub(), _unit, application);
}

void StatusEffectManager::UpdateActivity()
{
    if (_active.empty() && _expired.empty()) return;
    std::ranges::move(_expired, std::back_inserter(_unused));
    _expired.clear();

    const auto ended = _context.GetScratchLists().Take<StatusEffectApplication*>();
    for (std::size_t i = 0; i < _active.size(); i++)
    {
        StatusEffectApplication& application = *_active[i];
        RemoveStacks(application, Now() + rounding);
        if (application._stacks.empty()) ended->push_back(&application);
    }
    for (StatusEffectApplication* application : *ended)
        if (application->_stacks.empty()) Expire(*application); // if not, the end of another effect has renewed it
    UpdateTimer();
}

void StatusEffectManager::StartVfx(StatusEffectApplication& application)
{
    const StatusEffectDefinition& effect = *application._definition;
    if (effect.VfxAsset.empty()) return;
    application._vfx = _context.GetSimViewCollectionSystem().StartVfx(
        {.assetAddress = effect.VfxAsset,
         .binding = VfxEntityBinding{.boneMarker = effect.VfxBone,
                                     .entityHandle = _unit.GetEntityHandle(),
                                     .trackBoneRot = effect.TrackBoneRotation}});
}

// Stacks

void StatusEffectManager::AddStacks(StatusEffectApplication& application, const StatusApplicationContext& source,
                                    int stacks, float duration)
{
    const StatusEffectDefinition& effect = *application._definition;
    const HeroIdentity* who = _context.GetEntitySystem().TryGetEntityInfo(source.sourceEntity);
    const HeroSnapshot* hero = who ? who->HeroInstance : nullptr;
    const SkillContextBase* skill = nullptr;
    if (source.sourceSkillContext.IsValid())
        skill = _context.GetSkillContextSystem().GetActiveContext(source.sourceSkillContext);

    application._source = source;
    application._stackingCap = effect.GetStackingCap(hero, skill);
    const int count = std::min(stacks, application._stackingCap - application.GetStackCount());
    if (count <= 0) return;

    static const StatValues none;
    if (!who) Logger::Error("Failed to get stat values for status effect application!", Owner::Tag10);
    const StatValues& stats = who ? effect.GetStats(hero, skill) : none;
    for (const auto& value : stats) _unit.GetStats().AddExternalStatSource(value, count);
    const double end = duration < 0 ? StatusEffectApplication::endless : Now() + duration;
    application._stacks.insert(application._stacks.end(), static_cast<std::size_t>(count), {Now(), end, &stats});
    if (!IsActive(application)) RemoveStacks(application, std::numeric_limits<double>::infinity());
}

// Removes the stacks that end by `endTime`. Those with the same stats are removed together.
void StatusEffectManager::RemoveStacks(StatusEffectApplication& application, double endTime)
{
    auto& stacks = application._stacks;
    const auto isOver = [endTime](const auto& stack) { return !(stack.endTime > endTime); };
    for (auto over = std::ranges::find_if(stacks, isOver); over != stacks.end();
         over = std::ranges::find_if(stacks, isOver))
    {
        const StatValues& stats = *over->stats;
        const auto count =
            std::erase_if(stacks, [&](const auto& stack) { return stack.stats == &stats && isOver(stack); });
        for (const auto& value : stats) _unit.GetStats().RemoveStatSource(*value, static_cast<int>(count));
    }
}

void StatusEffectManager::RemoveOldestStacks(StatusEffectApplication& application, int stacks)
{
    const int count = application.GetStackCount();
    if (stacks < 0 || stacks > count) stacks = count;
    for (int i = 0; i < stacks; i++) application._stacks[static_cast<std::size_t>(i)].endTime = removedNow;
    RemoveStacks(application, removedNow);
}

void StatusEffectManager::ModifyDuration(StatusEffectApplication& application, float delta)
{
    if (application.DurationIsInfinite()) return;
    for (auto& stack : application._stacks) stack.endTime += delta;
}

// Requests to remove or change effects

void StatusEffectManager::RemoveStatusEffect(const StatusEffectDefinition& effect)
{
    if (StatusEffectApplication* application = Find(effect)) Expire(*application);
}

void StatusEffectManager::RemoveStatusEffectStacks(const StatusEffectDefinition& effect, int stacks)
{
    StatusEffectApplication* application = Find(effect);
    if (application && stacks > 0) RemoveOldestStacks(*application, stacks);
}

void StatusEffectManager::ModifyStatusDuration(const StatusEffectDefinition& effect, float delta)
{
    StatusEffectApplication* application = Find(effect);
    if (application && !_unit.IsDead()) ModifyDuration(*application, delta);
}

void StatusEffectManager::RemoveAllStatusEffects(bool includeDeathPersist)
{
    const auto leaving = _context.GetScratchLists().Take<StatusEffectApplication*>();
    for (const auto& application : _active)
        if (includeDeathPersist || !application->_definition->HasCombatEffect(StatusCombatEffects::PersistDeath))
            leaving->push_back(application.get());
    for (StatusEffectApplication* application : *leaving) Expire(*application);
    UpdateTimer(); // now, since the effects of a dead unit aren't updated
}

void StatusEffectManager::RemoveStacksForAnyMatchedTag(const Tags& tags, int stacks)
{
    for (std::size_t i = 0; i < _active.size(); i++)
    {
        StatusEffectApplication& application = *_active[i];
        for (const std::string& tag : tags)
            if (application._definition->HasTag(tag)) RemoveOldestStacks(application, stacks);
    }
}

void StatusEffectManager::ModifyStatusDurationForAnyMatchedTag(const Tags& tags, float delta)
{
    for (const auto& application : _active)
        for (const std::string& tag : tags)
            if (application->_definition->HasTag(tag)) ModifyDuration(*application, delta);
}

void StatusEffectManager::ExpireMostRecentForAnyMatchedTag(const Tags& tags, int maxEffects)
{
    const auto matches = _context.GetScratchLists().Take<StatusEffectApplication*>();
    for (const auto& application : _active)
        for (const std::string& tag : tags)
            if (application->_definition->HasTag(tag)) matches->push_back(application.get());
    Sort(*matches, [](const StatusEffectApplication* a, const StatusEffectApplication* b) {
        return a->GetLastApplicationTime() > b->GetLastApplicationTime();
    });
    if (maxEffects > 0 && std::ssize(*matches) > maxEffects) matches->resize(static_cast<std::size_t>(maxEffects));
    for (StatusEffectApplication* application : *matches) Expire(*application);
}

// The combined result of all effects

void StatusEffectManager::UpdateCombatFlags()
{
    const StatusCombatEffects before = std::exchange(_combatFlags, StatusCombatEffects::None);
    for (const auto& application : _active) _combatFlags |= application->_definition->CombatEffects;

    const StatusCombatEffects now = _combatFlags; // listeners may change _combatFlags
    const auto has = [](StatusCombatEffects flags, StatusCombatEffects flag) { return (flags & flag) == flag; };
    const bool isStunned = has(now, StatusCombatEffects::Stun);
    const bool isInvisible = has(now, StatusCombatEffects::Invisible);
    if (isStunned != has(before, StatusCombatEffects::Stun) && !has(now, StatusCombatEffects::StunImmunity))
        UnitStunnedEvent::Fire(_context.GetEventHub(), _unit, isStunned);
    if (isInvisible != has(before, StatusCombatEffects::Invisible))
        UnitInvisStateChangedEvent::Fire(_context.GetEventHub(), _unit, isInvisible);
}

// If several effects morph the unit, the one that was applied last decides.
void StatusEffectManager::UpdateMorph()
{
    static const std::string none;
    const StatusEffectApplication* latest = nullptr;
    for (const auto& application : _active)
    {
        if (application->_definition->MorphId.empty()) continue;
        if (!latest || application->GetLastApplicationTime() > latest->GetLastApplicationTime())
            latest = application.get();
    }
    const std::string& morphId = latest ? latest->_definition->MorphId : none;
    if (std::exchange(_morphId, morphId) != morphId)
        UnitMorphStateChangedEvent::Fire(_context.GetEventHub(), _unit, morphId);
}

int StatusEffectManager::GetStackCount(const StatusEffectDefinition& effect) const
{
    const StatusEffectApplication* application = Find(effect);
    return application ? application->GetStackCount() : 0;
}

bool StatusEffectManager::HasEffectWithTag(std::string_view tag) const
{
    return std::ranges::any_of(_active, [tag](const auto& a) { return a->_definition->HasTag(tag); });
}

bool StatusEffectManager::IsStunned() const
{
    return CombatFlagActive(StatusCombatEffects::Stun) && !CombatFlagActive(StatusCombatEffects::StunImmunity);
}

void StatusEffectManager::UpdateTimer()
{
    _timerPercent.reset();
    const StatusEffectApplication* oldest = nullptr;
    for (const auto& application : _active)
    {
        if (!application->_definition->DisplayAsTimer || application->_stacks.empty()) continue;
        if (!oldest || application->_startTime < oldest->_startTime) oldest = application.get();
    }
    if (!oldest) return;
    const double end = oldest->GetEndTime();
    _timerPercent = static_cast<float>((end - Now()) / (end - oldest->GetLastApplicationTime()));
}
} // namespace sim
