// Restarts a level: the game server and the simulation begin a new battle. The level is only loaded again if automatic
// play was switched on or off.
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/GameEvents.h"
#include "battle/client/SimInputService.h"
#include "battle/client/TickManager.h"
#include "battle/game/AutoPlayService.h"
#include "battle/game/BattleEnd.h"
#include "battle/game/BattleReturn.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/game/LocalSimService.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/SimViewService.h"
#include "battle/visuals/VfxService.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/HeroService.h"
#include "services/quests/QuestService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/DungeonDialogs.h"

namespace battle
{
using gamemsg::StartBattleResult;

bool GameController::CheckCanReplayLevel() const
{
    if (!_run.level) return false;
    if (!The<WorldService>().IsCampaignLevelAvailable(*_run.level))
    {
        if (Level::IsDungeon(*_run.level))
            DungeonClosedDialog::Show(_run.level->CampaignId);
        else
            GenericDialog::Show("title_level_not_available", "desc_level_not_available");
        return false;
    }
    if (!Level::IsEquipmentDungeon(*_run.level) || !The<EquipmentService>().IsAtInventoryCap()) return true;
    GenericDialog::Show("title_inventory_full", "desc_inventory_full");
    return false;
}

void GameController::GoToTeamSelect()
{
    if (CheckCanReplayLevel())
        The<BattleReturn>().GoBackToLevelSelect(_run.level->Id, BattleReturn::InitStyle::OpenLevel).Forget();
}

// Returns the current heroes without lent ones, or those of the recording if the battle plays itself from now on.
Task<std::vector<HeroUniqueId>> GameController::ChooseHeroesAgain() const
{
    if (GameStartedAsAuto() && !_run.isRecorded)
        if (const auto team =
                co_await The<AutoPlayService>().GetTeamInstanceForAutoLog(_run.level->Id, "Restart", true))
            co_return team->HeroUniqueIds;
    const PlayerView* player = The<SimViewService>().GetLocalPlayerView();
    std::vector<HeroUniqueId> heroes = player ? player->GetHeroUniqueIds() : std::vector<HeroUniqueId>();
    std::erase_if(heroes, [this](const HeroUniqueId& hero) {
        return std::ranges::find(_run.lenderHeroes, hero) != _run.lenderHeroes.end();
    });
    co_return heroes;
}

// Waits for the next frame, since loading destroys the current battle and its GameController, which calls this.
static Task<> LoadAnew(LevelLoadData data)
{
    co_await NextFrame();
    co_await GameplayLoadingService::LoadAndPlayLevel(std::move(data));
}

Task<> GameController::RequestRestartLevel()
{
    if (!CheckCanReplayLevel()) co_return;
    The<EntityPickingService>().DeselectAny();

    auto circle = The<ScreenDirector>().ShowLoadingCircle(); // the player mustn't leave while paying
    const std::vector<HeroUniqueId> heroes = co_await ChooseHeroesAgain();
    const bool isAuto = GameStartedAsAuto();
    const auto reply = co_await The<WorldService>().StartBattle(_run.level->Id, isAuto, heroes);
    circle.reset();
    const auto result = reply ? reply->Result : StartBattleResult::ErrorLevelLocked;
    if (result == StartBattleResult::ErrorNotEnoughCurrency) NotEnoughCurrencyEvent::Fire();
    if (result != StartBattleResult::Started) co_return ExplainBattleRefusal(*_run.level, result);

    co_await The<ScreenDirector>().PopAllDialogs(true);
    if (isAuto != _run.isRecorded)
        co_return LoadAnew(LevelLoadData::LocalLoad(_run.level->Id, heroes, reply->BattleId, isAuto, _run.mode))
            .Forget();
    char step = 'a';
    try
    {
        BeginAnew(reply->BattleId, step);
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Error while handling battle start response", Owner::Tag10,
                          {{"location", "4"}, {"restartErrorCode", std::string(1, step)}});
        The<BattleReturn>().GoToHome().Forget();
    }
}

// `step` tells the caller how far this got, for the log.
void GameController::BeginAnew(const std::string& battleId, char& step)
{
    _run.battleId = battleId;
    step = 'b';
    CancelHeroPlacement();
    step = 'c';
    _state.SetState(GameState::Restarting);
    if (ClientInputBuffer* commands = SimInputService::Commands()) commands->RefuseAll();
    step = 'd';
    The<VfxService>().DisposeLevelVfx();
    step = 'g';
    auto& autoPlay = The<AutoPlayService>();
    const std::string& levelId = _run.level->Id;
    using enum AutoPlayService::LogStatus;
    _run.autoLogExistedAtStart = autoPlay.GetLevelAutoStatus(levelId) == PresentAndValid;
    const auto log = GameStartedAsAuto() ? autoPlay.GetAutoLog(levelId) : nullptr;
    // Before the new battle begins: otherwise, its log would say that the player has changed the speed.
    if (!GameStartedAsAuto()) The<TickManager>().ResetGameSpeed();
    step = 'h';
    if (auto* sim = ServicesManager::Get<LocalSimService>()) sim->RestartCurrentSim(battleId, log.get());
    step = 'i';
    GameEvents::ClientLevelWillRestart::Fire();
    The<QuestService>().ResetBattleQuestTracking();
    step = 'j';
    SetLevelVisible(true);
    auto& camera = The<GameplayCameraService>();
    camera.SetCameraEnabled(true);
    camera.SetUpLevelCamera(CameraPlacement::Primary, 0).Forget();
    _end->Restart();
    step = 'k';
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::Combat);
    step = 'l';
    CheckLoadTutorial(TutorialChoice::Secondary).Forget();
    step = 'm';
    _state.SetStateInternal(GameState::Paused); // SetState doesn't leave GameOver
    step = 'n';
    _state.SetState(GameState::Normal);
    step = 'o';
    BattleStart();
}

// Ends when the tutorial has started, or there is none.
Task<> GameController::CheckLoadTutorial(TutorialChoice choice)
{
    if (auto* tutorials = ServicesManager::Get<ITutorials>())
        co_await tutorials->CheckLoadTutorial(*this, _run.level->Id, choice).started;
}

bool GameController::SkipTutorialCheck() const
{
    return _run.level->SkipsTutorialIfCompleted && The<WorldService>().IsLevelCompleted(_run.level->Id);
}
} // namespace battle
