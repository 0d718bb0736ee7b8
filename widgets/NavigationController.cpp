#include "widgets/NavigationController.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/navigation_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/Words.h"
#include "engine/assets/Template.h"
#include "engine/ui/Image.h"
#include "services/IsSomebodyPlaying.h"
#include "services/above/IBattle.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/quests/QuestService.h"
#include "services/wallet/WalletService.h"
#include "shell/above/ICampaignScreens.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikText.h"

using namespace engine;

REFLECT(NavigationButton, Component, Method(OnClick), Field(_icon), Field(_text), Field(_redDot), Field(_lock),
        Field(_specialEventBanner), Field(_specialEventText))
REFLECT(NavigationController, Component, Field(_backButton), Method(OnBackButton), Method(OnQuestToastButton),
        Field(_questToastButton), Field(_navButtonsContainer), Field(_navigationButtons), Field(_menuOpen),
        Method(OnMenuButton))

// --- keys of game data

GoToLocationHelper GoToLocationHelper::TryGetNavigation(const std::string& key)
{
    const auto* row = Row<SO_GoToLocationData>(key);
    if (!row)
    {
        Logger::Warning("Key not found in GoToLocationData; treating key as its own GoToLocation value", Owner::Tag10,
                        {{"GoTo key", key}}, ReportingMethod::LocalOnly);
        return {.nav = key};
    }
    const auto& checker = The<ConditionsChecker>();
    for (std::size_t i = 0; i < row->Locations.size() && !row->Locations[i].Str().empty(); i++)
    {
        const std::string condition = i < row->Conditions.size() ? row->Conditions[i].Str() : "";
        if (condition.empty() || (checker.HasMetAllConditions(condition, true)))
            return {.isOpen = true, .nav = row->Locations[i].Str()};
    }
    return {.lockMessage = row->LockedMessage.Str()};
}

// --- levels and campaigns

static Task<> ShowCampaign(const std::string& campaignId, Instruction levelsInstruction)
{
    auto* screens = ServicesManager::Get<ICampaignScreens>();
    if (!screens) return ShowRoute("ui-screen-level_select");
    if (The<WorldService>().IsCampaignAvailable(campaignId))
        return screens->ShowLevels(campaignId, std::move(levelsInstruction));
    return screens->ShowChapters(campaignId, std::make_shared<NavigationInstruction>(campaignId));
}

Task<> NavigationController::DirectNavigationCheck(std::string goToLocation)
{
    if (goToLocation.empty()) return DoneTask();
    return DirectNavigationCheck(Split(goToLocation, "|", EmptyParts::Keep));
}

Task<> NavigationController::DirectNavigationCheck(std::vector<std::string> entries)
{
    const Instruction instruction = NavigationInstruction::From(entries);
    if (!instruction) co_return;
    co_await AwaitLoadFinish();
    if (auto* battle = ServicesManager::Get<IBattle>(); battle && co_await battle->LeaveFor(entries)) co_return;
    const std::string id(Trim(entries.back()));
    const auto& gameData = The<AbGameDataService>();
    const auto* level = gameData.GetItem<SO_LevelData>(id, false);
    if (level)
        co_await ShowCampaign(level->CampaignId.Str(), std::make_shared<NavigationInstruction>(id));
    else if (Row<SO_CampaignData>(id))
        co_await ShowCampaign(id, nullptr);
    else
        co_await RunNavigationTask(instruction);
}

const data::LevelDataT* NavigationController::GetQuickBattleLevelData()
{
    const Level::Place place = Level::GetHighestUnlockedCampaignLevel();
    const auto* level = Level::TryGetLevelAtIndex(place.campaignId, place.index, true);
    if (!level)
        Logger::Error("Can't find level data for campaign/level", Owner::Tag10,
                      {{"Campaign", place.campaignId}, {"Level", std::to_string(place.index)}});
    return level;
}

