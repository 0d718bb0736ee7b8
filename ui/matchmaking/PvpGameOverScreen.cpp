#include "ui/matchmaking/PvpGameOverScreen.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/game/BattleReturn.h"
#include "battle/match/ActiveMatchInfo.h"
#include "net/ServerCommunicator.h"
#include "services/campaigns/Level.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"

using engine::Command;
using gamemsg::GetMatchRewardsResult;

namespace matchmaking
{
REFLECT(PVPGameOverViewModel, ViewModel, Prop(ResultText), Prop(GoToPvpHomeCommand), Prop(GoToHomeCommand),
        Prop(GoToTeamEditCommand), Prop(GoToRetryCommand), Prop(GoToRetryCampaignCommand), Prop(GoToMapCommand),
        Read(Rewards), Prop(TrophiesEarned), Prop(LeftPlayerInfo), Prop(RightPlayerInfo), Prop(Log),
        Prop(LocalPlayerWon), Prop(WasAi), Prop(WasAiCampaign), Prop(WasAiNonCampaign), Prop(WasAiCampaignVictory),
        Prop(WasAiCampaignDefeat))
REFLECT(PvpGameOverScreenTimelineInterface, engine::Component, Field(director))
REFLECT(PVPGameOverDialogController, ScreenDialogController)

static constexpr char arenaCampaign[] = "dungeon_pvp";
static constexpr int furtherTries = 3;
static constexpr double pauseBetweenTries = 0.003;

void PVPGameOverViewModel::OnCreated()
{
    using Self = PVPGameOverViewModel;
    SetGoToPvpHomeCommand(Command::To<&Self::GoToPvpHome>(this));
    SetGoToHomeCommand(Command::To<&Self::GoToHome>(this));
    SetGoToTeamEditCommand(Command::To<&Self::GoToTeamEdit>(this));
    SetGoToRetryCommand(Command::To<&Self::GoToTeamEdit>(this));
    SetGoToRetryCampaignCommand(Command::To<&Self::GoToRetryCampaign>(this));
    SetGoToMapCommand(Command::To<&Self::GoToMap>(this));
}

Task<> PVPGameOverViewModel::FetchData(battle::MatchResult result)
{
    _levelId = result.log.levelId;
    const auto match = result.match ? result.match->MatchInfo : nullptr;
    const MatchPlayers players = co_await MatchPlayers::Of(match);
    SetLeftPlayerInfo(players.mine);
    SetRightPlayerInfo(players.theirs);
    if (match)
        co_await FetchRewards(match->MatchId);
    else if (result.response)
        SetRewards(RewardModel::FromLootRewards(LootReward::BuildFromServerRewards(result.response->Rewards)), 0);

    const bool won = result.isVictory;
    SetResultText(Translate(won ? "title_victory" : "title_defeat"));
    SetLog(std::make_shared<const sim::BattleLog>(std::move(result.log)));
    SetLocalPlayerWon(won);
    SetWasAi(players.isAgainstComputer);
    const auto* level = players.isAgainstComputer ? Level::GetLevelData(_levelId) : nullptr;
    SetWasAiCampaign(level && level->CampaignId != arenaCampaign);
    SetWasAiNonCampaign(level && !WasAiCampaign());
    SetWasAiCampaignVictory(WasAiCampaign() && won);
    SetWasAiCampaignDefeat(WasAiCampaign() && !won);
}

// Asks for the rewards, several times if necessary. If that fails, the result is shown without them.
Task<> PVPGameOverViewModel::FetchRewards(std::string matchId)
{
    try
    {
        for (int tries = 0; tries <= furtherTries; tries++)
        {
            const auto reply = co_await The<net::ServerCommunicator>().GetMatchRewards(matchId);
            if (reply->Result == GetMatchRewardsResult::Success)
                co_return SetRewards(RewardModel::FromLootRewards(LootReward::BuildFromServerRewards(reply->Rewards)),
                                     reply->TrophiesEarned);
            if (reply->Result != GetMatchRewardsResult::MatchNotFinished) break;
            co_await Delay(pauseBetweenTries);
        }
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Exception in OnGotMatchRewards", Owner::Default);
    }
    std::vector<std::shared_ptr<RewardModel>> rewards;
    AddFakeRewards(rewards);
    SetRewards(std::move(rewards), 0);
}

void PVPGameOverViewModel::SetRewards(std::vector<std::shared_ptr<RewardModel>> rewards, int trophies)
{
    Rewards()->Assign(std::move(rewards));
    SetTrophiesEarned(trophies);
}

// --- leaving the result. The battle is covered before it is removed.

static Task<> ReplaceWithHome(std::vector<std::string> way)
{
    The<battle::BattleReturn>().GoToHome(NavigationInstruction::From(way)).Forget();
    return DoneTask();
}

Task<> PVPGameOverViewModel::GoToPvpHome()
{
    return ReplaceWithHome({"ui-screen-pvp_home"});
}

Task<> PVPGameOverViewModel::GoToHome()
{
    return ReplaceWithHome({});
}

Task<> PVPGameOverViewModel::GoToTeamEdit()
{
    return ReplaceWithHome({"ui-screen-pvp_home", "ui-screen-pvp_team_select"});
}

Task<> PVPGameOverViewModel::GoToRetryCampaign()
{
    The<battle::BattleReturn>().GoToMap(_levelId, battle::BattleReturn::InitStyle::ReselectLevel).Forget();
    return DoneTask();
}

Task<> PVPGameOverViewModel::GoToMap()
{
    The<battle::BattleReturn>().GoToMap(_levelId, battle::BattleReturn::InitStyle::SelectNextLevel).Forget();
    return DoneTask();
}

// --- the dialog

Task<> PVPGameOverDialogController::Show(battle::MatchResult result)
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-pvp_gameover", false, std::move(result));
}

Task<> PVPGameOverDialogController::OnPreloadScreen(Any userData)
{
    const auto* result = userData.Get<battle::MatchResult>();
    auto* model = Host()->Get<PVPGameOverViewModel>();
    if (!result || !model) co_return;
    const std::string levelId = result->log.levelId;
    const auto tutorial = result->isVictory ? TutorialChoice::Primary : TutorialChoice::Secondary;
    co_await Delay(1);
    co_await model->FetchData(*result);
    if (auto* tutorials = ServicesManager::Get<ITutorials>())
        tutorials->CheckLoadTutorial(*this, levelId, tutorial).started.Forget();
}
} // namespace matchmaking
