#include "battle/hud/GameplayDebugMenu.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "battle/client/GameEvents.h"
#include "battle/game/LocalSimService.h"
#include "battle/hud/RunningBattle.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"

namespace battle
{
REFLECT(GameplayDebugMenu, ScreenDialogController, Method(GiveCurrency), Method(DebugWin), Method(ToggleHpOffsetMode),
        Field(_debugWinButton), Field(_toggleHpOffsetMode))

constexpr int TARGET_DEBUG_CURRENCY_AMOUNT = 999;

static bool hpOffsetOn = true; // so far, it only changes the text of its button

Task<> GameplayDebugMenu::Show()
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-gameplay_debug");
}

bool GameplayDebugMenu::HpOffsetOn()
{
    return hpOffsetOn;
}

Task<> GameplayDebugMenu::OnBeginScreen(Any)
{
    const auto* game = ServicesManager::Get<GameController>();
    _debugWinButton->Host()->SetActive(game && !game->IsPvp()); // in a match, the player would lose
    ShowHpOffset();
    return DoneTask();
}

void GameplayDebugMenu::ToggleHpOffsetMode()
{
    hpOffsetOn = !hpOffsetOn;
    ShowHpOffset();
}

void GameplayDebugMenu::ShowHpOffset()
{
    _toggleHpOffsetMode->SetText(Format("Hp Offset: {0}", hpOffsetOn));
}

static void FillDeploymentPoints()
{
    const PlayerView* player = Battle::LocalPlayer();
    ClientInputBuffer* commands = Battle::Commands();
    if (player && commands)
        commands->AddDeployCurrency(TARGET_DEBUG_CURRENCY_AMOUNT - std::max(0, player->DeploymentCurrency()));
}

Task<> GameplayDebugMenu::DebugWin()
{
    GameEvents::CombatDebugWinRequested::Fire("GameplayDebugMenu");
    return DialogDidCancel();
}

Task<> GameplayDebugMenu::GiveCurrency()
{
    FillDeploymentPoints();
    return DialogDidCancel();
}

Task<> GameplayDebugMenu::DialogDidCancel()
{
    if (auto* game = ServicesManager::Get<GameController>()) game->Unpause(); // it may be gone by now
    return ScreenDialogController::DialogDidCancel();
}

// Makes a debug command of something that a button of the menu does. A match's server allows neither: the player would
// leave the match instead of winning it.
template <void (*Act)()>
static Task<DebugResult> InBattle()
{
    if (!ServicesManager::Has<SimViewService>()) return DoneTask(DebugResult{false, "There is no battle"});
    if (!ServicesManager::Has<LocalSimService>()) return DoneTask(DebugResult{false, "It doesn't work in a match"});
    Act();
    return DoneTask(DebugResult());
}

static void Win()
{
    GameEvents::CombatDebugWinRequested::Fire("DebugCommand");
}

static const DebugCommand commands[] = {{"Debug Win", "Wins the battle that is being played", &InBattle<&Win>},
                                        {"Max Currency",
                                         "Fills the deployment points of the battle that is being played",
                                         &InBattle<&FillDeploymentPoints>}};
} // namespace battle
