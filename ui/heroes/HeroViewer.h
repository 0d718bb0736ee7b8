#pragma once
// A screen without an interface, which shows only a world of its own.
//
//     HeroViewer::Show().Forget();
#include "engine/assets/Template.h"
#include "toolkit/screens/ScreenController.h"

namespace heroes
{
class HeroViewer : public ScreenController
{
    REFLECTED(HeroViewer)
  public:
    static Task<> Show();

    Task<> OnBeginScreen(Any userData) override; // may get a Delegate<void()>, which it calls when it begins
    void ScreenDidAppear(bool isFirstAppearance) override;
    void ScreenWillDisappear() override;

  private:
    engine::Share<engine::Template> _worldHierarchy; // with its camera
    Ref<engine::SceneObject> _world;
};
} // namespace heroes