Task<> NavigationController::OnQuickBattleButton()
{
    const auto* level = GetQuickBattleLevelData();
    auto* screens = ServicesManager::Get<ICampaignScreens>();
    if (!level) return DoneTask();
    if (!screens) return ShowRoute("ui-screen-level_select");
    return screens->ShowLevels(level->CampaignId.Str(), std::make_shared<NavigationInstruction>(level->Id.Str()));
}

bool NavigationController::TryGetQuickBattleLevelDataTitle(std::string& title)
{
    title.clear();
    const auto* level = GetQuickBattleLevelData();
    const auto& texts = The<LocalizationService>();
    if (!level) return false;
    const std::string number = Level::GetLevelNumber(*level);
    return texts.GetFormattedString("btn_battle_quick", title, {std::string_view(number)});
}

// --- everything else

void NavigationController::RunNavigation(Instruction instruction)
{
    if (MainLoop::IsMainThread())
        RunNavigationTask(std::move(instruction)).Forget();
    else
        MainLoop::Post([instruction = std::move(instruction)] { RunNavigationTask(instruction).Forget(); });
}

Task<> NavigationController::RunNavigationTask(Instruction instruction)
{
    const std::string head = instruction ? instruction->Peek() : "";
    if (!IsSomebodyPlaying()) return DoneTask();
    if (head == INAV_QUICK_BATTLE) return OnQuickBattleButton();
    if (!Route::IsReached(head, Route::Elsewhere)) return GoHome(std::move(instruction)); // home knows further places
    instruction->Dequeue();
    return ShowUnlockedRoute(head, std::move(instruction));
}

// --- the bar

void NavigationController::OnStarted()
{
    Host()->SetSiblingIndex(static_cast<std::size_t>(-1)); // the bar's menu is above the screen
    auto* tagger = _backButton->Host()->Get<TaggedButton>();
    if (const auto* screen = Host()->GetInParents<IHasNavigationController>(); screen && tagger)
        tagger->SetTagInfo(screen->GetBackButtonTag());
    Setup();
    CurrencyChanged::RegisterListener<&NavigationController::OnCurrencyChanged>(this);
    HeroesRefreshed::RegisterListener<&NavigationController::UpdateNavigationStatus>(this);
    QuestsRefreshed::RegisterListener<&NavigationController::UpdateNavigationStatus>(this);
}

void NavigationController::Setup()
{
    std::vector<const data::NavigationMenuDataT*> rows;
    if (const auto* menu = AllRows<SO_NavigationMenuData>())
        for (const std::string_view key : menu->GetKeys()) rows.push_back(menu->GetItem(key));
    StableSort(rows, [](const auto* a, const auto* b) { return a->DisplayOrder < b->DisplayOrder; });
    for (std::size_t i = 0; i < _navigationButtons.size(); i++)
    {
        NavigationButton* button = _navigationButtons[i].Get();
        if (!button) continue;
        button->Host()->SetActive(i < rows.size());
        if (i < rows.size())
            button->Init(*rows[i], Delegate<void(const std::string&)>::To<&NavigationController::PushNavigation>(this));
    }
    ShowMenu();
}

void NavigationController::ShowMenu()
{
    _navButtonsContainer->SetActive(_menuOpen);
    UpdateNavigationStatus(); // the bar is made before its screen becomes the current one
}

Task<> NavigationController::OnBackButton()
{
    if (_backButtonOverrideAction)
        co_await GoOnAfter{_backButtonOverrideAction()};
    else
        co_await GoOnAfter{The<ScreenDirector>().PopScreen()};
    if (_afterBackButtonPressedAction) _afterBackButtonPressedAction().Forget();
}

void NavigationController::OnMenuButton()
{
    _menuOpen = !_menuOpen;
    ShowMenu();
}

void NavigationController::OnQuestToastButton()
{
    The<QuestService>().TryFireQuestToast();
}

void NavigationController::PushNavigation(const std::string& goToLocation)
{
    const Instruction instruction = NavigationInstruction::From(goToLocation);
    if (!instruction) return;
    _menuOpen = false;
    ShowMenu();
    RunNavigation(instruction);
}

