#include "KeltoGameDataTypes/schema/social_generated.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/social.families"
