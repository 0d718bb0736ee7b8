#pragma once
// Shows a world of its own, and nothing else.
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

    Task<> OnBeginScreen(Any userData) override; // gets a Delegate<void()> to call when the screen begins, or nothing
    void ScreenDidAppear(bool isFirstAppearance) override;
    void ScreenWillDisappear() override;

  private:
    engine::Share<engine::Template> _worldHierarchy; // with its camera
    Ref<engine::SceneObject> _world;
};
} // namespace heroes
