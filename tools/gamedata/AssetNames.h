#pragma once
// What the game's pictures, effects, maps and other assets are called, by "asset." and their kind, or by "asset." and
// their atlas. Rows name them.
#include "tools/gamedata/Rows.h"

Ids ReadAssetNames(const std::string& folder);
