#pragma once
// A finished quest, as a line of text that comes and goes:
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
    Task<> Init(const data::QuestDataT* quest); // ends when the line has gone

  private:
    Ref<ZorvikText> _titleText;
    Ref<engine::Animator> _animator;
};
} // namespace quests
