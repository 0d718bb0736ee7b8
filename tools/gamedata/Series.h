#pragma once
// One row that stands for many, which only differ by a number:
//
//     {"HeroLevel": "1 to 9", "HeroCost": "xp_currency [50 * {HeroLevel}]"}
//
// stands for nine rows. Brackets contain a calculation; if a text has nothing else, it becomes a number. "[3, at least
// {HeroLevel}]" is the larger of two.
#include "tools/gamedata/Rows.h"

// Expands a list of rows. Anything else stays as it is.
nlohmann::json WithSeries(const nlohmann::json& rows, const std::string& place, Mistakes& mistakes);

// Fills in members that are written once for many rows. A row "each" is for all rows of the family, and "{NatStar}" in
// it stands for the row's own member. "each HeroData" makes a row for every hero that has none of its own. In a text,
// "{each HeroData but hero_tide_dancer}" becomes the keys of all heroes but this one.
void AddForEach(std::vector<FamilyRows>& families, Mistakes& mistakes);
