#include "KeltoGameDataTypes/schema/store_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/store.families"
