#include "KeltoGameDataTypes/schema/navigation_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/navigation.families"
