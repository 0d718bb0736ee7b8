// Shows the popups on arrival at home: a tutorial, calendars, an offer; one after the other, in the order of the game
// data. Leaving home ends the arrival, and so does a new one.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/tutorials_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/Words.h"
#include "services/Mark.h"
#include "services/above/ITutorials.h"
#include "services/account/AccountService.h"
#include "services/store/StoreService.h"
#include "shell/OverlayManager.h"
#include "ui/home/HomeScreen.h"
#include "widgets/GenericDialog.h"
#include "widgets/NavigationController.h"
#include <algorithm>

namespace home
{
// One arrival at home. It blocks touches while the next popup is looked up; tutorials block touches themselves.
class HomeScreen::Arrival
{
  public:
    Arrival(Ref<engine::SceneObject> blocker, Turns::Turn turn)
        : calendars(WhenAny(The<AccountService>().UpdateCalendarRecords(true), Delay(0.3))),
          _blocker(std::move(blocker)), _turn(turn)
    {
        Block(true);
    }
    Arrival(const Arrival&) = delete;
    ~Arrival() { Block(false); }

    // Returns false once the player has left home, or has arrived again.
    bool IsLatest() const { return _turn.IsLatest(); }

    void Block(bool blocks) const
    {
        if (_blocker && IsLatest()) _blocker->SetActive(blocks);
    }

    const Task<std::size_t> calendars; // ends soon: on a slow connection, the known records must do

  private:
    Ref<engine::SceneObject> _blocker;
    Turns::Turn _turn;
};

Task<> HomeScreen::Arrive()
{
    const ArrivalPtr arrival = std::make_shared<Arrival>(_popupBlocker, _arrivals.Next());
    const Instruction nav = std::exchange(_start.nav, nullptr); // only for this arrival, not for later ones
    if (nav && nav->HadNavigationInstructions) co_return;       // the player is only passing through home
    The<OverlayManager>().RequestHideLoadingOverlay();
    const auto* tutorials = ServicesManager::Get<ITutorials>();
    if (tutorials && tutorials->IsAnyTutorialRunning()) co_return;
    co_await AwaitLoadFinish();

    if (arrival->IsLatest()) co_await CelebrateLevel();
    constexpr auto here = data::PopupLocationFlags::HOME;
    bool popupHappened = false;
    std::string id = _popupPrioritizer.GetNextValidPopUp(here, false, true);
    while (arrival->IsLatest() && !id.empty())
    {
        popupHappened |= co_await ShowPopup(id, arrival);
        id = _popupPrioritizer.GetNextValidPopUp(here, popupHappened, false);
        if (popupHappened && !id.empty()) co_await Delay(_delayBetweenPopups);
    }
}

void HomeScreen::ScreenWillDisappear()
{
    if (_popupBlocker) _popupBlocker->SetActive(false);
    _arrivals.Next(); // ends the running arrival, after the current popup
}

Task<bool> HomeScreen::ShowPopup(std::string id, ArrivalPtr arrival)
{
    if (id == "pre_popup_tutorial")
    {
        // One tutorial may make the next one due, for instance by giving the player a book to open.
        while (ServicesManager::Has<ITutorials>() && arrival->IsLatest())
        {
            co_await AwaitLoadFinish(); // the player may have opened another screen meanwhile
            if (!arrival->IsLatest()) break;
            const TutorialStart tutorial = The<ITutorials>().CheckLoadTutorial(*this, "");
            if (!co_await tutorial.started) break;
            arrival->Block(false);
            co_await tutorial.ended;
            arrival->Block(true);
        }
        co_return false;
    }
    if (id == "tutorial_recovery") co_return std::exchange(_isFromEntry, false) && co_await RestoreTutorial(arrival);
    if (PopupPrioritizer::isScripted) co_return false;
    co_await arrival->calendars;
    if (!arrival->IsLatest()) co_return false;
    if (id == "store_home") { co_return co_await The<StoreService>().CheckPopups(data::StorePopupFlags::HOME); }
    for (const Route* route : Route::All())
        if (route->options.popup.show && route->options.popup.id == id)
            co_return co_await route->options.popup.show(true);
    co_return false;
}

// --- a tutorial that was interrupted

// Returns whether this tutorial must be restored. `report` also gets the reasons, for the authors of the table.
static bool IsDue(const data::TutorialRestoresDataT& row, const ConditionsChecker& checker, std::string& report)
{
    std::vector<Text> disabling;
    for (const std::string& part : Split(ToLower(row.ConditionsDisable.Str()), "|,"))
        disabling.emplace_back(Trim(part));
    bool hadError = false;
    const bool isDisabled = checker.HasMetACondition(disabling, false, false, {}, &hadError);
    const bool isEnabled = checker.HasMetAllConditions(row.ConditionsEnable.Str(), true);
    report +=
        Format("id: {0}\n\tAND {1}:{2}:{3}\n\tOR {4}:{5}:{6}", row.ID.Str(), row.ConditionsEnable.Str(), isEnabled,
               isEnabled ? "[x]" : "[ ]", row.ConditionsDisable.Str(), isDisabled, isDisabled ? "[ ]" : "[x]") +
        "\n";
    return isEnabled && !isDisabled && !hadError;
}

static const data::TutorialRestoresDataT* FindInterruptedTutorial()
{
    const auto& checker = The<ConditionsChecker>();
    const auto* table = AllRows<SO_TutorialRestoresData>();
    if (!table) return nullptr;
    std::vector<const data::TutorialRestoresDataT*> rows;
    std::map<std::string, int> order; // rows with the same id share the last one's order
    for (const auto& row : *table)
    {
        rows.push_back(&row);
        order[row.ID.Str()] = row.ExecutionOrder;
    }
    StableSort(rows, [&](const auto* a, const auto* b) { return order[a->ID.Str()] < order[b->ID.Str()]; });
    std::string report = "[Tutorial Restores]\n";
    const auto found = std::ranges::find_if(rows, [&](const auto* row) { return IsDue(*row, checker, report); });
    const auto* due = found == rows.end() ? nullptr : *found;
    if (due) report += "\n[MATCH FOUND] -> " + due->TutorialAddressable.Str() + "." + due->CheckpointId.Str() + "\n";
    Logger::Info(report, Owner::Tag10, {}, ReportingMethod::LocalOnly);
    return due;
}

Task<bool> HomeScreen::RestoreTutorial(ArrivalPtr arrival)
{
    const auto* row = FindInterruptedTutorial();
    if (!row || !ServicesManager::Has<ITutorials>()) co_return false;
    co_await AwaitLoadFinish();
    if (!AutoTutorialManager::Arguments || !AutoTutorialManager::Arguments->Full)
        co_await GenericDialog::Ask(
            {.title = "title_tutorial_restore", .body = "desc_tutorial_restore", .showsConfirmButton = true});
    arrival->Block(false);
    co_await PlayRestored(row); // continues on another screen, although leaving home ends the arrival
    co_return true;
}

Task<> HomeScreen::PlayRestored(const data::TutorialRestoresDataT* row)
{
    const Mark restoring(_isRestoring);
    std::vector<std::string> way;
    for (const Text& entry : row->GoToLocation) way.push_back(entry.Str());
    NavigationController::DirectNavigationCheck(std::move(way)).Forget();
    auto* tutorials = ServicesManager::Get<ITutorials>();
    if (!tutorials) co_return;
    const TutorialStart tutorial = tutorials->Play(row->TutorialAddressable.Str(), row->CheckpointId.Str());
    if (co_await tutorial.started) co_await tutorial.ended;
}
} // namespace home
