#include "KeltoGameDataTypes/schema/equipment_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/equipment.families"