void NavigationController::OnLateFrame()
{
    if (!std::exchange(_dotsAreStale, false)) return;
    if (const auto* screen = Host()->GetInParents<ScreenController>())
        _questToastButton->Host()->SetActive(The<QuestService>().HasQuestToast(screen->ScreenKey()));
    for (const auto& button : _navigationButtons)
    {
        if (!button) continue;
        try
        {
            button->SetNotificationDot(Route::HasMenuDot(button->GoToLocation()));
        }
        catch (const std::exception& error)
        {
            Logger::Error("Error occured while updating notification dots.", Owner::Tag10,
                          {{"exception message", error.what()}});
        }
    }
}

// --- the menu's buttons

void NavigationButton::Init(const data::NavigationMenuDataT& row, Delegate<void(const std::string&)> onNavigate)
{
    _goToLocation = row.GoToLocation.Str();
    _onNavigateButton = std::move(onNavigate);
    std::string title;
    if (row.Id.Str() == NavigationController::INAV_QUICK_BATTLE)
        NavigationController::TryGetQuickBattleLevelDataTitle(title);
    else
        title = Translate(row.TitleId.Str());
    _text->SetText(title);
    const auto& texts = The<LocalizationService>();
    std::string banner;
    const bool hasBanner = !row.TagId.Str().empty() && texts.GetLocalizedString(row.TagId.Str(), banner) &&
                           TimeSpanHelper::IsTimespanActive(row.TagTimespan.Str());
    _specialEventBanner->SetActive(hasBanner);
    _lock->SetActive(Route::IsLocked(_goToLocation, Route::Elsewhere));
    _specialEventText->SetText(banner);
    if (!row.Icon.Str().empty()) SetIcon(row.Icon.Str()).Forget();
}

Task<> NavigationButton::SetIcon(std::string address)
{
    const auto icon = co_await LoadToGroup<Sprite>(address, "ui_menus");
    if (icon) _icon->SetSprite(icon);
}

void NavigationButton::SetNotificationDot(bool isShown)
{
    SetShown(_redDot, isShown);
}

void NavigationButton::OnClick()
{
    _onNavigateButton(_goToLocation);
}

// --- for developers

// Also opens places that are still locked. An unregistered address is opened as it is.
static Task<DebugResult> TryNavigation(std::string way)
{
    NeedPlayer();
    const Instruction instruction = NavigationInstruction::From(way);
    auto& director = The<ScreenDirector>();
    const std::string address = instruction->Peek();
    co_await director.PopAllDialogs(false);
    if (address.empty())
        co_await GoHome();
    else if (!address.starts_with("ui-screen-"))
    {
        const std::string id(Trim(Split(way, "|").back()));
        if (address != NavigationController::INAV_QUICK_BATTLE && !Level::GetLevelData(id) &&
            !Level::GetCampaignData(id))
            co_return DebugResult{false, Route::NothingIsAt(way)};
        co_await NavigationController::DirectNavigationCheck(way);
    }
    else if (const Route* route = Route::Find(address))
    {
        instruction->Dequeue();
        co_await ShowRoute(address, instruction->IsEmpty() ? nullptr : instruction);
        if (!route->show && !director.IsScreenOrDialogInStack(address))
            co_return DebugResult{false, "\"" + address + "\" can't be shown: the log says why"};
    }
    else
    {
        const auto screen = co_await LoadToGroup<engine::Template>(address, "debug");
        if (!screen || !screen->Root()->Get<ScreenController>())
            co_return DebugResult{false, Route::NothingIsAt(address)};
        if (screen->Root()->Get<ScreenDialogController>())
            co_await director.PushDialogWithAddress(address);
        else
            co_await director.PushScreenWithAddress(address);
    }
    co_return DebugResult();
}

static const DebugCommand navigate{"Try Navigation Command",
                                   "| delimited navigations: 'ui-screen-barracks | codex', or a level", &TryNavigation};
