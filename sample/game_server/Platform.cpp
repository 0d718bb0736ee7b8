// The platform's account service: players, and the names under which they log in.
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Md5.h"
#include "sample/game_server/SampleWorld.h"
#include <nlohmann/json.hpp>

using nlohmann::json;
using Account = SampleWorld::Account;

namespace
{
enum EmailStatus
{
    None = 0,
    NeedsConfirmation = 1,
    Confirmed = 2,
    ResetRequested = 6,
    ResetPrimed = 10
};

constexpr const char* everyCode = "123456";

json Describe(const SampleAccount& account, SampleWorld& world, const std::string& token)
{
    const auto& details = world.PlayerOf(account).account;
    json player{
        {"id", details.Id.Str()}, {"screenname", details.AccountName.Str()}, {"discriminator", account.number + 1},
        {"token", token},         {"createdOn", account.createdOn},          {"lastLogin", account.lastLogin}};
    if (!account.google.empty())
        player["googleAccount"] = {
            {"id", account.google}, {"email", account.google + "@example.com"}, {"verified", true}};
    if (!account.email.empty())
        player["zorvikAccount"] = {
            {"email", account.email}, {"username", account.email}, {"status", account.emailStatus}};
    if (!account.dravoni.empty())
        player["dravoniAccount"] = {{"dravoniId", account.dravoni}, {"email", account.dravoni + "@example.com"}};
    return player;
}

HttpResponse Accept(const SampleAccount& account, SampleWorld& world, const std::string& token)
{
    return JsonReply({{"player", Describe(account, world, token)},
                      {"geoData", {{"countryCode", "US"}, {"country", "United States"}, {"ipAddress", "127.0.0.1"}}}});
}

HttpResponse Accept(const SampleAccount& account, SampleWorld& world)
{
    return Accept(account, world, world.TokenOf(account));
}

HttpResponse Refuse(const char* diagnosis)
{
    return JsonReply({{"errorCode", "refused"}, {"loginDiagnosis", {{diagnosis, true}}}}, 400);
}

std::string DeviceOf(const json& body)
{
    const json device = body.value("deviceInfo", json::object());
    return device.value("installId", "");
}

std::string SecretOf(const std::string& hash)
{
    return hash.empty() ? "" : Md5(hash);
}

bool HasWonSomething(const SampleAccount& account, SampleWorld& world)
{
    return std::ranges::any_of(world.PlayerOf(account).campaigns,
                               [](const auto& campaign) { return campaign.second.HighestLevelUnlocked > 0; });
}

HttpResponse AskWhichOne(SampleWorld& world, const std::string& device, const SampleAccount& here,
                         const SampleAccount& other, data::Language language)
{
    json profile = Describe(other, world, world.TokenFor(device, other));
    profile["googleAccount"] = other.google;
    profile.erase("dravoniAccount");
    profile["zorvikAccount"] = {{"email", other.email}, {"username", other.email}};
    const json reply{{"errorCode", "accountConflict"},
                     {"player", Describe(here, world, world.TokenFor(device, here))},
                     {"conflicts", json::array({profile})}};
    world.conflicts[device] = {here.number, other.number, language};
    return JsonReply(reply);
}

struct Credentials
{
    std::string email, hash, google, dravoni;

