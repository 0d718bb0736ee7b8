#pragma once
// Returns the address of a screen's template for a type of device. Two screens may have a tablet template of their own.
// The director asks for the phone's on tablets too, since all screens fit them.
#include "ZorvikCore/Words.h"

enum class DeviceType
{
    Phone,
    Tablet
};

struct SCREEN_CONSTANTS
{
    static bool HasDeviceSupport(std::string_view screenId, DeviceType type)
    {
        return type == DeviceType::Phone || screenId == "ui-screen-hero_select_multiple" ||
               screenId == "ui-screen-team_select";
    }

    static std::string GetScreenAddressableId(std::string_view screenId, DeviceType type)
    {
        const bool hasOwn = type == DeviceType::Tablet && HasDeviceSupport(screenId, type);
        return ToLower(screenId) + (hasOwn ? "-tablet" : "");
    }
};
