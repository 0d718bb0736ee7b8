#include "engine/device/Notifications.h"
#include "ZorvikCore/Json.h"
#include "engine/device/Device.h"
#include "engine/scene/Engine.h"
#include <algorithm>
#include <thread>

namespace engine
{
REFLECT(Notification, void, Field(channel), Field(title), Field(text), Field(data), Field(time))

static std::vector<Notification> ReadNotifications(const std::filesystem::path& file)
{
    std::vector<Notification> read;
    if (const auto text = ReadFile(file)) ReadJson(*text, read);
    return read;
}

Notifications::Notifications()
{
    const auto& folder = Engine::Current()->Part<Folders>().writable;
    if (folder.empty()) return;
    _file = folder / "notifications.json";
    _scheduled = ReadNotifications(_file);
    std::erase_if(_scheduled, [now = DateTime::UtcNow()](const auto& shown) { return shown.time <= now; });
    if (!_scheduled.empty()) _permission = Permission::Allowed; // without permission there would be none
    std::error_code error;
    std::filesystem::remove(_file, error);
}

void Notifications::OnClose()
{
    if (_file.empty() || _scheduled.empty() || _permission != Permission::Allowed) return;
    if (!WriteFile(_file, WriteJson(_scheduled)) || keeper.empty()) return;
    std::vector<std::string> command = keeper;
    command.push_back(_file);
    Launch(command);
}

void Notifications::ShowWhenDue(const std::filesystem::path& file, const std::function<void(const Notification&)>& show)
{
    // If the file's time changes, the game has run in between, and another keeper shows the notifications now.
    std::error_code error;
    const auto written = std::filesystem::last_write_time(file, error);
    const auto isOurs = [&] { return std::filesystem::last_write_time(file, error) == written && !error; };
    auto notifications = ReadNotifications(file);
    std::ranges::sort(notifications, {}, &Notification::time);
    for (const Notification& next : notifications)
    {
        while (isOurs() && next.time > DateTime::UtcNow())
        {
            const double seconds = (next.time - DateTime::UtcNow()).TotalSeconds();
            std::this_thread::sleep_for(std::chrono::duration<double>(std::clamp(seconds, 0.0, 30.0)));
        }
        if (!isOurs()) return;
        show(next);
    }
}

void Notifications::AddChannel(const std::string& id, Importance importance)
{
    const auto isKnown = [&id](const Channel& channel) { return channel.id == id; };
    if (std::none_of(_channels.begin(), _channels.end(), isKnown)) _channels.push_back({id, importance});
    if (_permission != Permission::Allowed && _permission != Permission::DeniedForGood)
        _permission = Permission::RequestPending;
}

Task<> Notifications::AwaitAnswer()
{
    while (_permission == Permission::RequestPending) co_await _answered.Next();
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
    if (_permission == Permission::RequestPending)
    {
        _permission = answer;
        _answered.Tell();
    }
    if (_scheduled.empty()) return;
    const DateTime now = DateTime::UtcNow();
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

bool Notifications::AskOnDesktop(const Notification& notification)
{
    return OutputOf({"notify-send", "--action=default=Kelto", "--", notification.title, notification.text}) ==
           "default\n";
}
} // namespace engine
