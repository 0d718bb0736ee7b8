#include "ui/campaigns/BattleModeDialog.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "net/PlayerLaunch.h"
#include "services/account/AccountService.h"
#include "services/account/FeatureUnlocks.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/campaigns/Level.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/FloatingMessage.h"

namespace campaigns
{
REFLECT(BattleModeDialog, ScreenDialogController, Method(OnStoryCampaignButton), Method(OnDungeonButton),
        Method(OnEquipmentDungeonButton), Method(OnChallengeButton), Method(OnPvpButton), Method(OnQuickBattleButton),
        Field(_pvpButton), Field(_quickBattleButton), Field(_availableDungeonRoot), Field(_lockedDungeonRoot),
        Field(_availableEquipmentDungeonRoot), Field(_lockedEquipmentDungeonRoot), Field(_availableChallengeModeRoot),
        Field(_lockedChallengeModeRoot), Field(_availablePvpRoot), Field(_lockedPvpRoot),
        Field(_lockedChallengeModeText))

static const Route route{"ui-screen-battle_mode", &BattleModeDialog::Show};

Task<> BattleModeDialog::Show(Instruction instruction)
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-battle_mode", false, std::move(instruction));
}

void BattleModeDialog::ShowMode(const Object& available, const Object& locked, bool isAvailable)
{
    if (available) available->SetActive(isAvailable);
    if (locked) locked->SetActive(!isAvailable);
}

Task<> BattleModeDialog::WillBeginScreen(Any)
{
    const bool isDungeonLocked = Level::IsDungeonLocked();
    ShowMode(_availableDungeonRoot, _lockedDungeonRoot, !isDungeonLocked);
    Logger::Verbose(Format("Dungeon setting available to : {0}", !isDungeonLocked), Owner::Default);
    Logger::Verbose(Format("Dungeon setting locked to : {0}", isDungeonLocked), Owner::Default);
    ShowMode(_availableEquipmentDungeonRoot, _lockedEquipmentDungeonRoot, Level::IsEquipmentDungeonUnlocked());
    const bool hasChallenge = Level::IsChallengeModeActive();
    ShowMode(_availableChallengeModeRoot, _lockedChallengeModeRoot, hasChallenge && Level::IsChallengeModeUnlocked());
    if (!hasChallenge) _lockedChallengeModeText->SetLocalizedString("challenge_mode_no_levels");
    ShowPvp();
    return DoneTask();
}

// Returns whether an event of the arena is open. One without timespans is always open.
static bool IsPvpOpen()
{
    const auto* events = AllRows<SO_PvpEventData>();
    if (!events) return false;
    return std::ranges::any_of(events->GetKeys(), [&](std::string_view id) {
        const auto& timespans = events->GetItem(id)->Timespans;
        return timespans.empty() || TimeSpanHelper::IsAnyTimespanActive(timespans);
    });
}

void BattleModeDialog::ShowPvp()
{
    if (!_pvpButton) return;
    const auto* config = net::PlayerLaunch::GetClientVars();
    const bool isShown = (config && config->allow_pvp_preview) || The<AccountService>().HasPvpPreviewPermissions();
    _pvpButton->Host()->SetActive(isShown);
    if (isShown)
        ShowMode(_availablePvpRoot, _lockedPvpRoot,
                 IsPvpOpen() && FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Pvp));
}

Task<> BattleModeDialog::OnBeginScreen(Any userData)
{
    std::string title;
    const bool hasQuickBattle = NavigationController::TryGetQuickBattleLevelDataTitle(title);
    _quickBattleButton->Host()->SetActive(hasQuickBattle);
    _quickBattleButton->SetText(title);

    const Instruction nav = ExtractNavigationInstruction(userData);
    if (nav && !nav->IsEmpty())
        FollowInstruction(this, userData).Forget();
    else
        co_await CheckTutorial();
}

Task<> BattleModeDialog::CheckTutorial()
{
    auto* tutorials = ServicesManager::Get<ITutorials>();
    if (tutorials && tutorials->HasTutorial("", TutorialScreen()))
        co_await tutorials->CheckLoadTutorial(*this, "").started;
}

// --- the buttons. Those of modes that can be closed check again: a mode may have opened or closed meanwhile.

Task<> BattleModeDialog::OnStoryCampaignButton()
{
    return ShowRoute("ui-screen-chapter_select");
}

Task<> BattleModeDialog::OnDungeonButton()
{
    return Level::IsDungeonLocked() ? DoneTask() : ShowRoute("ui-screen-dungeon_select");
}

Task<> BattleModeDialog::OnEquipmentDungeonButton()
{
    return Level::IsEquipmentDungeonUnlocked() ? ShowRoute("ui-screen-equipment_dungeon_select") : DoneTask();
}

Task<> BattleModeDialog::OnChallengeButton()
{
    const bool isOpen = Level::IsChallengeModeUnlocked() && Level::IsChallengeModeActive();
    return isOpen ? ShowRoute("ui-screen-challenge_mode") : DoneTask();
}

Task<> BattleModeDialog::OnPvpButton()
{
    if (!FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Pvp)) return DoneTask();
    if (IsPvpOpen()) return ShowRoute("ui-screen-pvp_home");
    FloatingMessage::Show(Host(), "text_no_pvp_events_available", _pvpButton->Host());
    return DoneTask();
}

Task<bool> BattleModeDialog::TryNavigate(std::string key, Instruction instruction)
{
    static const std::map<std::string, const char*> modes{{"campaign", "ui-screen-chapter_select"},
                                                          {"dungeon", "ui-screen-dungeon_select"},
                                                          {"equipment_dungeon", "ui-screen-equipment_dungeon_select"},
                                                          {"pvp", "ui-screen-pvp_home"},
                                                          {"challenge_mode", "ui-screen-challenge_mode"}};
    const auto mode = modes.find(key);
    if (mode != modes.end()) ShowRoute(mode->second, std::move(instruction)).Forget();
    return DoneTask(mode != modes.end());
}
} // namespace campaigns
