#pragma once
// The hero whom a screen shows, for all objects below it. Pages follow "Hero"; nobody else listens to the services.
//
//     view->SetHero(heroes->GetHero(id));                   // the player's own: he stays up to date
//     view->SetUnloadedHero("hero_tide_guard");             // anybody, as he begins
//
// When the hero, his gear, a balance or the owned heroes have changed, there is a new record in the next frame.
#include "toolkit/ui/ViewModel.h"
#include "ui/heroes/HeroRecords.h"

namespace heroes
{
// The screen shows another hero. The events after this one tell what the player has improved.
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
    bool SetHero(const HeroRecord& hero); // false for a hero whom the game data doesn't know: the hero before stays
    bool SetUnloadedHero(const std::string& heroId);
    void SetModel(const Any& hero) override; // a HeroModelRecord

    // Waits for a request that improves the hero, and answers whether it was granted. What is shown changes all at
    // once, with the answer.
    Task<bool> Improve(Task<bool> request);

    void OnEnabled() override;
    void OnLateFrame() override;

    const HeroModelRecord& Hero() const { return _hero; }

    PROPERTY(std::string, Name)  // with the hero's element
    PROPERTY(std::string, Level) // "4/10"
    PROPERTY(std::string, Stars) // stands inside a text
    PROPERTY(std::string, HeroScore)
    PROPERTY(bool, HasScore) // the player owns the hero
    PROPERTY(bool, Unowned)  // the player has none of this kind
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
