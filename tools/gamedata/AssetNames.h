#pragma once
// What the game's pictures, effects, maps and other assets are called, by "asset." and their kind, or by "asset." and
// their atlas; and the places for levels that the map of a campaign has, by "asset." and the map. Rows name them.
#include "tools/gamedata/Rows.h"

Ids ReadAssetNames(const std::string& folder);
