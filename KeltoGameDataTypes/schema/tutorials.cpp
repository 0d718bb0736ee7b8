#include "KeltoGameDataTypes/schema/tutorials_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/tutorials.families"
