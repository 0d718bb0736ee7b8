// What a server has confirmed to a player stays so, whatever happens to the server and its files.
#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "sample/game_server/Database.h"
#include "sample/game_server/SampleGameServer.h"
#include "sample/game_server/SamplePlayer.h"
#include "tests/net/Disk.h"
#include "tests/net/GameServer.h"
#include "tests/support/Amounts.h"
#include "tests/support/SampleGameData.h"
#include <atomic>
#include <csignal>
#include <fstream>
#include <nlohmann/json.hpp>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>

namespace
{
// Answers a request that no other feature answers, and fails half-way.
struct Faulty
{
    SamplePlayer& player;

    AccountLinkSetResponseT Answer(const AccountLinkSetRequestT&)
    {
        player.Add("soft_currency", 1000);
        player.heroes.clear();
        throw std::runtime_error("half-way");
    }
};

const SampleFeature faulty([](SamplePlayer& player) { player.Learn<AccountLinkSetRequestT>(Faulty{player}); });

// A server in a process of its own, so that it can be killed.
class ServerProcess
{
  public:
    explicit ServerProcess(const std::filesystem::path& folder)
    {
        int ends[2];
        EXPECT_EQ(pipe(ends), 0);
        _process = fork();
        if (_process == 0)
        {
            std::signal(SIGXFSZ, SIG_IGN); // as on a full disk, writing fails
            const SampleGameServer server(folder);
            const std::string address = server.Url();
            static_cast<void>(write(ends[1], address.c_str(), address.size() + 1));
            pause();
        }
        char letter = 0;
        while (read(ends[0], &letter, 1) == 1 && letter) url += letter;
        close(ends[0]);
        close(ends[1]);
    }

    ~ServerProcess() { Kill(); }

    void Kill()
    {
        if (_process <= 0) return;
        kill(_process, SIGKILL);
        waitpid(_process, nullptr, 0);
        _process = 0;
    }

    void LimitFiles(rlim_t size) const
    {
        const rlimit limit{size, RLIM_INFINITY};
        EXPECT_EQ(prlimit(_process, RLIMIT_FSIZE, &limit, nullptr), 0);
    }

    std::string url;

  private:
    pid_t _process = 0;
};

class KeptPlayers : public testing::Test
{
  protected:
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kelto-players-" + std::to_string(getpid()));

    KeptPlayers() { std::filesystem::remove_all(folder); }
    ~KeptPlayers() override
    {
        WebRequestSender::DisposeHttpClient();
        std::filesystem::remove_all(folder);
    }

    static std::string Post(const std::string& url, std::string body, HttpHeaders headers = {})
    {
        WebRequestSender::MakeHttpClient("Test-Client");
        try
        {
            const auto reply =
                RunFlow(WebRequestSender::SendHttpRequest({"POST", url, std::move(headers), std::move(body)}));
            return reply->IsSuccess() ? reply->body : "";
        }
        catch (const HttpFailure&)
        {
            return "";
        }
    }

    // Logs in, and returns the player's id and token.
    static std::pair<std::string, std::string> LogIn(const std::string& url, const std::string& device,
                                                     const std::string& gamesAccount = "")
    {
        const nlohmann::json request{{"deviceInfo", {{"installId", device}}}, {"sso", {{"googleToken", gamesAccount}}}};
        const auto player = nlohmann::json::parse(Post(url + "player/v2/account/login", request.dump()))["player"];
        return {player["id"], player["token"]};
    }

    template <class T>
    static std::vector<std::uint8_t> Envelope(const T& request,
                                              const std::string& token = SampleGameServer::playersToken)
    {
        return PackMessage(
            RequestT{.MessageType = MessageTypeOf<T>().id, .MessageData = PackMessage(request), .AccessToken = token});
    }

