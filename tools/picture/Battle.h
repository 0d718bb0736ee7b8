#pragma once
// Plays a battle of `sample/battles/` in the client, up to `wanted`: "FILE@SECOND", or "FILE@SECOND@HERO" to select a
// hero then.
#include <functional>
#include <string>

void PlayBattle(const std::string& wanted, const std::function<void()>& advance);
