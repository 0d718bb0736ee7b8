#include "KeltoGameDataTypes/schema/heroprogress_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/heroprogress.families"
