#pragma once
// Holds the hero that a screen shows. Pages below it follow "Hero" instead of listening to the services.
//
//     view->SetHero(heroes->GetHero(id));                   // one of the player's heroes: stays up to date
//     view->SetUnloadedHero("hero_tide_guard");             // any hero, as it is when new
//
// When the hero, its gear, a balance or the owned heroes have changed, "Hero" gets a new record within a frame.
#include "toolkit/ui/ViewModel.h"
#include "ui/heroes/HeroRecords.h"

namespace heroes
{
// Fired when the screen shows another hero. The events after this one report what the player has improved.
struct HeroSwappedEvent : Event<HeroSwappedEvent>
{
};

struct HeroLeveledUpEvent : Event<HeroLeveledUpEvent>
{
};

struct HeroEvolvedEvent : Event<HeroEvolvedEvent>
{
};

struct HeroAscendedEvent : Event<HeroAscendedEvent>
{
};

struct HeroRankedUpEvent : Event<HeroRankedUpEvent>
{
};

class HeroViewModel : public ViewModel, public engine::ILateFrameStep
{
    REFLECTED(HeroViewModel)
  public:
    bool SetHero(const HeroRecord& hero); // false if the game data doesn't know the hero: the previous one stays
    bool SetUnloadedHero(const std::string& heroId);
    void SetModel(const Any& hero) override; // takes a HeroModelRecord

    // Waits for a request that improves the hero, and returns whether it was granted. The screen isn't updated until
    // then, so that everything changes together.
    Task<bool> Improve(Task<bool> request);

    void OnEnabled() override;
    void OnLateFrame() override;

    const HeroModelRecord& Hero() const { return _hero; }

    PROPERTY(std::string, Name)  // with the hero's element
    PROPERTY(std::string, Level) // "4/10"
    PROPERTY(std::string, Stars) // rich text, with a sprite for each star
    PROPERTY(std::string, HeroScore)
    PROPERTY(bool, HasScore) // whether the player owns the hero
    PROPERTY(bool, Unowned)  // whether the player has no hero of this kind
    PROPERTY(bool, IsHeroLocked)
    PROPERTY(bool, ShouldShowNextPreviousArrows)

  private:
    template <class... A>
    void OnChanged(const A&...)
    {
        _isStale = true;
    }

    HeroModelRecord _hero;
    bool _isStale = false, _isHeldBack = false;
};
} // namespace heroes