    template <class T>
    static std::shared_ptr<ResponseT> Ask(const std::string& url, const T& request, const std::string& key = "",
                                          const std::string& token = SampleGameServer::playersToken)
    {
        const auto bytes = Envelope(request, token);
        const std::string reply = Post(url + "msg", {bytes.begin(), bytes.end()}, {{"Idempotency-Key", key}});
        return ParseMessage<ResponseT>({reinterpret_cast<const std::uint8_t*>(reply.data()), reply.size()});
    }

    static DebugGiveCurrencyRequestT Gift(int gold)
    {
        DebugGiveCurrencyRequestT gift;
        gift.CurrencyRecord = std::make_shared<DebugCurrencyRecordT>();
        gift.CurrencyRecord->CurrencyId = "soft_currency";
        gift.CurrencyRecord->Quantity = gold;
        return gift;
    }

    static int GoldAt(const std::string& url)
    {
        const auto reply = Ask(url, GetCurrenciesRequestT());
        for (const auto& one : reply->Updates->UpdatedCurrencies)
            if (one->Id == "soft_currency") return one->Quantity;
        return 0;
    }

    // Returns all heroes, books and gear, as the platform describes them.
    static std::string CollectiblesAt(const std::string& url)
    {
        return Post(url + "nft/v2/user/nfts", R"([{"authToken": "sample"}])");
    }
};
} // namespace

TEST_F(KeptPlayers, GetEachGiftOnceThoughTheServerIsKilled)
{
    constexpr int gifts = 60;
    auto server = std::make_unique<ServerProcess>(folder);
    int kills = 0;
    for (int gift = 0; gift < gifts; gift++)
    {
        std::thread killer;
        if (gift % 5 == 4)
            killer = std::thread([&, gift] {
                std::this_thread::sleep_for(std::chrono::microseconds(gift * 37));
                server->Kill();
            });
        const std::string key = "gift " + std::to_string(gift);
        auto reply = Ask(server->url, Gift(1), key);
        if (killer.joinable())
        {
            killer.join();
            WebRequestSender::DisposeHttpClient(); // its threads wouldn't outlive the fork
            server = std::make_unique<ServerProcess>(folder);
            kills++;
        }
        if (!reply) reply = Ask(server->url, Gift(1), key); // the client retries, in another session
        ASSERT_TRUE(reply);
        EXPECT_EQ(reply->MessageType, MessageTypeOf<DebugResponseT>().id);
    }
    EXPECT_EQ(GoldAt(server->url), gifts);
    EXPECT_EQ(kills, gifts / 5);
}

TEST_F(KeptPlayers, GetAGiftOnceHoweverOftenTheyReconnectBeforeItsAnswerArrives)
{
    const SampleGameServer server(folder);
    Ask(server.Url(), Gift(1), "gift");
    for (int i = 0; i < 30; i++) Ask(server.Url(), AccountInitRequestT(), "session " + std::to_string(i));
    Ask(server.Url(), Gift(1), "gift");
    EXPECT_EQ(GoldAt(server.Url()), 1);
}

// At most the latest gift is lost, which was answered at that very moment.
TEST_F(KeptPlayers, LoseNothingThatWasAnsweredToAPowerCut)
{
    Disk disk;
    std::atomic<int> answered = 0;
    std::vector<int> answeredAt;
    const auto fileOf = [&](std::size_t cut) { return folder / ("cut-" + std::to_string(cut)) / "players.db"; };
    {
        const SampleGameServer server(folder);
        disk.beforeWriting = [&, luck = std::mt19937(3)]() mutable {
            if (luck() % 45 > 0) return;
            const auto file = fileOf(answeredAt.size());
            answeredAt.push_back(answered);
            std::filesystem::create_directories(file.parent_path());
            disk.LeaveAfterPowerCut(folder / "players.db", file);
        };
        for (; answered < 120; ++answered)
        {
            ASSERT_TRUE(Ask(server.Url(), Gift(1), std::to_string(answered)));
            if (answered % 30 == 29) Database(folder / "players.db").Run("pragma wal_checkpoint"); // as SQLite does
        }
        disk.beforeWriting = nullptr;
    }
    EXPECT_GT(answeredAt.size(), 10u);
    for (std::size_t cut = 0; cut < answeredAt.size(); cut++)
    {
        int gold = 0;
        Database(fileOf(cut))
            .Run("select value ->> 'Quantity' from kept where field = 'wallet' and key = 'soft_currency'", {},
                 [&](const auto& row) { gold = std::atoi(row[0].data()); });
        EXPECT_LE(std::abs(gold - answeredAt[cut]), 1) << gold << " of " << answeredAt[cut];
        EXPECT_FALSE(std::filesystem::exists(fileOf(cut).string() + ".damaged"));
    }
}

