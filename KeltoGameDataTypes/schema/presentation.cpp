#include "KeltoGameDataTypes/schema/presentation_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/presentation.families"
