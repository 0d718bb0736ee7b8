#include "KeltoGameDataTypes/Maps.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/maps.families"
#include "KeltoGameDataTypes/schema/maps_tables.h"

template class data::ItemsByKey<data::MapT>;
template class data::DataSet<data::MapT>;
template class data::ItemsByKey<data::RangeT>;
template class data::DataSet<data::RangeT>;
