#include "ui/players/LeaderboardsScreen.h"
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/TimeService.h"
#include "engine/ui/ScrollView.h"
#include "net/ConnectionEvents.h"
#include "services/quests/QuestService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/players/LeaderboardRewardsDialog.h"
#include "widgets/GenericDialog.h"
#include "widgets/NavigationController.h"
#include "widgets/TooltipManager.h"

using engine::Command;

namespace players
{
REFLECT(LeaderboardEntryViewModel, ViewModel, Prop(Avatar), Prop(PlayerName), Prop(PlayerLevel), Prop(PlayerRank),
        Prop(PlayerScore), Prop(PlayerScoreIcon), Prop(IsLocalPlayer))
REFLECT(LeaderboardDividerViewModel, ViewModel, Prop(IsDemotionDivider), Prop(IsPromotionDivider), Prop(IsRankDivider))
REFLECT(LeaderboardTierEntryViewModel, ViewModel, Prop(Icon), Prop(Name), Prop(IsCurrentTier), Prop(IsMaxTier),
        Read(Rewards))
REFLECT(LeaderboardHeaderViewModel, ViewModel, Prop(Title), Prop(Description), Prop(Embellishment),
        Prop(EmbellishmentIsSet), Prop(Frame), Prop(Image), Prop(ShouldShowTimeLeft), Prop(ExpirationDate),
        Read(Rewards), Prop(HasRewards), Prop(IsOfArena), Prop(InfoButtonCommand), Prop(ShowMeButtonCommand),
        Prop(ShowRewardsButtonCommand))
REFLECT(LeaderboardsViewModel, ViewModel, Read(Tabs), Read(LeaderboardEntries), Prop(LeaderboardHeader), Prop(IsEmpty),
        Prop(EmptyText), Prop(IsUnranked), Field(_scroll))
REFLECT(LeaderboardsView, UIViewBase, Field(_leaderboardEntries), Field(_tierTemplate), Field(_dividerTemplate))
REFLECT(LeaderboardsScreenController, ScreenController)

static const Route route{"ui-screen-leaderboards",
                         {.needs = {data::SystemId::Pvp, "pvp_unlock_title", "pvp_unlock_desc"},
                          .reachedFrom = Route::Buttons | Route::Home}};

template <class T>
static const T* EntryOf(const Any& model)
{
    const auto* entry = model.Get<LeaderboardEntry>();
    return entry ? dynamic_cast<const T*>(entry->get()) : nullptr;
}

// --- rows

void LeaderboardEntryViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* entry = EntryOf<LeaderboardPlayerRecordEntryModel>(model);
    if (!entry) return;
    SetAvatar(entry->IconAddress);
    SetPlayerName(entry->Name);
    SetPlayerLevel(entry->AccountLevel);
    SetPlayerRank(entry->Rank);
    SetPlayerScore(entry->Score);
    SetPlayerScoreIcon(entry->ScoreIcon);
    SetIsLocalPlayer(entry->IsLocalPlayer);
}

void LeaderboardDividerViewModel::SetModel(const Any& model)
{
    using enum LeaderboardDividerEntryModel::DividerType;
    ViewModel::SetModel(model);
    const auto* entry = EntryOf<LeaderboardDividerEntryModel>(model);
    SetIsDemotionDivider(entry && entry->Type == Demotion);
    SetIsPromotionDivider(entry && entry->Type == Promotion);
    SetIsRankDivider(entry && entry->Type == RankGap);
}

void LeaderboardTierEntryViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* entry = EntryOf<LeaderboardTierRecordEntryModel>(model);
    if (!entry) return;
    SetIcon(entry->IconAddress);
    SetName(Translate(entry->Name));
    SetIsCurrentTier(entry->IsCurrentPlayerTier);
    SetIsMaxTier(entry->IsMaxPlayerTier);
    Rewards()->Assign(entry->Rewards);
}

// --- the header

