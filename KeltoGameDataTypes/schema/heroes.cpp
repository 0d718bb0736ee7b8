#include "KeltoGameDataTypes/schema/heroes_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/heroes.families"
