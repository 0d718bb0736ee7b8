#include "KeltoGameDataTypes/schema/herostats_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/herostats.families"
