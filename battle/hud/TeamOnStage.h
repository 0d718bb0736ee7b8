#pragma once
// Shows heroes in a row on a stage: the team that fought, or any other heroes. They jump in one after the other, and
// cheer or hang their heads; those in the middle stand in front.
//
//     { "name": "Team", "size": [900, 60], "components": [ { "type": "TeamOnStage", "place": "result-place" } ] }
//     _stage->Show({ModelAddress(first), ModelAddress(second)});
//
// The object spans from the first hero to the last, and from the front to the back. Each hero has a copy of "place",
// and stands on its child "Hero".
#include "engine/assets/Template.h"
#include "engine/motion/Animator.h"

namespace battle
{
class TeamOnStage : public engine::Component, public engine::IRectResized
{
    REFLECTED(TeamOnStage)
  public:
    void OnStarted() override;
    void OnRectResized() override;
    void Show(std::vector<std::string> models); // replaces the heroes on the stage

  private:
    Task<> Bring(Turns::Turn turn);
    void Place(const std::vector<engine::Share<engine::Template>>& models);
    Task<> Cheer(Turns::Turn turn);

    engine::Share<engine::Template> _place;
    float _room = 190; // distance between neighbours, at most
    float _delay = 0;  // seconds until the first one comes
    bool _isBeaten = false;
    std::optional<std::vector<std::string>> _shown;
    Turns _turns;
    std::vector<Ref<engine::SceneObject>> _places;
    std::vector<Ref<engine::Animator>> _heroes;
};
} // namespace battle
