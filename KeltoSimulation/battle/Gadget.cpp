#include "KeltoSimulation/battle/Gadget.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/map/LevelMap.h"

namespace sim
{
Gadget::Gadget(ISimContext& context, Tile& tile, const data::GadgetsDataT& row, const ActionData& action,
               float attackDamage)
    : IEntity(EntityType::Gadget), _tile(tile), _data(row), _pointsToCast(ToInteger(action.CPCost.RawValue)),
      _ability(context, *this, action)
{
    _stats.AddInternalStatSource(StatTypes::AttackDamage, attackDamage);
    context.GetEntitySystem().SetEntityInPlay(*this);
    tile.SetTileObject(GetEntityHandle());
}

const std::string& Gadget::GetDataId() const
{
    return _data.Id.Str();
}

Vec3 Gadget::GetPosition() const
{
    return _tile.GetPosition();
}

void Gadget::Update(float dt)
{
    _ability.Update(dt);
}

void Gadget::Reset()
{
    _ability.Reset();
}

float Gadget::GetCooldownProgress() const
{
    return _ability.CooldownProgress();
}

bool Gadget::AbilityReady(Player& player) const
{
    return player.GetCurrency().CanAfford(_pointsToCast) && _ability.ReadyWithTargets();
}

bool Gadget::TryUseAbility(Player& player)
{
    if (!AbilityReady(player) || !player.GetCurrency().TryPurchase(_pointsToCast)) return false;
    _ability.Execute();
    return true;
}
} // namespace sim
