#include "ui/matchmaking/PvpTeamSelect.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "battle/game/GameplayLoadingService.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/wallet/Currency.h"
#include "shell/OverlayManager.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/matchmaking/MatchTypeChoice.h"
#include "ui/matchmaking/PvpMatchCodeDialog.h"
#include "ui/matchmaking/PvpQueueScreen.h"
#include "ui/matchmaking/PvpTeamSelectScreen.h"
#include "widgets/DungeonDialogs.h"
#include "widgets/Navigation.h"

using battle::GameplayLoadingService;
using battle::LevelLoadData;
using gamemsg::StartBattleResult;

namespace matchmaking
{
REFLECT(PVPTeamSelectViewModel, TeamSelectViewModel, Field(_matchTypes))
REFLECT(PVPTeamSelectScreenController, ScreenController, Field(_viewModel), Field(_matchTypes), Field(_battleButton),
        Field(_title))

static Task<> Open(PVPTeamSelectScreenController::InitData data)
{
    return The<ScreenDirector>().PushScreenWithAddress("ui-screen-pvp_team_select", std::move(data));
}

// Picks a team for a level on a map, against the computer.
static const Route route{
    "ui-screen-pvp_team_select",
    [](Instruction level) { return PvpTeamSelect::Show(level ? level->Dequeue() : "", true, false); },
    {.reachedFrom = Route::Buttons}};

Task<> PvpTeamSelect::Show(std::string levelId, bool forceAi, bool playRemote)
{
    return Open({.levelId = std::move(levelId), .forceAi = forceAi, .playRemote = playRemote});
}

Task<> PvpTeamSelect::Show(std::string levelId, PvPMatchType matchType)
{
    return Open({.levelId = std::move(levelId), .matchType = matchType});
}

// --- starting a battle

void PVPTeamSelectViewModel::OnCreated()
{
    TeamSelectViewModel::OnCreated();
    PvPMatchCodeEntered::RegisterListener<&PVPTeamSelectViewModel::OnMatchCodeEntered>(this);
}

PvPMatchType PVPTeamSelectViewModel::MatchType() const
{
    return _matchTypes->Value();
}

// Returns the price: a match costs a ticket, a battle on this device what its level costs.
CurrencyPair PVPTeamSelectViewModel::BattleCurrency() const
{
    if (PlayRemote) return {"pvp_energy", 1};
    const CurrencyPairs price = Currency::ParseCurrencyRequirements(LevelData->Cost.Str());
    return price.empty() ? CurrencyPair() : price.front();
}

Task<> PVPTeamSelectViewModel::OnBattleStart()
{
    auto& world = The<WorldService>();
    world.StoreMultiplayerInfo(LevelData->Id, CurrentTeam()->Id, ForceAi);
    world.SetLastTeamUsedInfo(CurrentTeam()->Id, LevelData->Id, LevelData->CampaignId, true);
    if (!PlayRemote) return StartAiBattle();
    if (MatchType() == PvPMatchType::PrivateMatch) return PvPMatchCodeDialogController::Show(_matchCode);
    return PVPQueueDialogController::ShowAsOverlay(nullptr, "");
}

Task<> PVPTeamSelectViewModel::StartAiBattle()
{
    auto& world = The<WorldService>();
    const MultiplayerStateInfo match = world.GetMultiplayerInfo();
    const auto circle = The<ScreenDirector>().ShowLoadingCircle(); // the player can't leave while paying for a battle
    const auto reply = co_await world.StartBattle(match.levelId, false, match.heroUniqueIds);
    if (reply->Result == StartBattleResult::Started)
        GameplayLoadingService::LoadAndPlayLevel(LevelLoadData::LocalLoad(match.levelId, match.teamId, reply->BattleId,
                                                                          false, sim::GameMode::PlayerVsPlayer))
            .Forget();
    else
        ExplainBattleRefusal(*LevelData, reply->Result);
}

// --- the screen

Task<> PVPTeamSelectScreenController::OnPreloadScreen(Any userData)
{
    co_await The<HeroService>().CreateMissingPvPTeams();
    const auto* init = userData.Get<InitData>();
    if (!init) co_return;
    PVPTeamSelectViewModel& model = *_viewModel;
    model.LevelData = Level::GetLevelData(init->levelId);
    model.ForceAi = init->forceAi;
    model.PlayRemote = init->playRemote;
    _matchTypes->changed.Add<&PVPTeamSelectScreenController::ShowButton>(this);
    _matchTypes->SetValue(init->matchType);
    if (init->forceAi)
    {
        _matchTypes->Host()->SetActive(false);
        _title->SetText(Translate("arena_practice"));
    }
    ShowButton();
    model.FetchData();
    const auto last = model.LevelData
                          ? The<WorldService>().GetLastManualPlayTeam(model.LevelData->Id, model.LevelData->CampaignId)
                          : nullptr;
    model.GoToTab(Hero::IsPvpTeam(last.get()) ? last->TeamSlot - Constants().InitialPvPTeamSlot() : 0);
}

void PVPTeamSelectScreenController::ShowButton()
{
    const bool isPrivate = _viewModel->MatchType() == PvPMatchType::PrivateMatch;
    _battleButton->SetLocalizedString(isPrivate ? "btn_play" : "label_pvp_battle_button");
}

Task<> PVPTeamSelectScreenController::OnBeginScreen(Any)
{
    const auto* level = _viewModel->LevelData;
    auto* tutorials = ServicesManager::Get<ITutorials>();
    if (level && tutorials) tutorials->CheckLoadTutorial(*this, level->GameplayData).started.Forget();
    return DoneTask();
}

bool PVPTeamSelectScreenController::SkipTutorialCheck() const
{
    return The<WorldService>().IsLevelCompleted(_viewModel->LevelData->Id);
}

void PVPTeamSelectScreenController::ScreenDidAppear(bool)
{
    The<OverlayManager>().RequestHideLoadingOverlay();
}
} // namespace matchmaking
