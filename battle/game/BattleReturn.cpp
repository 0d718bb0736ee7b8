#include "battle/game/BattleReturn.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/game/GameController.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/game/RemoteSimService.h"
#include "battle/visuals/GameplayCameraService.h"
#include "services/above/ITutorialLoader.h"
#include "services/campaigns/Campaigns.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "shell/OverlayManager.h"
#include "shell/above/ICampaignScreens.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/NavigationController.h"

namespace battle
{
static const MadeForPlayer<BattleReturn> service;

static constexpr double longestWay = 5; // seconds that home may take to follow an instruction

BattleReturn::BattleReturn()
{
    ScreenDirectorEvents::ScreenDidAppear::RegisterListener<&BattleReturn::OnScreenDidAppear>(this);
}

// Ends the battle if a tutorial or a menu has led the player home. Home replaces all screens, so there is no way back.
void BattleReturn::OnScreenDidAppear(const std::string& screen, bool)
{
    const auto* game = ServicesManager::Get<GameController>();
    if (screen == "ui-screen-home" && !_isLeaving && game && game->GameIsRunning()) EndBattle();
}

// Hides the battle behind the loading overlay, and closes the dialogs with its result.
Task<> BattleReturn::Cover()
{
    co_await The<OverlayManager>().ShowLoadingOverlay(false);
    co_await Delay(0.1);
    if (auto* camera = ServicesManager::Get<GameplayCameraService>()) camera->SetCameraEnabled(false);
    auto& director = The<ScreenDirector>();
    for (const char* dialog : results)
        if (director.IsScreenOrDialogInStack(dialog)) co_await director.PopDialog(dialog, false, true);
}

void BattleReturn::EndBattle()
{
    if (auto* match = ServicesManager::Get<RemoteSimService>()) match->LeavingVoluntarily();
    if (auto* battle = ServicesManager::Get<GameplayLoadingService>()) battle->Cleanup(true);
    The<OverlayManager>().RequestHideLoadingOverlay();
}

// Goes home, and waits until the home screen has followed the whole instruction, or `longestWay` has passed.
Task<> BattleReturn::GoHomeWith(Instruction instruction)
{
    if (instruction) instruction->IsFromCombat = true;
    co_await GoHome(instruction);
    const double end = MainLoop::GameTime() + longestWay;
    while (instruction && !instruction->IsEmpty() && MainLoop::GameTime() < end) co_await NextFrame();
    co_await AwaitLoadFinish();
}

// Lets the home screen start its tutorial about the next level, if there is one.
static void CheckTutorialAfter(const std::string& levelId)
{
    const data::LevelDataT* level = levelId.empty() ? nullptr : Level::GetLevelData(levelId);
    const data::LevelDataT* next = level ? Level::GetNextLevel(*level) : nullptr;
    const auto& director = The<ScreenDirector>();
    auto* tutorials = ServicesManager::Get<ITutorials>();
    if (!next || !tutorials || director.GetCurrentScreenKey() != "home") return;
    auto* home = dynamic_cast<ITutorialLoader*>(director.GetCurrentScreen());
    if (home) tutorials->CheckLoadTutorial(*home, next->Id, TutorialChoice::Secondary).started.Forget();
}

// Leaves the battle by `way`. If that fails, takes the player home instead.
Task<> BattleReturn::Leave(Delegate<Task<>()> way)
{
    if (std::exchange(_isLeaving, true)) co_return;
    struct Guard
    {
        bool& flag;
        ~Guard() { flag = false; }
    } const guard{_isLeaving};
    bool hasArrived = false;
    try
    {
        co_await Cover();
        co_await way();
        hasArrived = true;
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "The way out of the battle failed", Owner::Tag10);
    }
    if (!hasArrived) co_await GoHome();
    EndBattle();
}

Task<> BattleReturn::GoToHome(Instruction instruction)
{
    return Leave({this, [this, instruction] { return ArriveAtHome(instruction); }});
}

Task<> BattleReturn::ArriveAtHome(Instruction instruction)
{
    co_await GoHomeWith(std::move(instruction));
    CheckTutorialAfter(LastLevelId);
}

Task<> BattleReturn::GoAlong(std::vector<std::string> way)
{
    return Leave({this, [this, way] { return ArriveAlong(way); }});
}

Task<> BattleReturn::ArriveAlong(std::vector<std::string> way)
{
    const auto passing = std::make_shared<NavigationInstruction>(way); // emptied below, it still keeps popups away
    while (!passing->IsEmpty()) passing->Dequeue();
    co_await GoHomeWith(passing);
    co_await NavigationController::DirectNavigationCheck(std::move(way));
}

