#include "ui/calendars/CalendarModel.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/calendars_generated.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "battle/hud/HeroInfoViewModel.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Engine.h"
#include "services/account/AccountService.h"
#include "services/account/PlayerMemory.h"
#include "services/calendars/CalendarReward.h"
#include "services/heroes/Hero.h"
#include "services/rewards/Parsing.h"
#include "widgets/Rewards.h"

namespace calendars
{
static CalendarDayState StateOf(CalendarReward::RewardState state)
{
    switch (state)
    {
    case CalendarReward::RewardState::Empty: return CalendarDayState::Empty;
    case CalendarReward::RewardState::NotYetClaimable: return CalendarDayState::NotYetClaimable;
    case CalendarReward::RewardState::Claimable: return CalendarDayState::Claimable;
    default: return CalendarDayState::Claimed;
    }
}

Calendar CalendarModel::Make(const std::string& calendarId)
{
    auto calendar = std::make_shared<CalendarModel>();
    calendar->Id = calendarId;
    const auto* row = CalendarReward::GetCalendarData(calendarId);
    const auto* days = CalendarReward::GetRewardRows(calendarId);
    if (!row || !days) return calendar;
    const auto record = The<AccountService>().GetCalendarRewardData(calendarId);
    std::map<int, LootReward> others;
    Parsing::ParseLootRewardOverride(row->CalendarRewardSetOverrides, others);
    for (const auto& day : *days)
    {
        auto model = std::make_shared<CalendarDayModel>();
        model->CalendarId = calendarId;
        model->Day = static_cast<int>(calendar->Days.size()) + 1;
        model->State = StateOf(CalendarReward::CalculateRewardState(record.get(), day));
        model->IsFinalDayOfCalendar = calendar->Days.size() + 1 == days->size();
        model->RewardsDescription = day.RewardDesc.Str();
        const auto other = others.find(model->Day);
        const auto reward = other == others.end() ? Parsing::ParseLootRewardsFromString(day.RewardItems.Str())
                                                  : std::optional(other->second);
        if (reward) model->Reward = RewardModel::FromLootReward(*reward);
        if (reward && reward->Type == LootReward::LootType::Hero) model->Reward->Amount = 0; // heroes show no amount
        calendar->Days.push_back(std::move(model));
    }
    return calendar;
}

CalendarDays CalendarModel::Claimable() const
{
    CalendarDays claimable;
    for (const CalendarDay& day : Days)
        if (day->State == CalendarDayState::Claimable) claimable.push_back(day);
    return claimable;
}

heroes::HeroSkillRecords SkillsOf(const RewardModel* reward)
{
    heroes::HeroSkillRecords skills;
    const bool isHero = reward && reward->Type == LootReward::LootType::Hero;
    const HeroRecord hero = isHero ? Hero::BuildMaxedHero(reward->Id) : nullptr;
    if (!hero) return skills;
    using enum battle::SkillSlots;
    for (const battle::SkillSlots slot : {Ability, Talent1, Talent2})
        if (auto skill = heroes::GetSkillForSlot(*hero, slot)) skills.push_back(std::move(skill));
    return skills;
}

Task<LootRewards> ClaimDays(CalendarDays days)
{
    if (days.empty()) co_return LootRewards();
    net::Records<gamemsg::CalendarDayT> wanted;
    for (const CalendarDay& day : days)
        wanted.push_back(std::make_shared<gamemsg::CalendarDayT>(
            gamemsg::CalendarDayT{.CalendarId = day->CalendarId, .Day = day->Day}));
    const auto reply = co_await The<AccountService>().ClaimCalendarRewardItems(std::move(wanted));
    co_return LootReward::BuildFromServerRewards(reply->Rewards);
}

// The beginnings of LastSeen's keys: those of the dialogs, and the ids of calendars with a streak.
static const PlayerMemory seen[] = {PlayerMemory("calendar_"), PlayerMemory("new_player_7_day_calendar")};

static engine::Preferences* Kept()
{
    auto* engine = engine::Engine::Current();
    return engine ? &engine->Part<engine::Preferences>() : nullptr;
}

bool LastSeen::WasToday(const std::string& key)
{
    const auto* preferences = Kept();
    std::int64_t time = 0;
    return preferences && StandardParser::ParseLong(preferences->Text(key).value_or(""), time) &&
           DateTime::FromBinary(time) >= TimeService::UTCNow().Date();
}

void LastSeen::Remember(const std::string& key)
{
    if (auto* preferences = Kept()) preferences->Set(key, std::to_string(TimeService::UTCNow().Binary()));
}
} // namespace calendars
