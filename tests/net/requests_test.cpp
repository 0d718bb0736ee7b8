#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/schema/levels_tables.h"
#include "KeltoNetworking/game/account_tables.h"
#include "KeltoNetworking/game/battles_tables.h"
#include "KeltoNetworking/game/campaigns_tables.h"
#include "KeltoNetworking/game/heroes_tables.h"
#include "KeltoNetworking/game/matchmaking_tables.h"
#include "KeltoNetworking/game/players_tables.h"
#include "KeltoRules/AutoPlayLog.h"
#include "KeltoRules/BattleLog.h"
#include "net/above/ITeams.h"
#include "tests/net/GameServer.h"
#include "tests/support/GameData.h"

namespace
{
// Records the requests.
struct Recorder : ServerRequests
{
    std::vector<std::uint8_t> message;
    std::string asked;

    void Send(PackedRequest request, const MessageType& replyType, Answer) override
    {
        message = std::move(request.message);
        asked += std::string(request.type->name) + " -> " + std::string(replyType.name) + "\n";
    }

    template <class T>
    T Last() const
    {
        return *ParseMessage<T>(message);
    }

    template <class T>
    const auto* Table() const
    {
        return flatbuffers::GetRoot<T>(message.data());
    }
};

struct Services : Service, ITeams
{
    Services() { ServicesManager::Share<ITeams>(this); }
    std::optional<int> GetTeamSlot(const std::string& team) const override
    {
        if (team == "unknown") return {};
        return team == "automatic" ? -1 : 0;
    }
};
} // namespace

TEST(ServerRequests, TellAbsentListsFromEmptyOnes)
{
    Recorder server;
    server.GetCurrencies().Forget();
    EXPECT_FALSE(server.Table<GetCurrenciesRequest>()->CurrencyIds());
    server.GetTeam(Texts{}).Forget();
    EXPECT_TRUE(server.Table<GetTeamsRequest>()->TeamIds());
    server.SetTeam(nullptr, "Mine", 2, {}).Forget();
    EXPECT_FALSE(server.Table<SetTeamRequest>()->TeamId());
    EXPECT_FALSE(server.Table<SetTeamRequest>()->HeroUniqueIds());
    server.SetTeam("team", "Mine", 2, HeroIds{HeroUniqueId("7"), HeroUniqueId("8")}).Forget();
    const auto team = server.Last<SetTeamRequestT>();
    EXPECT_EQ(team.TeamId, "team");
    EXPECT_EQ(team.TeamSlot, 2);
    EXPECT_EQ(team.HeroUniqueIds, (Texts{"7", "8"}));
    EXPECT_EQ(server.asked, "GetCurrenciesRequest -> GetCurrenciesResponse\n"
                            "GetTeamsRequest -> GetTeamsResponse\n"
                            "SetTeamRequest -> SetTeamResponse\n"
                            "SetTeamRequest -> SetTeamResponse\n");
}

TEST(ServerRequests, AreNotSentIfTheAnswerIsKnown)
{
    Recorder server;
    ServicesManager::Set<Services>(Make<Services>());
    EXPECT_EQ(server.GetPlayerLookupData({}).Get()->Result, PlayerLookupRequestResult::Success);
    EXPECT_EQ(server.GetMatchRewards("").Get()->Result, GetMatchRewardsResult::Failure);
    for (const char* team : {"unknown", "automatic"}) server.SetLastTeamUsedInfo(team, "level", "campaign");
    EXPECT_EQ(server.asked, "");
    server.SetLastTeamUsedInfo("mine", "level", "campaign");
    EXPECT_EQ(server.Last<SetLastTeamUsedRequestT>().TeamId, "mine");
}

TEST(ServerRequests, CarryRecordedBattles)
{
    Recorder server;
    sim::AutoplaySimLog log;
    for (const auto type : {CommandType::Deploy, CommandType::Ability, CommandType::Gadget})
        log.commands.push_back({{"wave", 1500},
                                static_cast<sim::AutoPlayClientCommand::CommandType>(type),
                                {3, 4},
                                data::Facing::WEST,
                                HeroUniqueId("7")});
    log.deaths = {{{"wave", 9}, "hero_a", true, 100, 5}, {{"wave", 9}, "enemy_a", false, 100, 5}};
    log.heroesUsed = {{.Id = "hero_a", .HeroUniqueId = HeroUniqueId("7")}};
    server.SetAutoPlayLog(log).Forget();

    const auto request = server.Last<SetAutoPlayLogRequestT>();
    std::string commands;
    for (const auto& command : request.Commands)
        commands += std::string(EnumNameCommandType(command->CommandType)) + " " + std::to_string(command->TileX) +
                    std::to_string(command->TileY) + " " + EnumNameDeployFacing(command->Facing) + " " +
                    (command->HeroUniqueId ? command->HeroUniqueId.Str() : "nobody") + ", ";
    EXPECT_EQ(commands, "Deploy 34 West 7, Ability 00 North 7, Gadget 34 North nobody, ");
    EXPECT_EQ(request.Deaths[0]->EntityHandle, 0u);
    EXPECT_EQ(request.Deaths[1]->EntityHandle, 5u);
    EXPECT_EQ(request.Heroes[0]->HeroUniqueId, "7");
}

TEST_F(Communication, ReportsHowBattlesStartAndEnd)
{
    LogIn();
    TestGameData gameData;
    gameData.Add<SO_RawGameplayLevelData>(
        {{"own", {{.Id = "own"}}}, {"lent", {{.Id = "lent", .LenderHeroesOnly = true}}}});
    ServicesManager::Set<AbGameDataService>(Make<AbGameDataService>(gameData));
    const auto heroesIn = [&](const char* level) {
        RunFlow(Communicator()->StartBattle(level, false, {HeroUniqueId("7")}));
        return ParseMessage<StartBattleRequestT>(server.Last().MessageData)->HeroUniqueIds;
    };
    EXPECT_EQ(heroesIn("own"), Texts{"7"});
    EXPECT_EQ(heroesIn("lent"), Texts{});

    sim::BattleLog log{.levelId = "level", .durationInSecs = 60, .endReason = sim::BattleEndReason::Quit};
    log.playerLogs = {{.playerId = "somebody"}, {.playerId = "me", .won = true, .starsEarned = 2, .heroDeploys = 3}};
    log.playerLogs[1].deployedHeroUniqueIds = {HeroUniqueId("7")};
    RunFlow(Communicator()->EndBattle("battle", "me", log));
    const auto request = *ParseMessage<EndBattleRequestT>(server.Last().MessageData);
    EXPECT_EQ(request.BattleId, "battle");
    EXPECT_EQ(request.EndReason, EndBattleReason::Quit);
    EXPECT_EQ(request.PerformanceInfo->Stars, 2);
    EXPECT_EQ(request.PerformanceInfo->DurationInSecs, 60);
    EXPECT_EQ(request.PerformanceInfo->DeployedHeroUniqueIds, Texts{"7"});
}
