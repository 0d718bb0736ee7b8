#pragma once
// The notes that the game leaves on the device when the player leaves it: energy is full, a gift is there, the festival
// begins. Rows of SO_LocalNotifData say which.
//
//     notifications->OnScheduleNotifications = &LocalNotificationScheduling::ScheduleNotifications;
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Reflect.h"

// The data that a note carries as JSON. The game gets them back when the player comes by the note.
struct NotificationData
{
    RECORD(NotificationData)

    std::string Id; // of its row
    std::string Data;
};

struct LocalNotificationScheduling
{
    static void ScheduleNotifications();

    // "45" minutes, "2:30" hours, "1:0:0" days; "-" for earlier.
    static DateTime AddOffset(std::string_view offset, DateTime time);
};
