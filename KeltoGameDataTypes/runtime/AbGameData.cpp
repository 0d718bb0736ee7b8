#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "ZorvikCore/Logger.h"

void AbGameDataProvider::Report(std::string_view message, const data::Family& family,
                                std::optional<std::string_view> id)
{
    LogFields fields{{"type", std::string(family.name)}};
    if (id) fields.emplace_back("id", *id);
    Logger::Error(message, Owner::Default, fields);
}

const AbTests& AbGameDataService::GetActiveNonDefaultTestTypes() const
{
    static const AbTests none;
    const IHasAbDataConfig* abTests = _abTests.Get();
    return abTests ? abTests->GetActiveNonDefaultTestTypes() : none;
}
