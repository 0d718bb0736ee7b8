#pragma once
// All login calendars that are open, each with a tab. The templates of their pages are named by game data.
//
//     co_await CalendarsDialog::CheckAndShow(false);      // ends when it has gone: whether there was one to show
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
    Task<> PopulateData();                      // loads the pages, and leaves out those that fail
    void ProcessRecordsUpdated();               // calendars that have ended go; new ones wait for the next visit
    bool Select(const std::string& calendarId); // false when the calendar isn't shown
    void SelectFirstWithRewardsToCollect();
    CalendarDays Claimable() const;
    const engine::SceneObject* PageOf(const Any& calendar) const;

    LIST_PROPERTY(std::shared_ptr<CalendarTabModel>, Tabs)
    LIST_PROPERTY(Calendar, Selected) // only the selected one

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
