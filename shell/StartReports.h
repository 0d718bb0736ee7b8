#pragma once
// Tells the makers and the partner how far the start comes, and who has logged in.
#include "ZorvikCore/Services.h"
#include <string>

class StartReports : public Service
{
  public:
    StartReports();

    // To the makers and to the partner.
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
