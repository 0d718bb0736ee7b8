#pragma once
// A player's deployment points, which pay for heroes, boosts and gadgets. They are earned over time, for enemies and
// sales, and by skills. Some points fly to the player first, and count when they arrive.
//
// The class also counts the charges for requesting more enemies. Income, flying points and charges wait for the first
// wave.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/Handles.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/time/Ticker.h"
#include "ZorvikCore/Vectors.h"
#include <vector>

namespace sim
{
class CombatCurrency
{
  public:
    CombatCurrency(ISimContext& context, const GameplayLevelData& level, int playerIndex, PlayerHandle player);

    void Update(float dt);
    void Reset(); // called when the level restarts

    int GetCurrentCurrency() const { return _current; }
    bool IsMaxed() const { return _current >= _cap; }
    float PercentProgressToNextCurrencyTick() const { return _income.PercentToNextTick(); }
    bool CanAfford(int cost) const { return _current >= cost; }
    bool TryPurchase(int cost); // a cost below 1 is free

    // Adds points at once, up to the cap.
    void GainCurrency(int amount);

    // Adds points that first fly to the player from where they were earned, and count when they arrive.
    void AnimateAddedCurrency(int amount, Vec3 from, data::DeploymentPointSource source, bool ignoreCap = false);

    // Reports the sum of several flying points to the player when they arrive.
    void FireCurrencyRewardEventOnDelay(data::DeploymentPointSource source, int total);

    int GetSendMoreCharges() const { return _sendMoreCharges; }
    float PercentProgressToNextSendMoreCharge() const { return _sendMore.PercentToNextTick(); }
    bool TrySendMore();

  private:
    struct Arrival
    {
        float timeLeft;
        int amount;
        data::DeploymentPointSource source;
        bool ignoreCap;
    };

    void Add(int amount, bool ignoreCap);
    void Earn(float dt);
    void Recharge(float dt);
    void Deliver(float dt);
    void SetSendMoreCharges(int charges);
    float GetFlightTime() const;

    ISimContext& _context;
    const PlayerHandle _player;
    const int _cap;
    const int _startingCurrency;
    const int _maxSendMoreCharges;
    int _current;
    bool _wasMaxed = false;
    int _sendMoreCharges = 0;
    Ticker _income;
    Ticker _sendMore;
    std::vector<Arrival> _gains;
    std::vector<Arrival> _rewards;
};
} // namespace sim
