#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/levels.families"
