#pragma once
// Short notes of how far quests have come.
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
    virtual void Show(std::vector<QuestToast> quests) = 0; // already chosen
};
