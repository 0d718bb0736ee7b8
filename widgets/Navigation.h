#pragma once
// Routes to all places in the game. A screen registers itself with one statement in its .cpp; code that wants to go
// there names its address:
//
//     static const Route route{"ui-screen-memories"};
//     static const Route route{"ui-screen-shop", {.needs = {SystemId::Store, "shop_unlock_title", "shop_unlock_desc"},
//                                                 .hasDot = &HasNewOffers}};
//
//     NavigationController::DirectNavigationCheck("ui-screen-objectives | trials | CustomA").Forget();
//
// The entries after the address are for the screen that is reached: it takes the first one, and passes on the rest. A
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

// The entries of a way that haven't been followed yet.
struct NavigationInstruction
{
    explicit NavigationInstruction(std::vector<std::string> entries, bool isQueuingExternalTutorial = false);
    explicit NavigationInstruction(std::string entry, bool isQueuingExternalTutorial = false);

    // Splits the text at "|", and trims the entries; null if there are none.
    static std::shared_ptr<NavigationInstruction> From(std::string_view goToLocation, bool isQueuingTutorial = false);
    static std::shared_ptr<NavigationInstruction> From(const std::vector<std::string>& entries,
                                                       bool isQueuingTutorial = false);

    std::string Peek() const; // empty when none is left
    std::string Dequeue();
    bool IsEmpty() const { return _queue.empty(); }

    bool IsFromCombat = false;            // the player is coming back from a battle
    const bool IsQueuingExternalTutorial; // a tutorial follows: the screen needn't look for its own
    const bool HadNavigationInstructions; // home shows no popups then

  private:
    std::deque<std::string> _queue;
};

using Instruction = std::shared_ptr<NavigationInstruction>; // null if there is nothing to follow

// Implemented by screens that can take the player to a place within them, or beyond.
class INavigatable
{
  public:
    virtual ~INavigatable() = default;

    // Finds the instruction in the data that the screen is started with; by default the data is the instruction itself.
    virtual Instruction ExtractNavigationInstruction(const Any& userData) const;

    // Follows an entry that was already taken from the instruction. Returns false if the screen doesn't know it.
    virtual Task<bool> TryNavigate(std::string key, Instruction instruction) = 0;
};

// Follows the instruction in `userData` once the screen is open. OnBeginScreen starts this, but must not await it.
Task<bool> FollowInstruction(Ref<INavigatable> screen, Any userData);

// Ends when no screen or dialog is loading, and no session is being renewed: until then all places seem locked.
Task<> AwaitLoadFinish();

// A place that the player can be taken to. One statement says everything about it.
class Route
{
  public:
    // Where the player comes from; the values can be combined.
    enum From : unsigned
    {
        Buttons = 1,   // home's buttons
        Home = 2,      // home follows an instruction
        Elsewhere = 4, // any other place follows one
        Anywhere = Buttons | Home | Elsewhere,
        Sources = 8 // a material's sources, whose buttons show that the place is locked
    };

    // Until the feature is unlocked, players who come from one of the places in `from` are turned away with a message.
    struct Lock
    {
        std::optional<data::SystemId> feature;
        const char *title = "", *text = "";
        unsigned from = Anywhere;
        unsigned silentFrom = 0; // turned away without a message
    };

    // The hours of a place that isn't always open, even when it is unlocked.
    struct Hours
    {
        bool (*isOpen)() = nullptr;
        const char *title = "", *text = ""; // without a title, no message is shown
    };

    // A place within the screen, named by the next entry: "ui-screen-objectives | trials". It has a button and a dot of
    // its own.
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
        Task<bool> (*show)(bool checkConditions){}; // ends when the popup has gone; true if there was something to show
    };

    struct Options
    {
        Lock needs;
        Hours hours;
        unsigned reachedFrom = Anywhere; // coming from anywhere else, the player ends up at home
        bool (*isShown)() = nullptr;     // whether home has a button for the place; by default yes
        bool (*hasDot)() = nullptr;      // whether something is waiting there: a dot on home's button
        bool (*hasMenuDot)() = nullptr;  // the same for the menu's dot, which follows other rules
        std::vector<Part> parts;
        Popup popup;
        bool isForAnybody = false; // can be opened before the login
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
    static std::string NothingIsAt(std::string_view address); // an error that suggests the address that was meant

    // These take a way: "ui-screen-shop | tomes". Unregistered places count as shown and open, and have no dot.
    static bool IsShown(std::string_view way);
    static bool HasDot(std::string_view way);
    static bool IsLocked(std::string_view way, unsigned from);
    static bool HasMenuDot(std::string_view way); // false for an open dialog, or a current screen that takes entries

    static bool IsReached(std::string_view address, From from);
    static bool LetsIn(std::string_view address, From from); // if not, tells the player why
};

// Opens the place, or says that it is coming soon. Ends when the screen is open. If the screen is already open and
// takes entries, the dialogs above it are closed, and it follows the instruction.
Task<> ShowRoute(std::string address, Instruction instruction = nullptr);

// Opens the place if the player may enter, and otherwise says why not.
Task<> ShowUnlockedRoute(std::string address, Instruction instruction = nullptr, Route::From from = Route::Elsewhere);

// What the home screen is started with.
struct HomeStart
{
    Instruction nav;
    bool isFromEntry = false; // home reports the end of startup, and restores an interrupted tutorial
};

// Replaces all screens by home, which follows the instruction.
Task<> GoHome(Instruction instruction = nullptr, bool isFromEntry = false);
