#include "ui/campaigns/ChapterSelectScreen.h"
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/timespans_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/TimeService.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/campaigns/Campaigns.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "shell/OverlayManager.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/campaigns/DifficultyOptions.h"
#include "ui/campaigns/LevelSelectScreen.h"
#include "ui/campaigns/StarProgression.h"
#include "widgets/DungeonDialogs.h"
#include "widgets/FloatingMessage.h"
#include "widgets/ScrollRectHelpers.h"
#include "widgets/TooltipManager.h"

using namespace engine;

namespace campaigns
{
REFLECT(CampaignMapNode, Component, Field(_activeTheme), Field(_inactiveTheme), Field(_chapterStarStringId),
        Field(_chapterName), Field(_description), Field(_starCountText), Field(_normalTimespanInfo),
        Field(_paidTimespanInfo), Field(_normalTimespanContainer), Field(_paidTimespanContainer), Method(OnClick),
        Field(_availableImages), Field(_unavailableImages))
REFLECT(ChapterSelectScreen, ScreenController, Field(_lockedLevelText), Field(_chapterNodesParent),
        Field(_scrollToTarget), Field(_scrollHelper), Field(_difficultyOptions), Field(_starProgressionViewModel))

static const Route chapters{
    "ui-screen-chapter_select", &ChapterSelectScreen::ShowCampaign, {.reachedFrom = Route::Elsewhere}};
static const Route dungeons{
    "ui-screen-dungeon_select",
    &ChapterSelectScreen::ShowDungeon,
    {.needs = {data::SystemId::Dungeon, "", "", Route::Sources}, .reachedFrom = Route::Elsewhere}};
static const Route equipmentDungeons{
    "ui-screen-equipment_dungeon_select", &ChapterSelectScreen::ShowEquipmentDungeon, {.reachedFrom = Route::Buttons}};

// --- a chapter

void CampaignMapNode::InitWithCampaignData(const data::CampaignDataT& campaign, Callback onLevelSelect,
                                           Callback onLockedSelect)
{
    _campaign = &campaign;
    _onClickAction = std::move(onLevelSelect);
    _onLockedSelected = std::move(onLockedSelect);
    Host()->SetActive(true);
    OnEnabled();
}

std::string CampaignMapNode::CampaignID() const
{
    return _campaign ? _campaign->Id.Str() : "";
}

void CampaignMapNode::OnEnabled()
{
    if (!_campaign) return;
    StopRoutine(_refreshing);
    _refreshing = StartRoutine(KeepFresh());
}

// Refreshes the view every second, because schedules and passes may expire while the screen is open.
Task<> CampaignMapNode::KeepFresh()
{
    while (true)
    {
        co_await RefreshView();
        co_await Delay(1);
    }
}

bool CampaignMapNode::IsVisible() const
{
    const auto& world = The<WorldService>();
    if (!_campaign || Level::IsCampaignHidden(*_campaign) || Level::IsTestCampaign(*_campaign)) return false;
    return (_campaign->Category == data::LevelCategory::Dungeon && world.IgnoresSchedules()) ||
           world.IsCampaignAvailable(_campaign->Id);
}

Task<> CampaignMapNode::RefreshView()
{
    const auto turn = _refreshes.Next();
    const bool isVisible = IsVisible();
    _chapterName->SetText(Translate(_campaign->TitleId));
    _chapterName->SetTheme(isVisible ? _activeTheme : _inactiveTheme);
    _description->SetText(Translate(_campaign->DescriptionId));
    _description->Host()->SetActive(!_campaign->DescriptionId.Str().empty());
    for (const auto& image : _availableImages) image->SetActive(isVisible);
    for (const auto& image : _unavailableImages) image->SetActive(!isVisible);
    ShowSchedule();

    const int stars = isVisible ? co_await The<WorldService>().GetStarsForCampaign(_campaign->Id) : -1;
    if (!turn.IsLatest() || !_starCountText) co_return;
    _starCountText->Host()->SetActive(stars >= 0);
    if (stars < 0) co_return;
    const int most = The<WorldService>().GetMaxStarsForCampaign(_campaign->Id);
    _starCountText->SetText(TranslateOr(_chapterStarStringId, Format("{0} / {1}", stars, most), stars, most));
}

void CampaignMapNode::ShowSchedule()
{
    const bool isDungeon = _campaign->Category == data::LevelCategory::Dungeon;
    const DateTime now = TimeService::UTCNow();
    const DateTime passEnd = isDungeon ? The<WorldService>().GetDungeonPassExpireTime(_campaign->Id) : DateTime();
    const bool hasPass = passEnd > now;
    const std::string schedule = hasPass ? "" : GetTimespanInfoText();
    _paidTimespanContainer->SetActive(hasPass);
    _normalTimespanContainer->SetActive(!schedule.empty());
    if (hasPass)
        _paidTimespanInfo->SetText(
            TimeService::GetDynamicTimeLeft(passEnd - now, "{0}", DynamicTimeDisplayMode::TwoTimeComponents));
    _normalTimespanInfo->SetText(schedule);
}

std::string CampaignMapNode::GetTimespanInfoText() const
{
    const auto& world = The<WorldService>();
    if (_campaign->Category != data::LevelCategory::Dungeon || !world.IsCampaignUnlocked(_campaign->Id)) return "";
    if (world.IgnoresSchedules()) return ""; // then it is always open
    const TimespanRow span = TimeSpanHelper::TryGetCurrentOrNextActiveTimespan(_campaign->Timespan);
    if (!span) return Translate("closed");
    if (TimeSpanHelper::IsTimespanActive(span))
    {
        const TimeSpan left = TimeSpanHelper::GetRemainingActiveTimeSpan(span);
        return left.TotalDays() >= 100 ? "" : TimeSpanHelper::GetTimeSpanLeftText(left); // >= 100 days: always open
    }
    const auto until = TimeSpanHelper::TryGetTimeUntilTimeSpanStarts(span);
    if (!until) return Translate("closed");
    int weekday = 0, hour = 0;
    if (until->TotalHours() >= 24 && TimeSpanHelper::IsDayOfTheWeek(span->StartDate) &&
        TimeSpanHelper::ParseDayOfTheWeek(span->StartDate, weekday, hour))
        return Translate(TimeSpanHelper::GetOpensStringId(weekday));
    return Translate("opens_in_time_remaining", TimeSpanHelper::GetTimeSpanLeftText(*until));
}

Task<> CampaignMapNode::OnClick()
{
    return (IsVisible() ? _onClickAction : _onLockedSelected)(CampaignID());
}

// --- opening the screen

static Task<> Push(const char* address, data::LevelCategory category, Instruction instruction)
{
    return The<ScreenDirector>().PushScreenWithAddress(address,
                                                       ChapterSelectScreen::InitData{category, std::move(instruction)});
}

Task<> ChapterSelectScreen::ShowCampaign(Instruction instruction)
{
    return Push("ui-screen-chapter_select", data::LevelCategory::Story, std::move(instruction));
}

Task<> ChapterSelectScreen::ShowDungeon(Instruction instruction)
{
    return Push("ui-screen-dungeon_select", data::LevelCategory::Dungeon, std::move(instruction));
}

Task<> ChapterSelectScreen::ShowEquipmentDungeon(Instruction instruction)
{
    return Push("ui-screen-equipment_dungeon_select", data::LevelCategory::EquipmentDungeon, std::move(instruction));
}

Task<> ChapterSelectScreen::Show(std::string campaignId, Instruction instruction)
{
    switch (Campaigns::GetCategory(campaignId))
    {
    case data::LevelCategory::Story: return ShowCampaign(std::move(instruction));
    case data::LevelCategory::Dungeon: return ShowDungeon(std::move(instruction));
    case data::LevelCategory::EquipmentDungeon: return ShowEquipmentDungeon(std::move(instruction));
    default: return DoneTask();
    }
}

Instruction ChapterSelectScreen::ExtractNavigationInstruction(const Any& userData) const
{
    const auto* init = userData.Get<InitData>();
    return init ? init->navInstruction : nullptr;
}

Task<bool> ChapterSelectScreen::TryNavigate(std::string key, Instruction instruction)
{
    if (!Level::TryGetCampaignDifficulty(key))
    {
        Logger::Warning("Chapter Select Failed navigation; clearing overlay", Owner::Default, {},
                        ReportingMethod::LocalOnly);
        The<OverlayManager>().RequestHideLoadingOverlay();
        co_return false;
    }
    if (const CampaignMapNode* node = NodeOf(key); node && node->IsVisible())
        LevelSelectScreen::Show(key, std::move(instruction)).Forget();
    else
        ScrollToChapter(key);
    co_return true;
}

// --- the screen's lifecycle

Task<> ChapterSelectScreen::OnPreloadScreen(Any userData)
{
    if (const auto* init = userData.Get<InitData>()) _initData = *init;
    const std::string next = _initData.navInstruction ? _initData.navInstruction->Peek() : "";
    _selectedDifficulty = Level::TryGetCampaignDifficulty(next).value_or(data::Difficulty::Normal);
    UpdateChapterMap();
    return DoneTask();
}

Task<> ChapterSelectScreen::WillBeginScreen(Any)
{
    _difficultyOptions->Host()->SetActive(_initData.category == data::LevelCategory::Story);
    _difficultyOptions->Init(_selectedDifficulty,
                             DifficultyOptions::IsUnlocked::To<&ChapterSelectScreen::IsDifficultyUnlocked>(this),
                             DifficultyOptions::Selected::To<&ChapterSelectScreen::OnDifficultySelected>(this));
    DailyRolloverEvent::RegisterListener<&ChapterSelectScreen::OnDailyRollover>(this);
    return FetchStarProgressionData();
}

Task<> ChapterSelectScreen::OnBeginScreen(Any userData)
{
    if (_initData.navInstruction && !_initData.navInstruction->IsEmpty())
    {
        FollowInstruction(this, userData).Forget();
        co_return;
    }
    The<OverlayManager>().RequestHideLoadingOverlay();
    if (auto* tutorials = ServicesManager::Get<ITutorials>()) tutorials->CheckLoadTutorial(*this, "").started.Forget();
}

Task<> ChapterSelectScreen::FetchStarProgressionData()
{
    return _starProgressionViewModel ? _starProgressionViewModel->FetchData(_initData.category, _selectedDifficulty)
                                     : DoneTask();
}

// --- the chapters

void ChapterSelectScreen::UpdateChapterMap()
{
    const auto campaigns = Campaigns::GetAllCampaignsForCategoryAndDifficulty(_initData.category, _selectedDifficulty);
    const auto nodes = _chapterNodesParent->GetInChildren<CampaignMapNode>(Inactive::Include);
    for (std::size_t i = 0; i < nodes.size(); i++)
    {
        if (i >= campaigns.size())
        {
            nodes[i]->Host()->SetActive(false);
            continue;
        }
        nodes[i]->InitWithCampaignData(*campaigns[i],
                                       CampaignMapNode::Callback::To<&ChapterSelectScreen::OnChapterSelected>(this),
                                       CampaignMapNode::Callback::To<&ChapterSelectScreen::LockedLevelSelected>(this));
        if (auto* tagger = nodes[i]->Host()->Get<Tagger>())
            tagger->SetTagInfo(Tag::ChapterSelect_Node, std::to_string(i + 1));
    }
}

CampaignMapNode* ChapterSelectScreen::NodeOf(const std::string& campaignId) const
{
    for (auto* node : _chapterNodesParent->GetInChildren<CampaignMapNode>())
        if (node->CampaignID() == campaignId) return node;
    return nullptr;
}

void ChapterSelectScreen::ScrollToChapter(const std::string& campaignId) const
{
    if (const CampaignMapNode* node = NodeOf(campaignId))
        _scrollHelper->ScrollToTargetPosition(node->Host(), _scrollToTarget.Get(), false);
}

Task<> ChapterSelectScreen::OnChapterSelected(std::string campaignId)
{
    return LevelSelectScreen::Show(std::move(campaignId));
}

// Says why a chapter is closed, or offers to unlock it.
Task<> ChapterSelectScreen::LockedLevelSelected(std::string campaignId)
{
    const auto& world = The<WorldService>();
    const auto* campaign = Level::GetCampaignData(campaignId);
    if (!campaign) co_return;
    const CampaignMapNode* node = NodeOf(campaignId);
    const bool isUnlocked = world.IsCampaignUnlocked(campaignId);
    const bool isSold = campaign->UnlockCost.Str().find_first_not_of(' ') != std::string::npos;
    if (isUnlocked && isSold && campaign->Category == data::LevelCategory::Dungeon &&
        !world.IsCampaignAvailable(campaignId))
        co_return UnlockDungeonDialog::Show(campaignId);
    const std::string& ownMessage = campaign->LockedPopupMessageStringId;
    FloatingMessage::Show(Host(), isUnlocked || ownMessage.empty() ? _lockedLevelText : ownMessage,
                          node ? node->Host() : nullptr);
}

// --- changes of the difficulty and of the day

bool ChapterSelectScreen::IsDifficultyUnlocked(data::Difficulty difficulty) const
{
    const auto& world = The<WorldService>();
    const auto campaigns = Campaigns::GetAllCampaignsForCategoryAndDifficulty(_initData.category, difficulty);
    return std::ranges::any_of(campaigns,
                               [&](const auto* campaign) { return world.IsCampaignAvailable(campaign->Id); });
}

void ChapterSelectScreen::OnDifficultySelected(data::Difficulty difficulty)
{
    _selectedDifficulty = difficulty;
    UpdateChapterMap();
    FetchStarProgressionData().Forget();
}

void ChapterSelectScreen::OnDailyRollover()
{
    The<TooltipManager>().ClearTooltip();
    UpdateChapterMap();
    FetchStarProgressionData().Forget();
}
} // namespace campaigns
