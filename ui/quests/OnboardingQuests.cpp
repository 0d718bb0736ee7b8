#include "ui/quests/OnboardingQuests.h"
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/progressrecords_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/TimeService.h"
#include "services/IsSomebodyPlaying.h"
#include "services/above/TutorialEvents.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/rewards/LootReward.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/lists/PagingScrollList.h"
#include "widgets/GrantedRewards.h"
#include "widgets/TooltipManager.h"
#include <algorithm>

using data::QuestCategory;
using engine::Command;

namespace quests
{
REFLECT(OnboardingQuestsViewModel, ViewModel, Read(QuestDayList), Read(Pages), Prop(SelectedDay), Prop(FinalQuest),
        Prop(EndTime))
REFLECT(OnboardingQuestsDayItemViewModel, ViewModel, Prop(Title), Prop(IsLocked), Prop(HasQuestsToCollect),
        Prop(CollectableQuestCount), Read(Quests), Prop(TabPressedCommand))
REFLECT(OnboardingQuestsDayItemView, UIViewBase, Field(_actionButton))
REFLECT(OnboardingQuestsDialog, ScreenDialogController, Field(_mainViewModel), Field(_scrollList))

static const Route route{
    "ui-screen-onboarding_quests",
    &OnboardingQuestsDialog::Show,
    {.needs = {data::SystemId::Quests, "quests_unlock_title", "quests_unlock_desc", Route::Buttons},
     .reachedFrom = Route::Buttons | Route::Home,
     .isShown = &OnboardingQuestsDialog::IsOnboardingQuestsActive,
     .hasDot = &OnboardingQuestsDialog::HaveCollectableQuestsAvailable}};

static Task<DebugResult> ShowDialog()
{
    NeedPlayer();
    co_await OnboardingQuestsDialog::Show();
    co_return DebugResult();
}

static const DebugCommand command{"Show Onboarding Quests", "Displays the Onboarding Quests dialog", &ShowDialog};

// --- the days

static std::vector<const data::QuestCategoryDataT*> DayRows()
{
    std::vector<const data::QuestCategoryDataT*> days;
    const auto* table = AllRows<SO_QuestCategoryData>();
    if (!table) return days;
    for (const std::string_view key : table->GetKeys())
        for (const auto& row : *table->GetItem(key))
            if (row.Category == QuestCategory::NewPlayer && !row.SubCategory.Str().empty()) days.push_back(&row);
    StableSort(days, [](const auto* a, const auto* b) { return a->SubCategoryPriority < b->SubCategoryPriority; });
    return days;
}

static bool IsDayUnlocked(const data::QuestCategoryDataT& day)
{
    return The<ConditionsChecker>().HasMetAllConditions(day.ConditionsShow);
}

static std::vector<std::string> NewPlayerQuests()
{
    std::vector<std::string> ids;
    const auto* table = AllRows<SO_QuestData>();
    if (!table) return ids;
    for (const std::string_view id : table->GetKeys())
        if (table->GetItem(id)->Category == QuestCategory::NewPlayer) ids.emplace_back(id);
    return ids;
}

// Returns the final quest's timespan; null if it is dynamic and hasn't begun yet.
static TimespanRow FindTimespan(const data::QuestDataT& quest)
{
    if (const TimespanRow active = TimeSpanHelper::GetCurrentActiveTimespan(quest.Timespans)) return active;
    return quest.Timespans.empty() ? nullptr : TimeSpanHelper::GetTimespanData(quest.Timespans.back().Str());
}

static DateTime EndOf(const data::QuestDataT& quest)
{
    const DateTime now = TimeService::UTCNow();
    if (const TimespanRow span = FindTimespan(quest)) return now + TimeSpanHelper::GetRemainingActiveTimeSpan(span);
    return quest.Timespans.empty() ? DateTime()
                                   : now + DynamicTimeSpanHelper::GetEndOffset(quest.Timespans.back().Str());
}

void OnboardingQuestsViewModel::OnCreated()
{
    QuestsRefreshed::RegisterListener<&OnboardingQuestsViewModel::FetchData>(this);
    DailyRolloverEvent::RegisterListener<&OnboardingQuestsViewModel::FetchData>(this);
    QuestRewardsReceived::RegisterListener<&OnboardingQuestsViewModel::OnQuestRewardsReceived>(this);
}

void OnboardingQuestsViewModel::FetchData()
{
    const auto& service = The<QuestService>();
    std::map<std::string, std::vector<QuestRow>> byDay;
    bool isRunning = false;
    for (const std::string& id : NewPlayerQuests())
    {
        const QuestRecord record = service.GetQuestInstance(id);
        const QuestRow quest = QuestModel::Make(record ? *record : QuestInstance{id}, QuestModel::Progress::Rounded);
        if (!quest->Data->IsUberHeader)
        {
            byDay[quest->Data->SubCategory.Str()].push_back(quest);
            continue;
        }
        isRunning = TimeSpanHelper::IsTimespanActive(FindTimespan(*quest->Data));
        SetFinalQuest(quest);
        SetEndTime(EndOf(*quest->Data));
    }
    std::vector<QuestDay> days, pages;
    for (const auto* row : DayRows())
    {
        auto day = std::make_shared<QuestDayModel>();
        day->TitleLocKey = row->SubCategoryTitle.Str();
        day->TooltipLocKey = isRunning ? "np_tab_day_generic" : "np_tab_day_unknown";
        day->Day = row->SubCategoryPriority;
        day->Quests = std::move(byDay[row->SubCategory.Str()]);
        day->CollectableQuestCount =
            static_cast<int>(std::ranges::count_if(day->Quests, [](const auto& q) { return q->CanBeCollected(); }));
        day->State = IsDayUnlocked(*row) ? QuestDayState::Normal : QuestDayState::Locked;
        if (day->State != QuestDayState::Locked && !day->Quests.empty()) pages.push_back(day);
        days.push_back(std::move(day));
    }
    for (const QuestDay& day : pages)
        if (day->Day == SelectedDay()) day->State = QuestDayState::Selected;
    Pages()->Assign(std::move(pages));
    QuestDayList()->Assign(std::move(days));
}

void OnboardingQuestsViewModel::SelectDay(int day)
{
    const auto isDay = [day](const QuestDay& each) { return each->Day == day; };
    if (std::ranges::none_of(*Pages(), isDay)) return;
    for (const QuestDay& each : *Pages()) each->State = isDay(each) ? QuestDayState::Selected : QuestDayState::Normal;
    QuestDayList()->Assign(QuestDayList()->Items());
    SetSelectedDay(day);
}

void OnboardingQuestsViewModel::OnQuestRewardsReceived(const std::vector<std::string>& questIds,
                                                       const net::Records<gamemsg::RewardT>& rewards)
{
    const auto isOurs = [](const std::string& id) {
        const auto* row = Quest::GetData(id);
        return row && row->Category == QuestCategory::NewPlayer;
    };
    if (std::ranges::none_of(questIds, isOurs)) return;
    TutorialEvents::BasicWait::Fire(TutorialEvents::BasicWaitEventType::QuestsReinitialized);
    GrantedRewards::Float(LootReward::BuildFromServerRewards(rewards)).Forget();
}

// --- a day

void OnboardingQuestsDayItemViewModel::OnCreated()
{
    SetTabPressedCommand(Command::To<&OnboardingQuestsDayItemViewModel::OnTabPressed>(this));
}

void OnboardingQuestsDayItemViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* given = model.Get<QuestDay>();
    if (!given || !*given) return;
    _day = *given;
    SetTitle(Translate(_day->TitleLocKey, _day->Day));
    SetIsLocked(_day->State == QuestDayState::Locked);
    SetCollectableQuestCount(_day->CollectableQuestCount);
    SetHasQuestsToCollect(!IsLocked() && _day->CollectableQuestCount > 0);
    if (Quests()->Items() != _day->Quests) Quests()->Assign(_day->Quests);
    refreshed.Fire();
}

