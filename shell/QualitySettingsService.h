#pragma once
// The graphics quality: the player's choice, or what suits the device.
//
//     quality->SetGameplayQualityLevelPreference(QualityLevel::Low);          // from now on, and next time
//     if (QualitySettingsService::AllowOptionalVFXForCurrentQualityLevel()) ...
#include "ZorvikCore/Services.h"
#include <cstdint>
#include <string>

enum class QualityLevel : std::int32_t
{
    Invalid = -1,
    Low,
    Medium,
    High
};

enum class FullScreenMode : std::int32_t
{
    ExclusiveFullScreen,
    FullScreenWindow,
    MaximizedWindow,
    Windowed
};

class QualitySettingsService : public Service
{
  public:
    QualitySettingsService();

    QualityLevel GetGameplayQualityLevelPreference() const;
    void SetGameplayQualityLevelPreference(QualityLevel qualityLevel);
    std::string GetGameplayQualityLevelPrefTelemetryValue() const; // "medium"
    void SetQualityLevel(QualityLevel qualityLevel);               // until the next start

    FullScreenMode GetFullScreenModePreference() const;
    void SetFullScreenModePreference(FullScreenMode mode); // remembers it

    void OnGameplayLevelLoaded(); // call it when the battle's camera exists
    bool IsPrecipitationEnabled() const { return true; }
    static bool AllowOptionalVFXForCurrentQualityLevel();

    // Override the player's choice, for close-ups of a hero, until they are cleared.
    void SetMinQualityLevelOverride(QualityLevel newQualityLevel);
    void SetShadowOverride(float shadowDistance, bool softShadows);
    void ClearOverrides();

  private:
    void OnLowMemory();

    float _defaultShadowDistance;
    bool _overridingSettingsForModelViewer = false;
};
