#pragma once
// The battle, for code in lower layers.
#include "ZorvikCore/Change.h"
#include "ZorvikCore/Services.h"
#include <string>
#include <vector>

class IBattle
{
  public:
    virtual ~IBattle() = default;

    virtual bool IsRunning() const = 0;
    static inline Change hasEnded; // signalled at the end of each battle
    static Task<> AwaitEnd()
    {
        for (const IBattle* battle; (battle = ServicesManager::Get<IBattle>()) && battle->IsRunning();)
            co_await hasEnded.Next();
    }

    virtual bool IsInteractive() const = 0; // whether the player can act in it now

    // Leaves a battle that is over but still shown, and navigates along `way`. Returns false if there is none.
    virtual Task<bool> LeaveFor(std::vector<std::string> way) = 0;

    // Loads the first battle of a new player behind the login screen; PlayLoadedLevel shows and starts it.
    // Returns why it couldn't be loaded; empty on success.
    virtual Task<std::string> LoadLevel(std::string levelId, std::string teamId, std::string battleId) = 0;
    virtual float GetLoadProgress() const = 0; // from 0 to 1
    virtual Task<> PlayLoadedLevel() = 0;
};
