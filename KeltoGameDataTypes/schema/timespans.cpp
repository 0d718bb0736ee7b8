#include "KeltoGameDataTypes/schema/timespans_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/timespans.families"
