#include "widgets/LiveEventItem.h"

REFLECT(LiveEventsItemViewModel, ViewModel, Prop(ImageKey), Prop(Title), Prop(Label), Prop(LabelColor),
        Prop(IsSelected), Prop(TimeLeft), Prop(LiveEventSelectedCommand), Prop(ShowLiveEventsDialogCommand))

void LiveEventsItemViewModel::SetModel(const Any& event)
{
    ViewModel::SetModel(event);
}
void LiveEventsItemViewModel::OnCreated() {}
