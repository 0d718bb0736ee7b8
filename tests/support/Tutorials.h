#pragma once
// A player with tutorials still to come, none of which is played:
//
//     TutorialsEverywhere tutorials;
//     ServicesManager::Share<ITutorials>(&tutorials);
#include "services/above/ITutorials.h"

struct TutorialsEverywhere : Service, ITutorials
{
    int GetTutorialRecords(const std::string&) const override { return 0; }
    bool IsTutorialNotComplete(const std::string&) const override { return true; }
    bool IsAnyTutorialRunning() const override { return false; }
    bool IsTutorialRunning(const std::string&) const override { return false; }
    bool IsAnyContingencyRunning() const override { return false; }
    bool PausesBattle() const override { return false; }
    bool TakesTouches() const override { return false; }
    bool HasTutorial(const std::string&, const std::string&) const override { return true; }
    TutorialStart CheckLoadTutorial(ITutorialLoader&, std::string, TutorialChoice) override
    {
        return {DoneTask(false), DoneTask()};
    }
    TutorialStart Play(std::string, std::string) override { return {DoneTask(false), DoneTask()}; }
};
