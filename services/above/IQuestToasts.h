#pragma once
// Notes on the way of how far quests have come.
#include <memory>
#include <vector>

namespace data
{
struct QuestDataT;
}

namespace gamemsg
{
struct QuestT;
}

struct QuestToast
{
    const data::QuestDataT* row;
    std::shared_ptr<const gamemsg::QuestT> quest;
};

class IQuestToasts
{
  public:
    virtual ~IQuestToasts() = default;
    virtual void Show(std::vector<QuestToast> quests) = 0; // already chosen
};
