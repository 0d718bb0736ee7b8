// Login calendars: each day on which the player logs in opens another day of the calendar. Calendars with a dialog of
// their own require consecutive days: after a missed day they start over, and so do their gifts.
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoGameDataTypes/schema/timespans_generated.h"
#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/calendars_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Words.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;

namespace
{
struct CalendarRecords
{
    ById<CalendarRewardInfoT> calendars;
    ById<Text> timespans; // when they began, by the part of their id before the first +
};

struct Calendars
{
    SamplePlayer& player;
    CalendarRecords& records = player.Of<CalendarRecords>();

    const std::vector<data::CalendarRewardsDataT>& Days(const data::CalendarDataT& row) const
    {
        return *player.gameData.GetItem<SO_CalendarRewardsData>(row.CalendarRewardSetId);
    }

    void MoveOn()
    {
        const DateTime now = player.Now();
        Text& lastLogin = player.account.LastCalendarLoginTime;
        const DateTime lastDay = lastLogin ? ReadFileTime(lastLogin).Date() : now.Date();
        const bool isNewDay = lastDay < now.Date(), wasAway = lastDay + TimeSpan::FromDays(1) < now.Date();
        for (auto& [id, calendar] : records.calendars) calendar.CurrentlyActive = false;
        for (const std::string_view id : player.gameData.GetResource<SO_CalendarData>()->GetKeys())
        {
            const auto* found = player.rows.GetItem<SO_CalendarData>(id, false); // none if it is for another test group
            if (!found) continue;
            const auto& row = *found;
            if (!row.Active || (!row.TimespanId.Str().empty() && !player.IsOpen({row.TimespanId}))) continue;
            CalendarRewardInfoT& calendar = records.calendars[std::string(id)];
            const bool isNew = calendar.Id.Str().empty();
            calendar.CurrentlyActive = true;
            if (!isNew && !isNewDay) continue;

            const int days = static_cast<int>(Days(row).size());
            const bool isDone = !isNew && calendar.Claimed.size() >= Days(row).size();
            if (isDone && !row.Repeating) continue;
            if (isNew || isDone)
            {
                calendar = {.Id = id, .ProgressStartUtc = FileTimeText(now), .CurrentlyActive = true};
                if (isNew && !row.IsCollectableFirstDay) continue;
            }
            calendar.PrevProgress = calendar.Progress;
            const bool startsAgain = wasAway && row.HideFromCalendarsDialog;
            calendar.Progress = startsAgain ? 1 : std::min(calendar.Progress + 1, days);
            calendar.Unlocked = std::max(calendar.Unlocked, calendar.Progress);
            if (startsAgain || calendar.Progress > calendar.PrevProgress)
                std::erase(calendar.Claimed, calendar.Progress); // else a returning player finds nothing to claim
            calendar.LastProgressChangeUtc = FileTimeText(now);
        }
        // Further logins on that day change nothing, so their answers take no place from those that must be kept.
        if (!lastLogin || lastDay != now.Date()) lastLogin = FileTimeText(now);
    }

    // Begins those of the player's own timespans that haven't begun, and returns when each began.
    const ById<Text>& BeginTimespans() const
    {
        auto& timespans = records.timespans;
        const auto* rows = player.gameData.GetResource<SO_DynamicTimespanData>();
        for (const std::string_view key : rows->GetKeys())
            timespans.try_emplace(rows->GetItem(key)->DynamicTimespanId, FileTimeText(player.Now()));
        return timespans;
    }

    // "dt_newcomer+7+d" is open for seven days, "dt_newcomer+1+7+d" from the second to the seventh. Without "d" they
    // begin and end at the hour of the first login. "1-12" is a day and a half.
    bool IsOpen(const std::string& timespan, DateTime then) const
    {
        auto parts = Split(timespan, "+");
        const auto known = records.timespans.find(parts.empty() ? "" : parts.front());
        if (parts.size() < 2 || known == records.timespans.end()) return false;
        DateTime began = ReadFileTime(known->second);
        if (parts.back() == "d") began = began.Date();
        if (parts.back() == "d" || parts.back() == "m") parts.pop_back();
        const auto hasPassed = [&](const std::string& offset) {
            int count[3] = {}; // of days, hours and minutes
            const auto texts = Split(offset, "-");
            for (std::size_t i = 0; i < std::min(texts.size(), std::size(count)); i++)
                StandardParser::ParseInt(texts[i], count[i]);
            const DateTime edge =
                began + TimeSpan::FromDays(count[0]) + TimeSpan::FromHours(count[1]) + TimeSpan::FromMinutes(count[2]);
            return edge.Date() + TimeSpan::FromHours(edge.Hour()) <= then;
        };
        return hasPassed(parts.size() > 2 ? parts[1] : "0") && !hasPassed(parts.back());
    }

