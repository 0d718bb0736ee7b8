#pragma once
// The ways to everywhere. A screen registers itself with one line in its .cpp; whoever wants to go there names its
// address:
//
//     static const Route route{"ui-screen-barracks", &BarracksScreen::Show};      // Task<> Show(Instruction)
//
//     NavigationController::DirectNavigationCheck("ui-screen-objectives | trials | CustomA").Forget();
//
// What stands behind the address is for the screen that is reached: it takes its entry, and hands the rest on. A screen
// that takes some is an INavigatable, and starts `FollowInstruction` when it begins.
#include "ZorvikCore/Any.h"
#include "ZorvikCore/Flow.h"
#include <deque>
#include <string>
#include <vector>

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

class Route
{
  public:
    // On home.
    struct Popup
    {
        const char* id = nullptr;                   // of its row in SO_PopupPriorityData
        Task<bool> (*show)(bool checkConditions){}; // ends when it has gone: whether there was something to show
    };

    struct Options
    {
        bool (*isShown)() = nullptr; // whether home has a button for it; it has one without this
        bool (*hasDot)() = nullptr;  // something is waiting there
        Popup popup;
    };

    Route(std::string address, Task<> (*show)(Instruction));
    Route(std::string address, Task<> (*show)(Instruction), Options options);
    Route(const Route&) = delete;
    ~Route();

    const std::string address;
    Task<> (*const show)(Instruction);
    const Options options;

    static const Route* Find(std::string_view address);
    static const std::vector<const Route*>& All();
    static bool HasDot(std::string_view address);
    static bool IsShown(std::string_view address); // false when nobody has registered it
};

// Opens it, or says that it is still to come. Ends when the screen is there.
Task<> ShowRoute(std::string address, Instruction instruction = nullptr);

// What the home screen is started with.
struct HomeStart
{
    Instruction nav;
    bool isFromEntry = false; // it follows the login
};

// Home takes the place of all screens, and goes on with the instruction.
Task<> GoHome(Instruction instruction = nullptr, bool isFromEntry = false);
