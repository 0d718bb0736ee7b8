#include "KeltoGameDataTypes/schema/social_tables.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/social.families"
