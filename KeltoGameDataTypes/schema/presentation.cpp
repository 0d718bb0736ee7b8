#include "KeltoGameDataTypes/schema/presentation_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/presentation.families"
