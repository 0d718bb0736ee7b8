#include "ui/calendars/CalendarsDialog.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Sort.h"
#include "engine/draw/Sprite.h"
#include "services/above/TutorialEvents.h"
#include "services/account/AccountEvents.h"
#include "services/account/FeatureUnlocks.h"
#include "services/calendars/CalendarReward.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Tagger.h"
#include "widgets/ScrollRectHelpers.h"
#include <algorithm>

using engine::Command;

namespace calendars
{
REFLECT(CalendarsViewModel, ViewModel, Read(Tabs), Read(Selected))
REFLECT(CalendarsView, UIViewBase, Field(_calendarsContainer))
REFLECT(CalendarsTabViewModel, ViewModel, Prop(Title), Prop(Icon), Prop(ShowRedDot), Prop(IsSelected),
        Prop(TabPressedCommand))
REFLECT(CalendarsDialog, CalendarDialog, Field(_calendarsViewModel))

// Returns the ids of the calendars that this dialog shows, in the order of their tabs.
static std::vector<std::string> ShownCalendars()
{
    std::vector<std::string> ids;
    for (const std::string& id : CalendarReward::GetActiveCalendarIds())
        if (const auto* row = CalendarReward::GetCalendarData(id);
            row && !row->HideFromCalendarsDialog && !CalendarReward::IsCalendarCompletedBeforeToday(id))
            ids.push_back(id);
    StableSort(ids, [](const std::string& a, const std::string& b) {
        return CalendarReward::GetCalendarData(a)->TabOrder < CalendarReward::GetCalendarData(b)->TabOrder;
    });
    return ids;
}

static bool HasCalendars()
{
    return !ShownCalendars().empty();
}

static bool HasDays()
{
    return FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Calendars) && CalendarsDialog::ShowRedDot();
}

static const Route route{"ui-screen-calendars",
                         &CalendarsDialog::Show,
                         {.needs = {data::SystemId::Calendars, "calendar_unlock_title", "calendar_unlock_desc",
                                    Route::Buttons | Route::Sources},
                          .hours = {&HasCalendars, "calendar_none_title", "calendar_none_desc"},
                          .hasDot = &HasDays,
                          .popup = {"calendar", &CalendarsDialog::CheckAndShow}}};

// --- the dialog's calendars

Task<> CalendarsViewModel::PopulateData()
{
    _calendars.clear();
    for (const std::string& id : ShownCalendars())
    {
        const auto& row = *CalendarReward::GetCalendarData(id);
        const auto* model = Row<SO_CalendarModelsData>(row.CalendarModelId.Str());
        if (!row.BannerImageAddress.Str().empty())
            co_await LoadToGroup<engine::Sprite>(row.BannerImageAddress.Str(), "ui_menus");
        if (model) _pages[id] = co_await LoadToGroup<engine::Template>(model->ViewPrefabAddress.Str(), "ui_menus");
        if (_pages[id]) _calendars.push_back(CalendarModel::Make(id));
    }
    if (!_calendars.empty()) Select(_calendars[0]->Id);
}

void CalendarsViewModel::ProcessRecordsUpdated()
{
    const auto& active = CalendarReward::GetActiveCalendarIds();
    std::erase_if(_calendars, [&](const auto& calendar) { return std::ranges::count(active, calendar->Id) == 0; });
    for (Calendar& calendar : _calendars) calendar = CalendarModel::Make(calendar->Id);
    if (Selected()->Empty() || Select((*Selected())[0]->Id)) return;
    Tabs()->Clear();
    Selected()->Clear();
    if (!_calendars.empty()) Select(_calendars[0]->Id);
}

bool CalendarsViewModel::Select(const std::string& calendarId)
{
    const auto selected = std::ranges::find(_calendars, calendarId, &CalendarModel::Id);
    if (selected == _calendars.end()) return false;
    std::vector<std::shared_ptr<CalendarTabModel>> tabs;
    for (const Calendar& calendar : _calendars)
    {
        const auto& row = *CalendarReward::GetCalendarData(calendar->Id);
        tabs.push_back(std::make_shared<CalendarTabModel>(
            CalendarTabModel{calendar->Id, row.TabIconAddress.Str(), row.TabTextId.Str(),
                             !calendar->Claimable().empty(), calendar == *selected}));
    }
    Tabs()->Assign(std::move(tabs));
    Selected()->Assign({*selected});
    return true;
}

