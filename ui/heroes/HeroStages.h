#pragma once
// Heroes on the stages of their factions, for a screen:
//
//     Owned<HeroStages> _stages = Make<HeroStages>();
//
//     co_await _stages->LoadFor(heroes, this);                            // in OnPreloadScreen
//     co_await _stages->ShowHero(hero->HeroId, hero->Evolution, this);    // there too, and whenever he looks different
//     HeroStages::DrawBeforehand(next->HeroId, next->Evolution, this).Forget();
//     _stages->SetVisible(true);                   // in OnEnabled; false in OnDisabled
//     _stages->Rig()->EnablePointerControls(true); // while a finger that began on him is down
//
// The stages go with the screen. Of two quick changes, the last one wins.
#include "services/heroes/HeroInstance.h"
#include "ui/heroes/ModelViewerCameraController.h"
#include <map>

namespace battle
{
class HeroBarracksView;
}

namespace heroes
{
// Plays sparks and the like, from their beginning until the last one is gone.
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

    // Nothing while no hero is there.
    ModelViewerCameraController* Rig() const { return _rig.Get(); }
    battle::HeroBarracksView* Figure() const;

  private:
    std::map<std::string, Ref<ModelViewerCameraController>> _rigs; // by backdrop
    Ref<ModelViewerCameraController> _rig;
    bool _isVisible = false;
    Turns _turns;
};
} // namespace heroes
