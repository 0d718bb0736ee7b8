#pragma once
// The world behind the home screen, "stage-home", with the player's avatar. Other stages with a hero use it, too.
//
//     _stage->ShowHero(row->AssetName.Str(), GetResourceGroup()).Forget();    // the previous hero stays until then
//     _stage->Greet();
#include "engine/scene/SceneObject.h"
#include "engine/world/Camera.h"

namespace home
{
class HomeStage : public engine::Component, public engine::IFrameStep
{
    REFLECTED(HomeStage)
  public:
    // Shows the hero whose template has this name in lower case. If called twice quickly, the last call wins.
    Task<> ShowHero(std::string assetName, std::string resourceGroup);
    static Task<> DrawBeforehand(std::string assetName, std::string resourceGroup); // avoids a slow frame in ShowHero
    void PlayIdle();
    void Greet();        // the hero's reaction to a touch
    void FollowFinger(); // swings the view around the hero until the finger is lifted, then back

    void OnEnabled() override { FitToScreen(); }
    void OnFrame() override;

  private:
    void FitToScreen();

    Ref<engine::SceneObject> _heroPlace, _hero;
    Ref<engine::Camera> _camera;

    // The camera's position and lens on landscape screens.
    Ref<engine::SceneObject> _wideView;
    engine::Lens _wideLens;

    struct View
    {
        Vec3 position;
        Quat rotation;
        engine::Lens lens;
    };
    std::optional<View> _highView;
    float _maxSwing = 16, _swing = 0; // degrees
    std::optional<Vec2> _finger;
    Turns _heroes;
};
} // namespace home
