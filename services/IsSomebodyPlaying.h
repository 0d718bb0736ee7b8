#pragma once

// Before the login, no way leads anywhere.
bool IsSomebodyPlaying();

// For developer's commands that need a player: throws what they answer before the login.
void NeedPlayer();