Task<> OnboardingQuestsDayItemViewModel::OnTabPressed()
{
    auto* dialog = Host()->GetInParents<OnboardingQuestsViewModel>();
    if (!IsLocked() && dialog) dialog->SelectDay(_day->Day);
    if (IsLocked()) The<TooltipManager>().ShowGenericTooltip(Host(), Translate(_day->TooltipLocKey), "");
    return DoneTask();
}

void OnboardingQuestsDayItemView::OnInitialize()
{
    if (auto* day = BindingContext()) day->refreshed.Add<&OnboardingQuestsDayItemView::Show>(this);
    Show();
}

void OnboardingQuestsDayItemView::Show()
{
    const OnboardingQuestsDayItemViewModel* day = BindingContext();
    if (!day || !day->Shown()) return;
    constexpr const char* themes[] = {"button-onboarding-day", "button-onboarding-day-focused",
                                      "button-onboarding-day-locked"};
    _actionButton->SetTheme(themes[static_cast<int>(day->Shown()->State)]);
    if (auto* tag = _actionButton->Host()->Get<TaggedButton>())
        tag->SetTagInfo(Tag::Quest_Tab, std::to_string(day->Shown()->Day));
}

// --- the dialog

Task<> OnboardingQuestsDialog::Show(Instruction)
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-onboarding_quests");
}

