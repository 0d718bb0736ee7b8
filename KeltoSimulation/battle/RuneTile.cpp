#include "KeltoSimulation/battle/RuneTile.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoSimulation/frames/SimViewDataCollector.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/skills/AffectorSystem.h"
#include "KeltoSimulation/skills/PassiveSkills.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/HeroUnit.h"

namespace sim
{
using data::EntityContextVariables, data::LogicEventTypes;

RuneTile::RuneTile(ISimContext& context, Tile& tile, const data::RunesDataT& row, const PassiveData& script,
                   float attackDamage)
    : IEntity(EntityType::RuneTile), _context(context), _tile(tile), _data(row), _passiveData(script)
{
    _stats.AddInternalStatSource(StatTypes::AttackDamage, attackDamage);
    context.GetEntitySystem().SetEntityInPlay(*this);
    tile.SetTileObject(GetEntityHandle());
    Reset();
    if (!_script) return;

    StartIdleEffect();
    EventHub& hub = context.GetEventHub();
    UnitEnteredPlayEvent::RegisterListener<&RuneTile::HandleUnitEnteredPlay>(hub, this);
    UnitWillBeDestroyedEvent::RegisterListener<&RuneTile::HandleUnitWillBeDestroyed>(hub, this);
    AffectorTargetEnterEvent::RegisterListener<&RuneTile::HandleAffectorEnter>(hub, this);
    AffectorTargetExitEvent::RegisterListener<&RuneTile::HandleAffectorExit>(hub, this);
}

const std::string& RuneTile::GetDataId() const
{
    return _data.Id.Str();
}

Vec3 RuneTile::GetPosition() const
{
    return _tile.GetPosition();
}

void RuneTile::Update(float dt)
{
    if (_script) _script->Advance(dt);
}

// Starts the rune over. The area that it watches is a little larger than its tile.
void RuneTile::Reset()
{
    const Vec3 position = GetPosition();
    _context.GetAffectorSystem().Destroy(_affector);
    _affector = _context.GetAffectorSystem().Create({position.x, position.z}, AffectorBox{{1.1f, 1.1f}});
    if (_script) _context.GetSkillContextSystem().ExpireContext(_script->GetHandle());
    _script = _context.GetSkillContextSystem().StartRune(_passiveData, GetEntityHandle());
}

void RuneTile::StartIdleEffect()
{
    if (_data.PassiveVfxAddress.empty()) return;
    _context.GetSimViewCollectionSystem().StartVfx(
        {.assetAddress = _data.PassiveVfxAddress, .position = GetPosition(), .persistLevelRestart = true});
}

void RuneTile::HandleUnitEnteredPlay(EntityHandle unit)
{
    const IUnit* hero = _tile.GetOccupyingHero();
    if (!hero || !(hero->GetEntityHandle() == unit)) return;
    _script->GetValues().PushEntityVar(EntityContextVariables::HeroOccupyingRune, unit);
    _script->RunEventLogic(LogicEventTypes::OnHeroPlacedOnRune);
}

void RuneTile::HandleUnitWillBeDestroyed(EntityHandle unit, DestroyType, SkillContextHandle)
{
    const HeroUnit* hero = _context.GetEntitySystem().GetActiveEntity<HeroUnit>(unit);
    if (!hero || hero->GetTile() != &_tile) return;
    _script->RunEventLogic(LogicEventTypes::OnHeroRemovedFromRune);
    _script->GetValues().PopEntityVar(EntityContextVariables::HeroOccupyingRune);
}

void RuneTile::HandleAffector(LogicEventTypes event, std::uint32_t affector, EntityHandle entity)
{
    if (affector != _affector) return;
    const auto unit = _script->GetValues().Bind(EntityContextVariables::UnitCollidingWithRune, entity);
    _script->RunEventLogic(event);
}

void RuneTile::HandleAffectorEnter(std::uint32_t affector, EntityHandle entity)
{
    HandleAffector(LogicEventTypes::OnEntityEnteredRuneCollider, affector, entity);
}

void RuneTile::HandleAffectorExit(std::uint32_t affector, EntityHandle entity)
{
    HandleAffector(LogicEventTypes::OnEntityExitedRuneCollider, affector, entity);
}
} // namespace sim
