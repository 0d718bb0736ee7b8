#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/equipment.families"
