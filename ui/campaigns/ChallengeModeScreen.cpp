#include "ui/campaigns/ChallengeModeScreen.h"
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/TimeService.h"
#include "services/calendars/LiveEventService.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "shell/OverlayManager.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ListBinding.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/campaigns/LevelInfoDialog.h"
#include "ui/campaigns/TeamSelectScreen.h"
#include "widgets/GenericDialog.h"
#include "widgets/LiveEventItem.h"
#include "widgets/NavigationController.h"

using engine::Command;

namespace campaigns
{
REFLECT(ChallengeModeItemFloorViewModel, ViewModel, Prop(Title), Prop(Description), Prop(IsUnlocked), Prop(IsCompleted),
        Prop(IsSelected), Prop(OnSelectCommand))
REFLECT(ChallengeModeItemViewModel, ViewModel, Read(Floors), Read(Events), Prop(SelectedEventId), Prop(BannerImage),
        Prop(Title), Prop(Description), Prop(HasEnd), Prop(EndTime), Prop(QuestCommand), Prop(ShopCommand))
REFLECT(ChallengeModeScreen, ScreenController, Field(_levelInfoPopup), Field(_viewModel))

// The instruction's entries are a campaign and, optionally, one of its levels.
static const Route route{"ui-screen-challenge_mode",
                         {.needs = {data::SystemId::ChallengeMode, "title_challenge_mode_locked_dialog",
                                    "desc_challenge_mode_locked_dialog"},
                          .hours = {&Level::IsChallengeModeActive, "title_challenge_mode_closed_dialog",
                                    "desc_challenge_mode_closed_dialog"},
                          .reachedFrom = Route::Elsewhere}};

// --- a floor

void ChallengeModeItemFloorViewModel::OnCreated()
{
    SetOnSelectCommand(Command::To<&ChallengeModeItemFloorViewModel::OnSelect>(this));
    ChallengeModeEvents::FloorSelected::RegisterListener<&ChallengeModeItemFloorViewModel::OnFloorSelected>(this);
}

void ChallengeModeItemFloorViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* floor = model.Get<std::shared_ptr<ChallengeModeItemFloorModel>>();
    _floor = floor ? *floor : nullptr;
    const auto& world = The<WorldService>();
    if (!_floor) return;
    SetIsUnlocked(world.IsLevelUnlocked(_floor->LevelId));
    SetIsCompleted(world.IsLevelCompleted(_floor->LevelId));
    SetIsSelected(_floor->IsSelected);
    const auto* level = Level::GetLevelData(_floor->LevelId);
    SetDescription(level ? Level::GetLevelDescription(*level) : "");
    ShowTitle().Forget();
}

Task<> ChallengeModeItemFloorViewModel::ShowTitle()
{
    const auto turn = _titles.Next();
    const int number = _floor->FloorNumber;
    SetTitle(Translate("challenge_mode_floor", number));
    if (!IsCompleted()) co_return;
    const std::string levelId = _floor->LevelId;
    const auto runs = co_await The<WorldService>().GetLevelRunInfo({levelId});
    if (!turn.IsLatest()) co_return;
    if (runs.empty())
        Logger::Error("Failed to get level run info for challenge mode floor", Owner::Default, {{"level id", levelId}},
                      ReportingMethod::LocalOnly);
    std::string stars;
    for (int i = 0; !runs.empty() && i < runs.front().GetStars(); i++) stars += "<sprite name=star>";
    SetTitle(Translate("challenge_mode_floor_completed", number, stars));
}

Task<> ChallengeModeItemFloorViewModel::OnSelect()
{
    if (_floor) ChallengeModeEvents::FloorSelected::Fire(*_floor);
    return DoneTask();
}

void ChallengeModeItemFloorViewModel::OnFloorSelected(const ChallengeModeItemFloorModel& floor)
{
    SetIsSelected(_floor && _floor->CampaignId == floor.CampaignId && _floor->LevelId == floor.LevelId);
}

// --- a campaign

