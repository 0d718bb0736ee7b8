#include "ui/calendars/StandaloneCalendarDialog.h"
#include "KeltoGameDataTypes/Enums.h"
#include "services/above/TutorialEvents.h"
#include "services/account/FeatureUnlocks.h"
#include "services/calendars/CalendarReward.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/calendars/StreakCalendar.h"

namespace calendars
{
REFLECT(StandaloneCalendarDialog, CalendarDialog, Field(_calendarViewModel))

using StandaloneType = StandaloneCalendarDialog::StandaloneType;

namespace
{
struct Standalone
{
    const char *address, *calendarId, *seenKey;
    unsigned reachedFrom;
};

constexpr Standalone dialogs[] = {
    {"ui-screen-three_day_calendar", "calendar_3_day", "calendar_3_day_seen_date", Route::Buttons | Route::Home},
    {"ui-screen-seven_day_calendar", "new_player_7_day_calendar", "calendar_7_day_seen_date", Route::Buttons}};

const Standalone& Of(StandaloneType type)
{
    return dialogs[static_cast<int>(type)];
}

template <StandaloneType type>
struct Way
{
    static Task<> Show(Instruction) { return StandaloneCalendarDialog::Show(type); }
    static bool IsShown() { return CalendarReward::ShouldShowCalendar(Of(type).calendarId); }
    // Before the daily calendars are unlocked, these two have no dot either.
    static bool HasDot()
    {
        return FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Calendars) &&
               StandaloneCalendarDialog::ShowRedDot(type);
    }
    static Task<bool> Popup(bool checks) { return StandaloneCalendarDialog::CheckAndShowAsync(type, checks); }

    inline static const Route route{Of(type).address,
                                    &Show,
                                    {.needs = {data::SystemId::StandaloneCalendars, "calendar_unlock_title",
                                               "new_player_calendar_unlock_desc", Route::Buttons},
                                     .reachedFrom = Of(type).reachedFrom,
                                     .isShown = &IsShown,
                                     .hasDot = &HasDot,
                                     .popup = {Of(type).calendarId, &Popup}}};
};

[[maybe_unused]] const Route* const routes[] = {&Way<StandaloneType::ThreeDay>::route,
                                                &Way<StandaloneType::SevenDay>::route};
} // namespace

Task<> StandaloneCalendarDialog::Show(StandaloneType type)
{
    return The<ScreenDirector>().PushDialogWithAddress(Of(type).address, false, type);
}

bool StandaloneCalendarDialog::ShowRedDot(StandaloneType type)
{
    return CalendarReward::IsCalendarClaimable(Of(type).calendarId);
}

Task<bool> StandaloneCalendarDialog::CheckAndShowAsync(StandaloneType type, bool checkConditions)
{
    const bool isDue = !checkConditions || (FeatureUnlocks::IsFeatureUnlocked(data::SystemId::StandaloneCalendars) &&
                                            !LastSeen::WasToday(Of(type).seenKey));
    if (!isDue || !CalendarReward::ShouldShowCalendar(Of(type).calendarId)) return DoneTask(false);
    return ShowUntilGone(Of(type).address, type);
}

Task<> StandaloneCalendarDialog::WillBeginScreen(Any userData)
{
    if (const auto* type = userData.Get<StandaloneType>()) _curType = *type;
    _calendarViewModel->SetModel(CalendarModel::Make(Of(_curType).calendarId));
    return DoneTask();
}

CalendarDays StandaloneCalendarDialog::Claimable() const
{
    const Calendar& calendar = _calendarViewModel->Shown();
    return calendar ? calendar->Claimable() : CalendarDays();
}

std::string StandaloneCalendarDialog::SeenKey() const
{
    return Of(_curType).seenKey;
}

TutorialEvents::BasicWaitEventType StandaloneCalendarDialog::EndEvent() const
{
    return TutorialEvents::BasicWaitEventType::Calendar3DayFinalized;
}
} // namespace calendars
