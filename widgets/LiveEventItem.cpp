#include "widgets/LiveEventItem.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/presentation_generated.h"
#include "ZorvikCore/TimeService.h"
#include "services/calendars/LiveEventService.h"
#include "toolkit/LocalizationService.h"
#include "widgets/Navigation.h"

REFLECT(LiveEventsItemViewModel, ViewModel, Prop(ImageKey), Prop(Title), Prop(Label), Prop(HasLabel), Prop(LabelColor),
        Prop(IsSelected), Prop(HasEnd), Prop(EndTime), Prop(LiveEventSelectedCommand),
        Prop(ShowLiveEventsDialogCommand))

void LiveEventsItemViewModel::OnCreated()
{
    SetLiveEventSelectedCommand(engine::Command::To<&LiveEventsItemViewModel::OnLiveEventPressed>(this));
    SetShowLiveEventsDialogCommand(engine::Command::To<&LiveEventsItemViewModel::OnShowLiveEventsDialog>(this));
    EventSelected::RegisterListener<&LiveEventsItemViewModel::OnEventSelected>(this);
}

void LiveEventsItemViewModel::SetModel(const Any& event)
{
    const auto* model = event.Get<std::shared_ptr<const LiveEventModel>>();
    _event = model ? *model : nullptr;
    ViewModel::SetModel(event);
    Refresh();
}

// Returns the first color of that name, or null.
static const std::string* ColorOf(const std::string& tag)
{
    const auto* colors = Row<SO_ColorSetData>("color_tags");
    if (!colors) return nullptr;
    for (const auto& color : *colors)
        if (color.ItemId == tag) return &color.ColorCode.Str();
    return nullptr;
}

void LiveEventsItemViewModel::Refresh()
{
    const LiveEventModel event = _event ? *_event : LiveEventModel();
    SetImageKey(event.ImageLarge);
    SetTitle(Translate(event.Title));
    SetLabel(Translate(event.Label));
    SetHasLabel(!event.Label.empty() && event.Label != event.Title); // a challenge's label is its title
    if (const std::string* color = ColorOf(event.LabelColor); color || !_event) SetLabelColor(color ? *color : "");
    const TimeSpan left = TimeSpanHelper::GetTimeRemainingInCurrentTimeSpan(event.Timespans);
    SetHasEnd(TimeSpanHelper::HasEnd(left));
    SetEndTime(TimeService::UTCNow() + left);
    ViewModel* list = FindViewModelWithProperty("SelectedEventId");
    OnEventSelected(list ? list->GetValueOfProperty<std::string>("SelectedEventId") : "");
}

void LiveEventsItemViewModel::OnEventSelected(const std::string& eventId)
{
    SetIsSelected(_event && _event->Id == eventId);
}

Task<> LiveEventsItemViewModel::OnLiveEventPressed()
{
    if (_event) EventSelected::Fire(_event->Id);
    return DoneTask();
}

Task<> LiveEventsItemViewModel::OnShowLiveEventsDialog()
{
    return _event ? ShowRoute("ui-screen-live_events", std::make_shared<NavigationInstruction>(_event->Id))
                  : DoneTask();
}
