#pragma once
// Asks an attribution vendor which network and campaign brought the player. Changes are reported to telemetry.
#include "ZorvikCore/Delegate.h"
#include "ZorvikCore/Services.h"

// Interface to the vendor's client.
class IAttributionClient
{
  public:
    virtual ~IAttributionClient() = default;

    // Calls back with the data as JSON, possibly empty, or with the reason why there is none.
    virtual void Start(Delegate<void(const std::string&)> onConversionData,
                       Delegate<void(const std::string&)> onFailed) = 0;
    virtual void SetCustomerUserId(const std::string& id) = 0;
};

class AttributionService : public Service
{
  public:
    explicit AttributionService(std::unique_ptr<IAttributionClient> client = nullptr); // by default one that only logs

    void Start();
    void OnConversion(std::string campaign, std::string network); // reported as soon as the account is known
    int GetATTrackingValue() const { return 3; }                  // always allowed on this platform,
    void RequestTracking() {}                                     // so the player isn't asked

  private:
    void OnConversionData(const std::string& conversionData);
    void OnConversionFailed(const std::string& error);
    void OnAccountInited();
    void FinishConversion();

    const std::unique_ptr<IAttributionClient> _client;
    std::string _lastCampaign, _lastNetwork;
    bool _isWaiting = false; // for the account
};
