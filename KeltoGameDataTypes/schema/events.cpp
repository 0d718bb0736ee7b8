#include "KeltoGameDataTypes/schema/events_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/events.families"
