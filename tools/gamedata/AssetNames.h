#pragma once
// The names of all assets, so that rows that name a missing one are refused. They are listed by kind ("asset.KIND"),
// sprites by atlas ("asset.ATLAS"), and the places for levels on a campaign's map by that map ("asset.MAP").
#include "tools/gamedata/Rows.h"

Ids ReadAssetNames(const std::string& folder);
