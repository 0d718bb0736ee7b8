#include "battle/hud/AbilityOrders.h"
#include "battle/client/TickManager.h"
#include "battle/hud/RunningBattle.h"

namespace battle
{
constexpr float longestWay = 2; // of a command, in seconds
constexpr float longestWaitForMana = 5;

AbilityOrders::AbilityOrders()
{
    ClientActionCastEvent::RegisterListener<&AbilityOrders::OnActionCast>(this);
    OnGameTick::RegisterListener<&AbilityOrders::OnTick>(this);
}

void AbilityOrders::Add(HeroGameplayView& hero)
{
    TakeBack(hero);
    _orders.push_back({&hero});
}

void AbilityOrders::TakeBack(const HeroGameplayView& hero)
{
    std::erase_if(_orders, [&](const Order& order) { return order.hero.Get() == &hero; });
}

void AbilityOrders::OnActionCast(const frames::ActionCastEventDataT& action)
{
    if (action.ActionSlotId != frames::ActionSlotId::CoreAbility) return;
    if (const auto* hero = dynamic_cast<HeroGameplayView*>(Battle::Entity(action.SourceEntityHandle))) TakeBack(*hero);
}

void AbilityOrders::OnTick(float seconds)
{
    std::erase_if(_orders, [=](Order& order) { return IsOver(order, seconds); });
}

bool AbilityOrders::IsOver(Order& order, float seconds)
{
    const HeroGameplayView* hero = order.hero.Get();
    if (!hero || !hero->IsInPlay()) return true;
    const HeroState& state = hero->State();
    const bool canAct = state.AbilState == sim::HeroAbilState::Activateable;
    order.isThwarted |= !canAct;
    if (state.LacksMana()) return (order.waited += seconds) > longestWaitForMana;
    if (!canAct)
        order.waited = 0;
    else if (std::exchange(order.isThwarted, false))
    {
        order.waited = 0;
        Battle::Commands()->UseHeroAbil(state.Progress.HeroUniqueId);
    }
    else if ((order.waited += seconds) > longestWay)
    {
        if (std::exchange(order.isRepeated, true)) return true;
        order.isThwarted = true; // by a stun that was over before anybody saw it
    }
    return false;
}
} // namespace battle
