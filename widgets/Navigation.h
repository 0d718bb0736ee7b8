#pragma once
// The ways to everywhere. A screen registers itself with one statement in its .cpp; whoever wants to go there names its
// address:
//
//     static const Route route{"ui-screen-memories"};
//     static const Route route{"ui-screen-shop", {.needs = {SystemId::Store, "shop_unlock_title", "shop_unlock_desc"},
//                                                 .hasDot = &HasNewOffers}};
//
//     NavigationController::DirectNavigationCheck("ui-screen-objectives | trials | CustomA").Forget();
//
// The entries behind the address are for the screen that is reached: it takes the first one, and hands on the rest. A
// screen that takes entries is an INavigatable, and starts `FollowInstruction` when it begins.
#include "ZorvikCore/Any.h"
#include "ZorvikCore/Flow.h"
#include <deque>
#include <optional>
#include <string>
#include <vector>

namespace data
{
enum class SystemId : int;
}

// The entries of a way that are still ahead.
struct NavigationInstruction
{
    explicit NavigationInstruction(std::vector<std::string> entries, bool isQueuingExternalTutorial = false);
    explicit NavigationInstruction(std::string entry, bool isQueuingExternalTutorial = false);

    // Split at "|", without the blanks around the entries; nothing without any.
    static std::shared_ptr<NavigationInstruction> From(std::string_view goToLocation, bool isQueuingTutorial = false);
    static std::shared_ptr<NavigationInstruction> From(const std::vector<std::string>& entries,
                                                       bool isQueuingTutorial = false);

    std::string Peek() const; // empty when none is left
    std::string Dequeue();
    bool IsEmpty() const { return _queue.empty(); }

    bool IsFromCombat = false;            // the way brings the player back from a battle
    const bool IsQueuingExternalTutorial; // a tutorial follows: the screen needn't look for its own
    const bool HadNavigationInstructions; // home shows no popups then

  private:
    std::deque<std::string> _queue;
};

using Instruction = std::shared_ptr<NavigationInstruction>; // nothing, where the player just goes there

// A screen that can be told where to go within it, or beyond.
class INavigatable
{
  public:
    virtual ~INavigatable() = default;

    // Finds the instruction in the data that the screen is started with; by default the data is the instruction itself.
    virtual Instruction ExtractNavigationInstruction(const Any& userData) const;

    // Answers whether the screen understood the entry, which was taken from the instruction already.
    virtual Task<bool> TryNavigate(std::string key, Instruction instruction) = 0;
};

// For a screen's OnBeginScreen: goes on when the screen is there. Never await it there.
Task<bool> FollowInstruction(Ref<INavigatable> screen, Any userData);

// Ends when no screen or dialog is on its way, and no session is being renewed: until then all places seem locked.
Task<> AwaitLoadFinish();

// A place that ways lead to. All that is known of it stands in one statement.
class Route
{
  public:
    // Where the player comes from; several places can be joined.
    enum From : unsigned
    {
        Buttons = 1,   // of home
        Home = 2,      // home follows an instruction
        Elsewhere = 4, // any other place does
        Anywhere = Buttons | Home | Elsewhere,
        Sources = 8 // a material's sources, whose buttons show that the place is locked
    };

    // Players who come from there wait until the feature is unlocked, and are told so.
    struct Lock
    {
        std::optional<data::SystemId> feature;
        const char *title = "", *text = "";
        unsigned from = Anywhere;
        unsigned silentFrom = 0; // whom nothing is told
    };

    // The hours of a place that isn't always open, though it is unlocked.
    struct Hours
    {
        bool (*isOpen)() = nullptr;
        const char *title = "", *text = ""; // without a title nothing is said
    };

    // A place within the screen, by the next entry: "ui-screen-objectives | trials". It has a button and a dot of its
    // own.
    struct Part
    {
        const char* entry;
        bool (*isShown)() = nullptr;
        bool (*hasDot)() = nullptr;
    };

    // A popup that home opens by itself.
    struct Popup
    {
        const char* id = nullptr;                   // of its row in SO_PopupPriorityData
        Task<bool> (*show)(bool checkConditions){}; // ends when the popup has gone: whether there was something to show
    };

    struct Options
    {
        Lock needs;
        Hours hours;
        unsigned reachedFrom = Anywhere; // ways from elsewhere end at home
        bool (*isShown)() = nullptr;     // whether home has a button for the place; without this, it has
        bool (*hasDot)() = nullptr;      // whether something is waiting there: a dot on home's button
        bool (*hasMenuDot)() = nullptr;  // the same for the menu's dot, which has other reasons
        std::vector<Part> parts;
        Popup popup;
        bool isForAnybody = false; // also before the login
    };

    explicit Route(std::string address, Task<> (*show)(Instruction) = nullptr); // without `show`, opens that screen
    Route(std::string address, Options options);
    Route(std::string address, Task<> (*show)(Instruction), Options options);
    Route(const Route&) = delete;
    ~Route();

    const std::string address;
    Task<> (*const show)(Instruction);
    const Options options;

    static const Route* Find(std::string_view address);
    static const std::vector<const Route*>& All();
    static std::string NothingIsAt(std::string_view address); // says so, and which address may have been meant

    // About a way. Places that nobody has registered are shown, have no dot, and are open.
    static bool IsShown(std::string_view way);
    static bool HasDot(std::string_view way);
    static bool IsLocked(std::string_view way, unsigned from);
    static bool HasMenuDot(std::string_view way); // none where the way leads to the screen that is seen already

    static bool IsReached(std::string_view address, From from);
    static bool LetsIn(std::string_view address, From from); // and tells the player why not
};

// Opens the place, or says that it is still to come. Ends when the screen is there. A screen that is open already and
// takes entries comes to light, and goes on within.
Task<> ShowRoute(std::string address, Instruction instruction = nullptr);

// Opens the place if the player may enter, and otherwise tells him why not.
Task<> ShowUnlockedRoute(std::string address, Instruction instruction = nullptr, Route::From from = Route::Elsewhere);

// What the home screen is started with.
struct HomeStart
{
    Instruction nav;
    bool isFromEntry = false; // home follows the login
};

// Home takes the place of all screens, and goes on with the instruction.
Task<> GoHome(Instruction instruction = nullptr, bool isFromEntry = false);
