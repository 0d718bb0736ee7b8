#pragma once
// Where the template of a screen lies for a kind of device. The director asks for a phone's, on tablets too: all
// screens fit them. Two screens may have a tablet template of their own.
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
