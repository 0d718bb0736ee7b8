#include "widgets/Navigation.h"
#include "ZorvikCore/ClosestWord.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "services/IsSomebodyPlaying.h"
#include "services/account/FeatureUnlocks.h"
#include "services/campaigns/WorldService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/GenericDialog.h"
#include "widgets/ShowDialog.h"
#include <algorithm>

// --- instructions

NavigationInstruction::NavigationInstruction(std::vector<std::string> entries, bool isQueuingExternalTutorial)
    : IsQueuingExternalTutorial(isQueuingExternalTutorial),
      HadNavigationInstructions(!entries.empty() && !entries.front().empty()),
      _queue(std::make_move_iterator(entries.begin()), std::make_move_iterator(entries.end()))
{
}

NavigationInstruction::NavigationInstruction(std::string entry, bool isQueuingExternalTutorial)
    : NavigationInstruction(std::vector{std::move(entry)}, isQueuingExternalTutorial)
{
}

Instruction NavigationInstruction::From(std::string_view goToLocation, bool isQueuingTutorial)
{
    return From(Split(goToLocation, "|", EmptyParts::Keep), isQueuingTutorial);
}

Instruction NavigationInstruction::From(const std::vector<std::string>& entries, bool isQueuingTutorial)
{
    if (entries.empty()) return nullptr;
    std::vector<std::string> trimmed;
    for (const std::string& entry : entries) trimmed.emplace_back(Trim(entry));
    return std::make_shared<NavigationInstruction>(std::move(trimmed), isQueuingTutorial);
}

std::string NavigationInstruction::Peek() const
{
    return _queue.empty() ? std::string() : _queue.front();
}

std::string NavigationInstruction::Dequeue()
{
    std::string entry = Peek();
    if (!_queue.empty()) _queue.pop_front();
    return entry;
}

// --- screens that follow instructions

Instruction INavigatable::ExtractNavigationInstruction(const Any& userData) const
{
    return userData.GetOr(Instruction());
}

Task<> AwaitLoadFinish()
{
    auto& director = The<ScreenDirector>();
    while (director.IsLoadingScreenOrDialog() || !The<WorldService>().IsInited())
    {
        co_await The<WorldService>().AwaitInit();
        if (director.IsLoadingScreenOrDialog()) co_await director.Changed();
    }
}

static Task<bool> Enter(Ref<INavigatable> place, Instruction way)
{
    const std::string entry = way->Dequeue();
    const bool isThere = co_await place->TryNavigate(entry, way);
    if (!isThere) Logger::Warning("A way ends early", Owner::Tag10, {{"missing", entry}}, ReportingMethod::LocalOnly);
    co_return isThere;
}

Task<bool> FollowInstruction(Ref<INavigatable> screen, Any userData)
{
    const Instruction instruction = screen ? screen->ExtractNavigationInstruction(userData) : nullptr;
    if (!instruction) co_return false;
    co_await AwaitLoadFinish();
    co_return screen && !instruction->Peek().empty() && co_await Enter(screen, instruction);
}

// --- routes

static std::vector<const Route*>& Routes()
{
    static std::vector<const Route*> routes;
    return routes;
}

Route::Route(std::string place, Task<> (*shows)(Instruction)) : Route(std::move(place), shows, Options{}) {}

Route::Route(std::string place, Options further) : Route(std::move(place), nullptr, std::move(further)) {}

Route::Route(std::string place, Task<> (*shows)(Instruction), Options further)
    : address(std::move(place)), show(shows), options(std::move(further))
{
    Routes().push_back(this);
}

Route::~Route()
{
    std::erase(Routes(), this);
}

const std::vector<const Route*>& Route::All()
{
    return Routes();
}

const Route* Route::Find(std::string_view address)
{
    const auto found = std::ranges::find(Routes(), address, &Route::address);
    return found == Routes().end() ? nullptr : *found;
}

std::string Route::NothingIsAt(std::string_view address)
{
    std::vector<std::string> known;
    for (const Route* route : Routes()) known.push_back(route->address);
    return "Nothing is at \"" + std::string(address) + "\"" + DidYouMean(address, known);
}