TEST_F(KeptPlayers, AreAsTheyWereAfterARequestThatFails)
{
    const SampleGameServer server(folder);
    Ask(server.Url(), Gift(3));
    const std::string collectibles = CollectiblesAt(server.Url());
    const auto reply = Ask(server.Url(), AccountLinkSetRequestT());
    EXPECT_EQ(ParseMessage<FailedResponseT>(reply->MessageData)->Reason, FailureReason::ErrorProcessingRequest);
    EXPECT_EQ(GoldAt(server.Url()), 3);
    EXPECT_EQ(CollectiblesAt(server.Url()), collectibles);
    EXPECT_GT(collectibles.size(), 1000u);
}

TEST_F(KeptPlayers, LoseNothingToAFullDisk)
{
    auto server = std::make_unique<ServerProcess>(folder);
    ASSERT_TRUE(Ask(server->url, Gift(10)));
    server->LimitFiles(std::filesystem::file_size(folder / "players.db-wal"));
    for (int i = 0; i < 3; i++)
    {
        const auto reply = Ask(server->url, Gift(500));
        ASSERT_TRUE(reply);
        const auto failure = ParseMessage<FailedResponseT>(reply->MessageData);
        EXPECT_EQ(reply->MessageType, MessageTypeOf<FailedResponseT>().id);
        EXPECT_EQ(failure->Reason, FailureReason::FailedToSave);
    }
    // The player can log in, and look at everything.
    EXPECT_EQ(LogIn(server->url, SampleGameServer::playersDevice).first, "sample_player");
    for (const auto& reply : {Ask(server->url, LoginRequestT()), Ask(server->url, AccountInitRequestT()),
                              Ask(server->url, CheckCampaignResetsRequestT())})
        EXPECT_NE(reply->MessageType, MessageTypeOf<FailedResponseT>().id);
    EXPECT_EQ(GoldAt(server->url), 10);
    server->LimitFiles(RLIM_INFINITY);
    ASSERT_TRUE(Ask(server->url, Gift(1)));
    EXPECT_EQ(GoldAt(server->url), 11);
    WebRequestSender::DisposeHttpClient();
    server.reset();
    EXPECT_EQ(GoldAt(SampleGameServer(folder).Url()), 11);
}

// SQLite may end a transaction when the disk is full: what follows mustn't be committed on its own.
TEST_F(KeptPlayers, KeepNoPartialRequestOnAFullDisk)
{
    Database database(folder / "players.db");
    const auto write = [&](std::size_t size) {
        database.Run("insert into kept values(1, 'Test', ?, '', '1', null)", {std::string(size, 'x')});
    };
    const auto limit = [](rlim_t size) {
        const rlimit limit{size, RLIM_INFINITY};
        EXPECT_EQ(setrlimit(RLIMIT_FSIZE, &limit), 0);
    };
    std::signal(SIGXFSZ, SIG_IGN);
    limit(1'000'000);
    ASSERT_TRUE(database.Begin());
    write(9'000'000);
    write(1);
    EXPECT_FALSE(database.Commit());
    limit(RLIM_INFINITY);
    database.Run("select * from kept", {}, [](const auto& row) { ADD_FAILURE() << row[2]; });
    ASSERT_TRUE(database.Begin());
    write(2);
    EXPECT_TRUE(database.Commit());
}

