#include "KeltoGameDataTypes/schema/strings_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/strings.families"
