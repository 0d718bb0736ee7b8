#include "KeltoGameDataTypes/schema/enemies_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/enemies.families"
