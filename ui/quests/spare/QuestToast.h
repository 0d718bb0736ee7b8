#pragma once
// A line of text about a finished quest, which disappears by itself:
//
//     toast->Init(Quest::GetData(id)).Forget();
#include "engine/scene/SceneObject.h"

class ZorvikText;

namespace data
{
struct QuestDataT;
}

namespace engine
{
class Animator;
}

namespace quests
{
class QuestToast : public engine::Component
{
    REFLECTED(QuestToast)
  public:
    Task<> Init(const data::QuestDataT* quest); // ends when the line has disappeared

  private:
    Ref<ZorvikText> _titleText;
    Ref<engine::Animator> _animator;
};
} // namespace quests
