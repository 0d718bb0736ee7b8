#pragma once
// Shows toasts about the progress of quests.
#include <string>
#include <vector>

struct QuestToast
{
    std::string questId;
    int progress;
};

class IQuestToasts
{
  public:
    virtual ~IQuestToasts() = default;
    virtual void Show(std::vector<QuestToast> quests) = 0; // the caller has chosen which ones to show
};
