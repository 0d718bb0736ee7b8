#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "ZorvikCore/Logger.h"

void AbGameDataProvider::Report(std::string_view message, const std::string& type, std::optional<std::string_view> id)
{
    LogFields fields{{"type", type}};
    if (id) fields.emplace_back("id", *id);
    Logger::Error(message, Owner::Default, fields);
}

const AbTests& AbGameDataService::GetActiveNonDefaultTestTypes() const
{
    static const AbTests none;
    const IHasAbDataConfig* abTests = _abTests.Get();
    return abTests ? abTests->GetActiveNonDefaultTestTypes() : none;
}