void LeaderboardHeaderViewModel::OnCreated()
{
    SetInfoButtonCommand(Command::To<&LeaderboardHeaderViewModel::OnInfoButtonCommand>(this));
    SetShowMeButtonCommand(Command::To<&LeaderboardHeaderViewModel::OnShowMeButtonCommand>(this));
    SetShowRewardsButtonCommand(Command::To<&LeaderboardHeaderViewModel::OnShowRewardsButtonCommand>(this));
}

static bool IsArena(const std::string& leaderboardId)
{
    const auto* events = AllRows<SO_PvpEventData>();
    return events && std::ranges::any_of(events->GetKeys(), [&](std::string_view id) {
               return events->GetItem(id)->LeaderboardId == leaderboardId;
           });
}

void LeaderboardHeaderViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    _header = model.GetOr(std::shared_ptr<const LeaderboardHeaderModel>());
    if (!_header) return;
    SetTitle(Translate(_header->Title));
    SetDescription(Translate(_header->Description));
    SetEmbellishment(_header->EmbellishmentAddress);
    SetEmbellishmentIsSet(!_header->EmbellishmentAddress.empty());
    SetFrame(_header->FrameAddress);
    SetImage(_header->BackgroundImage);
    SetExpirationDate(_header->ExpirationDate);
    SetShouldShowTimeLeft(_header->ExpirationDate > TimeService::UTCNow() &&
                          _header->ExpirationDate != DateTime::Max());
    Rewards()->Assign(_header->Rewards);
    SetHasRewards(!_header->Rewards.empty());
    SetIsOfArena(IsArena(_header->Id));
}

Task<> LeaderboardHeaderViewModel::OnInfoButtonCommand()
{
    GenericDialog::Show(Title(), Description());
    return DoneTask();
}

Task<> LeaderboardHeaderViewModel::OnShowMeButtonCommand()
{
    NavigationController::DirectNavigationCheck("ui-screen-pvp_home").Forget();
    return DoneTask();
}

Task<> LeaderboardHeaderViewModel::OnShowRewardsButtonCommand()
{
    return _header ? LeaderboardRewardsDialogController::Show(_header) : DoneTask();
}

// --- the screen

void LeaderboardsViewModel::OnCreated()
{
    TabPressed::RegisterListener<&LeaderboardsViewModel::OnLeaderboardTabPressed>(this);
    LeaderboardUpdated::RegisterListener<&LeaderboardsViewModel::OnLeaderboardUpdated>(this);
    DailyRolloverEvent::RegisterListener<&LeaderboardsViewModel::OnDailyRolloverEvent>(this);
    QuestsRefreshed::RegisterListener<&LeaderboardsViewModel::OnQuestsRefreshed>(this);
    net::SessionResumed::RegisterListener<&LeaderboardsViewModel::OnSessionResumed>(this);
}

static bool IsOutdated(const Turns::Turn& fetch)
{
    if (!fetch.IsLatest())
        Logger::Info("Fetching leaderboards was cancelled", Owner::Default, {}, ReportingMethod::LocalOnly);
    return !fetch.IsLatest();
}

Task<> LeaderboardsViewModel::Refresh()
{
    return _fetchOfAll = FetchData();
}

Task<> LeaderboardsViewModel::FetchData()
{
    const auto turn = _fetches.Next();
    std::vector<std::string> ids = LeaderboardUtilities::GetActiveLeaderboardIds();
    std::vector<Task<std::vector<Leaderboard>>> requests;
    for (const std::string& id : ids) requests.push_back(LeaderboardUtilities::GetLeaderboardsForId(id, true));
    co_await WhenAll(requests);
    if (IsOutdated(turn)) co_return co_await _fetchOfAll; // a later fetch has begun, as on a new day
    auto before = std::exchange(_leaderboardMap, {});
    const int tabIndexToGoTo = _currentTabSelected; // the player may have chosen it meanwhile
    for (std::size_t i = 0; i < ids.size(); i++)
    {
        const auto tabs = requests[i].Get();
        _leaderboardMap[ids[i]] = tabs.empty() ? before[ids[i]] : tabs; // without a connection the old ones stay
    }
    SetEmptyText(Translate(ids.empty() ? "desc_no_leaderboards" : "network_unable_to_connect_desc"));
    ShowTabs(tabIndexToGoTo);
}

