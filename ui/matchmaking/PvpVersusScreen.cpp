#include "ui/matchmaking/PvpVersusScreen.h"
#include "KeltoNetworking/match/records_generated.h"
#include "KeltoRules/HeroMessages.h"
#include "battle/game/BattleReturn.h"
#include "battle/match/ActiveMatchInfo.h"
#include "shell/OverlayManager.h"

namespace matchmaking
{
REFLECT(PvpVersusViewModel, ViewModel, Prop(LocalPlayerInfo), Prop(RemotePlayerInfo), Read(LocalPlayerTeam),
        Read(RemotePlayerTeam))
REFLECT(PvpVersusScreenController, ScreenController, Field(_viewModel), Field(_timelineDirector), Method(HideOverlay))

static constexpr char address[] = "ui-screen-pvp_versus";

Task<> PvpVersusScreenController::PreloadOverlay()
{
    co_await The<OverlayManager>().CacheOverlay(address);
}

Task<> PvpVersusScreenController::ShowOverlay(Match match)
{
    const auto overlay = co_await The<OverlayManager>().ShowAsOverlay(address);
    auto* versus = overlay ? overlay->Get<PvpVersusScreenController>() : nullptr;
    if (versus) co_await versus->Begin(match);
}

void PvpVersusScreenController::HideOverlay()
{
    The<OverlayManager>().HideOverlay(address, true).Forget();
}

static std::vector<heroes::HeroCardRecord> TeamOf(const battle::ActiveMatchPlayerInfo& player)
{
    std::vector<heroes::HeroCardRecord> team;
    if (!player.SimPlayer) return team;
    for (const sim::HeroSnapshot& hero : sim::BuildHeroSnapshotListFromNetMessage(player.SimPlayer->Heroes))
        if (auto card = heroes::MakeHeroCard(HeroInstance::CreateFake(hero.Id, hero.Level, hero.Ascension, hero.Evo,
                                                                      hero.Skill, 0, hero.Randomization)))
            team.push_back(std::move(card));
    return team;
}

static Task<> GoBackToTeams()
{
    The<OverlayManager>().HideNetworkError();
    return The<battle::BattleReturn>().GoToHome(
        NavigationInstruction::From("ui-screen-pvp_home | ui-screen-pvp_team_select"));
}

Task<> PvpVersusScreenController::OnBeginScreen(Any userData)
{
    const auto* data = userData.Get<Match>();
    if (!data || !*data) co_return;
    const Match match = *data;
    PvpVersusViewModel& model = *_viewModel;
    model.LocalPlayerTeam()->Assign(TeamOf(match->LocalPlayer));
    model.RemotePlayerTeam()->Assign(TeamOf(match->OpponentPlayer));
    const MatchPlayers players = co_await MatchPlayers::Of(match->MatchInfo);
    if (players.mine->AccountId.empty())
        The<OverlayManager>().ShowErrorDialog("generic_error_title", "desc_pvp_failed_to_connect", &GoBackToTeams);
    model.SetLocalPlayerInfo(players.mine);
    model.SetRemotePlayerInfo(players.theirs);
    _timelineDirector->Play();
}
} // namespace matchmaking
