#pragma once
// How the player sees the end of a battle, and where he goes from there. The dialogs only report his choice; the battle
// carries it out, and closes them.
//
//     co_await VictoryDialog::Show({.numOfStarsToDisplay = 3, .callback = {this, …}, .levelData = level, …});
#include "battle/hud/DefeatDialog.h"
#include "battle/hud/GameplayDebugMenu.h"
#include "battle/hud/LevelScreen.h"
#include "battle/hud/VictoryDialog.h"
