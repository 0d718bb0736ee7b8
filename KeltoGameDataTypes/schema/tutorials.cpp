#include "KeltoGameDataTypes/schema/tutorials_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/tutorials.families"
