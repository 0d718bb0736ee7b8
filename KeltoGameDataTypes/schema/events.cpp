#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/events.families"
