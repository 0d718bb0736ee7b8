#pragma once
// Moments for which tutorials wait. Those of the battle are in battle/above/.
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

// A listener calls the delegate when the dialog may go on. Fire the event only if there is one (HasListeners).
struct VictoryDialogInitialized : Event<VictoryDialogInitialized, const Delegate<void()>&>
{
};
} // namespace TutorialEvents
