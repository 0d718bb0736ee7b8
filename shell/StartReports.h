#pragma once
// Reports startup progress and logins to telemetry and to the partner.
#include "ZorvikCore/Services.h"
#include <string>

class StartReports : public Service
{
  public:
    StartReports();

    // Reports a step to telemetry and to the partner.
    static void SendLoadingStep(const std::string& step);

  private:
    void OnTaskStarted(const std::string& name);
    void OnTaskFinished(const std::string& name, bool success);
    void OnStartupStep(std::string_view step, std::string_view status);
    void OnLoadingStep(std::string_view step);
    void OnLoggedIn(bool isNewAccount);
    void OnScreenPushed(const std::string& key, bool wasPreloaded, std::int64_t loadTimeMs);
    void OnSystemsStarted();
};