// --- the menus on the way

static const std::string battleModes = "ui-screen-battle_mode";

static std::string HubOf(const data::LevelDataT& level)
{
    const data::CampaignDataT* campaign = Level::GetCampaignData(level.CampaignId);
    const auto category = campaign ? campaign->Category : data::LevelCategory::Story;
    if (category == data::LevelCategory::Dungeon) return "dungeon";
    if (category == data::LevelCategory::EquipmentDungeon) return "equipment_dungeon";
    return campaign && Level::IsChallengeModeCampaign(*campaign) ? "challenge_mode" : "campaign";
}

Task<> BattleReturn::GoBackToCampaignSelect(std::string levelId)
{
    const data::LevelDataT* level = Level::GetLevelData(levelId);
    if (!level) return GoToHome();
    return Leave({this, [this, level] { return ArriveAtChapters(level); }});
}

Task<> BattleReturn::ArriveAtChapters(const data::LevelDataT* level)
{
    co_await GoHomeWith(std::make_shared<NavigationInstruction>(battleModes));
    if (auto* screens = ServicesManager::Get<ICampaignScreens>()) co_await screens->ShowChapters(level->CampaignId);
}

// Logs missing services. The player gets to the level selection without them.
static void TellWhatIsMissing()
{
    const auto tell = [](const char* service) {
        Logger::Error("Go Back To Level Select Issue", Owner::Tag10, {{"Missing Service", service}});
    };
    if (!ServicesManager::Has<OverlayManager>()) tell("Overlay");
    if (!ServicesManager::Has<GameplayCameraService>()) tell("GameplayCamera");
}

Task<> BattleReturn::GoBackToLevelSelect(std::string levelId, InitStyle style)
{
    const data::LevelDataT* level = Level::GetLevelData(levelId);
    if (!level) return GoToHome();
    if (!The<WorldService>().IsCampaignAvailable(level->CampaignId)) return GoBackToCampaignSelect(levelId);
    TellWhatIsMissing();
    return Leave({this, [this, level, style] { return ArriveAtLevel(level, style); }});
}

Task<> BattleReturn::ArriveAtLevel(const data::LevelDataT* level, InitStyle style)
{
    const std::vector<std::string> way{battleModes, HubOf(*level), level->CampaignId};
    co_await GoHomeWith(std::make_shared<NavigationInstruction>(way));
    auto* screens = ServicesManager::Get<ICampaignScreens>();
    if (!screens) co_return;
    if (style == InitStyle::OpenLevel) co_return co_await screens->ShowTeamSelect(level->Id);
    co_await screens->ShowLevels(level->CampaignId);
    screens = ServicesManager::Get<ICampaignScreens>();
    if (!screens || style == InitStyle::Nothing) co_return;
    const data::LevelDataT* next = style == InitStyle::ReselectLevel ? level : Campaigns::GetLevelAfter(*level);
    if (next) screens->SelectLevel(next->Id, style != InitStyle::FocusNextLevel);
}

Task<> BattleReturn::GoToMap(std::string levelId, InitStyle style)
{
    const data::LevelDataT* level = Level::GetLevelData(levelId);
    const data::LevelDataT* next = level ? Campaigns::GetLevelAfter(*level) : nullptr;
    const bool isLast = level && (!next || next->CampaignId != level->CampaignId);
    if (isLast && Level::IsStoryLevel(*level)) return GoBackToCampaignSelect(levelId);
    const bool wantsNext = style == InitStyle::SelectNextLevel || style == InitStyle::FocusNextLevel;
    return GoBackToLevelSelect(levelId, isLast && wantsNext ? InitStyle::ReselectLevel : style);
}

Task<> BattleReturn::GoToNextLevel(std::string levelId)
{
    const data::LevelDataT* level = Level::GetLevelData(levelId);
    const data::LevelDataT* next = level ? Campaigns::GetLevelAfter(*level) : nullptr;
    return next ? GoBackToLevelSelect(next->Id, InitStyle::ReselectLevel)
                : GoToMap(std::move(levelId), InitStyle::SelectNextLevel);
}

bool BattleReturn::DoesNextLevelExist(std::string_view levelId)
{
    const data::LevelDataT* level = Level::GetLevelData(levelId);
    const data::LevelDataT* next = level ? Campaigns::GetLevelAfter(*level) : nullptr;
    return next && The<WorldService>().IsCampaignAvailable(next->CampaignId);
}
} // namespace battle
