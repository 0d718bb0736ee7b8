#pragma once
// The device's performance class, measured once at startup, and the safe area of its screen.
//
//     if (capabilities->IsDeviceClass(DeviceClass::LOW_PERFORMANCE)) ...
//
// The preference "performance_override" holds a class that overrides the measured one.
#include "ZorvikCore/Services.h"
#include "engine/device/Device.h"

enum class DeviceClass : std::int32_t // bit flags
{
    None = 0,
    LOW_PERFORMANCE = 1,
    NORMAL_PERFORMANCE = 2,
    EXTREMELY_LOW_PERFORMANCE = 4,
    HIGH_PERFORMANCE = 8
};

class DevicePerformanceCapabilities : public Service
{
  public:
    DevicePerformanceCapabilities();

    DeviceClass GetDeviceClass() const { return _override != DeviceClass::None ? _override : _measured; }
    bool IsDeviceClass(DeviceClass anyOfThese) const;
    const char* GetDevicePerformanceModeTelemetryValue() const;

    static bool IsVeryLowMemoryDevice();
    static bool IsLowMemoryDevice();
    static bool IsHighMemoryDevice();

    // The part of the screen without cutouts and rounded corners, in pixels.
    engine::Rect GetScreenSafeArea();

  private:
    DeviceClass _override = DeviceClass::None, _measured = DeviceClass::None;

    engine::Rect _safeArea; // cached for the screen size and orientation below
    Vec2 _screen;
    engine::Orientation _orientation{};
};
