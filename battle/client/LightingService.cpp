#include "battle/client/LightingService.h"
#include "engine/scene/Engine.h"
#include "engine/world/World.h"
#include "toolkit/StartupManager.h"

namespace battle
{
static engine::Values& WorldLight()
{
    return engine::Engine::Current()->Part<engine::World>().Globals();
}

void LightingService::OnGameplaySceneLoaded(engine::Scene& scene)
{
    _gameplayScene = &scene;
    _gameplayLight = WorldLight();
    _isViewerLit = false;
}

void LightingService::OnGameplaySceneUnloaded(const engine::Scene* scene)
{
    if (scene && scene != _gameplayScene.Get()) return;
    _gameplayScene = nullptr;
    _gameplayLight = {};
}

void LightingService::PushHeroViewerLighting()
{
    if (!std::exchange(_isViewerLit, true)) WorldLight() = {};
}

void LightingService::PopHeroViewerLighting()
{
    if (std::exchange(_isViewerLit, false) && _gameplayScene) WorldLight() = _gameplayLight;
}

static Task<TaskResult> MakeLighting()
{
    ServicesManager::Set<LightingService>(Make<LightingService>());
    return DoneTask(TaskResult::Success());
}

static const StartStep step{"LightingService", &MakeLighting, {.after = {"boot"}}};
} // namespace battle
