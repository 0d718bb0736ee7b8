#pragma once
// How much the game draws: what the player chose, or what suits the device.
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

    void OnGameplayLevelLoaded(); // the battle's camera is there
    bool IsPrecipitationEnabled() const { return true; }
    static bool AllowOptionalVFXForCurrentQualityLevel();

    // While a hero is looked at from near by. The player's choice waits until they are cleared.
    void SetMinQualityLevelOverride(QualityLevel newQualityLevel);
    void SetShadowOverride(float shadowDistance, bool softShadows);
    void ClearOverrides();

  private:
    void OnLowMemory();

    float _defaultShadowDistance;
    bool _overridingSettingsForModelViewer = false;
};
