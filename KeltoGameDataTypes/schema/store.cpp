#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/store.families"
