#pragma once
// Opens pages in the device's browser; those of the marketplace with a one-time password.
//
//     URLHelper::Open(SO_GameDefs::Current().SUPPORT_URL).Forget();
//     _market->Host()->SetActive(URLHelper::Has(URLType::NftMarketplaceForVarno));
//     URLHelper::OpenWithOTP(URLType::NftMarketplaceBestSellers, "/offers", "/offers/" + offerId);
#include "ZorvikCore/Flow.h"
#include <cstdint>
#include <string>

enum class URLType : std::int32_t
{
    NftMarketplaceDefault,
    NftMarketplaceForVarno,
    NftMarketplaceBestSellers,
    NftMarketplaceForDevs
};

class URLHelper
{
  public:
    // Opens a page. Without a browser, shows the player the address, and returns false.
    static Task<bool> Open(std::string address);

    static std::string GetBase(URLType type, bool logOnEmpty); // empty if the platform has named none
    static bool Has(URLType type);

    static void OpenWithOTP(URLType type, std::string substitutionFrom = {}, std::string substitutionTo = {});
    // Returns the page's address with a one-time password; empty if there is none.
    static Task<std::string> AddressWithOTP(URLType type, std::string substitutionFrom, std::string substitutionTo);
    static void ShowMarketplaceURLConfirmDialog(URLType type); // opens the page if the player confirms
};
