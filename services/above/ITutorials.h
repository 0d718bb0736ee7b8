#pragma once
// What others ask of the tutorials.
//
//     if (auto* tutorials = ServicesManager::Get<ITutorials>(); tutorials && tutorials->IsAnyTutorialRunning()) ...
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Flow.h"
#include <optional>
#include <string>

class ITutorialLoader;

enum class ForceEndTutorialStyles : std::int32_t // bits
{
    None = 0,
    Combat = 1,
    NonCombat = 2,
    All = 3
};

// Ends the tutorials of these kinds at once.
struct ForceEndTutorialsRequest : Event<ForceEndTutorialsRequest, ForceEndTutorialStyles>
{
};

// Some screens have another tutorial for a player who comes back: after a battle, or to a screen that begins anew.
enum class TutorialChoice
{
    Primary,
    Secondary
};

// For runs without a player: nobody is there who could confirm anything.
struct AutoTutorialArgs
{
    bool Full = false;
};

struct AutoTutorialManager
{
    static inline std::optional<AutoTutorialArgs> Arguments;
};

struct TutorialStart
{
    Task<bool> started; // false if there was none to play
    Task<> ended;       // also when it was cut off
};

class ITutorials
{
  public:
    virtual ~ITutorials() = default;

    virtual int GetTutorialRecords(const std::string& tutorialId) const = 0; // how often it was played to its end
    virtual bool IsTutorialNotComplete(const std::string& tutorialId) const = 0;
    virtual bool IsAnyTutorialRunning() const = 0;
    virtual bool IsTutorialRunning(const std::string& id) const = 0;
    virtual bool IsAnyContingencyRunning() const = 0; // a contingency keeps heroes from being placed
    virtual bool PausesBattle() const = 0;
    virtual bool TakesTouches() const = 0; // a tutorial has darkened or marked something

    // The key says what the screen is about: a level, a tab, or nothing in particular. Of all tutorials that the game
    // data have for it, the first is played whose conditions hold.
    virtual bool HasTutorial(const std::string& key, const std::string& screen) const = 0;
    virtual TutorialStart CheckLoadTutorial(ITutorialLoader& loader, std::string key,
                                            TutorialChoice choice = TutorialChoice::Primary) = 0;
    virtual TutorialStart Play(std::string address, std::string checkpoint) = 0;
};
