#pragma once
// The notifications that the game schedules on the device when the player leaves: energy is full, a gift is ready, the
// festival begins. The rows of SO_LocalNotifData define them.
//
//     notifications->OnScheduleNotifications = &LocalNotificationScheduling::ScheduleNotifications;
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Reflect.h"

// The data that a notification carries as JSON. The game gets it back when the player opens the notification.
struct NotificationData
{
    RECORD(NotificationData)

    std::string Id; // of its row in SO_LocalNotifData
    std::string Data;
};

struct LocalNotificationScheduling
{
    static void ScheduleNotifications();

    // Adds an offset to a time: "45" minutes, "2:30" hours, "1:0:0" days. With a leading "-", subtracts it.
    static DateTime AddOffset(std::string_view offset, DateTime time);
};
