#pragma once
// A player's deployment points: what heroes, boosts and gadgets cost. They come in time, for enemies, sales and by
// skills. Some fly to the player first, and count when they arrive.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoSimulation/Forward.h"
#include "ZorvikCore/Vectors.h"

namespace sim
{
class CombatCurrency
{
  public:
    int GetCurrentCurrency() const;
    bool CanAfford(int cost) const;
    bool TryPurchase(int cost);

    // At once, up to the cap.
    void GainCurrency(int amount);

    // Flying from where they were earned.
    void AnimateAddedCurrency(int amount, Vec3 from, data::DeploymentPointSource source, bool ignoreCap = false);
};
} // namespace sim
