#pragma once
// Parts that wait for something to happen. A kind names the event, and the condition that ends the wait:
//
//     static Task<> Play(TutorialRun& run, OnNextEnemyWave)
//     {
//         return Hear<battle::ClientCombatStepAdvancedEvent>(run, [](const auto&) { return true; });
//     }
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/Handles.h"
#include "services/above/TutorialEvents.h"
#include "tutorial/TutorialRun.h"

namespace sim
{
struct BattleLog;
}

namespace tutorial
{
template <class Self, class... A>
class Listener : public Object
{
  public:
    explicit Listener(std::function<bool(A...)> holds) : _holds(std::move(holds))
    {
        Self::template RegisterListener<&Listener::OnEvent>(this);
    }
    Task<> Heard() const { return _heard.Get(); }

  private:
    void OnEvent(A... arguments)
    {
        if (_holds(arguments...)) _heard.Set();
    }

    std::function<bool(A...)> _holds;
    Completion<> _heard;
};

template <class Self, class... A, class F>
Owned<Listener<Self, A...>> ListenTo(Event<Self, A...>*, F holds)
{
    return Make<Listener<Self, A...>>(std::move(holds));
}

// Waits for the first event for which `holds` returns true.
template <class E, class F>
Task<> Hear(TutorialRun& /*run*/, F holds)
{
    const auto listener = ListenTo(static_cast<E*>(nullptr), std::move(holds));
    co_await listener->Heard();
}

struct EnemyFilterType
{
    RECORD(EnemyFilterType)
    data::AirGroundTypes airGroundType = data::AirGroundTypes::Both;
    std::vector<std::string> enemyIds; // without any, all enemies

    bool PassesEnemyIds(const std::string& enemyId) const;
};

struct OnEnemyAtTile : StepPart
{
    RECORD(OnEnemyAtTile)
    Int2 tilePos;
    std::string enemyId; // without it any unit, whatever the filter says
    std::optional<EnemyFilterType> enemyFilterType;
    float tickDelay = 0.15f;
};

struct OnGameOver : StepPart
{
    RECORD(OnGameOver)
    bool onlyTriggerOnWin = false;
};

bool HasWon(const sim::BattleLog& log); // whether this player has won

enum class ScreenOrDialogStyle
{
    ScreenDidAppear,
    ScreenWillDisappear,
    DialogDidAppear,
    DialogDidDisappear
};

struct OnScreenOrDialogEvent : StepPart
{
    RECORD(OnScreenOrDialogEvent)
    ScreenOrDialogStyle style{};
    std::string screenOrDialogAddress;
    bool waitForDialogAnimation = false, logState = false;
};

struct BasicWaitEvent : StepPart
{
    RECORD(BasicWaitEvent)
    TutorialEvents::BasicWaitEventType type{};
    bool blocksDuring = false;
};

Task<> Play(TutorialRun& run, OnEnemyAtTile part);

// Returns the units on a tile, once all earlier commands are carried out. Empty if the answer takes too long.
Task<std::vector<sim::EntityHandle>> AskUnitsOnTile(Int2 tile);
} // namespace tutorial
