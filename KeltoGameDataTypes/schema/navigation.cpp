#include "KeltoGameDataTypes/schema/navigation_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/navigation.families"
