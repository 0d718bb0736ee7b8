#include "KeltoSimulation/skills/AffectorSystem.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/frames/SimViewDataCollector.h"
#include "KeltoSimulation/targeting/Targeting.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include "KeltoSimulation/time/Ticker.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>

namespace sim
{
static bool Contains(const EntityHandles& list, EntityHandle entity)
{
    return std::ranges::find(list, entity) != list.end();
}

// One area. The object is reused for later areas: after firing an event, check whether the id is still the same.
class AffectorSystem::Affector final : public ITimeStreamSubscriber
{
  public:
    Affector(ISimContext& context, AffectorSystem& system) : _context(context), _system(system) {}

    void Start(std::uint32_t id, Vec2 center, const AffectorShape& shape, float duration, TimeStreamHandle stream)
    {
        _id = id;
        _isExpiring = false;
        _center = center;
        _shape = shape;
        _filters = nullptr;
        _maxDuration = duration;
        _timeSpentActive = 0;
        _ticker = Ticker(0);
        _timeStream = stream;
        _targets.clear();
        _context.GetTimeSystem().Subscribe(*this, stream);
    }

    void Stop()
    {
        _id = 0;
        _context.GetTimeSystem().Unsubscribe(*this);
        if (const auto vfx = std::exchange(_vfx, {}); vfx.IsValid()) _context.GetSimViewCollectionSystem().StopVfx(vfx);
    }

    std::uint32_t GetId() const { return _id; }
    Vec2 GetCenter() const { return _center; }
    void SetInterval(float seconds) { _ticker.SetInterval(seconds); }

    void SetFilters(HostilityGroup host, const TargetFiltersData& filters, int maxTargets)
    {
        _host = host;
        _filters = &filters;
        _maxTargets = maxTargets;
    }

    void StartVfx(const std::string& address)
    {
        _vfx = _context.GetSimViewCollectionSystem().StartVfx(
            {.assetAddress = address, .position = {_center.x, 0, _center.y}, .timeStream = _timeStream});
    }

    void ProcessTime(float dt) override
    {
        const std::uint32_t id = _id;
        _timeSpentActive += dt;
        const bool isIntervalStep = _ticker.ProgressTimeAndGetTicks(dt) > 0;
        const auto before = _context.GetScratchLists().Take<EntityHandle>();
        const auto now = _context.GetScratchLists().Take<EntityHandle>();
        *before = _targets;
        CollectTargets();
        *now = _targets;

        EventHub& hub = _context.GetEventHub();
        for (const EntityHandle target : *now)
        {
            if (!Contains(*before, target)) AffectorTargetEnterEvent::Fire(hub, id, target);
            if (_id != id) return;
            if (isIntervalStep) AffectorTargetIntervalEvent::Fire(hub, id, target);
            if (_id != id) return;
        }
        for (const EntityHandle target : *before)
        {
            if (Contains(*now, target) || !_context.GetEntitySystem().IsInPlay(target)) continue;
            AffectorTargetExitEvent::Fire(hub, id, target);
            if (_id != id) return;
        }
        if (_maxDuration > 0 && _timeSpentActive > _maxDuration) Expire();
    }

    void Expire()
    {
        if (std::exchange(_isExpiring, true)) return;
        const std::uint32_t id = _id;
        const auto targets = _context.GetScratchLists().Take<EntityHandle>();
        *targets = _targets;
        for (const EntityHandle target : *targets)
        {
            AffectorTargetExitEvent::Fire(_context.GetEventHub(), id, target);
            if (_id != id) return;
        }
        _system.Destroy(id);
        AffectorExpireEvent::Fire(_context.GetEventHub(), id);
    }

  private:
    void CollectTargets()
    {
        const auto layer = KeltoPhysicsLayers::EntityTargeting;
        if (const auto* circle = std::get_if<AffectorCircle>(&_shape))
            TargetingQuery::FindTargetsInRadius(_context, layer, _center, circle->radius, _targets);
        else if (const auto* box = std::get_if<AffectorBox>(&_shape))
            TargetingQuery::FindTargetsInAABB(_context, layer, _center, box->size, _targets);
        else if (const auto* grid = std::get_if<AffectorGrid>(&_shape))
            TargetingQuery::FindTargetsInGrid(_context, layer, _center, *grid->range, grid->facing, _targets);
        if (_filters)
            TargetPrioritizer::FilterAndPrioritize(_context, _host, *_filters, _maxTargets,
                                                   Vec3{_center.x, 0, _center.y}, _targets);
    }

    ISimContext& _context;
    AffectorSystem& _system;
    std::uint32_t _id = 0; // 0 while the object is unused
    bool _isExpiring = false;
    Vec2 _center;
    AffectorShape _shape;
    HostilityGroup _host{};
    const TargetFiltersData* _filters = nullptr; // null: all units count
    int _maxTargets = 0;
    float _maxDuration = 0; // seconds
    float _timeSpentActive = 0;
    Ticker _ticker{0};
    SimVfxCallHandle _vfx;
    TimeStreamHandle _timeStream;
    EntityHandles _targets; // the units inside at the last step
};

AffectorSystem::AffectorSystem(ISimContext& context) : _context(context) {}

AffectorSystem::~AffectorSystem() = default;

AffectorSystem::Affector* AffectorSystem::Find(std::uint32_t affector) const
{
    const auto found = std::ranges::find(_active, affector, &Affector::GetId);
    return found == _active.end() ? nullptr : *found;
}

std::uint32_t AffectorSystem::Create(Vec2 center, const AffectorShape& shape, float duration, TimeStreamHandle stream)
{
    if (_unused.empty()) _unused.push_back(_affectors.emplace_back(std::make_unique<Affector>(_context, *this)).get());
    Affector& affector = *_unused.back();
    _unused.pop_back();
    _active.push_back(&affector);
    affector.Start(_nextId, center, shape, duration, stream);
    return _nextId++;
}

void AffectorSystem::AddFiltering(std::uint32_t id, EntityHandle host, const TargetFiltersData& filters,
                                  const SkillContextBase* context)
{
    Affector* affector = Find(id);
    if (!affector) return;
    const auto team = _context.GetEntitySystem().GetEntityTeam(host);
    if (!team) return Logger::Error("Cannot add affector filtering, failed to find team for host", Owner::Tag10);
    const float maxTargets = _context.GetEntitySystem().ExtractFloatData(host, filters.MaxTargets, context);
    affector->SetFilters(*team, filters, ToInteger(maxTargets));
}

void AffectorSystem::SetInterval(std::uint32_t id, float seconds)
{
    if (Affector* affector = Find(id)) affector->SetInterval(seconds);
}

void AffectorSystem::AddVisual(std::uint32_t id, const std::string& vfxAddress)
{
    Affector* affector = Find(id);
    if (affector && !vfxAddress.empty()) affector->StartVfx(vfxAddress);
}

std::optional<Vec2> AffectorSystem::GetAffectorPos(std::uint32_t id) const
{
    const Affector* affector = Find(id);
    return affector ? std::optional(affector->GetCenter()) : std::nullopt;
}

void AffectorSystem::Expire(std::uint32_t id)
{
    if (Affector* affector = Find(id)) affector->Expire();
}

void AffectorSystem::Destroy(std::uint32_t id)
{
    Affector* affector = Find(id);
    if (!affector) return;
    std::erase(_active, affector);
    affector->Stop();
    _unused.push_back(affector);
}

void AffectorSystem::DestroyAllAffectors()
{
    while (!_active.empty()) Destroy(_active.front()->GetId());
}
} // namespace sim
