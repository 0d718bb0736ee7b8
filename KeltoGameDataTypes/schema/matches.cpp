#include "KeltoGameDataTypes/schema/matches_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/matches.families"
