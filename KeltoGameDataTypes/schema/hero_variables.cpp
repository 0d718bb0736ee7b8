#include "KeltoGameDataTypes/schema/hero_variables_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/hero_variables.families"
