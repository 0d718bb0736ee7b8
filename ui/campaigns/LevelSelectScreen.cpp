#include "ui/campaigns/LevelSelectScreen.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "net/ConnectionEvents.h"
#include "services/GameDefs.h"
#include "services/account/AccountService.h"
#include "services/campaigns/Campaigns.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/store/StoreService.h"
#include "shell/OverlayManager.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/AudioEvents.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/campaigns/DifficultyOptions.h"
#include "ui/campaigns/LevelInfoDialog.h"
#include "ui/campaigns/StarProgression.h"
#include "ui/campaigns/TeamSelectScreen.h"
#include "widgets/CurrencyWidget.h"
#include "widgets/DungeonDialogs.h"
#include "widgets/FloatingMessage.h"
#include "widgets/PopupPrioritizer.h"
#include "widgets/ScrollRectHelpers.h"
#include "widgets/VersionText.h"

using namespace engine;

namespace campaigns
{
REFLECT(LevelSelectScreen, ScreenController, Field(_lockedLevelText), Field(_levelListButton), Field(_title),
        Field(_levelsMapParent), Field(_scrollToTarget), Field(_raisedHeader), Field(_levelInfoPopup),
        Field(_levelSelectPanel), Field(_starProgressionViewModel), Field(_difficultyOptions), Method(OnBackgroundTap),
        Field(_energy))

// The instruction's first entry is the campaign. Without one, shows the furthest chapter that the player has unlocked.
static Task<> ShowByRoute(Instruction instruction)
{
    std::string campaign = instruction ? instruction->Dequeue() : "";
    if (campaign.empty()) campaign = Level::GetHighestUnlockedCampaignLevel().campaignId;
    return LevelSelectScreen::Show(std::move(campaign), std::move(instruction));
}

// Always false: instructions from outside don't name the map's campaign, so they only work within an open map.
static bool IsOpenToWays()
{
    return false;
}

static const Route route{
    "ui-screen-level_select", &ShowByRoute, {.hours = {&IsOpenToWays}, .reachedFrom = Route::Elsewhere}};

Task<> LevelSelectScreen::Show(std::string campaignId, Instruction instruction)
{
    return The<ScreenDirector>().PushScreenWithAddress("ui-screen-level_select",
                                                       InitData{std::move(campaignId), std::move(instruction)});
}

void LevelSelectScreen::OnEnabled()
{
    HearWhileEnabled<net::SessionResumed, &LevelSelectScreen::OnSessionResumed>();
}

// --- the screen's lifecycle

Task<> LevelSelectScreen::OnPreloadScreen(Any userData)
{
    const auto* init = userData.Get<InitData>();
    if (!init) co_return;
    _campaignId = init->campaignId;
    _category = Campaigns::GetCategory(_campaignId);
    const auto difficulty = Level::TryGetCampaignDifficulty(_campaignId);
    if (!difficulty) Logger::Error("Campaign difficulty not found", Owner::Default, {{"campaignId", _campaignId}});
    _difficulty = difficulty.value_or(data::Difficulty::Normal);
    WorldService::LevelIds ids; // one request for all levels, instead of one for each node
    for (const auto* level : Level::GetVisibleLevels(_campaignId)) ids.push_back(level->Id);
    co_await The<WorldService>().GetLevelRunInfo(std::move(ids));
}

static bool ShouldShowTestLevels()
{
    const auto& account = The<AccountService>();
    // Local servers give every player debug permissions, so the player must also have opened the debug menu.
    const bool isDeveloper =
        account.HasDebugPermissions() && (DebugCommand::All().empty() || VersionText::HasOpenedMenu());
    return SO_GameDefs::Current().mapScreenShowLevelList && (isDeveloper || account.HasFlag("allow_test_levels"));
}

Task<> LevelSelectScreen::WillBeginScreen(Any userData)
{
    if (const auto* campaign = Level::GetCampaignData(_campaignId)) _title->SetText(Translate(campaign->TitleId));
    if (const auto levels = Level::GetVisibleLevels(_campaignId); _energy && !levels.empty())
        _energy->ResetTargetCurrency(Level::GetLevelEnergyType(*levels.front()));
    _levelListButton->Host()->SetActive(ShouldShowTestLevels());
    if (ShouldShowTestLevels()) InitTestLevels();
    co_await LoadLevelMap();
    InitLoadedLevelMap();
    _difficultyOptions->Host()->SetActive(_category == data::LevelCategory::Story);
    _difficultyOptions->Init(_difficulty,
                             DifficultyOptions::IsUnlocked::To<&LevelSelectScreen::IsDifficultyUnlocked>(this),
                             DifficultyOptions::Selected::To<&LevelSelectScreen::OnDifficultySelected>(this));
    co_await _starProgressionViewModel->FetchData(_category, _difficulty);

    const Instruction nav = ExtractNavigationInstruction(userData);
    if (nav && !nav->IsEmpty())
        co_await TryNavigate(nav->Dequeue(), nav);
    else if (!nav || !nav->IsQueuingExternalTutorial)
        _checkStorePopupUponScreenAppear =
            !co_await CheckTutorial(nav && nav->IsFromCombat ? TutorialChoice::Secondary : TutorialChoice::Primary);
}

Task<bool> LevelSelectScreen::CheckTutorial(TutorialChoice choice)
{
    auto* tutorials = ServicesManager::Get<ITutorials>();
    if (!tutorials) co_return false;
    const auto* newest =
        Level::TryGetLevelAtIndex(_campaignId, The<WorldService>().GetCampaignProgress(_campaignId), true);
    co_return co_await tutorials->CheckLoadTutorial(*this, newest ? newest->Id.Str() : "", choice).started;
}

Task<> LevelSelectScreen::OnBeginScreen(Any)
{
    _levelInfoPopup->SetBattleCallbacks(LevelInfoDialog::Callback::To<&LevelSelectScreen::OnBattle>(this),
                                        LevelInfoDialog::Callback::To<&LevelSelectScreen::OnAutobattle>(this));
    PlaylistAudioEvents::ChangeMusicTrack::Fire("music-outgame", 2, false);
    if (Level::IsDungeon(_campaignId)) LeaveWhenClosed().Forget();
    return DoneTask();
}

Task<> LevelSelectScreen::ScreenWillAppear(bool)
{
    CalculateStartAndEndNodes();
    WalkTo(_startNode);
    if (_nodeToFocusOn < 0) _nodeToFocusOn = _endNode;
    ClosePanel();
    if (_nodeToFocusOn >= 0) // opens no panel if all levels are won
        return OpenPanel(Level::TryGetLevelAtIndex(_campaignId, _nodeToFocusOn, true), false);
    const int played = Level::GetLevelIndex(_campaignId, WorldService::GetLastLevelPlayed().value_or(""));
    return ScrollToLevel(Level::TryGetLevelAtIndex(_campaignId, played < 0 ? _startNode : played, true), false);
}

void LevelSelectScreen::ScreenDidAppear(bool isFirstAppearance)
{
    FinishAppearing(isFirstAppearance).Forget();
}

Task<> LevelSelectScreen::FinishAppearing(bool isFirstAppearance)
{
    _isShown = true;
    auto& director = The<ScreenDirector>();
    auto& overlays = The<OverlayManager>();
    overlays.RequestHideLoadingOverlay();
    if (!isFirstAppearance) _levelInfoPopup->Refresh();
    if (const auto* level = std::exchange(_battleToOpen, nullptr)) co_return co_await InitBattle(*level, false);
    if (std::exchange(_checkStorePopupUponScreenAppear, true))
    {
        while (director.IsLoadingScreenOrDialog()) co_await director.Changed();
        if (!PopupPrioritizer::isScripted) The<StoreService>().CheckPopups(data::StorePopupFlags::LEVELSELECT).Forget();
    }
    co_await overlays.AwaitEndOfLoadingOverlay();
    const auto& world = The<WorldService>();
    const int progress = world.GetCampaignProgress(_campaignId);
    if (world.IsCampaignLevelUnlocked(_campaignId, progress))
        WorldService::SetLastLevelUnlockedInCampaign(_campaignId, progress);
    WalkTo(_endNode);
}

void LevelSelectScreen::OnSessionResumed()
{
    InitLoadedLevelMap();
    if (!_isShown || _nodeToFocusOn >= 0) return;
    ScreenWillAppear(false).Forget(); // when the screen opened, the player's progress wasn't known
    WalkTo(_endNode);
}

Task<> LevelSelectScreen::GoBack()
{
    return The<ScreenDirector>().PopScreen();
}

// --- the map

Task<> LevelSelectScreen::LoadLevelMap()
{
    const auto* campaign = Level::GetCampaignData(_campaignId);
    if (!campaign) co_return Logger::Error("Campaign Data not found", Owner::Default, {{"campaign", _campaignId}});
    const std::string address = campaign->LevelsMap;
    const LogFields fields{{"campaign", _campaignId}, {"Level Map Prefab Asset", address}};
    if (address.empty()) co_return Logger::Error("Invalid chapter level map", Owner::Default, fields);
    const auto map = co_await LoadForWidget<Template>(Host(), address, "ui_menus");
    if (!map) co_return Logger::Error("Invalid level map prefab reference", Owner::Default, fields);
    _currentMapContainer = Copy(*map->Root(), _levelsMapParent.Get())->Get<LevelsMapContainer>();
}

void LevelSelectScreen::InitLoadedLevelMap()
{
    if (!_currentMapContainer) return;
    _nodes.clear();
    const Levels levels = Level::GetVisibleLevels(_campaignId);
    const auto& places = _currentMapContainer->GetNodePositions();
    for (std::size_t i = 0; i < places.size(); i++)
    {
        places[i]->Host()->SetActive(i < levels.size());
        if (i >= levels.size()) continue;
        _nodes.push_back(places[i]);
        places[i]->InitWithLevelData(levels[i], LevelMapNode::Callback::To<&LevelSelectScreen::OnNodeTapped>(this),
                                     LevelMapNode::Callback::To<&LevelSelectScreen::OnLockedNodeTapped>(this));
    }
    _currentMapContainer->Init();
}

void LevelSelectScreen::InitTestLevels()
{
    Levels levels;
    for (const auto& [id, level] : The<AbGameDataService>().GetDictionary<SO_LevelData>())
        if (Level::IsTestLevel(*level)) levels.push_back(level);
    _levelSelectPanel->InitWithLevelData(levels);
    _levelSelectPanel->Hide();
}

void LevelSelectScreen::CalculateStartAndEndNodes()
{
    const auto& world = The<WorldService>();
    const int progress = world.GetCampaignProgress(_campaignId);
    const int last = WorldService::GetLastLevelUnlockedInCampaign(_campaignId);
    _startNode = last >= 0 ? last : progress;
    _endNode = world.IsCampaignLevelUnlocked(_campaignId, progress) ? progress : progress - 1;
}

void LevelSelectScreen::WalkTo(int endNode)
{
    auto* way = _currentMapContainer ? _currentMapContainer->GetTimelineInterface() : nullptr;
    if (way) way->GoToNode(_startNode, endNode, true);
}

LevelMapNode* LevelSelectScreen::NodeOf(const data::LevelDataT* level) const
{
    const auto found = std::ranges::find_if(_nodes, [&](const auto& node) { return node->Level() == level; });
    return !level || found == _nodes.end() ? nullptr : found->Get();
}

Task<> LevelSelectScreen::ScrollToLevel(const data::LevelDataT* level, bool animate)
{
    const LevelMapNode* node = NodeOf(level);
    auto* scroll = node ? _currentMapContainer->GetScrollHelper() : nullptr;
    if (!scroll) return DoneTask();
    scroll->ScrollToTargetPosition(node->Host(), _scrollToTarget.Get(), animate);
    return DoneTask();
}

// --- a level

Task<> LevelSelectScreen::OpenPanel(const data::LevelDataT* level, bool animate)
{
    if (!NodeOf(level) || !The<WorldService>().IsLevelUnlocked(level->Id)) co_return;
    co_await _levelInfoPopup->ShowAsync(level->Id, {});
    const bool isWantedStill = _levelInfoPopup->Level() == level && _levelInfoPopup->Host()->ActiveSelf();
    if (!isWantedStill) co_return;
    LevelInfoNodeSelected::Fire(level);
    SetShown(_raisedHeader, true);
    co_await ScrollToLevel(level, animate);
}

void LevelSelectScreen::ClosePanel()
{
    LevelInfoNodeSelected::Fire(nullptr);
    SetShown(_raisedHeader, false);
    _levelInfoPopup->Hide();
    if (_currentMapContainer) _currentMapContainer->ShowOverview();
}

void LevelSelectScreen::OnBackgroundTap()
{
    ClosePanel();
}

Task<> LevelSelectScreen::OnLockedNodeTapped(const data::LevelDataT&, LevelMapNode& node)
{
    FloatingMessage::Show(Host(), _lockedLevelText, node.Host());
    return DoneTask();
}

Task<> LevelSelectScreen::InitBattle(const data::LevelDataT& level, bool isAuto)
{
    const auto gameplay = LevelUtility::GetGameplayLevelData(level.Id, The<AbGameDataService>());
    if (gameplay && gameplay->IsPvp())
        return ShowRoute("ui-screen-pvp_team_select", NavigationInstruction::From(level.Id.Str()));
    return TeamSelectScreen::Show(level.Id, isAuto);
}

Task<> LevelSelectScreen::PreselectLevel(std::string levelId, bool opens)
{
    const int index = Level::GetLevelIndex(_campaignId, levelId);
    const bool isOpen = The<WorldService>().IsCampaignLevelUnlocked(_campaignId, index);
    _nodeToFocusOn = isOpen ? index : index - 1;
    if (!_isShown) co_return;
    const auto* level = Level::TryGetLevelAtIndex(_campaignId, _nodeToFocusOn, true);
    co_await ScrollToLevel(level, false);
    if (isOpen && opens) co_await OpenPanel(level, false);
}

// --- navigation

Instruction LevelSelectScreen::ExtractNavigationInstruction(const Any& userData) const
{
    const auto* init = userData.Get<InitData>();
    return init ? init->navigationInstruction : nullptr;
}

Task<bool> LevelSelectScreen::TryNavigate(std::string key, Instruction instruction)
{
    const auto node = std::ranges::find_if(
        _nodes, [&](const auto& known) { return ToLower(known->Level()->Id.Str()) == ToLower(key); });
    if (node == _nodes.end()) co_return false;
    const data::LevelDataT* level = node->Get()->Level();
    if (instruction && instruction->Peek() == "battle")
    {
        if (_isShown)
            InitBattle(*level, false).Forget();
        else
            _battleToOpen = level;
        co_return true;
    }
    co_await PreselectLevel(level->Id, true);
    co_return true;
}

// --- difficulties, and the closing of dungeons

// Returns the chapter at the same place in the other difficulty's list, or null if that list is shorter.
const data::CampaignDataT* LevelSelectScreen::GetAlternativeDifficultyCampaign(data::Difficulty difficulty) const
{
    const auto own = Campaigns::GetAllCampaignsForCategoryAndDifficulty(_category, _difficulty);
    const auto others = Campaigns::GetAllCampaignsForCategoryAndDifficulty(_category, difficulty);
    const auto place = std::ranges::find(own, Level::GetCampaignData(_campaignId)) - own.begin();
    return place < static_cast<std::ptrdiff_t>(std::min(own.size(), others.size()))
               ? others[static_cast<std::size_t>(place)]
               : nullptr;
}

bool LevelSelectScreen::IsDifficultyUnlocked(data::Difficulty difficulty) const
{
    const auto* campaign = GetAlternativeDifficultyCampaign(difficulty);
    return campaign && The<WorldService>().IsCampaignAvailable(campaign->Id);
}

void LevelSelectScreen::OnDifficultySelected(data::Difficulty difficulty)
{
    const auto* campaign = GetAlternativeDifficultyCampaign(difficulty);
    if (!campaign) return;
    The<ScreenDirector>()
        .ReplaceCurrentScreenWithAddress("ui-screen-level_select", InitData{campaign->Id, nullptr})
        .Forget();
}

Task<> LevelSelectScreen::LeaveWhenClosed()
{
    const auto isOpen = [this] { // also true while the screen is hidden, for instance to choose a team
        const auto& world = The<WorldService>();
        return !Host()->Active() || !world.IsInited() || world.IsCampaignAvailable(_campaignId);
    };
    while (isOpen()) co_await Delay(1);
    DungeonClosedDialog::Show(_campaignId, Delegate<void()>(this, [this] { GoBack().Forget(); }));
}
} // namespace campaigns