TEST_F(KeptPlayers, GoOnWhenTheirFileIsDeleted)
{
    {
        const SampleGameServer server(folder);
        Ask(server.Url(), Gift(4));
        std::filesystem::remove_all(folder);
        Ask(server.Url(), Gift(3));
    }
    EXPECT_EQ(GoldAt(SampleGameServer(folder).Url()), 7);
}

TEST_F(KeptPlayers, KeepWhatTheyWonWhenGameDataChange)
{
    std::string won;
    {
        const SampleGameServer server(folder);
        for (int i = 0; i < 8; i++) Ask(server.Url(), DebugAwardNftTomeRequestT{.TomeId = "recruitment_tome"});
        for (int i = 11; i < 19; i++) Ask(server.Url(), RevealNftRequestT{.NftId = std::to_string(i)});
        won = CollectiblesAt(server.Url());
    }
    // Other heroes are in the same books now.
    const auto data = folder / "data";
    std::filesystem::copy(GameDataFolders::BesideProgram(), data);
    std::ifstream file(data / "LootTableData.bin", std::ios::binary);
    std::string loot(std::istreambuf_iterator<char>(file), {});
    for (const std::string hero : {"hero_sun_lancer", "hero_ember_mage"})
        for (std::size_t place = 0; (place = loot.find(hero, place)) != loot.npos;)
            loot.replace(place, hero.size(), "hero_tide_guard");
    std::ofstream(data / "LootTableData.bin", std::ios::binary) << loot;

    const SampleGameServer server(folder, data);
    EXPECT_EQ(CollectiblesAt(server.Url()), won);
}

TEST_F(KeptPlayers, AreRefusedWhileGameDataAreDamagedAndTheServerGoesOn)
{
    const auto data = folder / "data";
    std::filesystem::create_directories(folder);
    std::filesystem::copy(GameDataFolders::BesideProgram(), data);
    std::filesystem::resize_file(data / "HeroData.bin", 100);
    const SampleGameServer server(folder, data);
    const nlohmann::json login{{"deviceInfo", {{"installId", "phone"}}}};
    for (int i = 0; i < 2; i++) EXPECT_EQ(Post(server.Url() + "player/v2/account/login", login.dump()), "");
    EXPECT_NE(Post(server.Url() + "player/v2/config", "{}"), "");
}

TEST_F(KeptPlayers, AreRepairedIfTheirFileIsDamaged)
{
    {
        const SampleGameServer one(folder), two(folder); // both use it
        for (int i = 0; i < 5; i++) Ask((i % 2 ? one : two).Url(), Gift(14));
        EXPECT_EQ(GoldAt(one.Url()), 70);
        EXPECT_EQ(GoldAt(two.Url()), 70);
    }
    Database(folder / "players.db")
        .Run("update kept set sum = null, value = json_remove(value, '$.Level') where field = 'account'"); // an old one
    EXPECT_EQ(Ask(SampleGameServer(folder).Url(), GetCurrenciesRequestT())->MessageType,
              MessageTypeOf<GetCurrenciesResponseT>().id);

    const auto file = folder / "players.db", aside = folder / "players.db.damaged", sound = folder / "sound";
    std::filesystem::remove(folder / "players.db.yesterday");
    EXPECT_EQ(GoldAt(SampleGameServer(folder).Url()), 70); // a day later
    std::filesystem::copy(file, sound);
    for (std::size_t place = 0; place < std::filesystem::file_size(sound); place += 1000)
    {
        std::filesystem::copy(sound, file, std::filesystem::copy_options::overwrite_existing);
        std::filesystem::remove(aside);
        std::fstream(file, std::ios::binary | std::ios::in | std::ios::out).seekp(static_cast<std::streamoff>(place))
            << '\x7f';
        EXPECT_EQ(GoldAt(SampleGameServer(folder).Url()), 70) << "damaged at " << place;
    }
    std::filesystem::resize_file(file, 0);
    EXPECT_EQ(GoldAt(SampleGameServer(folder).Url()), 70);
}

