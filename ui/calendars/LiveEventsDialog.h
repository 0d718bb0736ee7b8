#pragma once
// The dialog with the live events, and what the selected one offers. The banners on home open it.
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
    void OnEventSelected(const std::string& eventId); // selects the first event if this one isn't listed

    LIST_PROPERTY(LiveEventService::Event, ListEventList)
    PROPERTY(bool, HasChoice) // whether there are several events
    PROPERTY(std::string, SelectedEventId)
    PROPERTY(std::string, BackgroundImage)
    PROPERTY(std::string, Title) // all texts are translated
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
    static Task<> Show(Instruction instruction); // the instruction's entry is the event's id

    void OnCreated() override;
    Task<> OnPreloadScreen(Any userData) override;
    Task<> WillBeginScreen(Any userData) override;

  private:
    void OnLiveEventsUpdated();
};

// The live events as banners that rotate automatically.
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

// Not used by any template so far.
class ChallengeModeMarqueeViewModel : public LiveEventMarqueeViewModel
{
    REFLECTED(ChallengeModeMarqueeViewModel)
};
} // namespace calendars
