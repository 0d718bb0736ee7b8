#include "widgets/URLHelper.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/WebRequestSender.h"
#include "engine/device/Device.h"
#include "engine/scene/Engine.h"
#include "net/PlatformCommunicator.h"
#include "net/PlayerLaunch.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/GenericDialog.h"

REFLECT_ENUM(URLType, NftMarketplaceDefault, NftMarketplaceForVarno, NftMarketplaceBestSellers, NftMarketplaceForDevs)

namespace
{
struct OTPResponse : net::PlatformCommunicatorResponse
{
    RECORD(OTPResponse)
    std::string otp;
};
REFLECT(OTPResponse, net::PlatformCommunicatorResponse, Field(otp))

void ReplaceAll(std::string& text, const std::string& from, const std::string& to)
{
    if (from.empty()) return;
    for (auto at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

void SendClick()
{
    const auto& director = The<ScreenDirector>();
    auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>();
    if (telemetry)
        telemetry->Send_uiclick(director.GetCurrentScreenKey(), director.GetCurrentDialogKey(), "Marketplace URL");
}

Task<> OpenMarketplace(URLType type, std::string from, std::string to)
{
    if (type != URLType::NftMarketplaceForDevs) SendClick();
    co_await URLHelper::Open(co_await URLHelper::AddressWithOTP(type, std::move(from), std::move(to)));
}

Task<> AskAndOpen(URLType type)
{
    using enum ConfirmationDialog::RequestState;
    const auto answer = co_await ConfirmationDialog::Ask({.titleText = "title_marketplace_confirm",
                                                          .bodyText = "desc_marketplace_confirm",
                                                          .confirmButtonText = "label_marketplace_confirm",
                                                          .showCancelButton = false,
                                                          .showCloseButton = true},
                                                         "ui-screen-marketplace_dialog");
    if (answer == Confirm) URLHelper::OpenWithOTP(type);
}
} // namespace

Task<bool> URLHelper::Open(std::string address)
{
    if (address.empty()) co_return false;
    if (co_await engine::Engine::Current()->Part<engine::Device>().OpenBrowser(address)) co_return true;
    GenericDialog::Show({.title = Translate("title_no_browser"),
                         .body = Translate("desc_no_browser", address),
                         .showsCloseButton = true,
                         .showsConfirmButton = true,
                         .cancelOnDividerClick = true,
                         .prelocalized = true,
                         .componentOptions = DialogLinks::Clipboardable});
    co_return false;
}

std::string URLHelper::GetBase(URLType type, bool logOnEmpty)
{
    const net::ClientVars* vars = net::PlayerLaunch::GetClientVars();
    if (!vars)
    {
        if (logOnEmpty) Logger::Error("Failed to get dynamic config client vars", Owner::Tag10);
        return {};
    }
    const std::string& wanted = type == URLType::NftMarketplaceForVarno ? vars->marketplace_android_for_varno_url
                                : type == URLType::NftMarketplaceBestSellers
                                    ? vars->marketplace_android_best_sellers_url
                                    : vars->marketplace_android_default_url;
    const std::string& address = wanted.empty() ? vars->marketplace_android_default_url : wanted;
    if (address.empty() && logOnEmpty)
        Logger::Error("marketplace_*_default_url is empty in dynamic config, but the button to open it wasn't hidden "
                      "(* client platform)",
                      Owner::Tag10, {{"type", Format("{0}", type)}});
    return address;
}

bool URLHelper::Has(URLType type)
{
    return !GetBase(type, false).empty();
}

// The password never reaches a log, or an address that isn't secure.
Task<std::string> URLHelper::AddressWithOTP(URLType type, std::string substitutionFrom, std::string substitutionTo)
{
    std::string address = GetBase(type, true);
    if (address.empty())
    {
        Logger::Error("Empty URL from dynamic config that was not expected for URL type", Owner::Tag10,
                      {{"type", Format("{0}", type)}});
        co_return address;
    }
    ReplaceAll(address, substitutionFrom, substitutionTo);
    if (!KeepsSecrets(address))
    {
        Logger::Error("The marketplace's address doesn't keep secrets and isn't opened", Owner::Tag10);
        co_return std::string();
    }
    const OTPResponse reply = co_await net::PlatformCommunicator::TrySendRequest<OTPResponse>("/dmz/otp/token");
    if (reply.otp.empty())
    {
        Logger::Error("Failed to get OTP from platform for opening external browser URL", Owner::Tag10);
        co_return std::string();
    }
    ReplaceAll(address, "{0}", net::UrlEncoded(reply.otp));
    co_return address;
}

void URLHelper::OpenWithOTP(URLType type, std::string substitutionFrom, std::string substitutionTo)
{
    OpenMarketplace(type, std::move(substitutionFrom), std::move(substitutionTo)).Forget();
}

void URLHelper::ShowMarketplaceURLConfirmDialog(URLType type)
{
    AskAndOpen(type).Forget();
}
