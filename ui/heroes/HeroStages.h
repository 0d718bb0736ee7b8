#pragma once
// Heroes on the stages of their factions, for a screen:
//
//     Owned<HeroStages> _stages = Make<HeroStages>();
//
//     co_await _stages->LoadFor(heroes, this);                            // in OnPreloadScreen
//     co_await _stages->ShowHero(hero->HeroId, hero->Evolution, this);    // there too, and whenever its look changes
//     HeroStages::DrawBeforehand(next->HeroId, next->Evolution, this).Forget();
//     _stages->SetVisible(true);                   // in OnEnabled; false in OnDisabled
//     _stages->Rig()->EnablePointerControls(true); // while a finger that started on the hero is down
//
// The stages are destroyed with the screen. If the hero changes twice in quick succession, the last change wins.
#include "services/heroes/HeroInstance.h"
#include "ui/heroes/ModelViewerCameraController.h"
#include <map>

namespace battle
{
class HeroBarracksView;
}

namespace heroes
{
// Plays a particle effect from the start until its last particle is gone.
Task<> PlayEffect(Ref<engine::SceneObject> effect);

class HeroStages : public Object
{
  public:
    ~HeroStages() override;

    static Task<> LoadFor(HeroRecords heroes, Ref<ScreenController> screen); // loads the backdrops of all these heroes
    static Task<> DrawBeforehand(std::string heroId, int evolution, Ref<ScreenController> screen);
    Task<> ShowHero(std::string heroId, int evolution, Ref<ScreenController> screen);
    void SetVisible(bool isVisible);
    void Celebrate(const char* progress); // "LevelUp", "Evolution", "Ascension" or "RankUp"
    void EndCelebration();

    // Returns the camera controller of the current stage, or null until a hero is loaded.
    ModelViewerCameraController* Rig() const { return _rig.Get(); }
    battle::HeroBarracksView* Figure() const;

  private:
    std::map<std::string, Ref<ModelViewerCameraController>> _rigs; // one for each backdrop
    Ref<ModelViewerCameraController> _rig;
    bool _isVisible = false;
    Turns _turns;
};
} // namespace heroes
