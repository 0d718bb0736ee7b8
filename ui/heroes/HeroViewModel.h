#pragma once
// The hero whom a screen shows, for all that stands below it. Pages follow "Hero"; nobody else listens to the services.
//
//     view->SetHero(heroes->GetHero(id));                   // the player's own: he stays up to date
//     view->SetUnloadedHero("hero_tide_guard");             // anybody, as he begins
//
// When the hero, his gear, a balance or the owned heroes have changed, there is a new record in the next frame.
#include "toolkit/ui/ViewModel.h"
#include "ui/heroes/HeroRecords.h"

namespace heroes
{
// Another hero is shown; and what the player has done for the one who is.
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
    bool SetHero(const HeroRecord& hero); // whether the game data knows him; otherwise the one before stays
    bool SetUnloadedHero(const std::string& heroId);
    void SetModel(const Any& hero) override; // a HeroModelRecord

    // Asks for something that changes the hero. What is shown changes with the answer, in one moment: whether he got it.
    Task<bool> Improve(Task<bool> request);

    void OnEnabled() override;
    void OnLateFrame() override;

    const HeroModelRecord& Hero() const { return _hero; }

    PROPERTY(std::string, Name)  // with his element
    PROPERTY(std::string, Level) // "4/10"
    PROPERTY(std::string, Stars) // inside a text
    PROPERTY(std::string, HeroScore)
    PROPERTY(bool, HasScore) // he is the player's
    PROPERTY(bool, Unowned)  // the player has none like him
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
