#pragma once
// A battle without a map, for what waits for the end of battles or keeps silent during them:
//
//     FakeBattle battle;
//     ServicesManager::Share<IBattle>(&battle);
//     battle.isRunning = true;
#include "services/above/IBattle.h"

struct FakeBattle : Service, IBattle
{
    bool isRunning = false;
    bool IsRunning() const override { return isRunning; }
    bool IsInteractive() const override { return isRunning; }
    Task<bool> LeaveFor(std::vector<std::string>) override { return DoneTask(false); }
    Task<std::string> LoadLevel(std::string, std::string, std::string) override { return DoneTask(std::string()); }
    float GetLoadProgress() const override { return 1; }
    Task<> PlayLoadedLevel() override { return DoneTask(); }
};
