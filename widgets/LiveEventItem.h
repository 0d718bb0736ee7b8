#pragma once
// A live event as a banner, in lists of which one event is selected: { "template": "widget-live_event" }. Its Model is
// a std::shared_ptr<LiveEventModel>.
#include "ZorvikCore/DateTime.h"
#include "engine/ui/Command.h"
#include "toolkit/ui/ViewModel.h"

struct LiveEventModel; // services/calendars/LiveEventService.h

// The player has chosen one of the banners.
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
    PROPERTY(std::string, Title) // this and the label are keys of translated texts
    PROPERTY(std::string, Label)
    PROPERTY(std::string, LabelColor)
    PROPERTY(bool, IsSelected)
    PROPERTY(TimeSpan, TimeLeft)
    PROPERTY(std::shared_ptr<engine::Command>, LiveEventSelectedCommand)
    PROPERTY(std::shared_ptr<engine::Command>, ShowLiveEventsDialogCommand)

  private:
    void Refresh();
    Task<> OnLiveEventPressed();
    Task<> OnShowLiveEventsDialog();
    void OnEventSelected(const std::string& eventId);

    std::shared_ptr<LiveEventModel> _event;
};
