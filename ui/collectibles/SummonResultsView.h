#pragma once
// The place where a book opens, in the world behind the screen: the timeline's half of the reveal.
//
//     co_await stage->SetupTome("moss_book", group);
//     co_await stage->SetupHero("moss_healer", 3, group);
//     stage->StartSequence();             // the book waits
//     stage->GoToBookOpenStart();         // the book was tapped; heroInfoStarted comes last
//
// The timeline says what happens when. By their names it has the markers "BookOpenStart" and "HeroShowStart" with the
// signal "skip-to", and tracks whose clips depend on the hero's stars.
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

    // Book and hero do without assets that can't be loaded.
    Task<> SetupTome(std::string address, std::string resourceGroup);
    Task<> SetupHero(std::string assetName, int stars, std::string resourceGroup);

    void HideHero() { _heroPlace->SetActive(false); }

    void StartSequence();
    void Rest();                                    // out of sight
    void GoOn();                                    // where it was
    Task<> GoOnFrom(Ref<SummonResultsView> before); // the book lies as it did there, and comes to its own place
    void GoToBookOpenStart();                       // does nothing when the book is open already
    void GoToHeroShowStart();                       // does nothing when the hero is there already
    void SetDirectorTime(float seconds);

    battle::HeroBarracksView* GetBarracksView() const; // of the hero or enemy who comes
    engine::SceneObject* GetWorldHierarchy() const { return Host(); }

    // --- called by the timeline's markers
    void OnLoopStartEvent();
    void OnLoopEndEvent();
    virtual void OnHeroShowStart();
    void OnHeroInfoStart() { heroInfoStarted.Fire(); }

  protected:
    // The tier of so many stars; `_tierLimits` has the stars from which each begins.
    int TierOf(int stars) const;
    virtual void SetupStarAnimation(int stars);
    void JumpTo(const std::string& marker);
    engine::TimelinePlayer* Director() const { return Host()->Get<engine::TimelinePlayer>(); }

    using Clips = std::vector<engine::Share<engine::Clip>>;
    void Choose(const std::string& track, const Clips& clips, int index);

    std::string _skipToMarker = "skip-to";
    Clips _starLevelAnimations, _portalTierAnimations, _bookExplosionAnimations; // by stars, and by tier

  private:
    Ref<engine::SceneObject> _tomeParent, _heroPlace, _circle, _eye;
    std::vector<int> _tierLimits;

    double _loopStartTime = 0;
    std::optional<double> _restsAt; // the sequence's time, if it was playing
    Ref<engine::SceneObject> _tome;
    Turns _tomes;
};
} // namespace collectibles
