#include "KeltoGameDataTypes/schema/currencies_loot_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/currencies_loot.families"
