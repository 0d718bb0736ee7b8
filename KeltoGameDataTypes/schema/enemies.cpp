#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/enemies.families"
