#include "ui/calendars/LiveEventsDialog.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/TimeService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/GenericDialog.h"
#include "widgets/LiveEventItem.h"
#include "widgets/NavigationController.h"

using engine::Command;

namespace calendars
{
REFLECT(LiveEventsViewModel, ViewModel, Read(ListEventList), Prop(HasChoice), Prop(SelectedEventId),
        Prop(BackgroundImage), Prop(Title), Prop(Description), Prop(HasEnd), Prop(EndTime), Read(RewardList),
        Prop(GoToLocation1Label), Prop(GoToLocation2Label), Prop(GoToLocation3Label), Prop(HasGoToLocation1),
        Prop(HasGoToLocation2), Prop(HasGoToLocation3), Prop(GoToLocation1Command), Prop(GoToLocation2Command),
        Prop(GoToLocation3Command))
REFLECT(LiveEventsDialogController, ScreenDialogController)
REFLECT(LiveEventMarqueeViewModel, ViewModel, Read(LiveEvents), Prop(AreLiveEventsAvailable))
REFLECT(ChallengeModeMarqueeViewModel, LiveEventMarqueeViewModel)

static const Route route{"ui-screen-live_events", &LiveEventsDialogController::Show, {.reachedFrom = Route::Buttons}};

static LiveEventService::Events ShownEvents()
{
    return The<LiveEventService>().GetLiveEventMarqueeEvents();
}

// --- the dialog

void LiveEventsViewModel::OnCreated()
{
    SetGoToLocation1Command(Command::To<&LiveEventsViewModel::OnHandleGoToLocation1>(this));
    SetGoToLocation2Command(Command::To<&LiveEventsViewModel::OnHandleGoToLocation2>(this));
    SetGoToLocation3Command(Command::To<&LiveEventsViewModel::OnHandleGoToLocation3>(this));
    EventSelected::RegisterListener<&LiveEventsViewModel::OnEventSelected>(this);
    LiveEventsDataUpdated::RegisterListener<&LiveEventsViewModel::OnLiveEventsUpdated>(this);
    ListEvents();
}

void LiveEventsViewModel::ListEvents()
{
    ListEventList()->Assign(ShownEvents());
    SetHasChoice(ListEventList()->Count() > 1);
}

void LiveEventsViewModel::OnLiveEventsUpdated()
{
    ListEvents();
    OnEventSelected(std::string(SelectedEventId()));
}

void LiveEventsViewModel::OnEventSelected(const std::string& eventId)
{
    if (ListEventList()->Count() == 0) return;
    const int index = ListEventList()->FindIndex([&](const auto& event) { return event->Id == eventId; });
    UpdateBindings(*(*ListEventList())[static_cast<std::size_t>(std::max(index, 0))]);
}

void LiveEventsViewModel::UpdateBindings(const LiveEventModel& event)
{
    SetSelectedEventId(event.Id);
    SetBackgroundImage(event.ImageLarge);
    SetTitle(Translate(event.Title));
    SetDescription(Translate(event.Description));
    const TimeSpan left = TimeSpanHelper::GetTimeRemainingInCurrentTimeSpan(event.Timespans);
    SetHasEnd(TimeSpanHelper::HasEnd(left));
    SetEndTime(TimeService::UTCNow() + left);
    std::vector<std::shared_ptr<RewardModel>> rewards;
    for (const LiveEventReward& reward : event.Rewards) rewards.push_back(RewardModel::FromLootReward(reward));
    RewardList()->Assign(std::move(rewards));
    const auto& ways = event.GoToLocations;
    SetGoToLocation1Label(Translate(ways.at(0).ButtonLabel));
    SetGoToLocation2Label(Translate(ways.at(1).ButtonLabel));
    SetGoToLocation3Label(Translate(ways.at(2).ButtonLabel));
    SetHasGoToLocation1(!ways.at(0).GoToLocation.empty());
    SetHasGoToLocation2(!ways.at(1).GoToLocation.empty());
    SetHasGoToLocation3(!ways.at(2).GoToLocation.empty());
}

// Opens one of the places to which the selected event leads, or says why it is locked.
Task<> LiveEventsViewModel::GoTo(std::size_t place)
{
    const int index = ListEventList()->FindIndex([&](const auto& event) { return event->Id == SelectedEventId(); });
    if (index < 0) return DoneTask();
    const LiveEventGoToLocationModel& way =
        (*ListEventList())[static_cast<std::size_t>(index)]->GoToLocations.at(place);
    const auto found = GoToLocationHelper::TryGetNavigation(way.GoToLocation);
    if (way.IsUnlocked && !found.nav.empty())
        NavigationController::DirectNavigationCheck(found.nav).Forget();
    else
        GenericDialog::Show(Title(), way.IsUnlocked ? found.lockMessage : way.LockedMessageLocKey);
    return DoneTask();
}

// Opens the dialog at the event that the instruction names, or at the first one if that isn't active. Does nothing if
// no event is active.
Task<> LiveEventsDialogController::Show(Instruction instruction)
{
    const std::string eventId = instruction ? instruction->Dequeue() : "";
    const auto events = ShownEvents();
    const auto warn = [](const std::string& text) {
        Logger::Warning(text, Owner::Default, {}, ReportingMethod::LocalOnly);
    };
    if (events.empty()) warn("Trying to open live events dialog when there are no active live events.");
    if (events.empty()) return DoneTask();
    if (std::ranges::none_of(events, [&](const auto& event) { return event->Id == eventId; }))
        warn("The live event dialog is requested with an eventId of: " + eventId +
             ". This event is not currently active.");
    return The<ScreenDirector>().PushDialogWithAddress(route.address, false, eventId);
}

void LiveEventsDialogController::OnCreated()
{
    ScreenDialogController::OnCreated();
    LiveEventsDataUpdated::RegisterListener<&LiveEventsDialogController::OnLiveEventsUpdated>(this);
}

// Closes the dialog when the last event is over.
void LiveEventsDialogController::OnLiveEventsUpdated()
{
    if (ShownEvents().empty()) PopDialog(true).Forget();
}

Task<> LiveEventsDialogController::OnPreloadScreen(Any)
{
    return The<LiveEventService>().LoadEventImages(ShownEvents(), GetResourceGroup());
}

Task<> LiveEventsDialogController::WillBeginScreen(Any userData)
{
    if (auto* model = Host()->Get<LiveEventsViewModel>()) model->OnEventSelected(userData.GetOr(std::string()));
    return DoneTask();
}

// --- banners

void LiveEventMarqueeViewModel::OnCreated()
{
    LiveEventsDataUpdated::RegisterListener<&LiveEventMarqueeViewModel::OnLiveEventsUpdated>(this);
    FetchData().Forget();
}

Task<> LiveEventMarqueeViewModel::FetchData()
{
    const auto turn = _fetches.Next();
    const auto events = FilterEvents(ShownEvents());
    try
    {
        co_await The<LiveEventService>().LoadEventImages(events, ResourceGroupOf(Host(), "ui_menus"));
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Error while fetching live event data", Owner::Default);
    }
    if (!turn.IsLatest()) co_return;
    SetAreLiveEventsAvailable(!events.empty());
    LiveEvents()->Assign(events);
}
} // namespace calendars
