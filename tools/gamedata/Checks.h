#pragma once
// Finds mistakes that no single row shows: what battles would read as 0 or as missing, or wait for in vain.
#include "tools/gamedata/Rows.h"

void CheckSense(const std::vector<FamilyRows>& families, const Ids& assets, Mistakes& mistakes);
