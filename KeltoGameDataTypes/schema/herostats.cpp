#include "KeltoGameDataTypes/schema/herostats_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/herostats.families"
