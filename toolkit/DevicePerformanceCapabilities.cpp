#include "toolkit/DevicePerformanceCapabilities.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Words.h"
#include "engine/device/Preferences.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include <algorithm>
#include <array>
#include <sstream>

using namespace engine;

REFLECT_ENUM(DeviceClass, None, LOW_PERFORMANCE, NORMAL_PERFORMANCE, EXTREMELY_LOW_PERFORMANCE, HIGH_PERFORMANCE)

// Devices that are slower than their specs suggest.
static constexpr auto slowModels = std::to_array<const char*>({"HUAWEI DUB-LX3",
                                                               "samsung SM-A125F",
                                                               "OPPO CPH2015",
                                                               "asus ASUS_X00TDB",
                                                               "vivo vivo 1901",
                                                               "realme RMX2180",
                                                               "samsung SM-A207F",
                                                               "HUAWEI MAR-LX2",
                                                               "OPPO CPH2059",
                                                               "samsung SM-G950W",
                                                               "Xiaomi M2010J19SG",
                                                               "OPPO CPH1903",
                                                               "vivo vivo 1818",
                                                               "vivo vivo 1716",
                                                               "HUAWEI INE-LX2",
                                                               "samsung SM-A307GN",
                                                               "Cherry_Mobile Aqua S9",
                                                               "samsung SM-N950F",
                                                               "vivo vivo 1723",
                                                               "OPPO CPH2203",
                                                               "samsung SM-A705MN",
                                                               "Xiaomi M2010J19CG",
                                                               "HUAWEI JKM-LX2",
                                                               "vivo V2036",
                                                               "vivo V2022",
                                                               "vivo vivo 1718",
                                                               "vivo vivo 1919",
                                                               "vivo V1829A",
                                                               "Xiaomi Redmi 5 Plus",
                                                               "samsung SM-C710F",
                                                               "LEAGOO S11",
                                                               "samsung SM-A750GN",
                                                               "HUAWEI JSN-L23",
                                                               "HUAWEI INE-LX2r",
                                                               "samsung SM-A705W",
                                                               "samsung SM-A305GN",
                                                               "Lenovo Lenovo L58041",
                                                               "HUAWEI VTR-L29",
                                                               "Lenovo Lenovo L10041",
                                                               "samsung SM-A315G",
                                                               "HUAWEI INE-LX1",
                                                               "motorola Lenovo K13 Note",
                                                               "HUAWEI JKM-LX1",
                                                               "HUAWEI JSN-L22",
                                                               "OPPO CPH2219",
                                                               "asus ASUS_X01BDA",
                                                               "Sony 701SO",
                                                               "Xiaomi M2101K7AG",
                                                               "samsung SM-A7050",
                                                               "vivo vivo 1804",
                                                               "UMIDIGI A7 Pro",
                                                               "asus ASUS_X00QD",
                                                               "vivo vivo 1807",
                                                               "Xiaomi MIX 2",
                                                               "vivo vivo 1910",
                                                               "samsung SM-A730F",
                                                               "Xiaomi Redmi Note 8",
                                                               "samsung SM-T725",
                                                               "OPPO CPH2061",
                                                               "samsung SM-G8850",
                                                               "samsung SM-A315N",
                                                               "TCL T780H",
                                                               "asus ASUS_X00LD",
                                                               "HUAWEI BND-L21",
                                                               "samsung SM-A2070",
                                                               "samsung SM-A305F",
                                                               "vivo vivo 1920",
                                                               "Xiaomi Redmi Note 7 Pro",
                                                               "samsung SM-A526B",
                                                               "360 1801-A01",
                                                               "samsung SM-A705FN",
                                                               "HUAWEI ANE-LX1"});

static const DeviceFacts& Facts()
{
    return Engine::Current()->Part<Device>().facts;
}

// Returns the number after "API-" in a text like "Android OS 12 / API-31 (…)", or nullopt if there is none.
static std::optional<int> ApiLevel(const std::string& system)
{
    std::istringstream pieces(system);
    for (std::string piece; pieces >> piece;)
    {
        int level = 0;
        if (piece.starts_with("API-"))
            return StandardParser::ParseInt(piece.substr(4), level) ? std::optional(level) : std::nullopt;
    }
    return {};
}

static bool IsSlowModel(const std::string& model)
{
    return std::ranges::any_of(slowModels, [&](const char* slow) { return ToLower(slow) == ToLower(model); });
}

