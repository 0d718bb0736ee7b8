#include "KeltoGameDataTypes/schema/tuning_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/tuning.families"