void ChallengeModeItemViewModel::OnCreated()
{
    SetQuestCommand(Command::To<&ChallengeModeItemViewModel::OnQuestButtonPressed>(this));
    SetShopCommand(Command::To<&ChallengeModeItemViewModel::OnShopButtonPressed>(this));
    ObservableListUpdated::RegisterListener<&ChallengeModeItemViewModel::OnListUpdated>(this);
}

void ChallengeModeItemViewModel::OnEnabled()
{
    HearWhileEnabled<EventSelected, &ChallengeModeItemViewModel::OnEventSelected>();
}

void ChallengeModeItemViewModel::OnListUpdated(const std::string& propertyName)
{
    if (propertyName == "ChallengeModeItemViewModel.Events" && _eventsReady) _eventsReady->Set();
}

Task<> ChallengeModeItemViewModel::FetchData(Campaigns challenges, std::string focusedCampaignId,
                                             std::string focusedLevelId)
{
    if (challenges.empty()) co_return Events()->Clear();
    std::vector<std::shared_ptr<const LiveEventModel>> events;
    for (const auto* campaign : challenges)
    {
        auto event = std::make_shared<LiveEventModel>();
        event->Id = campaign->Id;
        event->ImageLarge = campaign->BannerImage;
        event->Title = event->Label = campaign->TitleId;
        event->Description = campaign->DescriptionId;
        event->LabelColor = campaign->LabelColor;
        for (const std::string& id : campaign->Timespan)
            if (auto timespan = TimeSpanHelper::GetTimespanData(id)) event->Timespans.push_back(std::move(timespan));
        events.push_back(std::move(event));
    }
    if (!_eventsReady || _eventsReady->IsSet()) _eventsReady = std::make_shared<Completion<>>();
    const auto ready = _eventsReady; // earlier callers may be waiting for it too
    SetSelectedEventId(focusedCampaignId.empty() ? challenges.front()->Id.Str() : focusedCampaignId);
    Events()->Assign(std::move(events));
    SelectEvent(SelectedEventId(), focusedLevelId);
    co_await WhenAny(ready->Get(), Delay(5)); // without a list in the template, nothing gets ready
}

void ChallengeModeItemViewModel::SelectEvent(const std::string& campaignId, const std::string& levelId)
{
    SetSelectedEventId(campaignId);
    RefreshForEvent(levelId);
}

void ChallengeModeItemViewModel::RefreshForEvent(const std::string& focusedLevelId)
{
    const std::string id = SelectedEventId();
    const auto* campaign = Level::GetCampaignData(id);
    const auto& world = The<WorldService>();
    if (!campaign) return;
    SetTitle(Translate(campaign->TitleId));
    SetDescription(Translate(campaign->DescriptionId));
    SetBannerImage(campaign->BannerImage);
    _questGoToLocation = campaign->GoToLocation1;
    _shopGoToLocation = campaign->GoToLocation2;
    const TimeSpan left =
        TimeSpanHelper::GetRemainingActiveTimeSpan(TimeSpanHelper::GetCurrentActiveTimespan(campaign->Timespan));
    SetHasEnd(TimeSpanHelper::HasEnd(left));
    SetEndTime(TimeService::UTCNow() + left);

    std::vector<std::shared_ptr<ChallengeModeItemFloorModel>> floors;
    std::size_t selected = 0;
    for (const std::string& level : Level::GetLevelIds(id))
    {
        const auto index = static_cast<int>(floors.size());
        const bool isWanted =
            focusedLevelId.empty() ? world.IsCampaignLevelUnlocked(id, index) : level == focusedLevelId;
        if (isWanted) selected = floors.size();
        floors.push_back(std::make_shared<ChallengeModeItemFloorModel>(id, level, false, index + 1));
    }
    if (!floors.empty()) floors[selected]->IsSelected = true;
    Floors()->Assign(floors);
    if (!floors.empty()) ChallengeModeEvents::FloorSelected::Fire(*floors[selected]);
}

