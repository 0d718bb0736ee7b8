#pragma once
// All accounts on the local platform, and their players in the game. They are kept on disk if there is a folder. For
// the servers only, on their thread.
//
//     if (!world.Begin()) return busy;
//     world.PlayerOf(account).Add("energy", 5);
//     if (!world.End(true)) return failed;             // nothing has changed
//
// Other requests to the servers are answered in the file of their feature, by the prefix of their address:
//
//     static const SampleAddress otp{"/dmz/otp/token", [](SampleWorld& world, const HttpRequest& request) {
//         return HttpResponse{world.FindByToken(BearerOf(request)) ? 200 : 401};
//     }};
#include "ZorvikCore/WebRequestSender.h"
#include "sample/game_server/SamplePlayer.h"
#include <mutex>
#include <nlohmann/json_fwd.hpp>

struct SampleAccount
{
    int number = 0;                      // see SamplePlayer
    std::string name;                    // the player's initial name; empty for "Player"
    std::vector<std::string> installIds; // of the player's devices
    std::string email, secret;           // `secret` is a hash of the password's hash
    int emailStatus = 0;                 // as the platform numbers it
    std::string google, dravoni;         // the player's names there
    std::int64_t createdOn = 0, lastLogin = 0;
    int looksAtStatus = 0;
    data::Language language = data::Language::English; // of the device where the player last logged in
    std::string system = "Android OS 12";              // the operating system of that device
};

struct Accounts
{
    ById<SampleAccount> accounts; // by their numbers
};

struct SampleWorld : Accounts
{
    // Each `server`, counted from 1, has its own range of numbers for its players.
    SampleWorld(std::filesystem::path folder, std::filesystem::path gameData, int server);
    ~SampleWorld();

    // All changes between Begin and End are one transaction.
    bool Begin(); // false if another program is busy with the file, or it can't be used
    const std::string& Problem() const { return _database.Problem(); } // why Begin has failed
    bool End(bool isGood);
    void Sync() { _database.Sync(); } // after the answer, when nobody waits: makes changes survive a power cut
    bool onlyAsks = false; // set by requests that are answered even on a full disk: later ones repeat their changes

    // A client that retries because the answer was lost gets the same answer, and the player pays once. An answer is
    // kept if its request changes something, or if it reports what other requests have changed.
    std::optional<std::string> FindAnswer(const SampleAccount& account, const std::string& request);
    void KeepAnswer(const SampleAccount& account, std::string request, std::string answer, bool tellsNews);

    using Account = SampleAccount*; // valid until the request has ended

    Account FindByToken(const std::string& token);      // null if nobody has it
    Account FindByDevice(const std::string& installId); // a new one if the device is unknown
    template <class T>
    Account Find(T SampleAccount::* what, const T& value)
    {
        const auto found =
            std::ranges::find_if(accounts, [&](const auto& entry) { return entry.second.*what == value; });
        return found == accounts.end() ? nullptr : &found->second;
    }

    void MoveDevice(const std::string& installId, SampleAccount& to); // the sample's device stays with its player

    // Each account is played on one device at a time: logging in to the game ends the session on another device.
    void BeginSession(const std::string& token);
    bool HasEnded(const std::string& token) const;
    std::string TokenFor(const std::string& installId, const SampleAccount& account); // to begin a session there
    std::string TokenOf(const SampleAccount& account);                                // of the session being played
    std::string DeviceOf(const std::string& token) const;                             // where it begins a session

    SamplePlayer& PlayerOf(const SampleAccount& account);
    SamplePlayer* OwnerOf(const std::string& collectible); // null if nobody has such a number

    // Returns false if no game takes the link. The opener may be set from any thread.
    bool OpenLink(const std::string& link) const;
    void SetLinkOpener(std::function<bool(const std::string&)> open);

    std::string url;     // of the servers: "http://127.0.0.1:40123/"
    std::string trouble; // a fault that was requested, and isn't over yet

    // Two accounts of a player who still has to choose one of them.
    struct Conflict
    {
        int here, other; // the accounts' numbers
        data::Language language;
    };
    ById<Conflict> conflicts; // by device

  private:
    struct Session
    {
        int account;
        std::string installId, token;
        enum
        {
            New,
            Playing,
            Ended
        } state = New;
    };

    struct Known
    {
        SamplePlayer player;
        bool isRead = false; // whether the player is as in the file
        Known(const IGameDataProvider& data, DateTime born, int number) : player(data, born, number) {}
    };

    void ReadOldFiles();
    SampleAccount& Add(SampleAccount account);
    SamplePlayer& Meet(const SampleAccount& account, DateTime born); // `born` is only used for new players

    mutable std::mutex _lock; // for _openLink
    std::function<bool(const std::string&)> _openLink;
    const int _first; // the number of the sample's player
    const std::filesystem::path _folder;
    const std::unique_ptr<IGameDataProvider> _gameData;
    Database _database;
    Records _records;                             // of the platform
    std::map<int, std::unique_ptr<Known>> _known; // by the account's number; created on first use
    std::set<SamplePlayer*> _asked;               // players that this request has used
    std::vector<Session> _sessions;               // at most one of each account is being played
    std::function<void(bool hasChanged)> _keepAnswer;
};

class SampleAddress
{
  public:
    using Answer = HttpResponse (*)(SampleWorld& world, const HttpRequest& request);

    SampleAddress(std::string beginning, Answer answer);

    static Answer Find(const std::string& url); // the answer for the longest matching prefix; null if there is none
};

std::string HeaderOf(const HttpRequest& request, std::string_view name);
std::string BearerOf(const HttpRequest& request); // the token that it carries; often none
HttpResponse JsonReply(const nlohmann::json& json, int status = 200);
nlohmann::json BodyOf(const HttpRequest& request); // an empty object if there is none
