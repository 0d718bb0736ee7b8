#pragma once
// The tutorials, for code in lower layers.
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

// Fire this to end all running tutorials of these kinds immediately.
struct ForceEndTutorialsRequest : Event<ForceEndTutorialsRequest, ForceEndTutorialStyles>
{
};

// Some screens have a second tutorial for another occasion, such as the way back from a battle.
enum class TutorialChoice
{
    Primary,
    Secondary
};

// Settings for automated runs, where nobody can confirm anything.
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
    Task<bool> started; // false if there was no tutorial to play
    Task<> ended;       // ends with the tutorial, also if that is cut short
};

class ITutorials
{
  public:
    virtual ~ITutorials() = default;

    virtual int GetTutorialRecords(const std::string& tutorialId) const = 0; // how often it was completed
    virtual bool IsTutorialNotComplete(const std::string& tutorialId) const = 0;
    virtual bool IsAnyTutorialRunning() const = 0;
    virtual bool IsTutorialRunning(const std::string& id) const = 0;
    virtual bool IsAnyContingencyRunning() const = 0; // whether a hint keeps heroes from being placed
    virtual bool PausesBattle() const = 0;
    virtual bool TakesTouches() const = 0; // whether a tutorial has darkened or marked something

    // `key` says what the screen is about: a level, a tab, or nothing in particular. Of all tutorials in the game data
    // for it, the first one whose conditions hold is played.
    virtual bool HasTutorial(const std::string& key, const std::string& screen) const = 0;
    virtual TutorialStart CheckLoadTutorial(ITutorialLoader& loader, std::string key,
                                            TutorialChoice choice = TutorialChoice::Primary) = 0;
    virtual TutorialStart Play(std::string address, std::string checkpoint) = 0;
};
