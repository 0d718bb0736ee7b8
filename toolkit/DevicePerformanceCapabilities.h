#pragma once
// How much the device can do, measured once at the start, and where its screen may be used.
//
//     if (capabilities->IsDeviceClass(DeviceClass::LOW_PERFORMANCE)) ...
//
// The preference "performance_override" holds a class that goes before the measured one.
#include "ZorvikCore/Services.h"
#include "engine/device/Device.h"

enum class DeviceClass : std::int32_t // bits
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

    // The part of the screen without holes and round corners, in pixels.
    engine::Rect GetScreenSafeArea();

  private:
    DeviceClass _override = DeviceClass::None, _measured = DeviceClass::None;

    engine::Rect _safeArea; // of this screen
    Vec2 _screen;
    engine::Orientation _orientation{};
};
