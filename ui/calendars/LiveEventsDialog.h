#pragma once
// All live events, and what the selected one offers. On home, banners lead to this dialog.
//
//     ShowRoute("ui-screen-live_events", std::make_shared<NavigationInstruction>(event->Id)).Forget();
#include "engine/ui/Command.h"
#include "services/calendars/LiveEventService.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "widgets/Navigation.h"
#include "widgets/Rewards.h"

namespace calendars
{
class LiveEventsViewModel : public ViewModel
{
    REFLECTED(LiveEventsViewModel)
  public:
    void OnCreated() override;
    void OnEventSelected(const std::string& eventId); // selects the first one if the event isn't there

    LIST_PROPERTY(LiveEventService::Event, ListEventList)
    PROPERTY(bool, HasChoice) // there are several events
    PROPERTY(std::string, SelectedEventId)
    PROPERTY(std::string, BackgroundImage)
    PROPERTY(std::string, Title) // this and all texts are translated
    PROPERTY(std::string, Description)
    PROPERTY(bool, HasEnd)
    PROPERTY(DateTime, EndTime)
    LIST_PROPERTY(std::shared_ptr<RewardModel>, RewardList)
    PROPERTY(std::string, GoToLocation1Label)
    PROPERTY(std::string, GoToLocation2Label)
    PROPERTY(std::string, GoToLocation3Label)
    PROPERTY(bool, HasGoToLocation1)
    PROPERTY(bool, HasGoToLocation2)
    PROPERTY(bool, HasGoToLocation3)
    PROPERTY(std::shared_ptr<engine::Command>, GoToLocation1Command)
    PROPERTY(std::shared_ptr<engine::Command>, GoToLocation2Command)
    PROPERTY(std::shared_ptr<engine::Command>, GoToLocation3Command)

  private:
    void ListEvents();
    void OnLiveEventsUpdated();
    void UpdateBindings(const LiveEventModel& event);
    Task<> GoTo(std::size_t place);
    Task<> OnHandleGoToLocation1() { return GoTo(0); }
    Task<> OnHandleGoToLocation2() { return GoTo(1); }
    Task<> OnHandleGoToLocation3() { return GoTo(2); }
};

class LiveEventsDialogController : public ScreenDialogController
{
    REFLECTED(LiveEventsDialogController)
  public:
    static Task<> Show(Instruction instruction); // its entry is the event's id

    void OnCreated() override;
    Task<> OnPreloadScreen(Any userData) override;
    Task<> WillBeginScreen(Any userData) override;

  private:
    void OnLiveEventsUpdated();
};

// Banners that turn by themselves.
class LiveEventMarqueeViewModel : public ViewModel
{
    REFLECTED(LiveEventMarqueeViewModel)
  public:
    void OnCreated() override;

    LIST_PROPERTY(LiveEventService::Event, LiveEvents)
    PROPERTY(bool, AreLiveEventsAvailable)

  protected:
    virtual LiveEventService::Events FilterEvents(LiveEventService::Events shownEvents) const { return shownEvents; }

  private:
    void OnLiveEventsUpdated() { FetchData().Forget(); }
    Task<> FetchData();

    Turns _fetches;
};

// No template has it so far.
class ChallengeModeMarqueeViewModel : public LiveEventMarqueeViewModel
{
    REFLECTED(ChallengeModeMarqueeViewModel)
};
} // namespace calendars
