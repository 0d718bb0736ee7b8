#pragma once
// Returns the names of all assets, so that rows that name a missing one are rejected: by kind ("asset.KIND"), sprites
// also by atlas ("asset.ATLAS"), and the places for levels on a campaign's map by that map ("asset.MAP").
#include "tools/gamedata/Rows.h"

Ids ReadAssetNames(const std::string& folder);