    explicit Credentials(const json& body)
    {
        const json maker = body.value("zorvik", json::object());
        email = maker.value("email", "");
        hash = maker.value("hash", "");
        google = body.value("googleToken", "");
        dravoni = body.value("dravoniCode", "");
    }
};

HttpResponse LogIn(SampleWorld& world, const HttpRequest& request)
{
    const json body = BodyOf(request);
    const std::string device = DeviceOf(body);
    const Credentials by(body.value("sso", json::object()));
    const std::size_t known = world.accounts.size();
    const Account here = device.empty() ? nullptr : world.FindByDevice(device); // a password needs no device
    const json info = body.value("deviceInfo", json::object());
    const auto language = FromText<data::Language>(info.value("language", "")).value_or(data::Language::English);
    if (here && here->lastLogin == 0 && language == data::Language::French) here->name = "Joueur";
    Account account = nullptr;
    // An unknown partner or Google account is linked to the player of this device.
    for (const auto& [name, known] :
         {std::pair(by.dravoni, &SampleAccount::dravoni), std::pair(by.google, &SampleAccount::google)})
    {
        if (account || name.empty()) continue;
        account = world.Find(known, name);
        if (!account && (!here || !((*here).*known).empty())) return Refuse("other");
        if (account) continue;
        (*(account = here)).*known = name;
        world.PlayerOf(*here).HearOfLink(); // this may complete a quest
    }
    if (!account && !by.hash.empty())
    {
        account = world.Find(&SampleAccount::email, by.email);
        if (!account) return Refuse("emailNotLinked");
        if (account->emailStatus == NeedsConfirmation) return Refuse("emailNotConfirmed");
        if (account->secret != SecretOf(by.hash)) return Refuse("passwordInvalid");
    }
    if (!account) account = here;
    if (!account) return Refuse("other");

    if (world.trouble == "conflict" && account == here)
    {
        const auto other = std::ranges::find_if(world.accounts, [&](const auto& each) { return &each.second != here; });
        account = other == world.accounts.end() ? world.FindByDevice("another device") : &other->second;
    }
    if (here && account != here && (world.trouble == "conflict" || HasWonSomething(*here, world)))
    {
        if (world.trouble == "conflict") world.trouble.clear();
        return AskWhichOne(world, device, *here, *account, language);
    }
    if (world.trouble == "code")
        return JsonReply({{"errorCode", "verificationRequired"},
                          {"player", Describe(*account, world, world.TokenFor(device, *account))}});

    world.onlyAsks = world.accounts.size() == known; // a new account has to be saved, or it would be forgotten
    account->lastLogin = DateTime::UtcNow().UnixSeconds();
    account->language = language;
    account->system = info.value("osVersion", account->system);
    if (account->emailStatus > Confirmed) account->emailStatus = Confirmed; // the player needs no new password
    if (here) world.MoveDevice(device, *account);
    return Accept(*account, world, world.TokenFor(device, *account));
}

// The chosen account gets the names that it lacks from the other one, which is abandoned.
HttpResponse Adopt(SampleWorld& world, const HttpRequest& request)
{
    const std::string device = world.DeviceOf(BearerOf(request));
    const Account chosen = world.FindByToken(BearerOf(request));
    const auto asked = world.conflicts.find(device);
    if (chosen && asked == world.conflicts.end() && world.FindByDevice(device) == chosen)
        return Accept(*chosen, world, BearerOf(request)); // the first answer may have been lost
    if (!chosen || asked == world.conflicts.end()) return Refuse("other");
    const auto [here, other, language] = asked->second;
    if (chosen->number != here && chosen->number != other) return Refuse("other");
    SampleAccount& left = *world.Find(&SampleAccount::number, chosen->number == here ? other : here);
    for (const auto name : {&SampleAccount::google, &SampleAccount::dravoni})
        if (((*chosen).*name).empty()) std::swap((*chosen).*name, left.*name);
    if (chosen->email.empty())
    {
        std::swap(chosen->email, left.email);
        std::swap(chosen->secret, left.secret);
        std::swap(chosen->emailStatus, left.emailStatus);
    }
    chosen->language = language;
    world.MoveDevice(device, *chosen);
    world.PlayerOf(*chosen).HearOfLink();
    world.conflicts.erase(asked);
    return Accept(*chosen, world, BearerOf(request));
}

HttpResponse Verify(SampleWorld& world, const HttpRequest& request)
{
    if (BodyOf(request).value("code", "") != everyCode) return Refuse("codeInvalid");
    if (world.trouble == "code") world.trouble.clear();
    return JsonReply(json::object());
}

template <std::string SampleAccount::* Name>
HttpResponse LinkByName(SampleWorld& world, const HttpRequest& request)
{
    const json body = BodyOf(request);
    const Credentials by(body);
    const std::string& name = Name == &SampleAccount::google ? by.google : by.dravoni;
    const Account here = world.FindByDevice(DeviceOf(body)), owner = world.Find(Name, name);
    if (name.empty()) return Refuse("other");
    if (owner && owner != here) return Refuse("emailInUse");
    (*here).*Name = name;
    world.PlayerOf(*here).HearOfLink(); // this may complete a quest
    return Accept(*here, world);
}

HttpResponse LinkByEmail(SampleWorld& world, const HttpRequest& request)
{
    const json body = BodyOf(request);
    const Credentials by(body);
    const Account here = world.FindByDevice(DeviceOf(body)), owner = world.Find(&SampleAccount::email, by.email);
    if (by.email.empty() || by.hash.empty()) return Refuse("emailInvalid");
    if (owner == here && owner->emailStatus == Confirmed && owner->secret == SecretOf(by.hash))
        return Accept(*here, world); // confirmed meanwhile
    if (owner && owner->emailStatus != NeedsConfirmation) return Refuse("emailInUse");
    if (owner) owner->email.clear(); // its owner never confirmed this e-mail
    here->email = by.email;
    here->secret = SecretOf(by.hash);
    here->emailStatus = NeedsConfirmation;
    here->looksAtStatus = 0;
    world.PlayerOf(*here).HearOfLink(); // this may complete a quest
    return Accept(*here, world);
}

HttpResponse LookAtStatus(SampleWorld& world, const HttpRequest& request)
{
    const Account account = world.FindByToken(BearerOf(request));
    if (!account) return {401};
    if (account->emailStatus == NeedsConfirmation && ++account->looksAtStatus >= 3) account->emailStatus = Confirmed;
    return Accept(*account, world);
}

template <std::string SampleAccount::* Name>
HttpResponse Unlink(SampleWorld& world, const HttpRequest& request)
{
    const Account account = world.FindByToken(BearerOf(request));
    if (!account || request.method != "DELETE") return {401};
    ((*account).*Name).clear();
    if (Name == &SampleAccount::email) account->emailStatus = None;
    return JsonReply(json::object());
}

// Unknown names have a salt, too, so that nobody learns which names are known.
HttpResponse GiveSalt(SampleWorld&, const HttpRequest& request)
{
    const std::string salt = Md5(request.url.substr(0, request.url.find('&'))).substr(0, 21);
    return JsonReply({{"salt", "$2b$10$" + salt + "."}});
}

HttpResponse Recover(SampleWorld& world, const HttpRequest& request)
{
    const Account account = world.Find(&SampleAccount::email, BodyOf(request).value("email", ""));
    if (!account || account->email.empty()) return Refuse("emailNotLinked");
    account->emailStatus = ResetRequested;
    return JsonReply({{"player", Describe(*account, world, "")}});
}

HttpResponse Reset(SampleWorld& world, const HttpRequest& request)
{
    const json body = BodyOf(request);
    const Account account = world.Find(&SampleAccount::email, body.value("username", ""));
    const bool isAsked = account && (account->emailStatus == ResetRequested || account->emailStatus == ResetPrimed);
    if (!isAsked || body.value("code", "") != everyCode) return Refuse("codeInvalid");
    account->emailStatus = ResetPrimed;
    return JsonReply({{"player", Describe(*account, world, "")}});
}

HttpResponse ChangePassword(SampleWorld& world, const HttpRequest& request)
{
    const json body = BodyOf(request);
    const Account account = world.Find(&SampleAccount::email, body.value("username", ""));
    const std::string oldSecret = SecretOf(body.value("oldHash", "")), secret = SecretOf(body.value("newHash", ""));
    const bool isAllowed =
        account && !secret.empty() &&
        (account->emailStatus == ResetPrimed || secret == account->secret || // the first answer may have been lost
         (!oldSecret.empty() && oldSecret == account->secret));
    if (!isAllowed) return Refuse("passwordInvalid");
    account->secret = secret;
    account->emailStatus = Confirmed;
    return Accept(*account, world, world.TokenFor("", *account)); // on whichever device the player is
}

HttpResponse Configure(SampleWorld& world, const HttpRequest&)
{
    const std::string trouble = world.trouble;
    if (trouble == "region" || trouble == "closed") world.trouble.clear();
    if (trouble == "region") return {451};
    if (trouble == "closed") return {423};
    return JsonReply({{"clientVars",
                       {{"gameServerUrl", world.url},
                        {"cdnUrl", world.url + "content"},
                        {"marketplace_android_default_url", world.url + "market?otp={0}"},
                        {"current_terms_version", SamplePlayer::termsVersion}}}});
}

// Returns the last level that the player has won in the story.
std::string HighestLevel(const SamplePlayer& player)
{
    std::string highest;
    int order = 0;
    for (const auto& [id, campaign] : player.campaigns)
    {
        const auto* row = player.gameData.GetItem<SO_CampaignData>(id);
        if (!row || row->Category != data::LevelCategory::Story || row->Difficulty != data::Difficulty::Normal ||
            row->DisplayOrder < order)
            continue;
        const auto levels = player.rows.GetItemList<SO_CampaignLevelsData>(id);
        const int won = std::min(campaign.HighestLevelUnlocked, static_cast<int>(levels.size()));
        if (won < 1) continue;
        highest = levels[static_cast<std::size_t>(won) - 1]->Level;
        order = row->DisplayOrder;
    }
    return highest;
}

HttpResponse Summarize(SampleWorld& world, const HttpRequest& request)
{
    const Account account = world.FindByToken(HeaderOf(request, "Authorization"));
    if (!account) return {401};
    world.onlyAsks = true;
    const SamplePlayer& player = world.PlayerOf(*account);
    const auto time = account->lastLogin ? account->lastLogin : account->createdOn;
    return JsonReply({{"summary",
                       {{"lastConnectedTime", FileTimeText(DateTime::FromUnixSeconds(time)).Str()},
                        {"lastDeviceInfo", {{"os", account->system.substr(0, account->system.find(" /"))}}},
                        {"accountLevel", player.account.Level},
                        {"accountName", player.account.AccountName.Str()},
                        {"accountAvatar", player.account.AccountAvatar.Str()},
                        {"highestCampaignLevel", HighestLevel(player)}}}});
}

HttpResponse GivePassword(SampleWorld& world, const HttpRequest& request)
{
    if (!world.FindByToken(BearerOf(request))) return {401};
    return JsonReply({{"success", true}, {"otp", everyCode}});
}

const SampleAddress addresses[] = {
    {"/player/v2/config", &Configure},
    {"/player/v2/account/login", &LogIn},
    {"/player/v2/account/salt", &GiveSalt},
    {"/player/v2/account/recover", &Recover},
    {"/player/v2/account/reset", &Reset},
    {"/player/v2/account/password", &ChangePassword},
    {"/player/v2/account/twoFactor", &Verify},
    {"/player/v2/account/status", &LookAtStatus},
    {"/player/v2/account/adopt", &Adopt},
    {"/player/v2/account/google", &LinkByName<&SampleAccount::google>},
    {"/player/v2/account/dravoni", &LinkByName<&SampleAccount::dravoni>},
    {"/player/v2/account/zorvik", &LinkByEmail},
    {"/player/v2/account/googleAccount", &Unlink<&SampleAccount::google>},
    {"/player/v2/account/dravoniAccount", &Unlink<&SampleAccount::dravoni>},
    {"/player/v2/account/zorvikAccount", &Unlink<&SampleAccount::email>},
    {"/accountSummary", &Summarize},
    {"/dmz/otp/token", &GivePassword},
    {"/telemetry/send", [](SampleWorld&, const HttpRequest&) { return JsonReply(json::object()); }}};
} // namespace