void OnboardingQuestsDialog::OnCreated()
{
    _scrollList->PageChanged.Add<&OnboardingQuestsDialog::OnPageChanged>(this);
    _mainViewModel->AddPropertyListener(
        INotifyPropertyChanged::Handler::To<&OnboardingQuestsDialog::OnSelectedDay>(this));
}

Task<> OnboardingQuestsDialog::WillBeginScreen(Any)
{
    _mainViewModel->FetchData();
    return DoneTask();
}

void OnboardingQuestsDialog::ScreenDidAppear(bool isFirstAppearance)
{
    const auto& pages = *_mainViewModel->Pages();
    if (isFirstAppearance && !pages.Empty()) _mainViewModel->SelectDay(pages[pages.Count() - 1]->Day);
}

void OnboardingQuestsDialog::OnPageChanged(int page)
{
    const auto& pages = *_mainViewModel->Pages();
    if (page >= 0 && static_cast<std::size_t>(page) < pages.Count())
        _mainViewModel->SelectDay(pages[static_cast<std::size_t>(page)]->Day);
}

void OnboardingQuestsDialog::OnSelectedDay(const PropertyChange& change)
{
    if (change.PropertyName != "SelectedDay") return;
    const int day = _mainViewModel->SelectedDay();
    const int page = _mainViewModel->Pages()->FindIndex([day](const auto& each) { return each->Day == day; });
    if (page != _scrollList->CurrentPage()) _scrollList->GoToPage(page, true);
}

// --- for the home screen

bool OnboardingQuestsDialog::IsOnboardingQuestsActive()
{
    const auto& service = The<QuestService>();
    const auto ids = NewPlayerQuests();
    const auto hasEnded = [](const std::string& id) {
        const auto* row = Quest::GetData(id);
        return row->IsUberHeader && std::ranges::any_of(row->Timespans, [](const Text& span) {
                   const TimespanRow data = TimeSpanHelper::GetTimespanData(span.Str());
                   return data && TimeSpanHelper::NowIsPassedEndDate(data);
               });
    };
    return std::ranges::none_of(ids, hasEnded) &&
           !std::ranges::all_of(ids, [&](const std::string& id) { return service.IsQuestCollected(id); });
}

bool OnboardingQuestsDialog::HaveCollectableQuestsAvailable()
{
    const auto& service = The<QuestService>();
    std::set<std::string> open;
    for (const auto* day : DayRows())
        if (IsDayUnlocked(*day)) open.insert(day->SubCategory.Str());
    return std::ranges::any_of(service.GetSortedActiveQuestList(), [&](const QuestRecord& quest) {
        const auto* row = Quest::GetData(quest->Id);
        return row->Category == QuestCategory::NewPlayer && quest->Progress >= row->ObjectiveValue &&
               open.contains(row->SubCategory.Str()) && service.IsQuestCollectableUnlocked(*row);
    });
}
} // namespace quests
