#include "engine/scene/SceneObject.h"

// Leaves its parent when it is created.
class MoveOutToRootOnLoad : public engine::Component
{
    REFLECTED(MoveOutToRootOnLoad)
  public:
    void OnCreated() override;
};

REFLECT(MoveOutToRootOnLoad, engine::Component)

void MoveOutToRootOnLoad::OnCreated()
{
    Host()->SetParent(nullptr);
}
