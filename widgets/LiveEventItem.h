#pragma once
// A live event as a banner: "cell-live_event" in lists where one event is selected. Its Model is a
// std::shared_ptr<const LiveEventModel>. The initially selected event is the SelectedEventId of the nearest view model
// with such a property; from then on all banners follow the player's choice.
#include "ZorvikCore/DateTime.h"
#include "engine/ui/Command.h"
#include "toolkit/ui/ViewModel.h"

struct LiveEventModel; // services/calendars/LiveEventService.h

// Fired when the player chooses one of the banners.
struct EventSelected : Event<EventSelected, const std::string& /*the event's id*/>
{
};

class LiveEventsItemViewModel : public ViewModel
{
    REFLECTED(LiveEventsItemViewModel)
  public:
    void SetModel(const Any& event) override;
    void OnCreated() override;

    PROPERTY(std::string, ImageKey)
    PROPERTY(std::string, Title) // this and the label are translated
    PROPERTY(std::string, Label)
    PROPERTY(bool, HasLabel)
    PROPERTY(std::string, LabelColor)
    PROPERTY(bool, IsSelected)
    PROPERTY(bool, HasEnd) // false for an event without an end, or one that isn't on now
    PROPERTY(DateTime, EndTime)
    PROPERTY(std::shared_ptr<engine::Command>, LiveEventSelectedCommand)
    PROPERTY(std::shared_ptr<engine::Command>, ShowLiveEventsDialogCommand)

  private:
    void Refresh();
    Task<> OnLiveEventPressed();
    Task<> OnShowLiveEventsDialog();
    void OnEventSelected(const std::string& eventId);

    std::shared_ptr<const LiveEventModel> _event;
};
