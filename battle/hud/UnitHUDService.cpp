#include "battle/hud/UnitHUDService.h"

namespace battle
{
UnitHUDService::UnitHUDService(engine::SceneObject* poolRoot) : _poolRoot(poolRoot) {}

UnitHUDService::~UnitHUDService() = default;

void UnitHUDService::OnDestroy() {}
} // namespace battle
