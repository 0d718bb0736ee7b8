#pragma once
// The abilities that the player has asked for. A stun may thwart one, on its way into the battle or while the hero
// prepares, or an enemy drinks some of its mana: he is asked again as soon as he can act.
//
//     orders.Add(*hero);      // beside the command itself
//     orders.TakeBack(*hero);
#include "battle/client/ClientSimEvents.h"
#include "battle/visuals/HeroGameplayView.h"

namespace battle
{
class AbilityOrders : public Object
{
  public:
    AbilityOrders();

    void Add(HeroGameplayView& hero);
    void TakeBack(const HeroGameplayView& hero);

  private:
    struct Order
    {
        Ref<HeroGameplayView> hero;
        bool isThwarted = false, isRepeated = false;
        float waited = 0; // seconds of the battle, for the command on its way or for mana
    };

    void OnActionCast(const frames::ActionCastEventDataT& action);
    void OnTick(float seconds);
    static bool IsOver(Order& order, float seconds);

    std::vector<Order> _orders;
};
} // namespace battle
