#include "platform/device/Notifications.h"
#include "platform/device/Device.h"
#include <algorithm>

namespace engine
{
void Notifications::AddChannel(const std::string& id, Importance importance)
{
    const auto isKnown = [&id](const Channel& channel) { return channel.id == id; };
    if (std::none_of(_channels.begin(), _channels.end(), isKnown)) _channels.push_back({id, importance});
    if (_permission != Permission::Allowed && _permission != Permission::DeniedForGood)
        _permission = Permission::RequestPending;
}

void Notifications::Schedule(Notification notification)
{
    _scheduled.push_back(std::move(notification));
}

void Notifications::CancelAll()
{
    _scheduled.clear();
}

void Notifications::OnStep(Step step)
{
    if (step != Step::DeviceEvents) return;
    if (_permission == Permission::RequestPending) _permission = answer;
    if (_scheduled.empty()) return;
    const DateTime now = DateTime::Now();
    std::vector<Notification> due;
    std::erase_if(_scheduled, [&](Notification& notification) {
        if (notification.time > now) return false;
        due.push_back(std::move(notification));
        return true;
    });
    if (_permission != Permission::Allowed) return;
    for (const Notification& notification : due) show(notification);
}

void Notifications::ShowOnDesktop(const Notification& notification)
{
    Launch({"notify-send", "--", notification.title, notification.text});
}
} // namespace engine