TEST_F(KeptPlayers, AreRepairedOnceByProgramsThatStartTogether)
{
    const auto file = folder / "players.db", sound = folder / "sound", copy = folder / "players.db.yesterday";
    Database(file).Run("with recursive n(i) as (select 1 union all select i + 1 from n where i < 5000) "
                       "insert into kept select i, 'Letters', 'text', i, 'Dear player, ' || i, null from n");
    std::filesystem::copy(file, sound);
    for (int i = 0; i < 20; i++)
    {
        std::filesystem::copy(sound, file, std::filesystem::copy_options::overwrite_existing);
        std::fstream(file, std::ios::binary | std::ios::in | std::ios::out).seekp(8192) << '\x7f';
        std::filesystem::remove(copy);
        std::vector<std::jthread> programs;
        for (int program = 0; program < 2; program++) programs.emplace_back([&] { Database{file}; });
        programs.clear();
        for (const auto& kept : {file, copy})
            Database(kept).Run("select count(*) from kept", {}, [](const auto& row) { EXPECT_NE(row[0], "0"); });
    }
}

TEST_F(KeptPlayers, AreCopiedDailyWhileTheServerRuns)
{
    const SampleGameServer server(folder);
    const auto copy = folder / "players.db.yesterday";
    const auto dayBefore = std::filesystem::last_write_time(copy) - std::chrono::hours(25);
    std::filesystem::last_write_time(copy, dayBefore);
    ManualClock clock;
    clock.Advance(3600);
    Ask(server.Url(), Gift(1));
    Ask(server.Url(), Gift(1)); // answered after the copy
    EXPECT_GT(std::filesystem::last_write_time(copy), dayBefore);
}

TEST_F(KeptPlayers, AreNotSilentlyForgottenWhenNamesChange)
{
    const auto change = [&](const char* statement) {
        Database database(folder / "players.db");
        database.Begin();
        database.Run(statement);
        EXPECT_TRUE(database.Commit());
    };
    Ask(SampleGameServer(folder).Url(), Gift(6));
    change("insert into kept values(0, 'Letters', 'old_name', '', '1', null), (0, 'Gone', '', 'things', 'true', null)");
    EXPECT_EQ(GoldAt(SampleGameServer(folder).Url()), 6);
    EXPECT_EQ(TestLog::Lines("What players have is kept under a name that nobody knows any more; they go on without it")
                  .size(),
              2u);

    // What an older program has written is brought up to date; what a newer one has is left alone.
    change("insert into kept values(0, 'Conflict', 'here', '', '1', null)");
    change("pragma user_version = 0");
    EXPECT_EQ(GoldAt(SampleGameServer(folder).Url()), 6);
    Database(folder / "players.db").Run("select * from kept where record = 'Conflict'", {}, [](const auto& row) {
        ADD_FAILURE() << row[2];
    });
    change("pragma user_version = 99");
    EXPECT_FALSE(Ask(SampleGameServer(folder).Url(), Gift(1)));
}

TEST_F(KeptPlayers, PlayOnOneDeviceAtATime)
{
    const SampleGameServer server(folder);
    const auto play = [&](const std::string& device) {
        const auto [player, token] = LogIn(server.Url(), device, "robin");
        Ask(server.Url(), LoginRequestT(), "", token);
        return token;
    };
    const auto failureFor = [&](const std::string& token) {
        const auto reply = Ask(server.Url(), GetCurrenciesRequestT(), "", token);
        const bool hasFailed = reply->MessageType == MessageTypeOf<FailedResponseT>().id;
        return hasFailed ? std::optional(ParseMessage<FailedResponseT>(reply->MessageData)->Reason) : std::nullopt;
    };
    const std::string phone = play("phone");
    EXPECT_EQ(play("phone"), phone) << "a request may be under way";
    const std::string tablet = play("tablet");
    EXPECT_EQ(failureFor(phone), FailureReason::SessionMismatch);
    EXPECT_EQ(failureFor(tablet), std::nullopt);
    play("phone");
    EXPECT_EQ(failureFor(phone), std::nullopt);
    EXPECT_EQ(failureFor(tablet), FailureReason::SessionMismatch);

    // After another login on the sample's device, the sample's player is found there again.
    EXPECT_EQ(LogIn(server.Url(), SampleGameServer::playersDevice, "robin").first, "player_1");
    EXPECT_EQ(LogIn(server.Url(), SampleGameServer::playersDevice).first, "sample_player");
}

