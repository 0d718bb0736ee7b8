#pragma once
// Mistakes that no single row shows: what battles would take for 0 or for nothing, or wait for in vain.
#include "tools/gamedata/Rows.h"

void CheckSense(const std::vector<FamilyRows>& families, const Ids& assets, Mistakes& mistakes);
