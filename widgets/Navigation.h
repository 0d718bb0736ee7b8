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
// What stands behind the address is for the screen that is reached: it takes its entry, and hands the rest on. A screen
// that takes some is an INavigatable, and starts `FollowInstruction` when it begins.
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

// What is left of the way.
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

    bool IsFromCombat = false;            // it brings the player back from a battle
    const bool IsQueuingExternalTutorial; // a tutorial follows: the screen needn't look for its own
    const bool HadNavigationInstructions; // home shows no popups then

  private:
    std::deque<std::string> _queue;
};

using Instruction = std::shared_ptr<NavigationInstruction>; // nothing, where somebody just goes there

// A screen that can be told where to go within it, or beyond.
class INavigatable
{
  public:
    virtual ~INavigatable() = default;

    // In what the screen is started with; by default that is the instruction itself.
    virtual Instruction ExtractNavigationInstruction(const Any& userData) const;

    // Whether it understood the entry, which was taken already.
    virtual Task<bool> TryNavigate(std::string key, Instruction instruction) = 0;
};

// For a screen's OnBeginScreen: goes on when the screen is there. Never await it there.
Task<bool> FollowInstruction(Ref<INavigatable> screen, Any userData);

// Ends when no screen or dialog is on its way, and no session is being renewed: until then all places seem locked.
Task<> AwaitLoadFinish();

// All that is known of a place stands in its one statement.
class Route
{
  public:
    // Where somebody comes from; sets of them.
    enum From : unsigned
    {
        Buttons = 1,   // of home
        Home = 2,      // home follows an instruction
        Elsewhere = 4, // anybody else does
        Anywhere = Buttons | Home | Elsewhere,
        Sources = 8 // of a material: their buttons say that it is locked
    };

    // Who comes from there waits until the feature is unlocked, and is told so.
    struct Lock
    {
        std::optional<data::SystemId> feature;
        const char *title = "", *text = "";
        unsigned from = Anywhere;
    };

    // Unlocked, but not open at each hour.
    struct Hours
    {
        bool (*isOpen)() = nullptr;
        const char *title = "", *text = ""; // without a title nothing is said
    };

    // A place within the screen, by the next entry: "ui-screen-objectives | trials". What it has counts there.
    struct Part
    {
        const char* entry;
        bool (*isShown)() = nullptr;
        bool (*hasDot)() = nullptr;
    };

    // On home.
    struct Popup
    {
        const char* id = nullptr;                   // of its row in SO_PopupPriorityData
        Task<bool> (*show)(bool checkConditions){}; // ends when it has gone: whether there was something to show
    };

    struct Options
    {
        Lock needs;
        Hours hours;
        unsigned reachedFrom = Anywhere; // ways from elsewhere end at home
        bool (*isShown)() = nullptr;     // whether home has a button for it; it has one without this
        bool (*hasDot)() = nullptr;      // something is waiting there: on home's button
        bool (*hasMenuDot)() = nullptr;  // the same for the menu, which has other reasons
        std::vector<Part> parts;
        Popup popup;
        bool isForAnybody = false; // also before the login
    };

    explicit Route(std::string address, Task<> (*show)(Instruction) = nullptr); // without it, opens that screen
    Route(std::string address, Options options);
    Route(std::string address, Task<> (*show)(Instruction), Options options);
    Route(const Route&) = delete;
    ~Route();

    const std::string address;
    Task<> (*const show)(Instruction);
    const Options options;

    static const Route* Find(std::string_view address);
    static const std::vector<const Route*>& All();

    // Of a way. Places that nobody has registered are shown, have no dot, and are open.
    static bool IsShown(std::string_view way);
    static bool HasDot(std::string_view way);
    static bool HasMenuDot(std::string_view way); // none where the way leads to what is seen already

    static bool IsReached(std::string_view address, From from);
    static bool IsLocked(std::string_view address, From from);
    static bool LetsIn(std::string_view address, From from); // and tells the player why not
};

// Opens the place, or says that it is still to come. Ends when the screen is there. Where it is open and takes entries,
// it comes to light and goes on within.
Task<> ShowRoute(std::string address, Instruction instruction = nullptr);

// The same, if the player may enter; he is told otherwise.
Task<> ShowUnlockedRoute(std::string address, Instruction instruction = nullptr, Route::From from = Route::Elsewhere);

// Before the login, no way leads anywhere.
bool IsSomebodyPlaying();

// What the home screen is started with.
struct HomeStart
{
    Instruction nav;
    bool isFromEntry = false; // it follows the login
};

// Home takes the place of all screens, and goes on with the instruction.
Task<> GoHome(Instruction instruction = nullptr, bool isFromEntry = false);
