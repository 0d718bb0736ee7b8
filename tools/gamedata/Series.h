#pragma once
// One row in place of many that only differ by a number:
//
//     {"HeroLevel": "1 to 9", "HeroCost": "xp_currency [50 * {HeroLevel}]"}
//
// stands for nine rows. What is in brackets is calculated; a text that is nothing else becomes a number.
#include "tools/gamedata/Rows.h"

// The rows that a list of rows stands for. What is no list stays.
nlohmann::json WithSeries(const nlohmann::json& rows, const std::string& place, Mistakes& mistakes);
