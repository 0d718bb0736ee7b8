#include "KeltoGameDataTypes/schema/quests_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/quests.families"