Task<> ChallengeModeItemViewModel::GoTo(const std::string& location, const char* complaint) const
{
    if (location.empty())
        Logger::Error(complaint, Owner::Default, {{"challenge campaign id", SelectedEventId()}},
                      ReportingMethod::LocalOnly);
    else
        NavigationController::DirectNavigationCheck(GoToLocationHelper::TryGetNavigation(location).nav).Forget();
    return DoneTask();
}

Task<> ChallengeModeItemViewModel::OnQuestButtonPressed()
{
    return GoTo(_questGoToLocation, "No Quest Button location set");
}

Task<> ChallengeModeItemViewModel::OnShopButtonPressed()
{
    return GoTo(_shopGoToLocation, "No Shop Button location set");
}

// --- the screen

Task<> ChallengeModeScreen::WillBeginScreen(Any userData)
{
    if (const Instruction nav = ExtractNavigationInstruction(userData))
    {
        _campaignId = nav->Dequeue();
        _levelId = nav->Dequeue();
    }
    _levelInfoPopup->SetBattleCallbacks(LevelInfoDialog::Callback::To<&ChallengeModeScreen::OnBattle>(this),
                                        LevelInfoDialog::Callback::To<&ChallengeModeScreen::OnAutobattle>(this));
    ChallengeModeEvents::FloorSelected::RegisterListener<&ChallengeModeScreen::OnFloorSelected>(this);
    DailyRolloverEvent::RegisterListener<&ChallengeModeScreen::OnDailyRollover>(this);
    return Refresh();
}

void ChallengeModeScreen::ScreenDidAppear(bool isFirstAppearance)
{
    if (!isFirstAppearance) OnDailyRollover(); // midnight may have passed
    The<OverlayManager>().RequestHideLoadingOverlay();
}

Task<> ChallengeModeScreen::GoBack()
{
    return The<ScreenDirector>().PopScreen();
}

static ChallengeModeItemViewModel::Campaigns AvailableChallenges()
{
    ChallengeModeItemViewModel::Campaigns challenges;
    const auto* campaigns = AllRows<SO_CampaignData>();
    if (!campaigns) return challenges;
    for (const std::string_view id : campaigns->GetKeys())
        if (const auto* campaign = campaigns->GetItem(id);
            Level::IsChallengeModeCampaign(*campaign) && The<WorldService>().IsCampaignAvailable(id))
            challenges.push_back(campaign);
    return challenges;
}

Task<> ChallengeModeScreen::Refresh()
{
    const auto challenges = AvailableChallenges();
    if (!challenges.empty()) return _viewModel->FetchData(challenges, _campaignId, _levelId);
    GenericDialog::Show("title_challenge_mode_closed_dialog", "desc_challenge_mode_closed_dialog", true, true, true,
                        Delegate<void()>(this, [this] { GoBack().Forget(); }));
    return DoneTask();
}

void ChallengeModeScreen::OnDailyRollover()
{
    if (!Host()->Active()) return; // the screen is hidden while a team is being chosen
    if (!_campaignId.empty() && !The<WorldService>().IsCampaignAvailable(_campaignId))
    {
        _campaignId.clear();
        _levelId.clear();
    }
    Refresh().Forget();
}

void ChallengeModeScreen::OnFloorSelected(const ChallengeModeItemFloorModel& floor)
{
    _campaignId = floor.CampaignId;
    _levelId = floor.LevelId;
    _levelInfoPopup->ShowAsync(floor.LevelId, {}).Forget();
}

void ChallengeModeScreen::SelectLevel(const data::LevelDataT& level)
{
    _viewModel->SelectEvent(level.CampaignId, level.Id);
}

Task<bool> ChallengeModeScreen::TryNavigate(std::string key, Instruction instruction)
{
    if (!The<WorldService>().IsCampaignAvailable(key)) co_return false;
    _viewModel->SelectEvent(key, instruction ? instruction->Dequeue() : "");
    co_return true;
}

Task<> ChallengeModeScreen::OnBattle(const data::LevelDataT& level)
{
    return TeamSelectScreen::Show(level.Id);
}

Task<> ChallengeModeScreen::OnAutobattle(const data::LevelDataT& level)
{
    return TeamSelectScreen::Show(level.Id, true);
}
} // namespace campaigns
