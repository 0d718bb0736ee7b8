#include "KeltoGameDataTypes/schema/combat_objects_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/combat_objects.families"
