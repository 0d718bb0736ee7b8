#include "KeltoGameDataTypes/schema/matches_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/matches.families"
