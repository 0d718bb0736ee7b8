#include "KeltoSimulation/battle/CombatCurrency.h"
#include "KeltoGameDataTypes/SimDefs.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoRules/Events.h"
#include "KeltoSimulation/DataSets.h"
#include "KeltoSimulation/ISimContext.h"
#include <algorithm>

namespace sim
{
CombatCurrency::CombatCurrency(ISimContext& context, const GameplayLevelData& level, int playerIndex,
                               PlayerHandle player)
    : _context(context), _player(player), _cap(level.CurrencyCap()),
      _startingCurrency(level.StartingCurrency(playerIndex)),
      _maxSendMoreCharges(Constants(context.GetGameDataProvider()).GetPvpSendMoreMaxCharges()),
      _current(_startingCurrency), _income(60 / level.DeploymentEnergyRegenPerMinute(playerIndex)),
      _sendMore(Constants(context.GetGameDataProvider()).GetPvpSendMoreCooldown())
{
}

void CombatCurrency::Reset()
{
    _current = _startingCurrency;
    _sendMoreCharges = 0;
    _income.Reset();
    _sendMore.Reset();
    _gains.clear();
    _rewards.clear();
}

void CombatCurrency::Update(float dt)
{
    Earn(dt);
    Recharge(dt);
    Deliver(dt);
}

// Income pauses while the player is at the cap; afterwards its interval starts over.
void CombatCurrency::Earn(float dt)
{
    const bool wasMaxed = std::exchange(_wasMaxed, IsMaxed());
    if (!_wasMaxed)
        Add(_income.ProgressTimeAndGetTicks(dt), false);
    else if (!wasMaxed)
        _income.Reset();
}

void CombatCurrency::Recharge(float dt)
{
    if (_sendMoreCharges == _maxSendMoreCharges) return;
    const int charges = std::min(_maxSendMoreCharges, _sendMoreCharges + _sendMore.ProgressTimeAndGetTicks(dt));
    if (charges != _sendMoreCharges) SetSendMoreCharges(charges);
}

// Delivers the points that are due, the last added first.
void CombatCurrency::Deliver(float dt)
{
    const auto takeArrived = [dt](std::vector<Arrival>& list, auto arrive) {
        for (std::size_t i = list.size(); i-- > 0;)
        {
            if ((list[i].timeLeft -= dt) > 0) continue;
            const Arrival arrival = list[i];
            list.erase(list.begin() + static_cast<std::ptrdiff_t>(i));
            arrive(arrival);
        }
    };
    takeArrived(_gains, [this](const Arrival& gain) { Add(gain.amount, gain.ignoreCap); });
    takeArrived(_rewards, [this](const Arrival& reward) {
        DeploymentPointsSourcedEvent::Fire(_context.GetEventHub(), _player, reward.amount, reward.source);
    });
}

// Adds points, up to the cap unless `ignoreCap` is set. Points that are already above it are kept.
void CombatCurrency::Add(int amount, bool ignoreCap)
{
    if (!ignoreCap) amount = std::min(amount, _cap - _current);
    if (amount > 0) _current += amount;
}

void CombatCurrency::GainCurrency(int amount)
{
    Add(amount, false);
}

bool CombatCurrency::TryPurchase(int cost)
{
    if (cost < 1) return true;
    if (!CanAfford(cost)) return false;
    _current -= cost;
    return true;
}

float CombatCurrency::GetFlightTime() const
{
    const auto& defs = Needed<SO_SimDefs>(_context.GetGameDataProvider());
    return defs.CURRENCY_PROJECTILE_DURATION + defs.CURRENCY_PROJECTILE_DELAY;
}

void CombatCurrency::AnimateAddedCurrency(int amount, Vec3 from, data::DeploymentPointSource source, bool ignoreCap)
{
    CurrencyProjectileBeginEvent::Fire(_context.GetEventHub(), from, _player);
    _gains.push_back({GetFlightTime(), amount, source, ignoreCap});
}

void CombatCurrency::FireCurrencyRewardEventOnDelay(data::DeploymentPointSource source, int total)
{
    _rewards.push_back({GetFlightTime(), total, source, false});
}

void CombatCurrency::SetSendMoreCharges(int charges)
{
    _sendMoreCharges = charges;
    SendMoreChargesChangedEvent::Fire(_context.GetEventHub(), _player, charges);
}

bool CombatCurrency::TrySendMore()
{
    if (_sendMoreCharges < 1) return false;
    SetSendMoreCharges(_sendMoreCharges - 1);
    return true;
}
} // namespace sim