// Calls a function of the place, or of the part of it that the way leads to. Returns `otherwise` if there is none.
template <auto ofPlace, auto ofPart>
static bool Ask(std::string_view way, bool otherwise)
{
    const Instruction entries = NavigationInstruction::From(way);
    const Route* route = Route::Find(entries->Dequeue());
    if (!route) return otherwise;
    const auto& parts = route->options.parts;
    const auto part = std::ranges::find(parts, std::string_view(entries->Peek()), &Route::Part::entry);
    const auto ask = part == parts.end() ? route->options.*ofPlace : (*part).*ofPart;
    return ask ? ask() : otherwise;
}

bool Route::IsShown(std::string_view way)
{
    return Ask<&Options::isShown, &Part::isShown>(way, true);
}

bool Route::HasDot(std::string_view way)
{
    return Ask<&Options::hasDot, &Part::hasDot>(way, false);
}

bool Route::IsReached(std::string_view address, From from)
{
    const Route* route = Find(address);
    return route && (route->options.reachedFrom & from);
}

bool Route::IsLocked(std::string_view way, unsigned from)
{
    const Route* route = Find(NavigationInstruction::From(way)->Peek());
    return route && route->options.needs.feature && (route->options.needs.from & from) &&
           !FeatureUnlocks::IsFeatureUnlocked(*route->options.needs.feature);
}

bool Route::LetsIn(std::string_view address, From from)
{
    const auto refuse = [](const auto& reason) {
        if (*reason.title) GenericDialog::Show(reason.title, reason.text);
        return false;
    };
    const Route* route = Find(address);
    if (IsLocked(address, from)) return !(route->options.needs.silentFrom & from) && refuse(route->options.needs);
    const bool isOpen = !route || !route->options.hours.isOpen || route->options.hours.isOpen();
    return isOpen || refuse(route->options.hours);
}

// --- going there

// The current screen or an open dialog, if it has this address and can follow the way from there.
static ScreenController* FindOpen(std::string_view address, const Instruction& way = nullptr)
{
    const auto& director = The<ScreenDirector>();
    auto* screen = director.GetCurrentScreen();
    const bool isScreen = screen && screen->GetScreenConst() == address;
    if (isScreen) return dynamic_cast<INavigatable*>(screen) ? screen : nullptr;
    auto* dialog = director.FindDialog(address);
    return !way || way->IsEmpty() || dynamic_cast<INavigatable*>(dialog) ? dialog : nullptr;
}

bool Route::HasMenuDot(std::string_view way)
{
    const std::string address = NavigationInstruction::From(way)->Peek();
    const Route* route = Find(address);
    return route && route->options.hasMenuDot && !FindOpen(address) && route->options.hasMenuDot();
}

static Task<> GoOnWithin(Ref<ScreenController> place, Instruction way)
{
    auto& director = The<ScreenDirector>();
    while (place && director.GetCurrentDialog() && director.GetCurrentDialog() != place.Get())
        co_await director.PopDialog(director.GetCurrentDialog());
    auto* navigatable = dynamic_cast<INavigatable*>(place.Get());
    if (navigatable && way && !way->IsEmpty()) co_await Enter(navigatable, way);
}

Task<> ShowRoute(std::string address, Instruction instruction)
{
    const Route* route = Route::Find(address);
    if (!route)
    {
        Logger::Warning(Route::NothingIsAt(address), Owner::Tag10);
        GenericDialog::Show("title_coming_soon", "desc_coming_soon");
        return DoneTask();
    }
    if (!route->options.isForAnybody && !IsSomebodyPlaying()) return DoneTask();
    if (auto* place = FindOpen(address, instruction)) return GoOnWithin(place, std::move(instruction));
    return route->show ? route->show(std::move(instruction)) : ShowScreen(std::move(address), std::move(instruction));
}

Task<> ShowUnlockedRoute(std::string address, Instruction instruction, Route::From from)
{
    const bool isOpen = FindOpen(address, instruction) || Route::LetsIn(address, from);
    return isOpen ? ShowRoute(std::move(address), std::move(instruction)) : DoneTask();
}

Task<> GoHome(Instruction instruction, bool isFromEntry)
{
    return The<ScreenDirector>().ReplaceRootScreenWithAddress("ui-screen-home",
                                                              HomeStart{std::move(instruction), isFromEntry});
}
