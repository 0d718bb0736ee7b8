#pragma once
// The dialog with the open login calendars, each with a tab. The game data names the template of each calendar's page.
//
//     co_await CalendarsDialog::CheckAndShow(false);      // ends when the dialog has closed; false if it never opened
#include "engine/assets/Template.h"
#include "engine/ui/Command.h"
#include "toolkit/ui/UIView.h"
#include "ui/calendars/CalendarDialog.h"
#include "widgets/Navigation.h"
#include <map>

namespace calendars
{
struct CalendarTabModel
{
    std::string CalendarId, Icon, Title;
    bool ShowRedDot = false, IsSelected = false;
};

class CalendarsViewModel : public ViewModel
{
    REFLECTED(CalendarsViewModel)
  public:
    Task<> PopulateData();                      // loads the pages, and leaves out those that fail to load
    void ProcessRecordsUpdated();               // removes ended calendars; new ones appear on the next visit
    bool Select(const std::string& calendarId); // returns false if the calendar isn't shown
    void SelectFirstWithRewardsToCollect();
    CalendarDays Claimable() const;
    const engine::SceneObject* PageOf(const Any& calendar) const;

    LIST_PROPERTY(std::shared_ptr<CalendarTabModel>, Tabs)
    LIST_PROPERTY(Calendar, Selected) // contains only the selected calendar

  private:
    std::vector<Calendar> _calendars; // in the order of the tabs
    std::map<std::string, engine::Share<engine::Template>> _pages;
};

class CalendarsView : public UIView<CalendarsViewModel>
{
    REFLECTED(CalendarsView)
  protected:
    void OnInitialize() override;

  private:
    Ref<engine::SceneObject> _calendarsContainer;
};

class CalendarsTabViewModel : public ViewModel
{
    REFLECTED(CalendarsTabViewModel)
  public:
    void SetModel(const Any& tab) override;
    void OnCreated() override;

    PROPERTY(std::string, Title)
    PROPERTY(std::string, Icon)
    PROPERTY(bool, ShowRedDot)
    PROPERTY(bool, IsSelected)
    PROPERTY(std::shared_ptr<engine::Command>, TabPressedCommand)

  private:
    Task<> OnTabPressed();
    bool CanBeSelected() const { return !IsSelected(); }

    std::string _calendarId;
};

class CalendarsDialog : public CalendarDialog, public INavigatable
{
    REFLECTED(CalendarsDialog)
  public:
    static Task<> Show(Instruction instruction);
    static Task<bool> CheckAndShow(bool checkConditions);
    static bool ShowRedDot();

    Task<> WillBeginScreen(Any userData) override;
    void OnCreated() override;

    Task<bool> TryNavigate(std::string calendarId, Instruction instruction) override;

  protected:
    CalendarDays Claimable() const override;
    void OnRewardsShown() override;
    std::string SeenKey() const override;
    TutorialEvents::BasicWaitEventType EndEvent() const override;

  private:
    void OnRecordsUpdated(const std::vector<std::string>& calendarIds);

    Ref<CalendarsViewModel> _calendarsViewModel;
};
} // namespace calendars
