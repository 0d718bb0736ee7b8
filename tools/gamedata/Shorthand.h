#pragma once
// What people write shorter than the tables have it: maps and ranges as pictures, ability scripts as trees of steps.
// sample/data/README.md tells how.
#include "tools/gamedata/Rows.h"

void WriteInFull(Schema& schema, FamilyRows& family, Mistakes& mistakes);
