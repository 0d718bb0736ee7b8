#pragma once
// The battle, for code that lies below it.
#include "ZorvikCore/Change.h"
#include "ZorvikCore/Services.h"
#include <string>
#include <vector>

class IBattle
{
  public:
    virtual ~IBattle() = default;

    virtual bool IsRunning() const = 0;
    static inline Change hasEnded; // told at the end of each battle
    static Task<> AwaitEnd()
    {
        for (const IBattle* battle; (battle = ServicesManager::Get<IBattle>()) && battle->IsRunning();)
            co_await hasEnded.Next();
    }

    virtual bool IsInteractive() const = 0; // the player can do something in it

    // Takes the player there if he sees how the battle has ended; false where there is nothing to leave.
    virtual Task<bool> LeaveFor(std::vector<std::string> way) = 0;

    // The first battle of a new player. The level is loaded behind the login screen, and played when that has gone.
    // Answers why it couldn't be loaded; nothing if it was.
    virtual Task<std::string> LoadLevel(std::string levelId, std::string teamId, std::string battleId) = 0;
    virtual float GetLoadProgress() const = 0; // from 0 to 1
    virtual Task<> PlayLoadedLevel() = 0;
};
