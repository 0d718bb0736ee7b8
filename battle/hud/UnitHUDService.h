#pragma once
// The bars over heroes and enemies: health, mana, charges, boosts. Each unit gets its own when it spawns, and loses it
// when it leaves.
//
//     ServicesManager::Set<UnitHUDService>(Make<UnitHUDService>(poolRoot));      // for one battle
#include "ZorvikCore/Services.h"
#include "engine/scene/SceneObject.h"

namespace battle
{
class UnitHUDService : public Service
{
  public:
    explicit UnitHUDService(engine::SceneObject* poolRoot); // where bars wait that nobody needs
    ~UnitHUDService() override;
    void OnDestroy() override;

  private:
    Ref<engine::SceneObject> _poolRoot;
};
} // namespace battle
