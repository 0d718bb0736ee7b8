#include "shell/QualitySettingsService.h"

QualitySettingsService::QualitySettingsService() = default;

QualityLevel QualitySettingsService::GetGameplayQualityLevelPreference() const
{
    return QualityLevel::High;
}

void QualitySettingsService::SetGameplayQualityLevelPreference(QualityLevel) {}

std::string QualitySettingsService::GetGameplayQualityLevelPrefTelemetryValue() const
{
    return "high";
}

void QualitySettingsService::SetQualityLevel(QualityLevel) {}

FullScreenMode QualitySettingsService::GetFullScreenModePreference() const
{
    return FullScreenMode::Windowed;
}

void QualitySettingsService::SetFullScreenModePreference(FullScreenMode) {}

void QualitySettingsService::OnGameplayLevelLoaded() {}

bool QualitySettingsService::AllowOptionalVFXForCurrentQualityLevel()
{
    return true;
}

void QualitySettingsService::SetMinQualityLevelOverride(QualityLevel) {}

void QualitySettingsService::SetShadowOverride(float, bool) {}

void QualitySettingsService::ClearOverrides() {}
