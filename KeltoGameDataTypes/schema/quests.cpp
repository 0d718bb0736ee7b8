#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/quests.families"