void LeaderboardsViewModel::OnLeaderboardUpdated(const std::string& leaderboardId)
{
    if (!_fetchOfAll.IsRunning()) FetchSingleLeaderboard(leaderboardId).Forget(); // a fetch of all includes this one
}

Task<> LeaderboardsViewModel::FetchSingleLeaderboard(std::string leaderboardId)
{
    const auto turn = _fetches.Next();
    const auto tabs = co_await LeaderboardUtilities::GetLeaderboardsForId(leaderboardId, false);
    if (IsOutdated(turn)) co_return;
    _leaderboardMap[leaderboardId] = tabs;
    ShowTabs(_currentTabSelected);
}

void LeaderboardsViewModel::OnDailyRolloverEvent()
{
    The<TooltipManager>().ClearTooltip();
    Refresh().Forget();
}

// Refreshes an expired leaderboard. Its week ends with that of the quests, whose next end may only be known now.
void LeaderboardsViewModel::OnQuestsRefreshed()
{
    if (LeaderboardHeader() && LeaderboardHeader()->ExpirationDate <= TimeService::UTCNow()) Refresh().Forget();
}

void LeaderboardsViewModel::ShowTabs(int index)
{
    std::vector<Leaderboard> shown;
    for (const auto& [id, leaderboards] : _leaderboardMap)
        shown.insert(shown.end(), leaderboards.begin(), leaderboards.end());
    StableSort(shown, [](const Leaderboard& a, const Leaderboard& b) { return a->Priority < b->Priority; });
    std::vector<std::shared_ptr<TabModel>> tabs;
    for (const Leaderboard& leaderboard : shown)
        tabs.push_back(std::make_shared<TabModel>(TabModel{leaderboard->TabLocKey, leaderboard->TabIconAddress,
                                                           leaderboard, static_cast<int>(tabs.size()) == index}));
    SetIsEmpty(tabs.empty());
    Tabs()->Assign(tabs);
    if (index < static_cast<int>(tabs.size())) TabPressed::Fire(tabs[static_cast<std::size_t>(index)]->Data);
}

void LeaderboardsViewModel::OnLeaderboardTabPressed(const Any& data)
{
    const Leaderboard leaderboard = data.GetOr(Leaderboard());
    if (!leaderboard) return;
    LeaderboardEntries()->Assign(leaderboard->Entries);
    bool isRanked = leaderboard->Entries.empty();
    for (const LeaderboardEntry& entry : leaderboard->Entries)
        if (const auto* tier = dynamic_cast<const LeaderboardTierRecordEntryModel*>(entry.get()))
            isRanked |= tier->IsMaxPlayerTier;
        else if (const auto* player = dynamic_cast<const LeaderboardPlayerRecordEntryModel*>(entry.get()))
            isRanked |= player->IsLocalPlayer;
    SetIsUnranked(!isRanked);
    SetLeaderboardHeader(leaderboard->Header);
    const int index = Tabs()->FindIndex([&](const auto& tab) { return tab->Data.GetOr(Leaderboard()) == leaderboard; });
    if (index >= 0 && std::exchange(_currentTabSelected, index) != index) _scroll->SetNormalizedPosition({0, 1});
}

void LeaderboardsView::OnInitialize()
{
    _leaderboardEntries->SetTemplateChooser(
        ListBinding::TemplateChooser::To<&LeaderboardsView::PickLeaderboardEntryTemplate>(this));
}

const engine::SceneObject* LeaderboardsView::PickLeaderboardEntryTemplate(const Any& item) const
{
    if (_tierTemplate && EntryOf<LeaderboardTierRecordEntryModel>(item)) return _tierTemplate->Root();
    return _dividerTemplate && EntryOf<LeaderboardDividerEntryModel>(item) ? _dividerTemplate->Root() : nullptr;
}

Task<> LeaderboardsScreenController::WillBeginScreen(Any)
{
    auto* model = Host()->Get<LeaderboardsViewModel>();
    return model ? model->Refresh() : DoneTask();
}
} // namespace players
