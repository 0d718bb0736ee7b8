#include "KeltoGameDataTypes/schema/tuning_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/tuning.families"
