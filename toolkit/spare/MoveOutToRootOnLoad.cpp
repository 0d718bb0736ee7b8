#include "engine/scene/SceneObject.h"

// Moves its object to the root of the scene when created.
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
