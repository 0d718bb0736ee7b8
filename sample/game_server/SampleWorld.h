#pragma once
// Everybody whom the local servers know: his account on the platform, and his player in the game. They are remembered
// where there is a folder. The servers' own; on their thread only.
//
// What else can be asked of them is answered beside its feature, by the beginning of its address:
//
//     static const SampleAddress otp{"/dmz/otp/token", [](SampleWorld& world, const HttpRequest& request) {
//         return HttpResponse{world.FindByToken(BearerOf(request)) ? 200 : 401};
//     }};
#include "ZorvikCore/WebRequestSender.h"
#include "sample/game_server/Journal.h"
#include "sample/game_server/SamplePlayer.h"
#include <mutex>
#include <nlohmann/json_fwd.hpp>

struct SampleAccount
{
    RECORD(SampleAccount)
    int number = 0;                      // see SamplePlayer
    std::string name;                    // of who isn's called "Player" at first
    std::vector<std::string> installIds; // of the devices where he plays
    std::string email, secret;           // what his password's hash is known by
    int emailStatus = 0;                 // as the platform numbers it
    std::string google, dravoni;         // who he is there
    std::int64_t createdOn = 0, lastLogin = 0;

    // Of this run only.
    std::string token;
    int looksAtStatus = 0;
    bool isVerified = false; // by a second factor
};

struct SampleWorld
{
    // The players of a further server have other numbers than those of the first.
    SampleWorld(std::filesystem::path folder, std::filesystem::path gameData, int server);
    ~SampleWorld();

    using Account = std::shared_ptr<SampleAccount>;

    Account FindByToken(const std::string& token) const; // nothing where nobody has it
    Account FindByDevice(const std::string& installId);  // a new one if nobody plays there
    template <class T>
    Account Find(T SampleAccount::* what, const T& value) const
    {
        const auto found =
            std::ranges::find_if(accounts, [&](const Account& account) { return (*account).*what == value; });
        return found == accounts.end() ? nullptr : *found;
    }

    void MoveDevice(const std::string& installId, SampleAccount& to);
    void Remember(); // after each change of an account

    SamplePlayer& PlayerOf(const SampleAccount& account);
    SamplePlayer* OwnerOf(const std::string& collectible); // nothing where there is nobody with such a number
    // The player will have been asked for it when he is read again.
    void Write(const SampleAccount& account, DateTime time, std::span<const std::uint8_t> request);

    // False where the program has no way to open one. The way may be set from any thread.
    bool OpenLink(const std::string& link) const;
    void SetLinkOpener(std::function<void(const std::string&)> open);

    std::vector<Account> accounts;
    std::string url;     // of the servers: "http://127.0.0.1:40123/"
    std::string trouble; // that somebody has wished for, and that hasn't come yet

  private:
    struct Known;

    Known& KnownAs(const SampleAccount& account);
    Account Add(SampleAccount account);

    mutable std::mutex _lock; // for the opener
    std::function<void(const std::string&)> _openLink;
    const int _first; // the number of the sample's player
    const std::filesystem::path _folder;
    const std::unique_ptr<IGameDataProvider> _gameData;
    std::map<int, std::unique_ptr<Known>> _known; // by the account's number, once somebody has asked for him
};

class SampleAddress
{
  public:
    using Answer = HttpResponse (*)(SampleWorld& world, const HttpRequest& request);

    SampleAddress(std::string beginning, Answer answer);

    static Answer Find(const std::string& url); // that of the longest beginning; nothing without any
};

std::string BearerOf(const HttpRequest& request); // the token that it carries; often none
HttpResponse JsonReply(const nlohmann::json& json, int status = 200);
nlohmann::json BodyOf(const HttpRequest& request); // an empty object where there is none
