#pragma once

// Returns whether the player's services have loaded and the login screen has closed. If not, most navigation does
// nothing.
bool IsSomebodyPlaying();

// For developer commands that need a player: if nobody is playing, throws an error, whose message the command shows.
void NeedPlayer();
