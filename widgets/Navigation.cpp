#include "widgets/Navigation.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "services/campaigns/WorldService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/GenericDialog.h"
#include <algorithm>

// --- what is left of the way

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

static std::string WithoutBlanks(std::string_view text)
{
    constexpr std::string_view blanks = " \t\r\n\v\f";
    const std::size_t first = text.find_first_not_of(blanks);
    if (first == std::string_view::npos) return {};
    return std::string(text.substr(first, text.find_last_not_of(blanks) - first + 1));
}

Instruction NavigationInstruction::From(std::string_view goToLocation, bool isQueuingTutorial)
{
    return From(Split(goToLocation, "|", EmptyParts::Keep), isQueuingTutorial);
}

Instruction NavigationInstruction::From(const std::vector<std::string>& entries, bool isQueuingTutorial)
{
    if (entries.empty()) return nullptr;
    std::vector<std::string> trimmed;
    for (const std::string& entry : entries) trimmed.push_back(WithoutBlanks(entry));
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

// --- screens that follow it

Instruction INavigatable::ExtractNavigationInstruction(const Any& userData) const
{
    return userData.GetOr(Instruction());
}

Task<> AwaitLoadFinish()
{
    const auto isUnderWay = [] {
        return The<ScreenDirector>().IsLoadingScreenOrDialog() || !The<WorldService>().IsInited();
    };
    while (isUnderWay()) co_await NextFrame();
}

Task<bool> FollowInstruction(Ref<INavigatable> screen, Any userData)
{
    const Instruction instruction = screen ? screen->ExtractNavigationInstruction(userData) : nullptr;
    if (!instruction) co_return false;
    co_await AwaitLoadFinish();
    if (!screen || instruction->Peek().empty()) co_return false;
    std::string key = instruction->Dequeue();
    co_return co_await screen->TryNavigate(std::move(key), instruction);
}

// --- routes

static std::vector<const Route*>& Routes()
{
    static std::vector<const Route*> routes;
    return routes;
}

Route::Route(std::string place, Task<> (*shows)(Instruction)) : Route(std::move(place), shows, Options{}) {}

Route::Route(std::string place, Task<> (*shows)(Instruction), Options further)
    : address(std::move(place)), show(shows), options(further)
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

bool Route::HasDot(std::string_view address)
{
    const Route* route = Find(address);
    return route && route->options.hasDot && route->options.hasDot();
}

bool Route::IsShown(std::string_view address)
{
    const Route* route = Find(address);
    return route && (!route->options.isShown || route->options.isShown());
}

Task<> ShowRoute(std::string address, Instruction instruction)
{
    if (const Route* route = Route::Find(address)) return route->show(std::move(instruction));
    GenericDialog::Show("title_coming_soon", "desc_coming_soon");
    return DoneTask();
}

Task<> GoHome(Instruction instruction, bool isFromEntry)
{
    return The<ScreenDirector>().ReplaceRootScreenWithAddress("ui-screen-home",
                                                              HomeStart{std::move(instruction), isFromEntry});
}
