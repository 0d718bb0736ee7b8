#include "KeltoGameDataTypes/schema/strings_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/strings.families"
