#include "battle/client/BattleReturn.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/GameplayLoadingService.h"
#include "battle/client/RemoteSimService.h"
#include "battle/visuals/GameplayCameraService.h"
#include "services/above/ITutorialLoader.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "shell/OverlayManager.h"
#include "shell/above/ICampaignScreens.h"
#include "toolkit/screens/ScreenDirector.h"

namespace battle
{
static const MadeForPlayer<BattleReturn> service;

static constexpr double longestWay = 5; // seconds for home to walk to the map

// The battle can't be seen any more.
Task<> BattleReturn::Cover()
{
    co_await The<OverlayManager>().ShowLoadingOverlay(false);
    co_await Delay(0.1);
    if (auto* camera = ServicesManager::Get<GameplayCameraService>()) camera->SetCameraEnabled(false);
    auto& director = The<ScreenDirector>();
    for (const char* dialog : {"ui-screen-victory", "ui-screen-defeat", "ui-screen-retry", "ui-screen-pvp_gameover"})
        if (director.IsScreenOrDialogInStack(dialog)) co_await director.PopDialog(dialog, false, true);
}

void BattleReturn::EndBattle()
{
    if (auto* match = ServicesManager::Get<RemoteSimService>()) match->LeavingVoluntarily();
    if (auto* battle = ServicesManager::Get<GameplayLoadingService>()) battle->Cleanup(true);
    The<OverlayManager>().RequestHideLoadingOverlay();
    _isLeaving = false;
}

// Home goes on by itself with what the instruction names: wait until nothing is left of it.
Task<> BattleReturn::GoHomeWith(Instruction instruction)
{
    if (instruction) instruction->IsFromCombat = true;
    co_await GoHome(instruction);
    const double end = MainLoop::GameTime() + longestWay;
    while (instruction && !instruction->IsEmpty() && MainLoop::GameTime() < end) co_await NextFrame();
    co_await AwaitLoadFinish();
}

// Home may teach what is new with the next level.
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

Task<> BattleReturn::GoToHome(Instruction instruction)
{
    if (std::exchange(_isLeaving, true)) co_return;
    co_await Cover();
    co_await GoHomeWith(std::move(instruction));
    CheckTutorialAfter(LastLevelId);
    EndBattle();
}

// --- the menus on the way

static std::string HubOf(const data::LevelDataT& level)
{
    const data::CampaignDataT* campaign = Level::GetCampaignData(level.CampaignId);
    const auto category = campaign ? campaign->Category : data::LevelCategory::Story;
    if (category == data::LevelCategory::Dungeon) return "dungeon";
    if (category == data::LevelCategory::EquipmentDungeon) return "equipment_dungeon";
    return campaign && Level::IsChallengeModeCampaign(*campaign) ? "challenge_mode" : "campaign";
}

static Instruction BuildNavigation(const data::LevelDataT& level, bool toLevelSelect)
{
    std::vector<std::string> entries{"ui-screen-battle_mode", HubOf(level)};
    if (toLevelSelect) entries.push_back(level.CampaignId);
    return std::make_shared<NavigationInstruction>(std::move(entries));
}

Task<> BattleReturn::GoBackToCampaignSelect(std::string levelId)
{
    const data::LevelDataT* level = Level::GetLevelData(levelId);
    if (!level) co_return co_await GoToHome();
    if (std::exchange(_isLeaving, true)) co_return;
    co_await Cover();
    co_await GoHomeWith(BuildNavigation(*level, false));
    EndBattle();
}

// The player gets there all the same.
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
    if (!level) co_return co_await GoToHome();
    if (!The<WorldService>().IsCampaignAvailable(level->CampaignId)) co_return co_await GoBackToCampaignSelect(levelId);
    if (std::exchange(_isLeaving, true)) co_return;
    TellWhatIsMissing();
    co_await Cover();
    co_await GoHomeWith(BuildNavigation(*level, true));
    co_await ShowLevel(level, style);
    EndBattle();
}

Task<> BattleReturn::ShowLevel(const data::LevelDataT* level, InitStyle style)
{
    auto* screens = ServicesManager::Get<ICampaignScreens>();
    if (!screens) co_return;
    if (style == InitStyle::OpenLevel) co_return co_await screens->ShowTeamSelect(level->Id);
    co_await screens->ShowLevels(level->CampaignId);
    screens = ServicesManager::Get<ICampaignScreens>();
    if (!screens || style == InitStyle::Nothing) co_return;
    const data::LevelDataT* next = style == InitStyle::ReselectLevel ? level : Level::GetNextLevel(*level);
    if (next) screens->SelectLevel(next->Id, style != InitStyle::FocusNextLevel);
}

Task<> BattleReturn::GoToMap(std::string levelId, InitStyle style)
{
    const data::LevelDataT* level = Level::GetLevelData(levelId);
    const bool isLast = level && Level::GetCampaignFinalLevelId(level->CampaignId) == levelId;
    if (isLast && Level::IsStoryLevel(*level)) return GoBackToCampaignSelect(levelId);
    const bool wantsNext = style == InitStyle::SelectNextLevel || style == InitStyle::FocusNextLevel;
    return GoBackToLevelSelect(levelId, isLast && wantsNext ? InitStyle::ReselectLevel : style);
}

bool BattleReturn::DoesNextLevelExist(std::string_view levelId)
{
    const auto& abGameData = The<AbGameDataService>();
    const auto* levels = The<GameDataService>().GetResource<SO_LevelData>();
    if (!levels) return false;
    bool isBehind = false;
    for (const std::string_view id : levels->GetKeys())
    {
        const data::LevelDataT* level = abGameData.GetItem<SO_LevelData>(id, false);
        if (id == levelId)
            isBehind = true;
        else if (isBehind && level && !Level::IsLevelHidden(*level) && !Level::IsTestLevel(*level))
            return true;
    }
    return false;
}
} // namespace battle
