#pragma once
// One row in place of many that only differ by a number:
//
//     {"HeroLevel": "1 to 9", "HeroCost": "xp_currency [50 * {HeroLevel}]"}
//
// stands for nine rows. What is in brackets is calculated; a text that is nothing else becomes a number. "[3, at least
// {HeroLevel}]" is the larger of two.
#include "tools/gamedata/Rows.h"

// The rows that a list of rows stands for. What is no list stays.
nlohmann::json WithSeries(const nlohmann::json& rows, const std::string& place, Mistakes& mistakes);

// Members that rows share are written once: as "each", for all rows of the family, where "{NatStar}" is the row's own
// member; or as "each HeroData", a row for every hero without one of his own. In a text, "{each HeroData but
// hero_tide_dancer}" has their keys.
void AddForEach(std::vector<FamilyRows>& families, Mistakes& mistakes);
