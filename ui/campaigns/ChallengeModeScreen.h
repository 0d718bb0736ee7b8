#pragma once
// The screen for the tower and similar limited-time campaigns, whose levels are floors.
#include "ZorvikCore/DateTime.h"
#include "engine/ui/Command.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "widgets/Navigation.h"

struct LiveEventModel; // services/calendars/LiveEventService.h

namespace data
{
struct CampaignDataT;
struct LevelDataT;
} // namespace data

namespace campaigns
{
class LevelInfoDialog;

struct ChallengeModeItemFloorModel
{
    std::string CampaignId, LevelId;
    bool IsSelected = false;
    int FloorNumber = 0; // from 1
};

namespace ChallengeModeEvents
{
struct FloorSelected : Event<FloorSelected, const ChallengeModeItemFloorModel&>
{
};
} // namespace ChallengeModeEvents

class ChallengeModeItemFloorViewModel : public ViewModel
{
    REFLECTED(ChallengeModeItemFloorViewModel)
  public:
    void SetModel(const Any& floor) override;
    void OnCreated() override;

    PROPERTY(std::string, Title)
    PROPERTY(std::string, Description)
    PROPERTY(bool, IsUnlocked)
    PROPERTY(bool, IsCompleted)
    PROPERTY(bool, IsSelected)
    PROPERTY(std::shared_ptr<engine::Command>, OnSelectCommand)

  private:
    Task<> ShowTitle();
    Task<> OnSelect();
    void OnFloorSelected(const ChallengeModeItemFloorModel& floor);

    std::shared_ptr<ChallengeModeItemFloorModel> _floor;
    Turns _titles;
};

class ChallengeModeItemViewModel : public ViewModel
{
    REFLECTED(ChallengeModeItemViewModel)
  public:
    using Campaigns = std::vector<const data::CampaignDataT*>;

    // Shows these campaigns. Ends when their banners have been created.
    Task<> FetchData(Campaigns challenges, std::string focusedCampaignId, std::string focusedLevelId);
    void SelectEvent(const std::string& campaignId, const std::string& levelId);

    void OnCreated() override;
    void OnEnabled() override;

    LIST_PROPERTY(std::shared_ptr<ChallengeModeItemFloorModel>, Floors)
    LIST_PROPERTY(std::shared_ptr<const LiveEventModel>, Events)
    PROPERTY(std::string, SelectedEventId)
    PROPERTY(std::string, BannerImage)
    PROPERTY(std::string, Title)
    PROPERTY(std::string, Description)
    PROPERTY(bool, HasEnd)
    PROPERTY(DateTime, EndTime) // the end of the active timespan
    PROPERTY(std::shared_ptr<engine::Command>, QuestCommand)
    PROPERTY(std::shared_ptr<engine::Command>, ShopCommand)

  private:
    void RefreshForEvent(const std::string& focusedLevelId);
    void OnEventSelected(const std::string& campaignId) { SelectEvent(campaignId, ""); }
    void OnListUpdated(const std::string& propertyName);
    Task<> OnQuestButtonPressed();
    Task<> OnShopButtonPressed();
    Task<> GoTo(const std::string& location, const char* complaint) const;

    std::string _questGoToLocation, _shopGoToLocation;
    std::shared_ptr<Completion<>> _eventsReady; // completed when the banners have been created
};

class ChallengeModeScreen : public ScreenController, public INavigatable
{
    REFLECTED(ChallengeModeScreen)
  public:
    void SelectLevel(const data::LevelDataT& level);

    Task<bool> TryNavigate(std::string key, Instruction instruction) override;
    Task<> WillBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;

  private:
    Task<> Refresh();
    void OnFloorSelected(const ChallengeModeItemFloorModel& floor);
    void OnDailyRollover();
    Task<> OnBattle(const data::LevelDataT& level);
    Task<> OnAutobattle(const data::LevelDataT& level);
    Task<> GoBack();

    std::string _campaignId, _levelId; // the ones in focus
    Ref<LevelInfoDialog> _levelInfoPopup;
    Ref<ChallengeModeItemViewModel> _viewModel;
};
} // namespace campaigns
