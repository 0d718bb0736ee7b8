#include "KeltoGameDataTypes/schema/timespans_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/timespans.families"