    // Continues a login streak that an older version of the game counted itself, unless it was broken.
    void TakeOver(const AccountInitRequestT& old)
    {
        const auto calendar = records.calendars.find("calendar_3_day");
        const auto* row = player.rows.GetItem<SO_CalendarData>("calendar_3_day");
        if (calendar == records.calendars.end() || !row) return;
        const int all = static_cast<int>(Days(*row).size());
        const int days = std::clamp(old.CalendarProgress, 0, all);
        if (ReadFileTime(old.CalendarStreakStartDate) + TimeSpan::FromDays(days) < player.Now().Date()) return;
        CalendarRewardInfoT& info = calendar->second;
        info.Progress = std::max(info.Progress, days);
        info.Unlocked = std::max(info.Unlocked, info.Progress);
    }

    // Corrects times in the future: if the clock was set back, the client would ask for the next energy days too late.
    void ForgetFuture()
    {
        AccountDetailsT& account = player.account;
        for (Text* last :
             {&account.LastEnergyRegenTime, &account.LastPvpEnergyRegenTime, &account.LastEquipEnergyRegenTime})
            *last = FileTimeText(std::min(ReadFileTime(*last), player.Now()));
    }

    AccountInitResponseT Answer(const AccountInitRequestT& request)
    {
        AccountInitResponseT reply;
        const auto& timespans = BeginTimespans(); // calendars may depend on them
        ForgetFuture();
        reply.LastCalendarLoginTime = player.account.LastCalendarLoginTime;
        MoveOn();
        if (request.Migrate3DayCalendar) TakeOver(request);
        TellAll(reply.CalendarRewards, records.calendars);
        for (const auto& [id, began] : timespans)
            reply.ActiveDynamicTimespans.push_back(
                std::make_shared<DynamicTimespanInfoT>(DynamicTimespanInfoT{.Id = id, .StartTime = began}));
        reply.AccountDetails = std::make_shared<AccountDetailsT>(player.account);
        reply.SeenEntities = player.seen;
        return reply;
    }

    GetCalendarRewardsResponseT Answer(const GetCalendarRewardsRequestT&)
    {
        GetCalendarRewardsResponseT reply;
        reply.LastCalLoginTime = player.account.LastCalendarLoginTime;
        MoveOn();
        TellAll(reply.Calendars, records.calendars);
        return reply;
    }

    // Returns the day's reward. An override such as "3 currency hard_currency 50" replaces that of day 3.
    Text RewardOf(const data::CalendarDataT& row, int day) const
    {
        const std::string start = std::to_string(day) + " ";
        for (const std::string& other : row.CalendarRewardSetOverrides)
            if (other.starts_with(start)) return other.substr(start.size());
        return Days(row)[static_cast<std::size_t>(day - 1)].RewardItems;
    }

    ClaimCalendarRewardResponseT Answer(const ClaimCalendarRewardRequestT& request)
    {
        ClaimCalendarRewardResponseT reply;
        for (const auto& day : request.CalendarDays)
        {
            const auto calendar = records.calendars.find(day->CalendarId);
            const auto* row = player.rows.GetItem<SO_CalendarData>(day->CalendarId); // the row may be gone, or shorter
            if (calendar == records.calendars.end() || !row || day->Day < 1 || day->Day > calendar->second.Unlocked ||
                day->Day > std::ssize(Days(*row)) || std::ranges::count(calendar->second.Claimed, day->Day))
            {
                reply.FailedClaims.push_back(day);
                continue;
            }
            calendar->second.Claimed.push_back(day->Day);
            player.Count(data::QuestObjective::CollectCalendarReward, day->CalendarId);
            player.Give(ReadRewards({RewardOf(*row, day->Day)}), reply.Rewards);
            reply.SuccessfulClaims.push_back(day);
        }
        return reply;
    }

    DebugResponseT Answer(const DebugSetCalendarProgressRequestT& request)
    {
        const auto calendar = records.calendars.find(request.Id);
        const auto* row = player.rows.GetItem<SO_CalendarData>(request.Id);
        if (calendar == records.calendars.end() || !row || request.Progress < 0 ||
            request.Progress > std::ssize(Days(*row)))
            return {};
        calendar->second.Progress = calendar->second.Unlocked = request.Progress;
        return {.Success = true};
    }
};
} // namespace

static void LearnCalendars(SamplePlayer& player)
{
    player.isOpenForPlayer = [&player](const std::string& timespan, DateTime then) {
        return Calendars{player}.IsOpen(timespan, then);
    };
    player.Learn<ClaimCalendarRewardRequestT, DebugSetCalendarProgressRequestT>(Calendars{player});
    player.LearnQuestions<AccountInitRequestT, GetCalendarRewardsRequestT>(Calendars{player});
}

static const SampleFeature calendars(&LearnCalendars);
