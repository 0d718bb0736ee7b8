#include "services/Conditions.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "services/account/AccountService.h"
#include "services/account/FeatureUnlocks.h"
#include "services/calendars/CalendarReward.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "services/quests/QuestService.h"
#include "services/store/StoreService.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalNotificationsService.h"
#include "toolkit/StartupManager.h"
#include <algorithm>
#include <charconv>

using Words = PlayerCondition::Words;
using Answer = PlayerCondition::Answer;

namespace
{
struct Entry
{
    std::string name;
    int wordCount;
    Answer (*holds)(const Words& words);
};

std::vector<Entry>& Entries()
{
    static std::vector<Entry> entries;
    return entries;
}

ValidationResult Judge(const Entry& entry, const Words& words)
{
    ValidationResult result;
    if (entry.wordCount != PlayerCondition::anyCount &&
        !ConditionsChecker::CheckArgCount(entry.name, static_cast<std::size_t>(entry.wordCount), words,
                                          result.hadError))
        return result;
    const Answer answer = entry.holds(words);
    return {.hadError = !answer, .success = answer.value_or(false)};
}

Task<TaskResult> MakeChecker()
{
    if (!ServicesManager::Has<ConditionsChecker>()) ServicesManager::Set<ConditionsChecker>(Make<ConditionsChecker>());
    auto* checker = ServicesManager::Get<ConditionsChecker>();
    Conditions::AddValidators(*checker);
    for (const Entry& entry : Entries())
        checker->AddValidator(entry.name, [&entry](const Words& words, const Any&) { return Judge(entry, words); });
    return DoneTask(TaskResult::Success());
}

const StartStep checker{"ConditionsChecker", &MakeChecker, {.after = {"boot"}}};
} // namespace

PlayerCondition::PlayerCondition(std::string name, int wordCount, Answer (*holds)(const Words& words))
{
    Entries().push_back({std::move(name), wordCount, holds});
}

// --- those of the services. Without the service, none holds.

