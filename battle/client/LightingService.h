#pragma once
// Keeps the light of the loaded battle while the hero viewer has its own. When the viewer closes, the battle's light is
// restored.
//
//     lighting->PushHeroViewerLighting();       // the viewer is shown
//     lighting->PopHeroViewerLighting();        // and is gone again
//
// Pushing or popping twice in a row has no further effect.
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
    void OnGameplaySceneUnloaded(const engine::Scene* scene); // nullptr: whichever scene is lit

    void PushHeroViewerLighting();
    void PopHeroViewerLighting();

  private:
    Ref<engine::Scene> _gameplayScene;
    engine::Values _gameplayLight;
    bool _isViewerLit = false;
};
} // namespace battle
