#pragma once
// Requests and replies of the platform's account service, and the game server's summary of a player. Members have the
// names that the servers use.
#include "ZorvikCore/Reflect.h"
#include <cstdint>
#include <vector>

namespace net
{
struct DeviceInfo
{
    RECORD(DeviceInfo)
    std::string installId, clientVersion, language, osVersion, type;
};

// E-mail and password: the hash is that of the password with the platform's salt.
struct AuthZorvik
{
    RECORD(AuthZorvik)
    std::string email, username, hash;
};

// All credentials that the player may have.
struct SingleSignOnInfo
{
    RECORD(SingleSignOnInfo)
    std::string appleToken, appleNonce, googleToken;
    AuthZorvik zorvik;
    std::string dravoniCode, dravoniToken;
};

struct LoginRequest
{
    RECORD(LoginRequest)
    DeviceInfo deviceInfo;
    SingleSignOnInfo sso;
    std::string requestId; // a new one each time it is sent
};

struct CreateSingleSignOnRequest : SingleSignOnInfo
{
    RECORD(CreateSingleSignOnRequest)
    DeviceInfo deviceInfo;
};

struct ChangePasswordRequest
{
    RECORD(ChangePasswordRequest)
    std::string username, oldHash, newHash;
};

// --- Answers

struct GenericResponse
{
    RECORD(GenericResponse)
    int statusCode = 0; // the HTTP status; 0 without a reply
    bool Succeeded() const { return statusCode >= 200 && statusCode <= 206; }
    bool HasAnswered() const { return statusCode != 0 && statusCode < 500; } // the service itself, whatever it said
};

struct SaltResponse : GenericResponse
{
    RECORD(SaltResponse)
    std::string salt;
};

struct AuthResponseGoogle
{
    RECORD(AuthResponseGoogle)
    std::string email;
    bool verified = false;
    std::string hostedDomain, id, name, picture;
    bool IsValid() const { return !id.empty(); }
};

struct AuthResponseApple
{
    RECORD(AuthResponseApple)
    std::string iss, aud, sub, email;
    bool verified = false, isPrivateEmail = false;
    std::string authTime;
    bool IsValid() const { return !sub.empty(); }
};

enum class AccountStatus : std::int32_t
{
    None = 0,
    NeedsConfirmation = 1,
    Confirmed = 2,
    ResetRequested = 6,
    ResetPrimed = 10,
    Banned = 32
};

struct AuthResponseZorvik
{
    RECORD(AuthResponseZorvik)
    std::string email, username, pendingHash;
    int expiration = 0;
    AccountStatus status = AccountStatus::None;
    bool IsValid() const { return !email.empty() && status == AccountStatus::Confirmed; }
};

struct AuthResponseDravoni
{
    RECORD(AuthResponseDravoni)
    std::string dravoniId, email;
    bool IsValid() const { return !dravoniId.empty() && !email.empty(); }
};

// Why a login failed.
struct Diagnosis
{
    RECORD(Diagnosis)
    bool emailNotLinked = false, emailNotConfirmed = false, emailCodeExpired = false, emailInUse = false,
         emailInvalid = false, passwordInvalid = false, codeInvalid = false, duplicateAccount = false,
         maintenance = false, other = false;
    std::string message;

    std::string DisplayKey() const; // key of the translated text
};

struct LoginResponsePlayer
{
    RECORD(LoginResponsePlayer)
    std::int64_t lastLogin = 0;
    std::string linkCode, screenname;
    int discriminator = 0;
    std::string token, id;
    DeviceInfo deviceInfo;
    std::int64_t createdOn = 0;
    AuthResponseGoogle googleAccount;
    AuthResponseApple appleAccount;
    AuthResponseZorvik zorvikAccount;
    AuthResponseDravoni dravoniAccount;
};

// Another account that the same credentials lead to.
struct ConflictingProfile
{
    RECORD(ConflictingProfile)
    std::string appleAccount, googleAccount;
    AuthZorvik zorvikAccount;
    std::string screenname, token, id;
    std::int64_t createdOn = 0, lastLogin = 0;
    int discriminator = 0;
    DeviceInfo deviceInfo;
};

struct GeoData
{
    RECORD(GeoData)
    std::string continent, continentCode, country, countryCode, registeredCountry, registeredCountryCode, ipAddress;
};

struct LoginResponse : GenericResponse
{
    RECORD(LoginResponse)
    GeoData geoData;
    std::string requestId, errorCode, message, transferToken;
    std::optional<LoginResponsePlayer> player; // absent without a readable reply
    std::vector<ConflictingProfile> conflicts;
    Diagnosis loginDiagnosis;

    bool Succeeded() const { return player && errorCode.empty() && GenericResponse::Succeeded(); }
    bool IsConflict() const { return errorCode == "accountConflict"; }
    bool NeedsVerification() const { return errorCode == "verificationRequired"; }
    bool CanGoOn() const { return Succeeded() || IsConflict() || NeedsVerification(); } // perhaps after a question
};

struct ServerDeviceInfo
{
    RECORD(ServerDeviceInfo)
    std::string os;
};

struct ServerPlayerSummary
{
    RECORD(ServerPlayerSummary)
    std::string lastConnectedTime; // a file time, in digits
    ServerDeviceInfo lastDeviceInfo;
    int accountLevel = 0;
    std::string accountName, accountAvatar, highestCampaignLevel;
};

struct PlayerSummaryResponse : GenericResponse
{
    RECORD(PlayerSummaryResponse)
    std::optional<ServerPlayerSummary> summary;
};
} // namespace net
