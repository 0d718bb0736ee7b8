#include "KeltoGameDataTypes/AiLogic.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/ailogic.families"
#include "KeltoGameDataTypes/schema/ailogic_tables.h"

template class data::ItemsByKey<data::AiLogicT>;
template class data::DataSet<data::AiLogicT>;
