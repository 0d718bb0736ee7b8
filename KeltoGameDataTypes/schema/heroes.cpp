#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/heroes.families"
