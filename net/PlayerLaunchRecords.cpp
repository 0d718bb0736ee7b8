#include "net/PlayerLaunchRecords.h"
#include "net/PlayerLaunch.h"

namespace net
{
REFLECT_ENUM(LoginProviderType, None, Reserved, GooglePlay, Apple, Zorvik, DravoniPlay, Any)
REFLECT_ENUM(AccountStatus, None, NeedsConfirmation, Confirmed, ResetRequested, ResetPrimed, Banned)

REFLECT(DeviceInfo, void, Field(installId), Field(clientVersion), Field(language), Field(osVersion), Field(type))
REFLECT(AuthZorvik, void, Field(email), Field(username), Field(hash))
REFLECT(SingleSignOnInfo, void, Field(appleToken), Field(appleNonce), Field(googleToken), Field(zorvik),
        Field(dravoniCode), Field(dravoniToken))
REFLECT(LoginRequest, void, Field(deviceInfo), Field(sso), Field(requestId))
REFLECT(CreateSingleSignOnRequest, SingleSignOnInfo, Field(deviceInfo))
REFLECT(ChangePasswordRequest, void, Field(username), Field(oldHash), Field(newHash))

REFLECT(GenericResponse, void)
REFLECT(SaltResponse, GenericResponse, Field(salt))
REFLECT(AuthResponseGoogle, void, Field(email), Field(verified), Field(hostedDomain), Field(id), Field(name),
        Field(picture))
REFLECT(AuthResponseApple, void, Field(iss), Field(aud), Field(sub), Field(email), Field(verified),
        Field(isPrivateEmail), Field(authTime))
REFLECT(AuthResponseZorvik, void, Field(email), Field(username), Field(pendingHash), Field(expiration), Field(status))
REFLECT(AuthResponseDravoni, void, Field(dravoniId), Field(email))
REFLECT(Diagnosis, void, Field(emailNotLinked), Field(emailNotConfirmed), Field(emailCodeExpired), Field(emailInUse),
        Field(emailInvalid), Field(passwordInvalid), Field(codeInvalid), Field(duplicateAccount), Field(maintenance),
        Field(other), Field(message))
REFLECT(LoginResponsePlayer, void, Field(lastLogin), Field(linkCode), Field(screenname), Field(discriminator),
        Field(token), Field(id), Field(deviceInfo), Field(createdOn), Field(googleAccount), Field(appleAccount),
        Field(zorvikAccount), Field(dravoniAccount))
REFLECT(ConflictingProfile, void, Field(appleAccount), Field(googleAccount), Field(zorvikAccount), Field(screenname),
        Field(token), Field(id), Field(createdOn), Field(lastLogin), Field(discriminator), Field(deviceInfo))
REFLECT(GeoData, void, Field(continent), Field(continentCode), Field(country), Field(countryCode),
        Field(registeredCountry), Field(registeredCountryCode), Field(ipAddress))
REFLECT(LoginResponse, GenericResponse, Field(geoData), Field(requestId), Field(errorCode), Field(message),
        Field(transferToken), Field(player), Field(conflicts), Field(loginDiagnosis))
REFLECT(ServerDeviceInfo, void, Field(os))
REFLECT(ServerPlayerSummary, void, Field(lastConnectedTime), Field(lastDeviceInfo), Field(accountLevel),
        Field(accountName), Field(accountAvatar), Field(highestCampaignLevel))
REFLECT(PlayerSummaryResponse, GenericResponse, Field(summary))

std::string Diagnosis::DisplayKey() const
{
    const std::pair<bool, const char*> reasons[] = {{emailNotLinked, "emailNotLinked"},
                                                    {emailNotConfirmed, "emailNotConfirmed"},
                                                    {emailInUse, "emailInUse"},
                                                    {emailInvalid, "emailInvalid"},
                                                    {emailCodeExpired, "emailCodeExpired"},
                                                    {passwordInvalid, "passwordInvalid"},
                                                    {codeInvalid, "codeInvalid"},
                                                    {duplicateAccount, "duplicateAccount"},
                                                    {true, "other"}};
    for (const auto& [holds, name] : reasons)
        if (holds) return std::string("login_error_diagnosis_") + name;
    return {};
}
} // namespace net
