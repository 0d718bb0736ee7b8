#pragma once
// Tutorials that are told of everywhere, and never begin: levels then prescribe their heroes.
#include "ZorvikCore/Services.h"
#include "services/above/ITutorials.h"

struct NoLessons : Service, ITutorials
{
    NoLessons() { ServicesManager::Share<ITutorials>(this); }

    int GetTutorialRecords(const std::string&) const override { return 0; }
    bool IsTutorialNotComplete(const std::string&) const override { return true; }
    bool IsAnyTutorialRunning() const override { return false; }
    bool IsTutorialRunning(const std::string&) const override { return false; }
    bool IsAnyContingencyRunning() const override { return false; }
    bool PausesBattle() const override { return false; }
    bool HasTutorial(const std::string&, const std::string&) const override { return true; }
    TutorialStart CheckLoadTutorial(ITutorialLoader&, std::string) override { return {DoneTask(false), DoneTask()}; }
    TutorialStart Play(std::string, std::string) override { return {DoneTask(false), DoneTask()}; }
};
