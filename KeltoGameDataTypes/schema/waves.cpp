#include "KeltoGameDataTypes/schema/waves_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/waves.families"
