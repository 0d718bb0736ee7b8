#include "services/account/FeatureUnlocks.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/navigation_generated.h"
#include "ZorvikCore/Reflect.h"
#include "services/above/IDialogs.h"
#include "services/campaigns/WorldService.h"

using data::SystemId;

bool FeatureUnlocks::IsFeatureUnlocked(SystemId feature)
{
    const auto failed = [feature](const char* why) {
        Logger::Error(why, Owner::Default, {{"SystemId", ToText(feature)}});
        return false;
    };
    const auto* row = Row<SO_UnlockFeaturesData>(ToSystemIDString(feature));
    if (!row) return failed("Failed to find feature unlock for feature");
    if (!row->UnlockLevel.Str().empty() && !The<WorldService>().IsLevelCompleted(row->UnlockLevel)) return false;
    return The<ConditionsChecker>().HasMetAllConditions(row->Conditions, true);
}

std::string FeatureUnlocks::ToSystemIDString(SystemId feature)
{
    std::string key;
    for (const char letter : ToText(feature))
    {
        const bool isCapital = letter >= 'A' && letter <= 'Z';
        if (isCapital && !key.empty()) key += '_';
        key += isCapital ? static_cast<char>(letter - 'A' + 'a') : letter;
    }
    return key;
}

void FeatureUnlocks::AttemptUnlockableFeatureAction(SystemId feature, const std::function<void()>& ifUnlocked,
                                                    std::string ifLockedTitle, std::string ifLockedDesc)
{
    if (IsFeatureUnlocked(feature))
        ifUnlocked();
    else if (auto* dialogs = ServicesManager::Get<IDialogs>())
        dialogs->ShowMessage(std::move(ifLockedTitle), std::move(ifLockedDesc)).Forget();
}
