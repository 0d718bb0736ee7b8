#pragma once
// All heroes that the player may take: he chooses one for a place in a team, or a whole team. It saves nothing, but
// tells who was chosen and goes. Never await its answer in the action of a button.
//
//     co_await HeroSelectMultScreen::Show({.team = team, .targetHero = tapped, .level = level,
//                                          .onSelected = Picked::To<&TeamSelectScreen::OnHeroChosen>(this)});
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/heroes/HeroCards.h"

struct TeamInstance; // services/heroes/HeroService.h

namespace data
{
struct LevelDataT;
}

namespace campaigns
{
class HeroSelectMultScreen : public ScreenController, public ITutorialLoader
{
    REFLECTED(HeroSelectMultScreen)
  public:
    using Picked = Delegate<void(const HeroRecords&)>;

    struct InitData
    {
        std::shared_ptr<const TeamInstance> team; // that is being changed
        HeroRecord targetHero;                    // whose place is being changed
        const data::LevelDataT* level = nullptr;
        bool multiSelectMode = false; // a whole team
        bool forPvP = false;          // of the size for matches, and without a recommended score
        Picked onSelected;            // in the order of the team
        Delegate<void()> onCanceled;
        HeroRecords tutorialForceAddHeroes; // are listed first
    };

    static Task<> Show(InitData init); // ends when it is there

    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::NonCombat; }
};
} // namespace campaigns
