#include "KeltoGameDataTypes/schema/levels_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/levels.families"
