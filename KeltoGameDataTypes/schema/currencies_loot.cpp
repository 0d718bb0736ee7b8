#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/currencies_loot.families"