void CalendarsViewModel::SelectFirstWithRewardsToCollect()
{
    const auto found =
        std::ranges::find_if(_calendars, [](const Calendar& calendar) { return !calendar->Claimable().empty(); });
    if (found != _calendars.end()) Select((*found)->Id);
}

CalendarDays CalendarsViewModel::Claimable() const
{
    CalendarDays all;
    for (const Calendar& calendar : _calendars) std::ranges::move(calendar->Claimable(), std::back_inserter(all));
    return all;
}

const engine::SceneObject* CalendarsViewModel::PageOf(const Any& calendar) const
{
    const auto* shown = calendar.Get<Calendar>();
    const auto page = shown ? _pages.find((*shown)->Id) : _pages.end();
    return page == _pages.end() || !page->second ? nullptr : page->second->Root();
}

void CalendarsView::OnInitialize()
{
    BindList("Selected", _calendarsContainer.Get(),
             ListBinding::TemplateChooser::To<&CalendarsViewModel::PageOf>(BindingContext()));
}

// --- a tab

void CalendarsTabViewModel::OnCreated()
{
    SetTabPressedCommand(
        Command::To<&CalendarsTabViewModel::OnTabPressed, &CalendarsTabViewModel::CanBeSelected>(this));
}

void CalendarsTabViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* given = model.Get<std::shared_ptr<CalendarTabModel>>();
    if (!given || !*given) return;
    const CalendarTabModel& tab = **given;
    _calendarId = tab.CalendarId;
    SetTitle(Translate(tab.Title));
    SetIcon(tab.Icon);
    SetShowRedDot(tab.ShowRedDot);
    if (SetIsSelected(tab.IsSelected) && IsSelected()) ScrollRectHelpers::ShowChosen(*Host()).Forget();
    TabPressedCommand()->NotifyCanExecuteChanged();
    if (auto* tag = Host()->Get<TaggedButton>()) tag->SetTagInfo(Tag::Calendars, tab.CalendarId);
}

Task<> CalendarsTabViewModel::OnTabPressed()
{
    if (auto* calendars = Host()->GetInParents<CalendarsViewModel>()) calendars->Select(_calendarId);
    return DoneTask();
}

// --- the dialog

Task<> CalendarsDialog::Show(Instruction instruction)
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-calendars", false, std::move(instruction));
}

static constexpr const char* seenKey = "calendar_seen_time";

Task<bool> CalendarsDialog::CheckAndShow(bool checkConditions)
{
    const bool isDue = !checkConditions ||
                       (FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Calendars) && !LastSeen::WasToday(seenKey));
    return isDue && !ShownCalendars().empty() ? ShowUntilGone("ui-screen-calendars") : DoneTask(false);
}

bool CalendarsDialog::ShowRedDot()
{
    return std::ranges::any_of(ShownCalendars(), &CalendarReward::IsCalendarClaimable);
}

void CalendarsDialog::OnCreated()
{
    CalendarDialog::OnCreated();
    CalendarRecordsUpdated::RegisterListener<&CalendarsDialog::OnRecordsUpdated>(this);
}

Task<> CalendarsDialog::WillBeginScreen(Any userData)
{
    try
    {
        co_await _calendarsViewModel->PopulateData();
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Failed To Load Calendars Dialog", Owner::Default);
    }
    const Instruction way = ExtractNavigationInstruction(userData);
    if (!way || !_calendarsViewModel->Select(way->Dequeue())) _calendarsViewModel->SelectFirstWithRewardsToCollect();
}

Task<bool> CalendarsDialog::TryNavigate(std::string calendarId, Instruction)
{
    return DoneTask(_calendarsViewModel->Select(calendarId));
}

void CalendarsDialog::OnRecordsUpdated(const std::vector<std::string>&)
{
    _calendarsViewModel->ProcessRecordsUpdated();
}

CalendarDays CalendarsDialog::Claimable() const
{
    return _calendarsViewModel->Claimable();
}

void CalendarsDialog::OnRewardsShown()
{
    const auto& selected = *_calendarsViewModel->Selected();
    if (!selected.Empty() && selected[0]->Claimable().empty()) _calendarsViewModel->SelectFirstWithRewardsToCollect();
}

std::string CalendarsDialog::SeenKey() const
{
    return seenKey;
}

TutorialEvents::BasicWaitEventType CalendarsDialog::EndEvent() const
{
    return TutorialEvents::BasicWaitEventType::CalendarsDialogFinalized;
}
} // namespace calendars
