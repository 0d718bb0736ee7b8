#pragma once
// The stage on which a book opens, in the world behind the screen. A timeline plays the reveal.
//
//     co_await stage->SetupTome("moss_book", group);
//     co_await stage->SetupHero("moss_healer", 3, group);
//     stage->StartSequence();             // the book waits for a tap
//     stage->GoToBookOpenStart();         // the book was tapped; heroInfoStarted fires last
//
// The timeline defines when everything happens. It needs the markers "BookIdleStart", "BookOpenStart" and
// "HeroShowStart" with the signal "skip-to". They are found by name, like the tracks whose clips depend on the hero's
// stars.
#include "engine/motion/TimelinePlayer.h"
#include "engine/ui/Signal.h"

namespace battle
{
class HeroBarracksView;
}

namespace collectibles
{
class SummonResultsView : public engine::Component
{
    REFLECTED(SummonResultsView)
  public:
    engine::Signal<> heroShown, heroInfoStarted;

    // Assets that can't be loaded are left out.
    Task<> SetupTome(std::string address, std::string resourceGroup);
    Task<> SetupHero(std::string assetName, int stars, std::string resourceGroup);

    void HideHero() { _heroPlace->SetActive(false); }

    void StartSequence();
    void Rest();                                    // hides the stage, and pauses the timeline
    void GoOn();                                    // shows the stage, and continues where Rest paused the timeline
    Task<> GoOnFrom(Ref<SummonResultsView> before); // moves the book from its place in `before` to its own
    void GoToBookOpenStart();                       // does nothing if the book is already open
    void GoToHeroShowStart();                       // does nothing if the hero is already there
    void SetDirectorTime(float seconds);

    battle::HeroBarracksView* GetBarracksView() const; // the figure of the hero or enemy
    engine::SceneObject* GetWorldHierarchy() const { return Host(); }

    // --- called by the timeline's markers
    void OnLoopStartEvent();
    void OnLoopEndEvent();
    virtual void OnHeroShowStart();
    void OnHeroInfoStart() { heroInfoStarted.Fire(); }

  protected:
    // Returns the tier for this number of stars; `_tierLimits` has the number at which each tier starts.
    int TierOf(int stars) const;
    virtual void SetupStarAnimation(int stars);
    void JumpTo(const std::string& marker);
    engine::TimelinePlayer* Director() const { return &Host()->Need<engine::TimelinePlayer>(); }

    using Clips = std::vector<engine::Share<engine::Clip>>;
    void Choose(const std::string& track, const Clips& clips, int index);

    std::string _skipToMarker = "skip-to";
    Clips _starLevelAnimations, _portalTierAnimations, _bookExplosionAnimations; // by stars; the other two by tier

  private:
    Ref<engine::SceneObject> _tomeParent, _heroPlace, _circle, _eye;
    std::vector<int> _tierLimits;

    double _loopStartTime = 0;
    std::optional<double> _restsAt; // the timeline's time when Rest paused it; empty if it wasn't playing
    Ref<engine::SceneObject> _tome;
    Turns _tomes;
};
} // namespace collectibles
