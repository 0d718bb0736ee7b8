#pragma once
// Reports new players' first steps to an analytics vendor, nearly all of them only in the first run after installation.
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Services.h"
#include "ZorvikCore/Text.h"

// Interface to the vendor's client.
class IAnalyticsClient
{
  public:
    using Parameters = std::vector<std::pair<std::string, std::string>>;

    virtual ~IAnalyticsClient() = default;
    virtual Task<bool> Start() = 0;
    virtual std::string SenderId() const = 0;
    virtual void LogEvent(const std::string& name, const Parameters& parameters) = 0;
};

class AnalyticsService : public Service
{
  public:
    explicit AnalyticsService(std::unique_ptr<IAnalyticsClient> client = nullptr); // by default one that only logs

    void Init();                        // can be called again after a failure
    std::string GetAnalyticsId() const; // "n/a" until it has started

    void SendDownloadBundle(const std::string& bundleName, std::int64_t size, double secondsElapsed);
    void SendLogin(bool isNewAccount);
    void SendBundlesLoaded();
    void SendIntroStarted();
    void SendAttributionInit();
    void SendRetentionDayEvents(DateTime accountCreationDate);

  private:
    enum class Status
    {
        NotInited,
        Initing,
        Inited
    };

    Task<> Start();
    void SendOnFirstLoad(const char* name, const IAnalyticsClient::Parameters& parameters = {});

    const std::unique_ptr<IAnalyticsClient> _client;
    Status _status = Status::NotInited;
};
