#pragma once
// Expands the shorthand of the JSON files: maps and ranges as pictures, ability scripts as trees of steps.
// sample/data/README.md describes it.
#include "tools/gamedata/Rows.h"

void WriteInFull(Schema& schema, FamilyRows& family, Mistakes& mistakes);