static DeviceClass Measure(std::string& lowReason)
{
    const DeviceFacts& facts = Facts();
    const auto low = [&lowReason](const char* reason, DeviceClass result = DeviceClass::LOW_PERFORMANCE) {
        lowReason = reason;
        return result;
    };
    if (DevicePerformanceCapabilities::IsLowMemoryDevice()) return low("ram");
    const auto level = ApiLevel(facts.system);
    if (!level)
    {
        Logger::Warning("unknown android os version, defaulting to low performance.", Owner::Tag3,
                        {{"os", facts.system}});
        return low("invalid os version");
    }
    if (*level <= 26) return low("os version");
    if (ToLower(facts.processor).find("mediatek") != std::string::npos) return low("mediatek");
    if (facts.screenWidth <= 800) return low("low resolution");
    if (ToLower(facts.graphics.version).find("opengl es 2") != std::string::npos) return low("opengl");
    if (IsSlowModel(facts.model)) return low("manual low perf");

    const GraphicsFacts& graphics = facts.graphics;
    if (!graphics.hasTextureStreaming) return low("no texture streaming support");
    if (!graphics.hasInstancing) return low("no GPU draw call instancing support");
    if (graphics.maxTextureSize < 2048) return low("small textures", DeviceClass::EXTREMELY_LOW_PERFORMANCE);
    if (graphics.tier < 1) return low("below the first graphics tier", DeviceClass::EXTREMELY_LOW_PERFORMANCE);
    if (graphics.tier == 1) return low("first graphics tier");
    return graphics.tier == 2 ? DeviceClass::NORMAL_PERFORMANCE : DeviceClass::HIGH_PERFORMANCE;
}

DevicePerformanceCapabilities::DevicePerformanceCapabilities()
{
    const auto chosen = Engine::Current()->Part<Preferences>().Integer("performance_override");
    _override = static_cast<DeviceClass>(chosen.value_or(0));
    if (_override != DeviceClass::None) return;

    std::string lowReason = "n/a";
    _measured = Measure(lowReason);
    const DeviceFacts& facts = Facts();
    const GraphicsFacts& graphics = facts.graphics;
    const auto text = [](const auto& value) { return Any(value).ToText(); };
    Logger::Info("Device Info:", Owner::Tag3,
                 {{"os", facts.system},
                  {"deviceModel", facts.model},
                  {"processor", facts.processor},
                  {"screenWidth", text(facts.screenWidth)},
                  {"graphics device", graphics.version},
                  {"memory", text(facts.memoryMegabytes)},
                  {"deviceClass", text(_measured)},
                  {"lowPerformanceReason", lowReason},
                  {"graphicsTier", text(graphics.tier)},
                  {"graphicsMemorySize", text(graphics.memoryMegabytes)},
                  {"graphicsMultiThreaded", text(graphics.hasOwnThread)},
                  {"graphicsShaderLevel", text(graphics.shaderLevel)},
                  {"maxTextureSize", text(graphics.maxTextureSize)},
                  {"maxCubemapSize", text(graphics.maxCubemapSize)},
                  {"processorCount", text(facts.processorCount)}},
                 ReportingMethod::LocalOnly);
}

bool DevicePerformanceCapabilities::IsDeviceClass(DeviceClass anyOfThese) const
{
    return (static_cast<int>(GetDeviceClass()) & static_cast<int>(anyOfThese)) != 0;
}

const char* DevicePerformanceCapabilities::GetDevicePerformanceModeTelemetryValue() const
{
    switch (GetDeviceClass())
    {
    case DeviceClass::LOW_PERFORMANCE: return "low";
    case DeviceClass::NORMAL_PERFORMANCE: return "normal";
    case DeviceClass::EXTREMELY_LOW_PERFORMANCE: return "extremely low";
    case DeviceClass::HIGH_PERFORMANCE: return "high";
    default: return "unknown";
    }
}

bool DevicePerformanceCapabilities::IsVeryLowMemoryDevice()
{
    return Facts().memoryMegabytes < 2048;
}

bool DevicePerformanceCapabilities::IsLowMemoryDevice()
{
    return Facts().memoryMegabytes < 3072;
}

bool DevicePerformanceCapabilities::IsHighMemoryDevice()
{
    return Facts().memoryMegabytes >= 4096;
}

Rect DevicePerformanceCapabilities::GetScreenSafeArea()
{
    auto& engine = *Engine::Current();
    const auto& device = engine.Part<Device>();
    const Vec2 screen = engine.Part<Screen>().Size();
    const Orientation orientation = device.Orientation();
    if (_safeArea.width > 0 && _safeArea.height > 0 && screen == _screen && orientation == _orientation)
        return _safeArea;

    _screen = screen;
    _orientation = orientation;
    _safeArea = device.SafeArea();
    // These models don't report their camera cutout when it is on the right.
    const auto isModel = [&](const char* name) { return device.facts.model.find(name) != std::string::npos; };
    if (orientation == Orientation::LandscapeRight &&
        (isModel("SM-G970") || isModel("SM-G973") || isModel("SM-G975") || isModel("SM-G977")))
    {
        _safeArea.x += 71;
        _safeArea.width -= 142;
    }
    return _safeArea;
}
