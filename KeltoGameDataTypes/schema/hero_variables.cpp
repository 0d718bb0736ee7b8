#include "KeltoGameDataTypes/schema/hero_variables_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/hero_variables.families"