namespace
{
template <class Service, class F>
bool Ask(F holds)
{
    auto* service = ServicesManager::Get<Service>();
    return service && holds(*service);
}

// Only digits, and a sign.
std::optional<int> Whole(const std::string& word)
{
    int number = 0;
    const char* end = word.data() + word.size();
    const char* begin = word.data() + word.starts_with('+');
    const auto [last, error] = std::from_chars(begin, end, number);
    return error == std::errc() && last == end ? std::optional(number) : std::nullopt;
}

// Whether the account's age in seconds is on the right side.
template <class Compare>
Answer AgeIs(const std::string& word)
{
    const auto seconds = Whole(word);
    if (!seconds) return {};
    return Ask<AccountService>([&](auto& account) {
        DateTime creation;
        return account.TryParseAccountCreationDateTime(creation) &&
               Compare()((TimeService::UTCNow() - creation).TotalSeconds(), *seconds);
    });
}

bool IsCollected(const std::string& quest)
{
    return Ask<QuestService>([&](auto& quests) { return quests.IsQuestCollected(quest); });
}

bool IsComplete(const std::string& quest)
{
    return Ask<QuestService>([&](auto& quests) { return quests.IsQuestReadyToCollect(quest); });
}

bool IsOwned(const std::string& hero)
{
    return Ask<HeroService>([&](auto& heroes) { return heroes.PlayerOwnsAtLeastOneWithHeroId(hero); });
}

const PlayerCondition conditions[] = {
    {"min_account_level", 1,
     [](const Words& words) -> Answer {
         const auto level = Whole(words[0]);
         if (!level) return {};
         return Ask<AccountService>([&](auto& account) { return account.GetLevel() >= *level; });
     }},
    {"min_account_age", 1, [](const Words& words) { return AgeIs<std::greater_equal<>>(words[0]); }},
    {"max_account_age", 1, [](const Words& words) { return AgeIs<std::less_equal<>>(words[0]); }},

    {"is_level_type_completed", 1,
     [](const Words& words) -> Answer {
         return Ask<WorldService>([&](auto& world) { return world.IsCampaignCompleted(words[0]); });
     }},
    {"is_level_completed", 1,
     [](const Words& words) -> Answer {
         return Ask<WorldService>([&](auto& world) { return world.IsLevelCompleted(words[0]); });
     }},
    {"is_level_uncompleted", 1,
     [](const Words& words) -> Answer {
         return Ask<WorldService>([&](auto& world) { return !world.IsLevelCompleted(words[0]); });
     }},
    {"is_feature_unlocked", 1,
     [](const Words& words) -> Answer {
         const auto feature = EnumFromText(TypeOf<data::SystemId>(), words[0], true);
         return ServicesManager::Has<GameDataService>() && feature &&
                FeatureUnlocks::IsFeatureUnlocked(static_cast<data::SystemId>(*feature));
     }},

    {"quest_complete", 1, [](const Words& words) -> Answer { return IsComplete(words[0]); }},
    {"quest_not_complete", 1,
     [](const Words& words) -> Answer { return ServicesManager::Has<QuestService>() && !IsComplete(words[0]); }},
    {"quest_collected", 1, [](const Words& words) -> Answer { return IsCollected(words[0]); }},
    {"quest_not_collected", 1,
     [](const Words& words) -> Answer { return ServicesManager::Has<QuestService>() && !IsCollected(words[0]); }},
    {"all_quests_collected", PlayerCondition::anyCount,
     [](const Words& words) -> Answer {
         if (words.empty() || !ServicesManager::Has<QuestService>()) return {};
         return std::ranges::all_of(words, &IsCollected);
     }},
    {"is_a_quest_claimable", 0,
     [](const Words&) -> Answer {
         return Ask<QuestService>([](auto& quests) { return quests.HasAQuestReadyToCollect(); });
     }},

    {"has_purchased", 1,
     [](const Words& words) -> Answer {
         return Ask<StoreService>([&](auto& store) { return store.HasPurchasedStoreOfferId(words[0]); });
     }},
    {"has_not_purchased", 1,
     [](const Words& words) -> Answer {
         return Ask<StoreService>([&](auto& store) { return !store.HasPurchasedStoreOfferId(words[0]); });
     }},

    {"is_a_calendar_claimable", 0,
     [](const Words&) -> Answer {
         return std::ranges::any_of(CalendarReward::GetActiveCalendarIds(), &CalendarReward::IsCalendarClaimable);
     }},
    {"has_claimed_calendar_day", 2,
     [](const Words& words) -> Answer {
         int days = 0;
         if (!StandardParser::ParseInt(words[1], days)) return {};
         return CalendarReward::HasClaimedCalendarDay(words[0], days);
     }},
    {"calendar_completed", 1,
     [](const Words& words) -> Answer { return CalendarReward::IsCalendarCompleted(words[0]); }},
    {"calendar_completed_before_today", 1,
     [](const Words& words) -> Answer { return CalendarReward::IsCalendarCompletedBeforeToday(words[0]); }},
    {"are_calendar_rewards_available", PlayerCondition::anyCount,
     [](const Words& words) -> Answer { return CalendarReward::AreCalendarRewardsAvaialbe(words); }},
    {"are_no_calendar_rewards_available", PlayerCondition::anyCount,
     [](const Words& words) -> Answer {
         return ServicesManager::Has<AccountService>() && !CalendarReward::AreCalendarRewardsAvaialbe(words);
     }},

    {"has_hero", 1, [](const Words& words) -> Answer { return IsOwned(words[0]); }},
    {"hero_is_unowned", 1, [](const Words& words) -> Answer { return !IsOwned(words[0]); }},
    {"has_hero_count", 1,
     [](const Words& words) -> Answer {
         int count = 0;
         return StandardParser::ParseInt(words[0], count) && Ask<HeroService>([&](auto& heroes) {
                    return static_cast<int>(heroes.GetAllOwnedHeroUniqueIds().size()) >= count;
                });
     }},
    {"has_currency", 2,
     [](const Words& words) -> Answer {
         int amount = 0;
         return StandardParser::ParseInt(words[1], amount) &&
                Ask<WalletService>([&](auto& wallet) { return wallet.HasCurrency(words[0], amount); });
     }},

    {"has_accepted_notifications", 0,
     [](const Words&) -> Answer {
         return Ask<LocalNotificationsService>([](auto& notifications) { return notifications.HasRegistered(); });
     }},
    {"is_timespan_active", 1,
     [](const Words& words) -> Answer { return TimeSpanHelper::IsTimespanActive(std::string_view(words[0])); }},
    {"is_any_timespan_active", PlayerCondition::anyCount,
     [](const Words& words) -> Answer {
         if (words.empty())
         {
             Logger::Error("Validating condition argument count mismatch", Owner::Default,
                           {{"condition", "is_any_timespan_active"}, {"argsGiven", "0"}, {"argsExpected", ">= 1"}});
             return {};
         }
         return TimeSpanHelper::IsAnyTimespanActive(std::vector<Text>(words.begin(), words.end()));
     }},
};
} // namespace
