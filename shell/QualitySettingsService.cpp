#include "shell/QualitySettingsService.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/Words.h"
#include "engine/device/Application.h"
#include "engine/device/Preferences.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Layers.h"
#include "engine/world/Camera.h"
#include "engine/world/Quality.h"
#include "shell/above/IBattleCamera.h"
#include "toolkit/DevicePerformanceCapabilities.h"

REFLECT_ENUM(QualityLevel, Invalid, Low, Medium, High)

namespace
{
constexpr const char* levelKey = "pref_quality_level_gameplay";
constexpr const char* screenKey = "pref_fullscreenmode";

template <class P>
P& Part()
{
    return engine::Engine::Current()->Part<P>();
}

QualityLevel CurrentLevel()
{
    return static_cast<QualityLevel>(Part<engine::Quality>().level);
}

// Has the battle's camera draw the optional effects, except at low quality.
void ChooseLayers(QualityLevel level)
{
    const auto* battle = ServicesManager::Get<IBattleCamera>();
    engine::Camera* camera = battle ? battle->GetCamera() : nullptr;
    Logger::Verbose("QualitySettingsService.ModifyObjectsForQualityLevel: " + std::string(ToText(level)), Owner::Tag10);
    if (!camera) return;
    using namespace engine::Layers;
    const int optional = Bit(Number("VFX No Bloom Optional")), bloom = Bit(Number("VFX Bloom"));
    const int mask = level == QualityLevel::Low ? camera->LayerMask() & ~optional : camera->LayerMask() | optional;
    camera->SetLayerMask(mask & ~bloom);
}
} // namespace

QualitySettingsService::QualitySettingsService() : _defaultShadowDistance(Part<engine::Quality>().shadowDistance)
{
    SetQualityLevel(GetGameplayQualityLevelPreference());
    if (Part<engine::Preferences>().Has(screenKey))
        Part<engine::Screen>().SetFullScreen(GetFullScreenModePreference() != FullScreenMode::Windowed);
    engine::MemoryIsLow::RegisterListener<&QualitySettingsService::OnLowMemory>(this);
}

QualityLevel QualitySettingsService::GetGameplayQualityLevelPreference() const
{
    const int stored = Part<engine::Preferences>().Integer(levelKey).value_or(-1);
    if (stored >= 0 && stored <= 2) return static_cast<QualityLevel>(stored);
    switch (The<DevicePerformanceCapabilities>().GetDeviceClass())
    {
    case DeviceClass::LOW_PERFORMANCE:
    case DeviceClass::EXTREMELY_LOW_PERFORMANCE: return QualityLevel::Low;
    case DeviceClass::HIGH_PERFORMANCE: return QualityLevel::High;
    default: return QualityLevel::Medium;
    }
}

void QualitySettingsService::SetGameplayQualityLevelPreference(QualityLevel qualityLevel)
{
    auto& preferences = Part<engine::Preferences>();
    preferences.Set(levelKey, static_cast<int>(qualityLevel));
    preferences.Save();
    if (!_overridingSettingsForModelViewer) SetQualityLevel(qualityLevel);
}

std::string QualitySettingsService::GetGameplayQualityLevelPrefTelemetryValue() const
{
    return ToLower(ToText(GetGameplayQualityLevelPreference()));
}

void QualitySettingsService::SetQualityLevel(QualityLevel qualityLevel)
{
    Part<engine::Quality>().level = static_cast<int>(qualityLevel);
    ChooseLayers(qualityLevel);
}

FullScreenMode QualitySettingsService::GetFullScreenModePreference() const
{
    const int stored = Part<engine::Preferences>().Integer(screenKey).value_or(-1);
    return stored >= 0 && stored <= 3 ? static_cast<FullScreenMode>(stored) : FullScreenMode::Windowed;
}

void QualitySettingsService::SetFullScreenModePreference(FullScreenMode mode)
{
    auto& preferences = Part<engine::Preferences>();
    preferences.Set(screenKey, static_cast<int>(mode));
    preferences.Save();
}

void QualitySettingsService::OnGameplayLevelLoaded()
{
    ChooseLayers(CurrentLevel());
}

bool QualitySettingsService::AllowOptionalVFXForCurrentQualityLevel()
{
    return CurrentLevel() != QualityLevel::Low;
}

// Lowers the quality of weak devices. The player's choice applies again at the next start, if not before.
void QualitySettingsService::OnLowMemory()
{
    Logger::Verbose("Low Memory Warning, graphics quality was [0-2]: " + std::to_string(Part<engine::Quality>().level),
                    Owner::Tag10);
    const bool isWeak = !DevicePerformanceCapabilities::IsHighMemoryDevice() ||
                        The<DevicePerformanceCapabilities>().IsDeviceClass(DeviceClass::LOW_PERFORMANCE);
    if (CurrentLevel() != QualityLevel::Low && isWeak) SetQualityLevel(QualityLevel::Low);
}

void QualitySettingsService::SetMinQualityLevelOverride(QualityLevel newQualityLevel)
{
    if (CurrentLevel() < newQualityLevel) SetQualityLevel(newQualityLevel);
    _overridingSettingsForModelViewer = true;
}

void QualitySettingsService::SetShadowOverride(float shadowDistance, bool)
{
    Part<engine::Quality>().shadowDistance = shadowDistance;
    _overridingSettingsForModelViewer = true;
}

void QualitySettingsService::ClearOverrides()
{
    _overridingSettingsForModelViewer = false;
    Part<engine::Quality>().shadowDistance = _defaultShadowDistance;
    SetQualityLevel(GetGameplayQualityLevelPreference());
}
