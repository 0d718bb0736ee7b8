#pragma once
// The world's light while a battle is loaded: heroes in the viewer have their own, and the battle gets its back.
//
//     lighting->PushHeroViewerLighting();       // the viewer is shown
//     lighting->PopHeroViewerLighting();        // and gone again
//
// A second push, or a second pop, in a row does nothing.
#include "ZorvikCore/Services.h"
#include "engine/draw/Values.h"

namespace engine
{
class Scene;
}

namespace battle
{
class LightingService : public Service
{
  public:
    void OnGameplaySceneLoaded(engine::Scene& scene);
    void OnGameplaySceneUnloaded(const engine::Scene* scene); // nullptr: the lit scene, whichever it is

    void PushHeroViewerLighting();
    void PopHeroViewerLighting();

  private:
    Ref<engine::Scene> _gameplayScene;
    engine::Values _gameplayLight;
    bool _isViewerLit = false;
};
} // namespace battle
