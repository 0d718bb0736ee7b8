#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/TimeService.h"
#include "net/PlayerLaunch.h"
#include "services/Condition.h"
#include "services/account/AccountService.h"
#include "services/account/FeatureUnlocks.h"
#include "toolkit/LocalNotificationsService.h"
#include <charconv>

using Arguments = Condition::Arguments;
using Answer = std::optional<bool>;

// Reads a whole number: only digits, and perhaps a sign.
static std::optional<int> Whole(const std::string& word)
{
    int number = 0;
    const char* end = word.data() + word.size();
    const auto [last, error] = std::from_chars(word.data() + word.starts_with('+'), end, number);
    return error == std::errc() && last == end ? std::optional(number) : std::nullopt;
}

template <class Compare>
static Answer AgeIs(const Arguments& arguments)
{
    const auto seconds = Whole(arguments[0]);
    if (!seconds) return {};
    DateTime creation;
    return The<AccountService>().TryParseAccountCreationDateTime(creation) &&
           Compare()((TimeService::UTCNow() - creation).TotalSeconds(), *seconds);
}

static const Condition conditions[] = {
    {"min_account_level", 1,
     [](const Arguments& arguments) -> Answer {
         const auto level = Whole(arguments[0]);
         if (!level) return {};
         return The<AccountService>().GetLevel() >= *level;
     }},
    {"min_account_age", 1, &AgeIs<std::greater_equal<>>},
    {"max_account_age", 1, &AgeIs<std::less_equal<>>},
    {"is_feature_unlocked", 1,
     [](const Arguments& arguments) -> Answer {
         const auto feature = EnumFromText(TypeOf<data::SystemId>(), arguments[0], true);
         return feature && ServicesManager::Has<GameDataService>() &&
                FeatureUnlocks::IsFeatureUnlocked(static_cast<data::SystemId>(*feature));
     }},
    {"is_pvp_available", 0,
     [](const Arguments&) -> Answer {
         const auto* vars = net::PlayerLaunch::GetClientVars();
         return (vars && vars->allow_pvp_preview) || The<AccountService>().HasPvpPreviewPermissions();
     }},
    {"has_accepted_notifications", 0, [](const Arguments&) -> Answer {
         const auto* notifications = ServicesManager::Get<LocalNotificationsService>();
         return notifications && notifications->HasRegistered();
     }}};
