#pragma once
// Events that tutorials wait for. Those of the battle are in battle/above/.
#include "ZorvikCore/Delegate.h"

namespace TutorialEvents
{
enum class BasicWaitEventType
{
    OfflineRewardsInitialized,
    SummonedHeroShown,
    LevelDefeatRefundHidden,
    HeroLevelUpComplete,
    CalendarRewardReceived,
    CalendarTabStateChanged,
    QuestsReinitialized,
    CalendarsDialogFinalized,
    Calendar3DayFinalized,
    QuestResponseReceived,
    VictoryDialogInitialized,
    HeroBoosted,
    SimulationInitialized
};

struct BasicWait : Event<BasicWait, BasicWaitEventType>
{
};

struct LevelDefeatRefundHidden : Event<LevelDefeatRefundHidden>
{
};

struct SummonedHeroShown : Event<SummonedHeroShown>
{
};

struct HeroWillBeSummoned : Event<HeroWillBeSummoned>
{
};

// The dialog waits until a listener calls the delegate, so fire this only if there is a listener (HasListeners).
struct VictoryDialogInitialized : Event<VictoryDialogInitialized, const Delegate<void()>&>
{
};
} // namespace TutorialEvents
