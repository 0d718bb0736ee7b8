#pragma once
// What heroes and enemies have in common: how they enter play, act, die and leave it.
//
//     hero->SetInPlay({tile.GetPosition().x, tile.GetPosition().z});
//
// While a unit is in play it has a time stream of its own.
#include "KeltoRules/EventHub.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include "KeltoSimulation/units/IUnit.h"

namespace sim
{
class Unit : public IUnit, public ITimeStreamSubscriber, public HubListener
{
  public:
    void SetInPlay(Vec2 pos);
    TimeStreamHandle GetTimeStream() const;

    bool IsStunned() const;
    float GetCurrentPercentHealth() const; // 0 to 1
    float GetCurrentMovementSpeed() const;

    // The actions that hold these slots now.
    IAction* GetBasicAttack();
    IAction* GetCoreAbility();

    // Of the core ability; 0 without one.
    float GetCurrentMana();
    int GetMaxMana();
    float GetCurrentPercentMana();
};
} // namespace sim
