#include "KeltoGameDataTypes/schema/waves_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/waves.families"
