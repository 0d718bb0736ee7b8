#include "tutorial/parts/Flow.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/TickManager.h"
#include "battle/game/GameController.h"
#include "services/account/AccountService.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/collectibles/NftService.h"
#include "toolkit/LocalNotificationsService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "tutorial/DialogBubbleDialog.h"
#include "tutorial/TutorialService.h"
#include "tutorial/parts/Waits.h"
#include "widgets/NavigationController.h"

namespace tutorial
{
struct DEBUGForceRestart : StepPart
{
    RECORD(DEBUGForceRestart)
};

struct RunNavigation : StepPart
{
    RECORD(RunNavigation)
    std::vector<std::string> navigationCommand; // the entries of one way
};

struct AskForLocalNotifications : StepPart
{
    RECORD(AskForLocalNotifications)
};

enum class ForceOpenable
{
    Calendar3Day,
    OnboardingQuests,
    CalendarsDialog,
    PvpIntroduction
};

struct OpenSpecialDialog : StepPart
{
    RECORD(OpenSpecialDialog)
    ForceOpenable key{};
    std::string data;
};

struct CheckNftTransaction : StepPart
{
    RECORD(CheckNftTransaction)
    std::string nftTomeId, displayString;
};

REFLECT_ENUM(ForceOpenable, Calendar3Day, OnboardingQuests, CalendarsDialog, PvpIntroduction)
REFLECT(Flag, StepPart)
REFLECT(DEBUGForceRestart, StepPart)
REFLECT(WaitForTime, StepPart, Field(delay), Field(realtime))
REFLECT(PlayExternalTutorial, StepPart, Field(externalTutorialAddressable))
REFLECT(RunNavigation, StepPart, Field(navigationCommand))
REFLECT(AskForLocalNotifications, StepPart)
REFLECT(OpenSpecialDialog, StepPart, Field(key), Field(data))
REFLECT(CheckNftTransaction, StepPart, Field(nftTomeId), Field(displayString))

static Task<> Play(TutorialRun&, Flag)
{
    return DoneTask();
}

static Task<> Play(TutorialRun&, DEBUGForceRestart)
{
    return DoneTask();
}

// Waits. Real time counts when that of the battle stands still: while a tutorial pauses it, and when it is over.
static Task<> Play(TutorialRun&, WaitForTime part)
{
    const bool isReal = part.realtime || The<TutorialService>().PausesBattle();
    const auto pace = [isReal] {
        const auto* game = ServicesManager::Get<battle::GameController>();
        return isReal || !game || !game->GameIsRunning() ? 1 : The<battle::TickManager>().GetTimeScale();
    };
    for (float left = part.delay; left > 0; left -= static_cast<float>(MainLoop::FrameTime()) * pace())
        co_await NextFrame();
}

// A tutorial that a hint starts is a hint too, since others wait for a hint's end. While it plays, its own parts decide
// whether the battle is paused, not this one.
static Task<> Play(TutorialRun& run, PlayExternalTutorial part)
{
    const auto own = run.RunningParts().back();
    const TutorialStart tutorial = The<TutorialService>().Play(
        {.name = part.externalTutorialAddressable, .isHint = run.IsHint(), .writesRecord = true, .outer = &run});
    if (!co_await tutorial.started) co_return;
    if (run.IsHint()) own->common.pausesGame = false;
    co_await tutorial.ended;
}

static Task<> Play(TutorialRun&, RunNavigation part)
{
    return NavigationController::DirectNavigationCheck(part.navigationCommand);
}

static Task<> Play(TutorialRun&, AskForLocalNotifications)
{
    The<LocalNotificationsService>().RegisterForNotifications();
    return DoneTask();
}

// --- dialogs, by their routes

static Task<> OpenDialog(std::string address, std::string data, bool isCalendar)
{
    if (isCalendar) co_await The<AccountService>().UpdateCalendarRecords(true);
    const Route* route = Route::Find(address);
    if (!route)
        Logger::Warning("A tutorial opens a dialog that isn't there", Owner::Default, {{"address", address}});
    else if (route->options.popup.show)
        co_await route->options.popup.show(false);
    else
        co_await ShowRoute(address, NavigationInstruction::From(data));
}

static Task<> Play(TutorialRun&, OpenSpecialDialog part)
{
    static constexpr const char* addresses[] = {"ui-screen-three_day_calendar", "ui-screen-onboarding_quests",
                                                "ui-screen-calendars", "ui-screen-pvp_introduction"};
    OpenDialog(addresses[static_cast<int>(part.key)], part.data, part.key == ForceOpenable::Calendar3Day).Forget();
    return DoneTask();
}

// --- a book that hasn't arrived yet

static Task<> RefreshBooks(Ref<NftService> books)
{
    while (books)
    {
        co_await Delay(10);
        if (books) books->ForceNftRefresh();
    }
}

static Task<> Play(TutorialRun& run, CheckNftTransaction part)
{
    auto& books = The<NftService>();
    if (books.OwnsTomeOfType(part.nftTomeId)) co_return;
    const Task<> refreshing = RefreshBooks(&books);
    const Effect until = MakeEffect([refreshing] { refreshing.Core()->End(); });
    DialogBubble bubble;
    bubble.uncloseable = true;
    bubble.text = part.displayString;
    bubble.displayType = DialogBubbleDisplay::Spinner;
    run.PlayWithin(bubble).Forget();
    co_await Hear<NftsUpdated>(run,
                               [part](const auto&...) { return The<NftService>().OwnsTomeOfType(part.nftTomeId); });
    co_await The<ScreenDirector>().PopDialog(std::string(DialogBubbleDialog::address));
}

static const PartKinds kinds{PartKind::Of<Flag>(StepPartTypes::Flag),
                             PartKind::Of<DEBUGForceRestart>(StepPartTypes::DEBUGForceRestart),
                             PartKind::Of<WaitForTime>(StepPartTypes::WaitForTime),
                             PartKind::Of<PlayExternalTutorial>(StepPartTypes::PlayExternalTutorial),
                             PartKind::Of<RunNavigation>(StepPartTypes::RunNavigation),
                             PartKind::Of<AskForLocalNotifications>(StepPartTypes::AskForLocalNotifications),
                             PartKind::Of<OpenSpecialDialog>(StepPartTypes::OpenScreenOrDialog),
                             PartKind::Of<CheckNftTransaction>(StepPartTypes::CheckNftTransaction)};
} // namespace tutorial