TEST_F(KeptPlayers, ChooseAnAccountOnTwoDevicesAtOnce)
{
    const SampleGameServer server(folder);
    LogIn(server.Url(), "elsewhere", "robin");
    DebugSetCampaignProgressRequestT victory;
    victory.CampaignProgressRecord = std::make_shared<DebugCampaignProgressRecordT>(
        DebugCampaignProgressRecordT{.CampaignId = "chapter_1_normal", .Progress = 1});
    std::vector<std::string> tokens;
    for (const char* device : {"phone", "tablet"})
    {
        Ask(server.Url(), victory, "", LogIn(server.Url(), device).second);
        tokens.push_back(LogIn(server.Url(), device, "robin").second); // asks which account, since something was won
    }
    for (const std::string& token : tokens)
        EXPECT_NE(Post(server.Url() + "player/v2/account/adopt", "{}", {{"Authorization", "Bearer " + token}}), "");
}

TEST_F(KeptPlayers, AreTakenOverFromOldJournals)
{
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "accounts.json")
        << R"([{"number": 0, "name": "Robin"}, {"number": 4, "installIds": ["d"]}])";
    // The player gave away all energy, and still won a battle: new levels gave more in those days.
    auto tired = Gift(-1000);
    tired.CurrencyRecord->CurrencyId = "energy";
    EndBattleRequestT victory;
    victory.BattleId = "battle_1";
    victory.PerformanceInfo = std::make_shared<BattlePerformanceInfoT>(BattlePerformanceInfoT{.Won = true});
    std::vector requests(5, Envelope(Gift(7)));
    requests.push_back(Envelope(tired));
    requests.push_back(Envelope(StartBattleRequestT{.LevelId = "level_1_1"}));
    requests.push_back(Envelope(victory));
    for (int i = 0; i < 40; i++)
        requests.push_back(Envelope(DebugGiveRewardRequestT{.Reward = "loottable forge_gear"}));
    {
        std::ofstream journal(folder / "player.journal", std::ios::binary);
        const auto write = [&](const auto& number) {
            journal.write(reinterpret_cast<const char*>(&number), sizeof number);
        };
        const std::int64_t time = DateTime::UtcNow().Ticks();
        write(std::int64_t(0x31'6c'61'6e'72'75'6f'6a));
        write(time);
        for (std::size_t i = 0; i < requests.size(); i++)
        {
            const auto& bytes = requests[i];
            write(time + static_cast<std::int64_t>(i));
            write(static_cast<std::uint32_t>(i == 2 ? -5 : bytes.size())); // one is damaged
            journal.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        }
    }
    const SampleGameData gameData;
    const int won = FirstVictory(gameData.GetItem<SO_LevelData>("level_1_1")->front()).at("soft_currency");
    for (int start = 0; start < 2; start++)
        EXPECT_EQ(GoldAt(SampleGameServer(folder).Url()), 28 + won) << "they count once";
    EXPECT_EQ(TestLog::Lines("An old journal is damaged; what could be read of it counts").size(), 1u);

    // In those days, all gear was of the simplest kind.
    const auto gear = nlohmann::json::parse(CollectiblesAt(SampleGameServer(folder).Url()))["Ok"]["equipment"];
    EXPECT_EQ(gear.size(), 40u);
    for (const auto& piece : gear) EXPECT_EQ(piece["rarity"], "Common");
}
